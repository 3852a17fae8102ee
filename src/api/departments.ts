import type { YsyfyjQuery, YsyfyjRecord } from './advances'
import type { CompanyConfig } from './kit'
import type { ExternalDebtQuery, ShouldIncPayRecord } from './debts'
import type { GoodsInoutQuery, OwnedGoodsInout } from './goods'
import type { JournalExternalQuery, OwnedBalance } from './journal'
import { configDocument, defineApi, post, takeBack, type InCompany, type OlderOpen, type Page, type PagedResult, type Typed } from './kit'
import type { DmAccount, DmDept } from './masterData'

/** A department as those see it who run it. */
export type DeptManageRecord = DmDept

/** What a department took in and paid out, in yuan. Not rounded, to be added up. */
export interface DeptStatistics {
  sum_jf: number
  sum_df: number
}

/** One department with one of those who look after it. */
type AssignedDept = DeptManageRecord & { belongtoUserId: number }

/** `accountYe` is in yuan. */
export type DeptAccount = DmAccount & { accountMasterNames: string; createUserid: number; createTime: string }

interface AssignmentQuery extends InCompany, Page {
  deptName?: string
  /** Who looks after it. */
  userId?: Typed
}

/** The owner of a tab is known by its check code; an id narrows further. */
interface OfDept {
  dmDeptIdCheckCode: string
}

const configCode = 'ccc_dept_jsons'

export const {
  deptConfigSet,
  getDeptConfig,
  queryDept,
  queryDeptDistribute,
  updateDeptDistribute,
  queryDeptUnDistribute,
  updateDeptUnDistribute,
  queryDeptBalance,
  queryDeptShouldIncPay,
  queryOlderDeptDebts,
  queryOlderDeptAdvances,
  queryDeptYsyfyj,
  queryDeptGoodsInout,
  queryDeptAccount,
} = defineApi({
  DeptConfigSet: configDocument(configCode).set,
  getDeptConfig: post<[companyId: number], { deptConfig: CompanyConfig }>()('/api/dept-manage/get-config', (companyId) => ({
    companyId,
    configCode,
  })),
  /** `isAvailable`: empty all, 1 in use, 0 stopped. The statistics are those of the range, or of all time, by department. */
  queryDept: post<
    InCompany & Page & { isAvailable: Typed; deptName?: string; beginRq?: string; endRq?: string },
    { deptList: PagedResult<DeptManageRecord>; accountBalanceStaticsMap: Record<string, DeptStatistics> }
  >()('/api/dept-manage/query'),

  queryDeptDistribute: post<AssignmentQuery, { deptList: PagedResult<DeptManageRecord>; deptIdUserIdsMap: Record<string, number[]> }>()(
    '/api/dept-manage/distribute-query',
  ),
  /** The ids are joined by commas. */
  updateDeptDistribute: post<InCompany & { userId: Typed; dmDeptIds: string }, undefined>()('/api/dept-manage/distribute-save'),
  queryDeptUnDistribute: post<AssignmentQuery, PagedResult<AssignedDept>>()('/api/dept-manage/un-distribute-query'),
  updateDeptUnDistribute: takeBack('/api/dept-manage/un-distribute-save'),

  queryDeptBalance: post<JournalExternalQuery & OfDept, PagedResult<OwnedBalance>>()('/api/dept-manage/balance-query'),
  queryDeptShouldIncPay: post<ExternalDebtQuery & OfDept, PagedResult<ShouldIncPayRecord>>()('/api/dept-manage/should-inc-pay-query'),
  queryOlderDeptDebts: post<Omit<ExternalDebtQuery, keyof Page> & OfDept, OlderOpen[]>()('/api/dept-manage/should-inc-pay-query-older', {
    catch: true,
  }),
  queryOlderDeptAdvances: post<Omit<YsyfyjQuery, keyof Page> & OfDept, OlderOpen[]>()('/api/dept-manage/ys-yf-yj-query-older', {
    catch: true,
  }),
  queryDeptYsyfyj: post<YsyfyjQuery & OfDept, PagedResult<YsyfyjRecord>>()('/api/dept-manage/ys-yf-yj-query'),
  queryDeptGoodsInout: post<GoodsInoutQuery & OfDept, PagedResult<OwnedGoodsInout>>()('/api/dept-manage/goods-inout-query'),
  /** Not paged. */
  queryDeptAccount: post<
    InCompany & OfDept & Partial<Record<'accountType' | 'dmPartnerId' | 'userId' | 'dmDeptId', Typed>>,
    DeptAccount[]
  >()('/api/dept-manage/account-query'),
})
