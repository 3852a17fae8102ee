import type { CompanyConfig } from './kit'
import type { Deductions } from './debts'
import type { ExternalBalance, IncPay, TakenAlong } from './journal'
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

/** An advance received (`balanceIncPay` 1) or paid (-1). Amounts are in its own currency; ids are 0 where nothing is named. */
export interface YsyfyjRecord extends Deductions {
  ysyfyjId: number
  companyId: number
  checkcode: string
  ysyfyjCode: string
  balanceIncPay: IncPay
  /** 1: entered by hand when the books were opened, not made up of journal entries. */
  initYsyfyj: 0 | 1
  ywjyRq: string
  ysyfyjJe: number
  /** What is left of it. */
  ysyfyjYe: number
  /** What it has settled of receivables and payables. */
  settledJe: number
  ysyfyjTypeId: number
  dmPartnerId: number
  employeeId: number
  employeeName: string
  dmProjectId: number
  dmDeptId: number
  ysyfyjZy: string
  subendBj: number
  subendRq: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  ysyfyjPics: string
  dmMoneyRateId: number
  /** Yuan for one unit of its currency. */
  notdbMoneyRate: number
  notdbMoneyJldw: string
  createUserid: number
  createTime: string
  lastupdate_userId: number
  lastupdateUserid: number
  lastupdateTime: string
  partnerName: string
  projectName: string
  deptName: string
}

/** What an advance is written off against: a journal entry, a claim, an asset, or something that only the write-off tells of. */
export type WrittenOffBy = 'BALANCE' | 'BAOXIAO' | 'ASSETS' | 'OTHER'

export interface YsyfyjCancelRecord {
  cancelId: number
  ysyfyjId: number
  ywType: WrittenOffBy
  /** 0 with "OTHER". */
  ywId: number
  ywTitle: string
  cancelRq: string
  cancelJe: number
  cancelBz: string
  cancelPics: string
  dmMoneyRateId: number
  notdbMoneyRate: number
  notdbMoneyJldw: string
  lastupdateUserid: number
  lastupdateTime: string
}

interface OneAdvance extends InCompany {
  ysyfyjId: number
}

interface Seen {
  /** The balance that the user has seen: refused when it has changed. */
  seenYsyfyjYe?: Typed
}

type Dates = `${'begin' | 'end'}${'YwjyRq' | 'Rq' | 'BalanceRq'}`
type Named = 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId' | 'accountId' | 'ysyfyjTypeId' | 'balanceIncPay'

export interface YsyfyjQuery extends InCompany, Page, Partial<Record<Dates, string>>, Partial<Record<Named, Typed>> {
  ysyfyjZy?: string
  /** "0" all, "-1" not zero, "-2" zero, else more than this (1: more than 0). */
  queryYsyfyjYeType?: Typed
  /** What the dates mean: "" business date, "1" booking, "2" last change. */
  ywjyRqOrCreateRq?: Typed
}

type Optional = 'dmPartnerId' | 'dmDeptId' | 'employeeId' | 'dmProjectId'

/**
 * What the forms send; what is left out is cleared, but for the deductions: they have a request of their own. Amount and
 * currency count for opening records.
 */
export interface YsyfyjFields extends OneAdvance, Partial<Record<Optional | 'ysyfyjJe' | 'dmMoneyRateId' | 'initYsyfyj', Typed>> {
  ysyfyjTypeId: Typed
  ywjyRq: string
  balanceIncPay: IncPay
  ysyfyjZy: string
  ysyfyjPics: string
  ysyfyjCode?: string
  employeeName?: string
}

interface LinkedEntry extends OneAdvance {
  ysyfyjCheckCode: string
  balanceId: number
  balanceCheckCode: string
}

interface CancelFields extends OneAdvance, Seen {
  cancelId?: number
  ywType: WrittenOffBy
  ywId: number
  ywTitle: string
  cancelRq: string
  cancelJe: Typed
  dmMoneyRateId: Typed
  cancelBz: string
  cancelPics?: string
  requestKey?: string
}

const document = configDocument('ccc_ysyfyj_jsons')
const ofCompany = (companyId: number) => ({ companyId })

