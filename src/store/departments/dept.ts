/*
 * Keeps the departments of a company with their sums, the users they are assigned to, their
 * accounts and the tabs of their records. The lists of departments and accounts pass their
 * requests through `withLookups`, so that settings and user names are there before rows are made.
 * Answers that carry extra data in a map by department id are folded into plain rows first. The
 * configuration is shared by all of this: `conf` reads it, and `ownOnly` passes it on to each
 * department row.
 */
import { defineStore } from 'pinia'
import type { CompanyConfig } from '@/api/kit'
import {
  getDeptConfig,
  queryDept,
  queryDeptAccount,
  queryDeptBalance,
  queryDeptDistribute,
  queryDeptGoodsInout,
  queryDeptShouldIncPay,
  queryOlderDeptAdvances,
  queryOlderDeptDebts,
  queryDeptUnDistribute,
  queryDeptYsyfyj,
  type DeptAccount,
  type DeptManageRecord,
  type DeptStatistics,
} from '@/api/departments'
import type { Page } from '@/api/kit'
import { decimalAdd } from '@/utils/decimals'
import { documentOf, isOn } from '@/utils/optionTables'
import { assignmentLists } from '../kit/assignment'
import { isOperable } from '../kit/dataScope'
import { isHeld, loadList } from '../kit/heldList'
import { pagedList, wholeList } from '../kit/pagedList'
import { useCompanyStore } from '../masterData/company'
import { ownerTabs, type Owned } from '../owners/ownerTabs'
import { companyId } from '../session/user'

/** What departments are asked for. What is empty asks for nothing. */
export const defaultDeptQuery = () => ({ beginRq: '', endRq: '', deptName: '', isAvailable: '1' })

export type DeptsAsked = ReturnType<typeof defaultDeptQuery>

export const defaultAssignmentQuery = () => ({ deptName: '', userId: '' })

export type AssignmentAsked = ReturnType<typeof defaultAssignmentQuery>

async function withLookups<T>(answer: Promise<T>): Promise<T> {
  // The request and both lookups run side by side, and the answer is handed on only when all three
  // are done. If one of them fails, the load fails with it.
  const [result] = await Promise.all([answer, useDeptStore().needConfig(), useCompanyStore().need('dmUsers')])
  return result
}

/**
 * The return type is written out because the store is made of rows that call this: an inferred
 * type would depend on the store's own.
 */
const ownOnly = (): boolean => useDeptStore().conf.ownOnly

/**
 * Asks only for the two user ids and keeps all other fields, so departments and accounts can share
 * it.
 */
function withUsers<Row extends Pick<DeptManageRecord, 'createUserid' | 'lastupdate_userId'>>(row: Row) {
  const { getUserNameShow } = useCompanyStore()
  return { ...row, createUserName: getUserNameShow(row.createUserid), updateUserName: getUserNameShow(row.lastupdate_userId) }
}

const accountRow = (row: DeptAccount) => withUsers(row)

export type AccountRow = ReturnType<typeof accountRow>

/** A department with what it took in and paid out. */
function deptRow(row: DeptManageRecord & DeptStatistics) {
  return {
    ...withUsers(row),
    extOperable: isOperable(row.createUserid, ownOnly(), false),
  }
}

export type DeptRow = ReturnType<typeof deptRow>

