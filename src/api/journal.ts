import type { CompanyConfig } from './kit'
import type { InvoiceLinkSummary } from './invoices'
import { configDocument, defineApi, post, type InCompany, type Page, type PagedResult, type Typed } from './kit'
import type { DmCommon } from './masterData'

/** 1 income, -1 expense. */
export type IncPay = 1 | -1

/** One income or expense on one of the company's accounts. Ids are 0 where nothing is named. */
export interface AccountBalance extends InvoiceLinkSummary {
  balanceId: number
  accountId: number
  accountName: string
  companyId: number
  checkcode: string
  balanceIncPay: IncPay
  /** "收入" or "支出" */
  nodbIncPayTitle: string
  /** In the account's currency, never negative. */
  balanceJe: number
  /** The amount of an income, and that of an expense; the other one is 0. */
  balanceJf: number
  balanceDf: number
  /** What is on the account after this entry. */
  balanceYe: number
  /** Yuan for one unit of the account's currency. */
  notdbMoneyRate: number
  notdbMoneyJldw: string
  balanceRq: string
  createTime: string
  lastupdateTime: string
  createUserid: number
  lastupdate_userId: number
  /** "2026-01"; the same for display, with those of the lines. */
  reportYearMonth: string
  reportYearmonthOnlyShow: string
  /** 1: the month was chosen, else it is that of the date. */
  reportYearMonthShow: 0 | 1
  balanceCode: string
  balanceZy: string
  dmBalanceKmId: number
  parentDmBalanceKmId: number
  dmPartnerId: number
  /** 0 when the entry is split over several. */
  dmProjectId: number
  dmDeptId: number
  employeeId: number
  dmSalermanId: number
  balanceHwId: number
  /** Names for display; several projects or lines give several names. */
  balanceKmNameOnlyShow: string
  partnerNameOnlyShow: string
  projectNameOnlyShow: string
  deptNameOnlyShow: string
  employeeNameOnlyShow: string
  salermanNameOnlyShow: string
  balanceHwNameOnlyShow: string
  balanceSl: number | null
  balanceDj: number | null
  notdbBalanceDj: number | null
  /** 1: an advance receipt or payment. */
  ysyfBj: 0 | 1
  /** The reconciliation with the bank that covers the entry; 0 when none does. */
  checkBankId: number
  isMultiDetail: 0 | 1
  isMultiProject: 0 | 1
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  balancePics: string
  /** A text, or the id of the chosen option. */
  userField1: string
  userField2: string
  userField3: string
  userField4: string
  userField5: string
}

/** A project's share of an entry. */
export interface ProjectShare {
  dmProjectId: number
  projectName: string
  balanceProjectJe: number
  orderby: number
}

export interface BalanceDetail {
  mxh: number
  reportYearMonth: string
  dmBalanceKmId: number
  parentDmBalanceKmId: number
  balanceJe: number
  balanceSl: number | null
  balanceDj: number | null
  balanceZy: string
  dmProjectId: number
  dmDeptId: number
  dmSalermanId: number
  balanceHwId: number
}

export interface JournalRecord {
  accountBalance: AccountBalance
  /** Null while the entry is not split over projects. */
  projects: ProjectShare[] | null
  list_abdetail: BalanceDetail[]
  /** Whether the current user may change or remove the entry. */
  allowUpdate: boolean
}

/** Rows as other areas see them: dropdown user fields hold the option's name. */
export interface ExternalBalance extends AccountBalance {
  dmDeptName: string
  employeeName: string
  /** The part of the project asked for, where the entry is divided and names it. */
  balanceProjectJe?: number
  /** The advance that the entry belongs to, and the write-off of one that it serves; 0 when none. */
  ysyfyjId: number
  ysyfyjCancelId: number
  /** What it pays, in its own currency. */
  uses: EntryUse[]
  /** Among the entries of a record: what counts for it, in yuan; 0 where that is all. */
  linkedJe?: number
}

export interface EntryUse {
  /** "应收", "报销单" and so on, with the number of the record. */
  title: string
  code: string
  je: number
}

/** An entry among those of one project or department. */
export interface OwnedBalance extends ExternalBalance {
  /** The part of the department asked for, where the entry is divided and names it. */
  balanceDeptJe?: number
  /** What of the amount belongs to the project or department asked for. */
  notdbItemJe: number
  /** The parts of projects, where the entry is divided. */
  projects: { dmProjectId: number; notdbItemJe: number }[] | null
}

/** Records that tell of the same money: entries, and what they settle, pay or make up. */
export type AlongType = 'BALANCE' | 'SHOULDINCPAY' | 'YSYFYJ' | 'BAOXIAO' | 'APPLY_M' | 'STUFF_ORDER'

