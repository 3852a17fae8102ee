import type { NeedCheckBank } from './dashboard'
import type { AccountBalance } from './journal'
import { defineApi, post, type InCompany } from './kit'

/** What the bank said was on an account at the end of a day. */
export interface AccountCheckBank {
  checkBankId: number
  accountId: number
  /** When it was made. */
  checkBankTime: string
  /** The day up to which the account was reconciled. */
  checkBankBalanceRq: string
  /** "1234.50" */
  checkBankYe: string
  checkBankRemark: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  checkBankPics: string
  /** The date of the last entry that it covers; empty when there is none. */
  balanceRq: string
  lastupdateUserid: number
  lastupdateTime: string
}

export interface CheckBankAccount extends NeedCheckBank {
  checkcode: string
  /** The latest reconciliation; 0 when there is none. */
  lastCheckBankId: number
}

type Shown =
  | 'balanceId'
  | 'balanceRq'
  | 'balanceCode'
  | 'balanceIncPay'
  | 'balanceJf'
  | 'balanceDf'
  | 'balanceJe'
  | 'balanceYe'
  | 'notdbMoneyJldw'
  | 'dmBalanceKmId'
  | 'balanceZy'
  | 'checkBankId'
  | 'createUserid'
  | 'createTime'
  | 'lastupdate_userId'
  | 'lastupdateTime'

/** An entry as reconciliations show it. */
export interface CheckBankEntry extends Pick<AccountBalance, Shown> {
  partnerName: string
  projectName: string
  employeeName: string
  deptName: string
}

export interface CheckBankEntries {
  /** From the day asked for on, oldest first. */
  data: CheckBankEntry[]
  /** Those of earlier days that no reconciliation covers: they were booked after it. */
  late: CheckBankEntry[]
  /** Only the newest ones are there. */
  hasMore: boolean
}

interface OfAccount extends InCompany {
  accountId: number
}

interface Notes {
  checkBankRemark: string
  checkBankPics: string
}

interface NewCheckBank extends OfAccount, Notes {
  checkBankBalanceRq: string
  checkBankYe: string
  /** What the user has seen: the latest reconciliation, and what the books held at the end of the day. If it has changed since, nothing is saved. */
  lastCheckBankId?: number
  bookYe?: string
  requestKey?: string
}

export const {
  getAccountCheckBankList,
  getAccountCheckBankListByAccount,
  updateAccountCheckBank,
  cancelLastAccountCheckBank,
  getAccountCheckBankInfo,
  queryAccountCheckBank,
  getAccountCheckBankBookYe,
  saveAccountCheckBank,
} = defineApi({
  GetAccountCheckBankList: post<[companyId: number], { accounts: CheckBankAccount[] }>()('/api/account-check-bank/list', (companyId) => ({
    companyId,
  })),
  GetAccountCheckBankListByAccount: post<OfAccount, { data: AccountCheckBank[]; finished: boolean }>()(
    '/api/account-check-bank/list-by-account',
  ),
  UpdateAccountCheckBank: post<OfAccount & Notes & { checkBankId: number }, undefined>()('/api/account-check-bank/update'),
  /** `checkBankId` is the latest one that the user has seen: no other is undone. */
  CancelLastAccountCheckBank: post<OfAccount & { checkBankId?: number; requestKey?: string }, undefined>()(
    '/api/account-check-bank/cancel-last',
  ),
  GetAccountCheckBankInfo: post<OfAccount, { account: CheckBankAccount }>()('/api/account-check-bank/get-account-check-bank-info'),
  QueryAccountCheckBank: post<OfAccount & { beginBalanceRq: string }, CheckBankEntries>()('/api/accountBalance/query-from-check-bank'),
  /** What the books held at the end of a day. */
  GetAccountCheckBankBookYe: post<OfAccount & { checkBankBalanceRq: string }, { bookYe: number }>()('/api/account-check-bank/get-book-ye'),
  SaveAccountCheckBank: post<NewCheckBank, undefined>()('/api/account-check-bank/save'),
})
