import { defineStore } from 'pinia'
import {
  getApplyById,
  getApplyConfig,
  queryApply,
  queryOlderApply,
  queryApplyCnfk,
  queryApplyCnfkBalance,
  queryOlderApplications,
  type ApplyConfig,
  type ApplyRecord,
} from '@/api/applications'
import type { Page } from '@/api/kit'
import { decimalAdd } from '@/utils/decimals'
import { defaultApplyQuery, defaultCnfkQuery, type ApplicationsAsked, type CnfkAsked } from './query'
import { approvalNames, approvalTemplates, currentApproval, withApproval, type NamedTemplate } from '../approvals'
import { externalRow } from '../journal/rows'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { withOlder } from '../kit/older'
import { pagedList } from '../kit/pagedList'
import { useCompanyStore } from '../masterData/company'
import { useUserStore } from '../session/user'

const inMenu = () => ({ companyId: useUserStore().getCurrentCompanyId(), applyMenu: 'M' as const })

/** Records are shown with the names of what they name. */
async function withNames<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, useCompanyStore().need('dmUsers', 'dmPartners', 'dmProjects', 'dmDepts')])
  return result
}

function applyRow(row: ApplyRecord) {
  const { getUserNameShow, getDmProjectName, getDmPartnerName, getDmDeptName } = useCompanyStore()
  return {
    ...row,
    ...approvalNames(row),
    handedTime: row.applySpTime,
    moneyJldw: row.notdbMoneyJldw,
    dmProjectName: getDmProjectName(row.dmProjectId),
    dmPartnerName: getDmPartnerName(row.dmPartnerId),
    dmDeptName: getDmDeptName(row.dmDeptId),
    createUserName: getUserNameShow(row.createUserid),
    updateUserName: getUserNameShow(row.lastupdate_userId),
    applyUserName: getUserNameShow(row.applyUserid),
  }
}

export type ApplyRow = ReturnType<typeof applyRow>

/**
 * Fund applications, their approval and their payment. What is opened is asked for by its id, and holds nothing of
 * another one. Whoever changes an application calls `outdate`.
 */
export const useApplyStore = defineStore('apply', {
  state: () => ({
    applyConfig: {} as Partial<ApplyConfig>,
    queryParams: defaultApplyQuery(),
    queryData: pagedList(
      (page: Page, query: ApplicationsAsked) => {
        const { beginRq } = query
        return withNames(
          withOlder(queryApply({ ...query, ...page, ...inMenu() }), page, beginRq, () => queryOlderApply({ beginRq, ...inMenu() })),
        )
      },
      (rows) => rows.map(applyRow),
    ),
    /** What the cashier has to pay, or has paid. */
    queryCnfkParams: defaultCnfkQuery(),
    queryCnfkData: pagedList(
      (page: Page, query: CnfkAsked) => {
        const asked = { ...query, ...inMenu() }
        return withNames(withOlder(queryApplyCnfk({ ...asked, ...page }), page, query.beginRq, () => queryOlderApplications(asked)))
      },
      (rows) => rows.map(applyRow),
    ),
    detailData: currentRecord(async (applyId: number) => {
      const { data } = await withNames(getApplyById({ ...inMenu(), applyId }))
      return applyRow(data.apply)
    }),
    /** By its `shenpiId`. */
    shenpiData: currentApproval(),
    templateList: [] as NamedTemplate[],
    /** The entries that pay an application. */
    balanceList: currentRecord(async (applyId: number) => {
      const { data } = await withNames(queryApplyCnfkBalance({ ...inMenu(), applyId }))
      return data.map((row) => ({ ...externalRow(row, {}), balanceType: row.balanceType }))
    }),
    /** What was filled in for a new application. */
    formModel: {} as object,
  }),

  getters: {
    /** Of the rows that are there, whatever their currency. */
    totalApplyJe: ({ queryData }) => decimalAdd(...queryData.data.map(({ applyJe }) => applyJe)),
  },

  actions: {
    async applyConfigLoad() {
      if (isHeld(this.applyConfig)) return this.applyConfig
      return loadList(this, 'applyConfig', async () => (await getApplyConfig(inMenu().companyId)).data)
    },

    templateListLoad() {
      return loadList(this, 'templateList', () => approvalTemplates('APPLY_M'))
    },

    applicationLoad(applyId: number) {
      return withApproval(this.detailData, this.shenpiData, applyId)
    },

    /** The next screen reads them anew. Lists do so whenever they are shown. */
    outdate() {
      for (const record of [this.detailData, this.shenpiData, this.balanceList]) record.clear()
    },
  },
})
