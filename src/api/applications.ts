import type { ApprovalOfRecord } from './approvals'
import type { ExternalBalance } from './journal'
import { defineApi, post, type Agreed, type InCompany, type OlderOpen, type Page, type PagedResult, type Typed } from './kit'

/** A member's request to the company for money, in the currency `dmMoneyRateId`. Ids are 0 where nothing is named. */
export interface ApplyRecord extends ApprovalOfRecord {
  applyId: number
  companyId: number
  checkcode: string
  applyCode: string
  applyMenu: 'M'
  /** The applicant, who has filed it. */
  applyUserid: number
  applyUserCheckcode: string
  /** Who deals with it; without one the name is the applicant's. */
  employeeId: number
  employeeName: string
  dmPartnerId: number
  dmProjectId: number
  dmDeptId: number
  applyRq: string
  applyJe: number
  applySl: number
  applySljldw: string
  dmMoneyRateId: number
  notdbMoneyRate: number
  notdbMoneyJldw: string
  applySm: string
  /** Where the money is to be paid to. */
  applyBz: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  applyPics: string
  /** 4 while the cashier has it, or has paid it. */
  applySpStatus: 0 | 4
  applySpTime: string | null
  /** Whether the applicant may still change it, delete it and send it on; null for everybody else. */
  is_allow_edit: 0 | 1 | null
  /** Of the entries that pay it: their sum in yuan, and what the latest one says. */
  cnShifuJe: number | null
  /** What is still to be paid, in its currency. */
  openJe: number
  cnShifuRq: string | 0
  cnShifuUserid: number | null
  cnShifuBalanceId: number
  cnShifuSm: string
  cnShifuBalanceNotneed: 0 | 1
  createUserid: number
  createTime: string
  lastupdate_userId: number
  lastupdateTime: string
}

export interface ApplyConfig {
  /** Units that a quantity can be given in. */
  applySljldw: string[]
}

/** A journal entry that pays an application. */
export type ApplyBalance = ExternalBalance & { balanceType: '实付' }

interface InMenu extends InCompany {
  applyMenu: 'M'
}
interface OneApplication extends InMenu {
  applyId: number
}

type Named = 'employeeId' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId'

/** What the form sends; what is left out is cleared. */
interface ApplyFields extends InMenu, Record<Named | 'dmMoneyRateId' | 'applyJe' | 'applySl', Typed> {
  applyUserId: number
  employeeName: string
  applyRq: string
  applySljldw: string
  applySm: string
  applyBz: string
  applyPics: string
  requestKey?: string
}

interface ApplyQuery extends InMenu, Page {
  beginRq?: string
  endRq?: string
  /** Empty all, 1 paid, -1 not paid, 9 cancelled. */
  cnSfStatus?: Typed
}

/** The cashier's list. */
interface CnfkQuery extends ApplyQuery, Partial<Record<Named | 'applyUserId', Typed>> {
  applyCode?: string
  applySm?: string
}

interface LinkedEntry extends OneApplication {
  balanceId: number
  balanceIdCheckCode: string
}

export const {
  getApplyConfig,
  queryApply,
  queryOlderApply,
  createApply,
  getApplyById,
  updateApply,
  removeApply,
  submitApplyCnfk,
  queryApplyCnfk,
  queryOlderApplications,
  calcApplyCnfkYe,
  createApplyCnfkBalance,
  queryApplyCnfkBalance,
  cancelApplyCnfkByBalance,
  removeBalanceFromApplyCnfk,
} = defineApi({
  getApplyConfig: post<[companyId: number], ApplyConfig>()('/api/apply/get-config', (companyId) => ({ companyId, applyMenu: 'M' })),
  queryApply: post<ApplyQuery, PagedResult<ApplyRecord>>()('/api/apply/query'),
  queryOlderApply: post<InMenu & { beginRq: string }, OlderOpen[]>()('/api/apply/query-older', { catch: true }),
  createApply: post<ApplyFields, { applyId: number }>()('/api/apply/create'),
  getApplyById: post<OneApplication, { apply: ApplyRecord }>()('/api/apply/get-by-id'),
  updateApply: post<ApplyFields & OneApplication, undefined>()('/api/apply/update'),
  removeApply: post<OneApplication, undefined>()('/api/apply/remove'),
  /** To the cashier and back: the applicant hands it over ("to") or takes it back ("rollback"), the cashier returns it ("back"). */
  submitApplyCnfk: post<OneApplication & { actionType: 'to' | 'rollback' | 'back' }, undefined>()('/api/apply/submit-to-cnfk'),
  queryApplyCnfk: post<CnfkQuery, PagedResult<ApplyRecord>>()('/api/apply/cnfk-query'),
  queryOlderApplications: post<Omit<CnfkQuery, keyof Page>, OlderOpen[]>()('/api/apply/cnfk-query-older', { catch: true }),
  /** What is still to be paid, in the application's currency. */
  calcApplyCnfkYe: post<OneApplication, number>()('/api/apply/cnfk-read-left-apply-je'),
  /**
   * An expense that pays it. Refused where more or less than `paidBefore`, in yuan, has been paid meanwhile. `isEnd`: whether the rest
   * isn't to be paid any more.
   */
  createApplyCnfkBalance: post<
    OneApplication & { balanceJe: Typed; balanceRq: string; balanceZy: string; balancePics: string } & Partial<
        Record<'accountId' | 'dmBalanceKmId' | 'paidBefore' | 'isEnd' | 'requestKey', Typed>
      >,
    undefined
  >()('/api/apply/cnfk-balance-create'),
  queryApplyCnfkBalance: post<OneApplication, ApplyBalance[]>()('/api/apply/cnfk-balance-list'),
  cancelApplyCnfkByBalance: post<LinkedEntry & Agreed & { paidBefore: number; isEnd?: number }, undefined>()(
    '/api/apply/cnfk-selected-from-balance',
    {
      catch: true,
    },
  ),
  /** The entry itself stays. */
  removeBalanceFromApplyCnfk: post<LinkedEntry & { balanceType: string }, undefined>()('/api/apply/cnfk-remove-from-balance'),
})