/** What two of them can both say. */
export type Said = 'dmPartnerId' | 'employeeId' | 'dmProjectId' | 'dmDeptId' | 'dmBalanceKmId' | 'dmSalermanId' | 'rq' | 'zy'

/** What is corrected. Several entries can be corrected alike. */
export interface AlongWith {
  ywType: Exclude<AlongType, 'APPLY_M'>
  ywId: number | number[]
}

/** A record that tells of the same money, and still says what the corrected one did until now. */
export interface Along extends EntryUse {
  /** "BALANCE1000001": so it is named when it goes along. */
  key: string
  ywType: AlongType
  /** Of a record that is linked to the corrected one by another one alone: that one. While it stays, so does this. */
  by?: string
  rq: string
  moneyJldw: string
  /** What it takes over if the user wants it, and whether he mostly does. */
  takes: Said[]
  isUsual: boolean
  /** What it takes over in any case. */
  follows: Said[]
  /** What it never takes over: whoever owes isn't known by who has paid. */
  keeps: Said[]
  /** What the current user can't change in it. Then it says no more than its number, and an entry only that it is there. */
  barred: Said[]
}

interface NewAccount extends InCompany {
  accountId: Typed
  balanceId: Typed
  newAccountId: Typed
  newAccountIdCheckCode: string
}

/** What a corrected entry pays, with what is open of that then. Half of a transfer leaves the other half as it is. */
export interface Correction {
  uses: { title: string; code: string; open?: number; moneyJldw?: string }[]
  otherHalf?: { accountName: string; je: number; moneyJldw: string }
}

/** The keys of those that the user wants to go along, joined by commas. */
export interface TakenAlong {
  along?: string
}

/** A user-defined field of the journal, its switches as "1" or "0". */
export interface JournalUserField {
  id: number
  tlb: string
  vlb: string
  slb: string
  /** "1": chosen from `map_lb`; "0": free text. */
  llb: string
  name_dmType_for_map_lb: string
  map_lb: Record<string, DmCommon>
}

export interface RjzConfig {
  companyConfig: CompanyConfig & { jsonDatas: Record<string, string | number> }
  /** By number, only those in use. */
  userFieldMap: Record<string, JournalUserField>
}

interface Conditions extends InCompany, Page {
  /** What the dates mean: "" transaction, "1" booking, "2" last change. */
  balanceRqOrCreateRq?: string
  beginBalanceRq?: string
  endBalanceRq?: string
  isOrderByDesc?: 0 | 1 | ''
  createUserId?: Typed
  balanceZy?: string
  balanceIncPay?: Typed
  beginBalanceJe?: Typed
  endBalanceJe?: Typed
}

type Named = 'accountId' | 'dmBalanceKmId' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId'
type Ranges = 'beginBalanceSl' | 'endBalanceSl' | 'beginBalanceDj' | 'endBalanceDj'

export type JournalQuery = Conditions &
  Partial<Record<Named | 'dmSalermanId' | 'balanceHwId', Typed | Typed[]>> &
  Partial<Record<Ranges, Typed>> & {
    beginReportYearMonth?: string
    endReportYearMonth?: string
    notdbInvoiceYeType4Query?: Typed
  }

export type JournalExternalQuery = Conditions & Partial<Record<Named, Typed | Typed[]>> & { queryFrom?: string; ysyfBj?: Typed }

type UserFields = Partial<Record<`userField${1 | 2 | 3 | 4 | 5}`, Typed>>
type Ids = Partial<
  Record<'dmBalanceKmId' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId' | 'dmSalermanId' | 'balanceHwId', Typed>
>

/**
 * What the forms send. With `isMultiDetail` it is the whole entry: what is left out is cleared.
 * Without it only the simple form's fields are meant, and the others stay.
 */
export interface JournalFields extends InCompany, Ids, UserFields {
  balanceIncPay?: IncPay
  balanceRq: string
  balanceJe: Typed
  balanceCode?: string
  balanceZy?: string
  balanceSl?: Typed
  balanceDj?: Typed
  reportYearMonth?: string
  reportYearMonthShow?: Typed
  ysyfBj?: Typed
  isMultiDetail?: 0 | 1
  isMultiProject?: 0 | 1
  /** JSON texts of objects keyed "0", "1", ... in the order of the rows. */
  multiProjectJson?: string
  multiDetailJson?: string
  balancePicsJson?: string
}

