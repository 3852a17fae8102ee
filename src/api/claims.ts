import type { YsyfyjRecord } from './advances'
import type { ApprovalOfRecord } from './approvals'
import type { AccountBalance, ExternalBalance, TakenAlong } from './journal'
import { asJson, defineApi, post, type Agreed, type InCompany, type OlderOpen, type Page, type PagedResult, type Typed } from './kit'

/** An expense claim. Amounts are in yuan; ids are 0 where nothing is named. */
export interface BaoxiaoRecord extends ApprovalOfRecord {
  baoxiaoId: number
  companyId: number
  checkcode: string
  baoxiaoCode: string
  baoxiaoTypeDmid: number
  baoxiaoRq: string
  /** The sum of its fee lines. */
  baoxiaoJe: number
  baoxiaoSm: string
  baoxiaoBz: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  baoxiaoPics: string
  /** Who gets the money; 0 for a member who is no employee. */
  employeeId: number
  employeeName: string
  dmProjectId: number
  dmDeptId: number
  dmPartnerId: number
  /** Who filed it. */
  baoxiaoUserid: number
  baoxiaoUserCheckcode: string
  /** 4 while the cashier has it, or has paid it. */
  baoxiaoSpStatus: 0 | 4
  baoxiaoSpTime: string | null
  /** Whether the user may still change it, delete it and send it on. */
  is_allow_edit: 0 | 1
  cnShifuUserid: number | null
  /** 0 until it is paid. */
  cnShifuRq: string | 0
  cnShifuTime: string | null
  cnShifuJe: number | null
  /** What the claimant had borrowed before. */
  cnYujieJe: number | null
  /** What entries and advances that are linked make of it, at least. */
  linkedYujieJe: number
  /** What linked entries have paid. */
  linkedShifuJe: number
  /** What is still to be paid. */
  openJe: number
  cnShifuSm: string
  cnShifuPics: string
  cnShifuBalanceId: number
  cnShifuBalanceNotneed: '0' | '1'
  /** The write-off of an advance that the claim is used by; 0 for none. The first of these is 0 for every claim. */
  ysyfyjId: number
  ysyfyjCancelId: number
  createUserid: number
  createTime: string
  lastupdate_userId: number
  lastupdateTime: string
}

export interface BaoxiaoFeeLine {
  feeTypeDmid: number
  feeJe: number
  rqBeg: string
  rqEnd: string
  dzBeg: string
  dzEnd: string
  feeSm: string
}

/** What a journal entry is to a claim: its payment, or money that the claimant had borrowed before. */
export type ClaimBalanceType = '实付' | '预借'

/** How a claim is paid. */
export interface CnfkRecord {
  record: BaoxiaoRecord
  defaultDmBalanceKmId: number
  /** Whom of the employees the claimant is. */
  claimantIds: number[]
  /** The claimant has borrowed money that is still open. */
  hasYsyfyj: boolean
  /** An entry that says so waits to become an advance. */
  hasUnreadLoan: boolean
  /** Whether the cashier is shown them, and can set them off. */
  seesYsyfyj: boolean
  seesUnreadLoan: boolean
}

export interface CnfkBalances {
  balanceList: ExternalBalance[]
  /** By `balanceId`. */
  balanceTypeMap: Record<string, ClaimBalanceType>
}

export interface CnfkAdvances {
  ysyfyjList: YsyfyjRecord[]
  /** By `ysyfyjId`: what of it was set off against this claim, in the advance's currency. */
  ysyfyjCancelMap: Record<string, { cancelJe: number }>
}

interface OneClaim extends InCompany {
  baoxiaoId: number
}

type Named = 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId'

/** What the forms send; what is left out is cleared. */
interface BaoxiaoFields extends InCompany, Partial<Record<Named, Typed>> {
  baoxiaoTypeDmId: Typed
  employeeName?: string
  baoxiaoRq: string
  baoxiaoSm?: string
  baoxiaoBz?: string
  baoxiaoPics?: string
  feeList: (Partial<Omit<BaoxiaoFeeLine, 'feeJe' | 'feeTypeDmid'>> & { feeTypeDmId: Typed; feeJe: Typed })[]
  requestKey?: string
}

interface Dated extends InCompany, Page {
  beginRq?: string
  endRq?: string
}

interface ClaimFilter extends Dated, Partial<Record<Named, Typed>> {
  baoxiaoSm?: string
}

/** The cashier's list. `cnShiFuStatus`: -1 not paid, 1 paid, 2 paid without the entry that it needs. */
interface CnfkQuery extends ClaimFilter {
  baoxiaoTypeDmId?: Typed
  baoxiaoCode?: string
  cnShiFuStatus?: Typed
}

/** The payment of a claim. A partner, department or project that is left out is cleared. */
interface CnfkFields extends OneClaim, Partial<Record<'dmPartnerId' | 'dmDeptId' | 'dmProjectId', Typed>> {
  baoxiaoJe: Typed
  cnShifuJe: Typed
  cnYujieJe: Typed
  cnShifuRq: string
  cnShifuSm: string
  baoxiaoCode: string
  cnShifuBalanceNotNeed: 0 | 1
  cnShifuPics: string
  /** What had been borrowed when the cashier looked at it: the payment is refused when that has changed. */
  seenYujieJe: number
}

