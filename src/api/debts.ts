import type { CompanyConfig } from './kit'
import type { SettledBy } from '@/utils/optionTables'
import type { InvoiceLinkSummary } from './invoices'
import type { IncPay, JournalUserField, TakenAlong } from './journal'
import {
  configDocument,
  defineApi,
  post,
  type Agreed,
  type InCompany,
  type OlderOpen,
  type Page,
  type PagedResult,
  type Typed,
} from './kit'

export type { SettledBy }

/** A receivable (`shouldIncPay` 1) or a payable (-1). Amounts are in its own currency; ids are 0 where nothing is named. */
export interface ShouldIncPayRecord extends InvoiceLinkSummary, Deductions, Record<UserField | DebtName, string> {
  shouldIncPayId: number
  companyId: number
  shouldIncPay: IncPay
  /** `shouldIncPay` as other areas name it. */
  balanceIncPay: IncPay
  /** "应收" or "应付" */
  nodbIncPayTitle: string
  nodbIncPayStr: 'inc' | 'pay'
  checkcode: string
  shouldCode: string
  ywjyRq: string
  shouldRq: string
  shouldJe: number
  /** What is still open: the amount less deductions and settlements. */
  shouldYe: number
  /** What was settled. */
  shouldedJe: number
  /** Of that, what is its share of the settlements of the record that it was merged into. */
  settledByParentJe: number
  shouldZy: string
  dmBalanceKmId: number
  parentDmBalanceKmId: number
  dmPartnerId: number
  dmProjectId: number
  dmDeptId: number
  employeeId: number
  dmSalermanId: number
  balanceHwId: number
  balanceSl: number | null
  balanceDj: number | null
  reportYearMonth: string | null
  reportYearMonthShow: 0 | 1
  dmMoneyRateId: number
  /** Yuan for one unit of its currency. */
  notdbMoneyRate: number
  notdbMoneyJldw: string
  subendBj: number
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  shouldPics: string
  accountId: number
  /** 1: merged from others, its children. */
  hasChildRecord: 0 | 1
  createUserid: number
  createTime: string
  lastupdate_userId: number
  lastupdateUserid: number
  lastupdateTime: string
  /** When money was last received or paid for it. */
  lastBalanceRq: string | null
  /** In yuan. */
  notdbShouldJe: number
  notdbShouldYe: number
  notdbSubendJeMdlt: number
  notdbSubendJeKsxf: number
  notdbSubendJeQtfy: number
}

/** What is let off: odd amounts, fees and other charges with a note. */
export interface Deductions {
  subendJeMdlt: number
  subendJeKsxf: number
  subendJeQtfy: number
  subendQtsm: string
}

type UserField = `userField${1 | 2 | 3 | 4 | 5}`
type DebtName = `${'partner' | 'balanceKm' | 'project' | 'dept' | 'employee' | 'salerman' | 'balanceHw'}NameOnlyShow`

export interface ShouldIncPayDetail {
  record: ShouldIncPayRecord
  /** What it was merged into. */
  parent: ShouldIncPayRecord | null
  childList: ShouldIncPayRecord[]
  /** Of a merged record: the projects that it was made of. */
  projects: OpenProject[]
}

/** What is still open for a project, in the record's currency. */
export interface OpenProject {
  dmProjectId: number
  je: number
}

type Ids = Typed | Typed[]

/** Names one record and its side. */
export interface OneDebt extends InCompany {
  shouldIncPayId: number
  shouldIncPay: IncPay
}

type Named = 'accountId' | 'dmBalanceKmId' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId' | 'dmSalermanId' | 'balanceHwId'
type Range<Name extends string> = `begin${Name}` | `end${Name}`