interface TransferFields extends InCompany, Ids {
  fromAccountId: Typed
  toAccountId: Typed
  balanceZy: string
  balanceRq: string
  /** In yuan. */
  balanceJe: string
  balancePicsJson?: string
  requestKey?: string
}

type Candidates<Value> = { value: Value }[]

/** What a summary in free words says, best candidate first. Several projects share the entry. */
export interface ZyAnalysis {
  account: Candidates<number>
  amount: Candidates<number>
  /** The text has other sums that are as likely. */
  isAmountUnsure?: boolean
  balanceIncPay: Candidates<IncPay>
  date: Candidates<string>
  dept: Candidates<number>
  employee: Candidates<number>
  km: Candidates<number>
  partner: Candidates<number>
  project: Candidates<number>
}

const configCode = 'companyConfig_code_accountBalance_jsons'
const document = configDocument(configCode)

/** The entry is found by its own id: who doesn't know its account leaves that out. */
const one = (companyId: number, accountId: Typed | undefined, balanceId: Typed) => ({ companyId, accountId, balanceId })
type One = Parameters<typeof one>

export const {
  accountBalanceConfigGet,
  accountBalanceConfigSet,
  accountBalanceQuery,
  accountBalanceGetById,
  accountBalanceCreate,
  accountBalanceUpdate,
  accountBalanceRemove,
  accountBalanceQueryFromExternal,
  getMaxAccountBalanceCode,
  accountBalanceCreateAccountToAccount,
  accountBalanceZyAnalysis,
  accountBalanceUpdateAccountById,
  accountBalanceUpdateItemById,
  accountBalanceUpdateOnlyToMultiDetail,
  tryAccountBalanceUpdate,
  tryNewAccount,
  listAlong,
} = defineApi({
  AccountBalanceConfigGet: post<[companyId: number], RjzConfig>()('/api/accountBalance/get-config', (companyId) => ({
    companyId,
    configCode,
  })),
  AccountBalanceConfigSet: document.set,
  AccountBalanceQuery: post<JournalQuery, PagedResult<AccountBalance>>()('/api/accountBalance/query'),
  AccountBalanceGetById: post<One, JournalRecord>()('/api/accountBalance/get-by-id', one),
  AccountBalanceCreate: post<JournalFields & { accountId: Typed; requestKey?: string }, { balanceId: number }>()(
    '/api/accountBalance/create',
  ),
  /** A successful answer holds no data. */
  AccountBalanceUpdate: post<JournalFields & TakenAlong & { accountId: Typed; balanceId: Typed }, undefined>()(
    '/api/accountBalance/update',
  ),
  /** What would come of it: nothing is stored. */
  TryAccountBalanceUpdate: post<JournalFields & { accountId: Typed; balanceId: Typed; isTrial: 1 }, Correction>()(
    '/api/accountBalance/update',
  ),
  AccountBalanceRemove: post<InCompany & { accountId?: Typed; balanceId: Typed }, undefined>()('/api/accountBalance/remove', {
    catch: true,
  }),
  AccountBalanceQueryFromExternal: post<JournalExternalQuery, PagedResult<ExternalBalance>>()('/api/accountBalance/query-from-external'),
  GetMaxAccountBalanceCode: post<InCompany, string>()('/api/accountBalance/get-max-code'),
  AccountBalanceCreateAccountToAccount: post<TransferFields, { fromBalanceId: number; toBalanceId: number }>()(
    '/api/accountBalance/create-account-to-account',
  ),
  AccountBalanceZyAnalysis: post<InCompany & { zy: string }, ZyAnalysis>()('/api/assistant/analysis-account-balance-zy'),
  AccountBalanceUpdateAccountById: post<NewAccount, undefined>()('/api/accountBalance/update-only-account'),
  TryNewAccount: post<NewAccount & { isTrial: 1 }, Correction>()('/api/accountBalance/update-only-account'),
  /** Exactly one of the four ids is sent. */
  AccountBalanceUpdateItemById: post<
    InCompany &
      TakenAlong & { accountId: Typed; balanceId: Typed } & Partial<
        Record<'dmBalanceKmId' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId', Typed>
      >,
    undefined
  >()('/api/accountBalance/update-item', { catch: true }),
  /** What isn't sent isn't corrected; what is empty is taken out. */
  ListAlong: post<InCompany & AlongWith & Partial<Record<Said, Typed>>, Along[]>()('/api/accountBalance/list-along'),
  AccountBalanceUpdateOnlyToMultiDetail: post<InCompany & { balanceId: Typed }, undefined>()(
    '/api/accountBalance/update-only-to-multiDetail',
    {
      catch: true,
    },
  ),
})
