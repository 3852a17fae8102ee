/*
 * Holds the state of the project screens: the list with its totals, the lists for assigning
 * projects to members, the tabs of one project and its detail records. Requests that need names or
 * settings go through `withLookups`, which waits for the configuration and the company's lists,
 * and only then are rows given their shown names and rights. Those helpers reach back into the
 * store, so they call `useProjectStore` when they run, not while the module loads.
 */
import { defineStore } from 'pinia'
import type { Page } from '@/api/kit'
import {
  getProjectConfig,
  getProjectDetailById,
  pmGetProjectById,
  queryProject,
  queryProjectBalance,
  queryProjectDistribute,
  queryProjectGoodsInout,
  queryProjectShouldIncPay,
  queryOlderProjectAdvances,
  queryOlderProjectDebts,
  queryProjectUnDistribute,
  queryProjectYsyfyj,
  type PmProject,
  type ProjectConfigAnswer,
} from '@/api/projects'
import { decimalAdd } from '@/utils/decimals'
import { projectSettings } from './config'
import { assignmentLists } from '../kit/assignment'
import { currentRecord } from '../kit/currentRecord'
import { isOperable } from '../kit/dataScope'
import { isHeld, loadList } from '../kit/heldList'
import { pagedList } from '../kit/pagedList'
import { useCompanyStore } from '../masterData/company'
import { ownerTabs } from '../owners/ownerTabs'
import { companyId } from '../session/user'

/** What projects are asked for to be given to members, or taken back from them. What is empty asks for nothing. */
export const defaultAssignmentQuery = () => ({
  beginRq: '',
  endRq: '',
  projectName: '',
  saleBuySelf: '',
  projectTypeId: '',
  dmPartnerId: '',
  userId: '',
  orderByAscDesc: '',
})

export type AssignmentAsked = ReturnType<typeof defaultAssignmentQuery>

/**
 * The "-" is never sent: the request of `queryData` drops `projectFinishDate` when it holds that
 * value, whereas an empty one goes out as an empty string. Keys repeated here would replace those
 * of `defaultAssignmentQuery`, as they come after the spread.
 */
const defaultProjectQuery = () => ({
  ...defaultAssignmentQuery(),
  projectShouldType: '',
  partnerName: '',
  invoiceYeType: '',
  /** "-": those that are running. Empty: all. */
  projectFinishDate: '-',
  isAvailable: '1',
})

export type ProjectsAsked = ReturnType<typeof defaultProjectQuery>

/**
 * Keyed by `saleBuySelf`; a value without an entry is shown as an empty text by `withTypes`.
 */
const kinds = { 1: '销售', 2: '采购', 3: '自有项目' }

/**
 * Must not be used by `needConfig` or what it calls, or each would wait for the other.
 */
async function withLookups<T>(answer: Promise<T>): Promise<T> {
  // The request has already been started by the caller, so all three run side by side. Only its
  // answer is returned; the other two are awaited for what they leave in the stores. If one of
  // them fails, the whole fails and no rows are shown.
  const [result] = await Promise.all([answer, useProjectStore().needConfig(), useCompanyStore().need('dmUsers', 'dmProjectTypes')])
  return result
}

/**
 * A function and not a constant, because the store is declared further down and its setting can
 * change when the configuration is loaded anew.
 */
const ownOnly = (): boolean => useProjectStore().conf.ownOnly

/** `extType1`: its kind; `extType2`: its category. */
export const withTypes = <Row extends Pick<PmProject, 'saleBuySelf' | 'projectTypeId'>>(row: Row) => ({
  ...row,
  extType1: kinds[row.saleBuySelf] ?? '',
  extType2: useCompanyStore().dmProjectTypes.find(({ dmId }) => dmId === row.projectTypeId)?.dmName ?? '',
})

/**
 * Reads the names and the `ownOnly` setting at the moment it runs, so it belongs behind
 * `withLookups`; run earlier, it would find no category and leave `extType2` empty.
 */
function projectRow(row: PmProject) {
  const { getUserNameShow } = useCompanyStore()
  return {
    ...withTypes(row),
    createUserName: getUserNameShow(row.createUserid),
    updateUserName: getUserNameShow(row.lastupdate_userId),
    lastupdateTime: row.lastupdate_time,
    extOperable: isOperable(row.createUserid, ownOnly(), false),
  }
}

export type ProjectRow = ReturnType<typeof projectRow>