type LinkedEntry = OneClaim & Pick<AccountBalance, 'balanceId'> & { balanceIdCheckCode: string; balanceType: ClaimBalanceType }
type OffsetAdvance = OneClaim & { baoxiaoIdCheckCode: string; ysyfyjId: number; ysyfyjIdCheckCode: string }

export const {
  queryBaoxiaoFromCancel,
  createBaoxiao,
  queryOlderOwnClaims,
  querySelfBaoxiao,
  removeBaoxiao,
  getAllBaoxiaoFeeListById,
  updateBaoxiao,
  queryBaoxiaoTjBybxd,
  queryBaoxiaoTjBybxf,
  cnfkBaoxiao,
  queryBaoxiaoCnfk,
  queryOlderClaims,
  getCnfkBalanceListByBaoxiao,
  getCnfkRecordByBaoxiao,
  getCnfkYsyfListByBaoxiao,
  saveCnfkRecord,
  getMaxBaoxiaoCode,
  removeBalanceFromCnfk,
  removeYsyfyjFromCnfk,
  cancelCnfkByBalance,
  cancelCnfkByYsyfyj,
  createBalanceByBaoxiaoCnfk,
} = defineApi({
  queryBaoxiaoFromCancel: post<ClaimFilter & { baoxiaoTypeDmId?: Typed }, PagedResult<BaoxiaoRecord>>()('/api/baoxiao/query-from-cancel'),
  /** Answers the claim's id. */
  createBaoxiao: post<BaoxiaoFields, number>()('/api/baoxiao/create', asJson),
  /** `cnShiFuStatus`: empty all, 1 paid, -1 not paid, 9 cancelled. */
  queryOlderOwnClaims: post<InCompany & { beginRq: string }, OlderOpen[]>()('/api/baoxiao/query-self-older', { catch: true }),
  querySelfBaoxiao: post<Dated & { cnShiFuStatus?: Typed }, PagedResult<BaoxiaoRecord>>()('/api/baoxiao/query-self'),
  removeBaoxiao: post<OneClaim, undefined>()('/api/baoxiao/remove'),
  getAllBaoxiaoFeeListById: post<OneClaim, { baoxiao: BaoxiaoRecord; feeList: BaoxiaoFeeLine[] }>()('/api/baoxiao/get-all-by-id'),
  updateBaoxiao: post<BaoxiaoFields & OneClaim, undefined>()('/api/baoxiao/update', asJson),
  queryBaoxiaoTjBybxd: post<ClaimFilter & { baoxiaoTypeDmId?: Typed }, PagedResult<BaoxiaoRecord>>()('/api/baoxiao/tj-bxd'),
  queryBaoxiaoTjBybxf: post<ClaimFilter & { feeTypeDmId?: Typed }, PagedResult<BaoxiaoRecord & BaoxiaoFeeLine>>()('/api/baoxiao/tj-bxf'),
  /** To the cashier and back: the filer hands it over ("to") or takes it back ("rollback"), the cashier returns it ("back"). */
  cnfkBaoxiao: post<OneClaim & { actionType: 'to' | 'rollback' | 'back' }, undefined>()('/api/baoxiao/cnfk'),

  queryBaoxiaoCnfk: post<CnfkQuery, PagedResult<BaoxiaoRecord>>()('/api/baoxiao/cnfk-query'),
  queryOlderClaims: post<Omit<CnfkQuery, keyof Page>, OlderOpen[]>()('/api/baoxiao/cnfk-query-older', { catch: true }),
  getCnfkBalanceListByBaoxiao: post<OneClaim, CnfkBalances>()('/api/baoxiao/cnfk-balance-list'),
  getCnfkRecordByBaoxiao: post<OneClaim, CnfkRecord>()('/api/baoxiao/cnfk-record-get'),
  getCnfkYsyfListByBaoxiao: post<OneClaim, CnfkAdvances>()('/api/baoxiao/cnfk-ysyfyj-list'),
  saveCnfkRecord: post<CnfkFields & TakenAlong, undefined>()('/api/baoxiao/cnfk-record-save'),
  getMaxBaoxiaoCode: post<InCompany, string>()('/api/baoxiao/cnfk-record-get-max-baoxiao-code'),
  /** The entry itself stays, as does the advance of the next one. */
  removeBalanceFromCnfk: post<LinkedEntry, undefined>()('/api/baoxiao/cnfk-remove-from-balance'),
  removeYsyfyjFromCnfk: post<OffsetAdvance, undefined>()('/api/baoxiao/cnfk-remove-from-ysyfyj'),
  cancelCnfkByBalance: post<LinkedEntry & Agreed, undefined>()('/api/baoxiao/cnfk-selected-from-balance', { catch: true }),
  cancelCnfkByYsyfyj: post<OffsetAdvance & Agreed & { ywType: 'YSYFYJ' }, undefined>()('/api/baoxiao/cnfk-selected-from-ysyfyj', {
    catch: true,
  }),
  /** An expense for the payment. `includePics`: "10" with the claim's pictures, "01" with those of the payment, "11" with both. */
  createBalanceByBaoxiaoCnfk: post<
    OneClaim & { balanceRq: string; balanceZy: string; balanceJe: Typed; includePics?: string; requestKey?: string } & Partial<
        Record<'dmBalanceKmId' | 'accountId', Typed>
      >,
    undefined
  >()('/api/baoxiao/cnfk-record-balance-create'),
})