export interface ShouldIncPayListQuery
  extends InCompany, Page, Partial<Record<Named, Ids>>, Partial<Record<Range<'BalanceSl' | 'BalanceDj'>, Typed>> {
  /** What `beginShouldRq` and `endShouldRq` mean: "0" or "" due, "1" booking, "2" last change, "-1" business date. */
  shouldRqOrCreateRq?: Typed
  beginShouldRq?: string
  endShouldRq?: string
  beginYwjyRq?: string
  endYwjyRq?: string
  beginReportYearMonth?: string
  endReportYearMonth?: string
  /** "0" all, "-1" not zero, else more than this (1: more than 0). */
  queryShouldYeType?: Typed
  notdbInvoiceYeType4Query?: Typed
  /** 1 or none: records that aren't merged into another. 0: records that have no children. */
  hasChildRecord?: Typed
  shouldZy?: string
}

export interface ExternalDebtQuery extends ShouldIncPayListQuery {
  shouldIncPay?: Typed
  userId?: Typed
}

type Picked = 'dmBalanceKmId' | 'dmPartnerId' | 'dmDeptId' | 'employeeId' | 'dmProjectId' | 'createUserId' | 'dmMoneyRateId'
type Detailed = 'dmSalermanId' | 'balanceHwId' | 'balanceSl' | 'balanceDj'

/** What the forms send. In an update, what is left out is cleared, but for the deductions: they have a request of their own. */
export interface ShouldIncPayFields
  extends
    InCompany,
    Partial<Record<Picked | Detailed | UserField, Typed>>,
    Partial<Record<'shouldCode' | 'employeeName' | 'reportYearMonth' | 'shouldRq' | 'shouldZy' | 'shouldPics', string>> {
  shouldIncPay: IncPay
  ywjyRq: string
  shouldJe: Typed
  reportYearMonthShow?: Typed
}

export interface ShouldIncPayConfigAnswer {
  companyConfig: CompanyConfig & { jsonDatas: Record<string, string | number> }
  /** By number, only those in use. */
  incUserFieldMap: Record<string, JournalUserField>
  payUserFieldMap: Record<string, JournalUserField>
}
export interface ShouldIncPayCancelRecord {
  cancelId: number
  shouldIncPayId: number
  shouldIncPay: IncPay
  ywType: SettledBy
  /** 0 with "OTHER". */
  ywId: number
  ywTitle: string
  cancelRq: string
  cancelJe: number
  /** In yuan. */
  notdbCancelJe: number
  dmMoneyRateId: number
  notdbMoneyRate: number
  notdbMoneyJldw: string
  cancelBz: string
  cancelPics: string
  createTime: string
  lastupdateUserid: number
  lastupdateTime: string
}

/** The entry that was booked for a settlement, and pays nothing else. */
export interface BookedEntry {
  /** It can get another amount with the settlement. */
  mayFollow: boolean
  isReconciled: boolean
  /** Left out for who may not change it. */
  je?: number
  moneyJldw: string
}

/** A settlement in the reports, with what it settles. */
export interface ReportedCancel extends ShouldIncPayCancelRecord {
  balanceIncPay: IncPay
  mainShouldIncPay: ShouldIncPayRecord
}

/** Follows the marker "(-1)" in a refusal that may be overruled: what the picked record is used for, each by its kind and number. */
export interface UsedElsewhere {
  message: string
  entity: { cancelJe: number; mainShouldIncPay: { nodbIncPayTitle: string; shouldCode: string } }[]
}

interface Pick4Cancel extends OneDebt, Agreed {
  ywType: Exclude<SettledBy, 'OTHER'>
  ywId: number
  ywIdCheckCode: string
  shouldIncPayIdCheckCode: string
}

interface Seen {
  /** The balance that the user has seen: refused when it has changed. */
  seenShouldYe?: Typed
}

interface CancelFields extends OneDebt, Seen {
  shouldIncPayIdCheckCode: string
  cancelJe: Typed
  dmMoneyRateId: Typed
  ywType: SettledBy
  ywTitle: string
  cancelRq: string
  cancelBz: string
  cancelPics?: string
}