export const {
  ysyfyjConfigGet,
  ysyfyjConfigSet,
  getYsyfyjConfig,
  queryYsyf,
  queryOlderAdvances,
  queryYsyfyjFromExternal,
  getYsyfyjById,
  updateYsyfyj,
  updateYsyfyjSubEnd,
  refreshYe,
  getMaxYsyfyjCode,
  createInIt,
  mergeYsyfyj,
  removeYsyfyj,
  countBalanceYsyfyj,
  getBalanceYsyfyj,
  creatYsyf,
  getBalanceContactYsyf,
  addBalanceToYsyfyj,
  removeBalanceFromYsyfyj,
  cancelYsyfyj,
  getCancelYsyfyj,
  getCancelYsyfyjById,
  createOrUpdateOtherCancel,
  removeCancelFromYsyfyj,
  getYsyfyjByCancelId,
} = defineApi({
  YsyfyjConfigGet: document.get,
  YsyfyjConfigSet: document.set,
  GetYsyfyjConfig: post<[companyId: number], { companyConfig: CompanyConfig }>()('/api/ysyfyj/get-config', ofCompany),

  QueryYsyf: post<YsyfyjQuery, PagedResult<YsyfyjRecord>>()('/api/ysyfyj/query'),
  queryOlderAdvances: post<Omit<YsyfyjQuery, keyof Page>, OlderOpen[]>()('/api/ysyfyj/query-older', { catch: true }),
  QueryYsyfyjFromExternal: post<YsyfyjQuery, PagedResult<YsyfyjRecord>>()('/api/ysyfyj/query-from-external'),
  GetYsyfyjById: post<OneAdvance, YsyfyjRecord>()('/api/ysyfyj/get-by-id'),
  UpdateYsyfyj: post<YsyfyjFields & Seen & TakenAlong, undefined>()('/api/ysyfyj/update'),
  UpdateYsyfyjSubEnd: post<OneAdvance & Seen & { mdlt: Typed; ksxf: Typed; qtfy: Typed; qtsm: string }, undefined>()(
    '/api/ysyfyj/update-sub-end',
  ),
  RefreshYe: post<OneAdvance, YsyfyjRecord>()('/api/ysyfyj/refresh-ye'),
  GetMaxYsyfyjCode: post<InCompany & { incPay: IncPay }, string>()('/api/ysyfyj/get-max-code'),
  /** An opening record, empty until it is edited. */
  CreateInIt: post<Partial<YsyfyjFields> & InCompany & { balanceIncPay: IncPay; requestKey?: string }, YsyfyjRecord>()(
    '/api/ysyfyj/create-init',
  ),
  /** The ids are joined by commas. */
  MergeYsyfyj: post<InCompany & { ysyfyjIds: string }, undefined>()('/api/ysyfyj/merge'),
  RemoveYsyfyj: post<OneAdvance, undefined>()('/api/ysyfyj/remove', { catch: true }),

  /** Entries that were marked as advances and belong to none yet. */
  CountBalanceYsyfyj: post<[companyId: number], number>()('/api/ysyfyj/ysyfyj-balance-count', ofCompany),
  GetBalanceYsyfyj: post<[companyId: number], ExternalBalance[]>()('/api/ysyfyj/ysyfyj-balance-read', ofCompany),
  /** Ids and check codes are joined by commas, in one order. */
  CreatYsyf: post<InCompany & { balanceIds: string; balanceCheckCodes: string }, undefined>()('/api/ysyfyj/ysyfyj-balance-read-create'),
  GetBalanceContactYsyf: post<OneAdvance, ExternalBalance[]>()('/api/ysyfyj/ysyfyj-balance-list'),
  AddBalanceToYsyfyj: post<LinkedEntry & Agreed, undefined>()('/api/ysyfyj/ysyfyj-balance-selected-save', { catch: true }),
  RemoveBalanceFromYsyfyj: post<LinkedEntry, undefined>()('/api/ysyfyj/ysyfyj-balance-selected-remove'),

  CancelYsyfyj: post<
    OneAdvance & Agreed & { ywType: Exclude<WrittenOffBy, 'OTHER'>; ysyfyjIdCheckCode: string; ywId: number; ywIdCheckCode: string },
    undefined
  >()('/api/ysyfyj-cancel/cancel-by-selected-yw', { catch: true }),
  GetCancelYsyfyj: post<OneAdvance & { checkCode: string }, YsyfyjCancelRecord[]>()('/api/ysyfyj-cancel/cancel-ysyfyj-list'),
  GetCancelYsyfyjById: post<InCompany & { cancelId: number }, YsyfyjCancelRecord>()('/api/ysyfyj-cancel/cancel-get-by-id'),
  /** Without `cancelId` it makes a write-off, with it it changes any. */
  CreateOrUpdateOtherCancel: post<CancelFields, undefined>()('/api/ysyfyj-cancel/cancel-other-create-or-update'),
  RemoveCancelFromYsyfyj: post<InCompany & { cancelId: number }, undefined>()('/api/ysyfyj-cancel/cancel-remove'),
  GetYsyfyjByCancelId: post<InCompany & { cancelId: number }, YsyfyjRecord>()('/api/ysyfyj-cancel/ysysyf-get-by-cancel-id'),
})