/** The company's projects. Whoever changes one, or what it comes to, calls `outdate`. */
export const useProjectStore = defineStore('project', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    projectConfig: {} as Partial<ProjectConfigAnswer>,
    queryParams: defaultProjectQuery(),
    queryData: pagedList(
      (page: Page, { projectFinishDate, ...query }: ProjectsAsked) =>
        withLookups(queryProject({ ...query, ...(projectFinishDate !== '-' && { projectFinishDate }), ...page, companyId: companyId() })),
      (rows) => rows.map(projectRow),
    ),
    queryDistributeParams: defaultAssignmentQuery(),
    queryUnDistributeParams: defaultAssignmentQuery(),
    ...assignmentLists({
      distributed: (query: AssignmentAsked & Page) => withLookups(queryProjectDistribute({ ...query, companyId: companyId() })),
      assigned: (query: AssignmentAsked & Page) => withLookups(queryProjectUnDistribute({ ...query, companyId: companyId() })),
      idsOf: ({ nodbBelongToUserIds }) => nodbBelongToUserIds,
    }),
    ...ownerTabs({
      // `checkCode` is taken out of the rest and sent as `dmProjectIdCheckCode` instead, so it
      // doesn't go out under both names. A new request for `ownerTabs` needs the same renaming.
      journal: ({ checkCode, ...query }) => queryProjectBalance({ ...query, queryFrom: 'project', dmProjectIdCheckCode: checkCode }),
      debts: ({ checkCode, ...query }) => queryProjectShouldIncPay({ ...query, dmProjectIdCheckCode: checkCode }),
      olderDebts: ({ checkCode, ...query }) => queryOlderProjectDebts({ ...query, dmProjectIdCheckCode: checkCode }),
      advances: ({ checkCode, ...query }) => queryProjectYsyfyj({ ...query, dmProjectIdCheckCode: checkCode }),
      olderAdvances: ({ checkCode, ...query }) => queryOlderProjectAdvances({ ...query, dmProjectIdCheckCode: checkCode }),
      goods: ({ checkCode, ...query }) => queryProjectGoodsInout({ ...query, dmProjectIdCheckCode: checkCode }),
    }),
    /** A project as its form and its sheet show it. */
    detailData: currentRecord(async (dmProjectId: number) => {
      const { data } = await withLookups(pmGetProjectById({ companyId: companyId(), dmProjectId }))
      return projectRow(data)
    }),
    /** The tab of that page that is shown. */
    shownTab: 'info',
    /** What its own page tells of it. */
    projectDetail: currentRecord(async (dmProjectId: number) => {
      // Only `project` within the answer gets its type names; the other members are passed on as
      // they came.
      const { data } = await withLookups(getProjectDetailById({ companyId: companyId(), dmProjectId }))
      return { ...data, project: withTypes(data.project) }
    }),
  }),

  getters: {
    // Works before anything is loaded too: with an empty `projectConfig` the page size, for one,
    // falls back to 15.
    conf: ({ projectConfig }) => projectSettings(projectConfig),

    /** In yuan, over the rows that are there. */
    totals({ queryData }) {
      // `Number` turns an amount that comes as text into a number, "12.50" into 12.5, and null
      // into 0. A member that is missing from a row would give NaN and spoil its whole sum.
      const sum = (amount: keyof PmProject) => decimalAdd(...queryData.data.map((row) => Number(row[amount])))
      return {
        projectJe: sum('projectJe'),
        aldyIncJe: sum('sumIncShouldedJe4show'),
        shouldIncYe: sum('sumIncShouldYe4show'),
        aldyPayJe: sum('sumPayShouldedJe4show'),
        shouldPayYe: sum('sumPayShouldYe4show'),
        profit: sum('profitJe4show'),
        invoiceJe: sum('invoiceTotalJe'),
        invoiceYe: sum('notdbInvoiceYe'),
      }
    },
  },

  actions: {
    projectConfigLoad() {
      // The second argument is the name of the state member to fill, so renaming `projectConfig`
      // means changing it here as well.
      return loadList(this, 'projectConfig', async () => (await getProjectConfig(companyId())).data)
    },

    /** Loads the configuration only while there is none. */
    async needConfig() {
      // Every `withLookups` passes through here, so once the configuration is emptied the next
      // request that uses it loads it again.
      return isHeld(this.projectConfig) ? this.projectConfig : this.projectConfigLoad()
    },

    /** The next screen reads them anew. Lists do so whenever they are shown. */
    outdate() {
      // Both records can hold the same project in different shapes, so they are cleared together;
      // otherwise one page would go on showing the old values.
      this.detailData.clear()
      this.projectDetail.clear()
    },
  },
})