/** Money received or paid: books an entry, which settles the record. */
interface CancelBalanceFields extends OneDebt, Seen, Partial<Record<UserField, Typed>> {
  /** In the record's currency, like the shares of projects. */
  balanceJe: Typed
  balanceRq: string
  balanceZy: string
  endBj: 1
  endMdlt: Typed
  endKsxf: Typed
  endQtfy: Typed
  endQtsm: string
  accountId?: Typed
  /** For what is given back. */
  dmBalanceKmId?: Typed
  isMultiProject?: 0 | 1
  dmProjectId?: Typed
  multiProjectJson?: string
  balancePics?: string
  requestKey?: string
}

interface ReportQuery extends InCompany {
  beginRq: string
  endRq: string
  /** "createRq": by the day of entry. */
  rqType?: string
}
interface PartnersQuery extends ReportQuery {
  dmPartnerIds_or_null: Ids
}
interface PartnerQuery extends ReportQuery {
  shouldIncPay: Typed
  /** 0: records without a partner. */
  dmPartnerId: Ids
}

/** Of one partner and side, in yuan. */
export interface DebtReportRow {
  dmPartnerId: number
  dmPartnerName: string
  shouldIncPay: IncPay
  shouldJe: number
  shouldYe: number
}
export interface CancelReportRow {
  dmPartnerId: number
  dmPartnerName: string
  shouldIncPay: IncPay
  sumCancelJe: number
  /** Of that, by journal entries. */
  sumCancelJe_balance: number
}

const document = configDocument('ccc_should_inc_pay_jsons')