/** The company's departments as those see them who run them. */
export const useDeptStore = defineStore('dept', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    deptConfig: {} as { deptConfig?: CompanyConfig },
    queryParams: defaultDeptQuery(),
    queryData: pagedList(
      async (page: Page, query: DeptsAsked) => {
        // The departments come as a page, with their sums beside it in a map. Only the page is
        // passed on, its rows completed, and the rest of the answer stays as it was.
        const { data, ...answer } = await withLookups(queryDept({ ...query, ...page, companyId: companyId() }))
        const { deptList, accountBalanceStaticsMap: sums } = data
        // A department that the map doesn't have gets 0 for both sums. Without that, `totals`
        // would turn the absent values into NaN.
        const rows = deptList.data.map((row) => ({ ...row, ...(sums[row.dmDeptId] ?? { sum_jf: 0, sum_df: 0 }) }))
        return { ...answer, data: { ...deptList, data: rows } }
      },
      (rows) => rows.map(deptRow),
    ),
    queryDistributeParams: defaultAssignmentQuery(),
    queryUnDistributeParams: defaultAssignmentQuery(),
    ...assignmentLists({
      async distributed(query: AssignmentAsked & Page) {
        const { data, ...answer } = await withLookups(queryDeptDistribute({ ...query, companyId: companyId() }))
        const { deptList, deptIdUserIdsMap: managers } = data
        // A department without an entry gets an empty array, so `idsOf` has a list to return for
        // it too.
        const rows = deptList.data.map((row) => ({ ...row, belongToUserIds: managers[row.dmDeptId] ?? [] }))
        return { ...answer, data: { ...deptList, data: rows } }
      },
      assigned: (query: AssignmentAsked & Page) => withLookups(queryDeptUnDistribute({ ...query, companyId: companyId() })),
      idsOf: ({ belongToUserIds }) => belongToUserIds,
    }),
    ...ownerTabs({
      // The tabs call the code `checkCode`, while the requests for departments take it as
      // `dmDeptIdCheckCode`. It is taken out of the query and sent under that key alone, here and
      // in the other tabs.
      journal: ({ checkCode, ...query }) => queryDeptBalance({ ...query, dmDeptIdCheckCode: checkCode }),
      debts: ({ checkCode, ...query }) => queryDeptShouldIncPay({ ...query, dmDeptIdCheckCode: checkCode }),
      olderDebts: ({ checkCode, ...query }) => queryOlderDeptDebts({ ...query, dmDeptIdCheckCode: checkCode }),
      advances: ({ checkCode, ...query }) => queryDeptYsyfyj({ ...query, dmDeptIdCheckCode: checkCode }),
      olderAdvances: ({ checkCode, ...query }) => queryOlderDeptAdvances({ ...query, dmDeptIdCheckCode: checkCode }),
      goods: ({ checkCode, ...query }) => queryDeptGoodsInout({ ...query, dmDeptIdCheckCode: checkCode }),
    }),
    /** The tab of its page that is shown. */
    shownTab: '',
    queryAccountParams: { checkCode: '', dmDeptId: '' as string | number },
    queryAccountData: wholeList(
      ({ checkCode, dmDeptId }: Owned & { dmDeptId: string | number }) =>
        withLookups(queryDeptAccount({ companyId: companyId(), dmDeptId, dmDeptIdCheckCode: checkCode })),
      (rows) => rows.map(accountRow),
    ),
  }),

  getters: {
    // The state holds the whole answer, whose inner field has the same name. Until it is loaded,
    // `documentOf` is given undefined.
    conf({ deptConfig: { deptConfig } }) {
      const document = documentOf(deptConfig?.configValue)
      /** Members may change only what they or their group have recorded. */
      return { ownOnly: isOn(document.edit_self) }
    },

    /** In yuan, over the rows that are there. */
    totals({ queryData }) {
      // The pair comes out in the order of the keys. Rows with `sum_jf` 100 and 50 and `sum_df` 30
      // and 0 give 150, 30 and a balance of 120.
      const [balanceJfTotal, balanceDfTotal] = (['sum_jf', 'sum_df'] as const).map((sum) =>
        decimalAdd(...queryData.data.map((row) => Number(row[sum]))),
      )
      return { balanceJfTotal, balanceDfTotal, balanceTotal: decimalAdd(balanceJfTotal, -balanceDfTotal) }
    },
  },

  actions: {
    deptConfigLoad() {
      return loadList(this, 'deptConfig', async () => (await getDeptConfig(companyId())).data)
    },

    /** Loads the configuration only while there is none. */
    async needConfig() {
      // `withLookups` comes through here with each load, so emptying `deptConfig` is enough to
      // have it read again.
      return isHeld(this.deptConfig) ? this.deptConfig : this.deptConfigLoad()
    },
  },
})