export const {
  shouldIncPayConfigGet,
  shouldIncPayConfigSet,
  getShouldIncPayConfig,
  queryShouldInc,
  queryOlderDebts,
  queryShouldPay,
  queryShouldIncPayFromExternal,
  getAllShouldIncPayById,
  createShouldIncPay,
  updateShouldIncPay,
  updateSubEnd,
  removeShouldIncPay,
  getMaxShouldIncPayCode,
  mergeShouldIncPay,
  nnMergeShouldIncPay,
  removeMergeFormShouldIncPay,
  refreshShouldIncPayJe,
  getShouldIncPayCancelList,
  cancelShouldIncPayBySelectYw,
  createShouldIncPayCancelBalance,
  cancelShouldIncPayByOther,
  getShouldIncPayCancelById,
  updateShouldIncPayCancel,
  removeShouldIncPayCancel,
  queryShouldIncPayReport,
  queryShouldIncPayReportDetail,
  queryShouldIncPayCancelReport,
  queryShouldIncPayCancelReportDetail,
  queryShouldIncPayCancelReportDetailGridPage,
} = defineApi({
  ShouldIncPayConfigGet: document.get,
  ShouldIncPayConfigSet: document.set,
  GetShouldIncPayConfig: post<[companyId: number], ShouldIncPayConfigAnswer>()('/api/should-inc-pay/get-config', (companyId) => ({
    companyId,
  })),

  QueryShouldInc: post<ShouldIncPayListQuery, PagedResult<ShouldIncPayRecord>>()('/api/should-inc-pay/inc-query'),
  QueryShouldPay: post<ShouldIncPayListQuery, PagedResult<ShouldIncPayRecord>>()('/api/should-inc-pay/pay-query'),
  queryOlderDebts: post<Omit<ShouldIncPayListQuery, keyof Page> & { shouldIncPay: IncPay }, OlderOpen[]>()(
    '/api/should-inc-pay/query-older',
    { catch: true },
  ),
  QueryShouldIncPayFromExternal: post<ExternalDebtQuery, PagedResult<ShouldIncPayRecord>>()('/api/should-inc-pay/query-from-external'),
  GetAllShouldIncPayById: post<OneDebt, ShouldIncPayDetail>()('/api/should-inc-pay/get-all-by-id'),
  CreateShouldIncPay: post<ShouldIncPayFields & { requestKey?: string }, { shouldIncPayId: number }>()('/api/should-inc-pay/create'),
  UpdateShouldIncPay: post<ShouldIncPayFields & Seen & TakenAlong & { shouldIncPayId: number }, undefined>()('/api/should-inc-pay/update'),
  UpdateSubEnd: post<InCompany & Seen & { shouldIncPayId: number; mdlt: Typed; ksxf: Typed; qtfy: Typed; qtsm: string }, undefined>()(
    '/api/should-inc-pay/update-sub-end',
  ),
  RemoveShouldIncPay: post<InCompany & { shouldIncPayId: number }, undefined>()('/api/should-inc-pay/remove', { catch: true }),
  GetMaxShouldIncPayCode: post<InCompany & { shouldIncPay: IncPay }, string>()('/api/should-inc-pay/get-max-code'),

  /** The ids are joined by commas. */
  MergeShouldIncPay: post<InCompany & { shouldIncPay: IncPay; shouldIncPayIds: string }, { shouldIncPayId: number }>()(
    '/api/should-inc-pay/merge',
  ),
  NnMergeShouldIncPay: post<OneDebt, undefined>()('/api/should-inc-pay/un-merge'),
  RemoveMergeFormShouldIncPay: post<
    InCompany & { shouldIncPay: IncPay; parentShouldIncPayId: number; shouldIncPayIds: Typed },
    undefined
  >()('/api/should-inc-pay/remove-merge-item'),
  RefreshShouldIncPayJe: post<OneDebt, undefined>()('/api/should-inc-pay/refresh-je'),

  GetShouldIncPayCancelList: post<OneDebt, ShouldIncPayCancelRecord[]>()('/api/should-inc-pay/cancel-list'),
  CancelShouldIncPayBySelectYw: post<Pick4Cancel, undefined>()('/api/should-inc-pay/cancel-by-selected-yw', { catch: true }),
  CreateShouldIncPayCancelBalance: post<CancelBalanceFields, undefined>()('/api/should-inc-pay/cancel-balance-create'),
  CancelShouldIncPayByOther: post<CancelFields & { requestKey?: string }, undefined>()('/api/should-inc-pay/cancel-other-create'),
  GetShouldIncPayCancelById: post<InCompany & { cancelId: number }, ShouldIncPayCancelRecord & { booked?: BookedEntry }>()(
    '/api/should-inc-pay/cancel-get-by-id',
  ),
  /** `withEntry`: the entry that was booked for it gets the same amount. */
  UpdateShouldIncPayCancel: post<CancelFields & { cancelId: number; ywId: number; withEntry?: boolean }, undefined>()(
    '/api/should-inc-pay/cancel-update',
  ),
  RemoveShouldIncPayCancel: post<InCompany & { cancelId: number }, undefined>()('/api/should-inc-pay/cancel-remove'),

  QueryShouldIncPayReport: post<PartnersQuery, { sip_report_month_list_ys: DebtReportRow[]; sip_report_month_list_yf: DebtReportRow[] }>()(
    '/api/should-inc-pay/report-main',
  ),
  QueryShouldIncPayReportDetail: post<PartnerQuery, ShouldIncPayRecord[]>()('/api/should-inc-pay/report-detail'),
  QueryShouldIncPayCancelReport: post<
    PartnersQuery,
    { sip_report_month_cancel_ys: CancelReportRow[]; sip_report_month_cancel_yf: CancelReportRow[] }
  >()('/api/should-inc-pay/report-cancel-main'),
  QueryShouldIncPayCancelReportDetail: post<PartnerQuery, { list_cancel: ReportedCancel[] }>()('/api/should-inc-pay/report-cancel-detail'),
  QueryShouldIncPayCancelReportDetailGridPage: post<
    Partial<PartnerQuery> & InCompany & Partial<Page> & { ywType?: string },
    PagedResult<ReportedCancel>
  >()('/api/should-inc-pay/report-cancel-detail-gridpage'),
})
