import type { CompanyConfig } from './kit'
import type { AccountBalance } from './journal'
import { asJson, configDocument, defineApi, post, type Agreed, type InCompany, type Page, type PagedResult, type Typed } from './kit'

type Flag = 0 | 1
type Digit = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9

/** "c01" to "c40". Rows, formulas and templates name a column by it, so that it never moves to another column. */
export type ColumnCode = `c${0 | 1 | 2 | 3}${Digit}` | 'c40'

/** What a template says of a column. Flags may come back as texts. */
export interface SalaryColumn {
  colname: ColumnCode
  /** Its caption. */
  t: string
  /** In use, visible, read-only, a number, on a line of its own. */
  y: Flag | '0' | '1'
  v: Flag | '0' | '1'
  r: Flag | '0' | '1'
  n: Flag | '0' | '1'
  inline: Flag | '0' | '1'
  /** Empty for none. */
  f: string
  /** What a new row begins with. */
  def: string
  m: number
}

/** The columns in their order, each as JSON text. */
export type ColumnTexts = Partial<Record<`configC${string}`, string | null>>

export interface SalaryTemplate extends ColumnTexts {
  tplId: number
  tplMc: string
  tplBzu: string
  /** The columns that hold what is earned and what is paid out. */
  yfgzColname: ColumnCode | ''
  sfgzColname: ColumnCode | ''
  /** Two digits: whether departments are in use, and visible. */
  yvDept: string
  isAvalible: Flag
  /** How many sheets were made of it. */
  salaryUsedCount: number
  lastupdateUserid: number
  lastupdateTime: string
  checkcode: string
}

/** Null: never submitted. 0 waits, 1 passed, 2 rejected, 3 changed since. */
export type CheckStatus = null | 0 | 1 | 2 | 3

type Level = 1 | 2
type Decision<L extends Level> = Record<`user${L}CheckId`, number | null> &
  Record<`user${L}CheckStatus`, 0 | 1 | 2> &
  Record<`user${L}CheckTime` | `user${L}CheckSm`, string>

type Decisions = Decision<1> & Decision<2>

/** The audit before this one. */
export interface SalaryCheckBefore extends Decisions {
  createUserId: number
  createTime: string
}

/** A month's pay list. */
export interface SalaryMain extends Decisions {
  salaryMainId: number
  companyId: number
  tplId: number
  /** "YYYY-MM" */
  salaryYyyyMm: string
  salaryMc: string
  salaryBzu: string
  isAvalible: Flag
  /** The columns that hold its pay, whatever the template names by now. */
  yfgzColname: ColumnCode
  sfgzColname: ColumnCode
  /** How many rows it has, what they pay out, and how many of them are booked. */
  gztSl: number
  sfgzJe: number
  balanceSl: number
  checkStatus: CheckStatus
  /** Whom it waits for, or who decided last. */
  checkUserId: number | null
  checkTime: string | null
  checkSm: string
  checkCreateUserId: number | null
  checkCreateTime: string
  /** JSON text of `SalaryCheckBefore`. */
  checkDataBak: string | null
  /** Who has locked it; 0: nobody. */
  sdgzbUserid: number
  ffgztBzu: string
  createUserid: number
  lastupdateUserid: number
  lastupdateTime: string
}

export type ColumnValues = Partial<Record<ColumnCode, string>>

/** What one employee gets. */
export interface SalaryDetail extends ColumnValues {
  salaryDetailId: number
  salaryMainId: number
  employeeId: number
  employeeName: string
  deptName: string
  smsMobile: string
  smsTime: string
  viewCheckTime: string
  /** 0 not confirmed, 1 by itself, 2 by the employee. */
  viewCheckType: 0 | 1 | 2
  /** The entry of the journal that pays it; 0: none. */
  balanceId: number
  /** By how much that entry is more than the pay of all its rows together. */
  balanceGap: number
  /** Since the sheet has last passed its audit, or was first submitted. */
  isAdded: boolean
  yfgzJe: number
  sfgzJe: number
  salaryYyyyMm_forshow: string
  checkcode: string
  lastupdateUserid: number
  lastupdateTime: string
}

/** A sheet that would pay something else: what it comes to, before and after. */
export interface SalaryPayChange extends Pick<SalaryMain, 'salaryYyyyMm' | 'salaryMc'> {
  yfgzJe: number[]
  sfgzJe: number[]
}

export interface SalarySheet {
  salaryMain: SalaryMain
  salaryTemplate: SalaryTemplate
  salaryDetailList: SalaryDetail[]
  hasMore: boolean
}

export interface SalaryConfig {
  need_check: Flag
  check_user_1: Typed
  /** Empty: one checker is enough. */
  check_user_2: Typed
  auto_re_check: Typed
  /** After how many hours a statement that was sent counts as confirmed. */
  employee_auto_check_hours: Typed
  employee_need_pwd: string
}

/** Sums over the rows of an employee or a department; those of columns are numbers. */
export interface SalaryStat extends Partial<Record<ColumnCode, number>> {
  deptName: string
  employeeName: string
  salaryDetailId: number
  salaryCount: number
  yfgzJe: number
  sfgzJe: number
}

/** Some of the rows behind such sums. */
export interface SalaryStatDetails extends PagedResult<SalaryDetail> {
  /** Over all of them, with the first ones; none where there are no rows. */
  sums?: SalaryStat
}

export interface SalarySmsStatus {
  salaryDetailId: number | null
  employeeName: string
  smsMobile: string
  status: '发送中' | '已发送' | '发送失败' | '无手机号'
  /** When the employee got the last one. */
  smsTime: string
}

type OneSheet = InCompany & { salaryMainId: Typed }
type OneRow = OneSheet & { salaryDetailId: Typed }
/** Ids joined by commas. */
type SomeRows = OneSheet & { salaryDetailIds: string }
type OneTemplate = InCompany & { tplId: Typed }
type Repeatable = { requestKey?: string }

type RowsQuery = OneSheet & Partial<Record<'deptNames' | 'employeeNames' | 'configItemColName' | 'allKeys', string>>
type RowFields = Partial<Record<ColumnCode | 'deptName' | 'smsMobile', string>> & { employeeName: string; employeeId: Typed }

export interface TemplateFields {
  tplMc: string
  tplBzu: string
  yvDept: string
  yfgzColName: string
  sfgzColName: string
  colItems: (SalaryColumn & { colName: string })[]
  isAvailable?: Typed
}

type Booking = SomeRows &
  Record<'accountId' | 'dmBalanceKmId' | 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId', Typed> & { balanceRq: string }

type Asked = InCompany & Partial<Record<'beginYyyyMm' | 'endYyyyMm' | 'deptName' | 'employeeName', string>> & { tplId?: Typed }
type Entry = OneSheet & { balanceId: Typed; balanceIdCheckCode: string }

/** When the template was changed last that the row was worked out with: by another one it has to be worked out anew. */
type WorkedOut = { templateTime: string }

const configCode = 'ccc_salary_jsons'

export const {
  getSalaryConfig,
  setSalaryConfig,
  querySalary,
  createSalary,
  getSalaryById,
  getSalaryToCopy,
  updateSalary,
  updateSalaryGztBzu,
  removeSalary,
  recalculateSalary,
  getSalaryTemplateList,
  getSalaryDefTemplateList,
  createSalaryTemplateList,
  updateSalaryTemplateList,
  getSalaryPayChanges,
  allowStopSalaryTemplateList,
  removeSalaryTemplateList,
  updateSalaryTemplateListItem,
  getSalaryTemplateListById,
  querySalaryDetail,
  createSalaryDetail,
  updateSalaryDetail,
  insertSalaryDetailOnUp,
  moveSalaryDetail,
  removeSalaryDetailByIds,
  checkSalaryByTplId,
  checkSalaryByQuery,
  previewSalarySms,
  sendSalarySms,
  getSalarySendSmsStatus,
  getSalaryStatList,
  getSalaryStatDetail,
  querySalaryRelatedBalance,
  batchCreateSalaryBalance,
  batchMergeCreateSalaryBalance,
  batchRelatedSalaryBalance,
  removeSalaryBalance,
  submitSalaryCheck,
  finishSalaryCheck,
  updateSalaryLockStatus,
} = defineApi({
  getSalaryConfig: post<[companyId: number], { companyConfig: CompanyConfig }>()('/api/salary/get-config', (companyId) => ({
    companyId,
    configCode,
  })),
  setSalaryConfig: configDocument(configCode).set,

  querySalary: post<InCompany & Page & { isAvailable?: Typed; tplId?: Typed; beginRq?: string; endRq?: string }, PagedResult<SalaryMain>>()(
    '/api/salary/query',
  ),
  /** `copyLast`: what of an earlier sheet the new one begins with, from "0" (nothing) to "3" (everything). */
  createSalary: post<
    InCompany & Repeatable & { tplId: Typed; copyLast: string; yyyyMM: string; name: string; bzu: string },
    { salaryMainId: number }
  >()('/api/salary/create'),
  /** The sheet that a new one of this name begins with; none for the first. */
  getSalaryToCopy: post<InCompany & { tplId: Typed; copyLast: string; name: string }, SalaryMain | null>()('/api/salary/sheet-to-copy'),
  getSalaryById: post<OneSheet, SalaryMain>()('/api/salary/get-by-id'),
  updateSalary: post<OneSheet & { tplId: Typed; yyyyMM?: string; name?: string; bzu?: string; isAvailable?: Typed }, SalaryMain>()(
    '/api/salary/update',
  ),
  updateSalaryGztBzu: post<OneSheet & { gztBzu: string }, undefined>()('/api/salary/update-gzt-bzu'),
  removeSalary: post<OneSheet, undefined>()('/api/salary/remove'),
  recalculateSalary: post<OneSheet, undefined>()('/api/salary/recalculate-gzt-balance-sl'),

  getSalaryTemplateList: post<InCompany, SalaryTemplate[]>()('/api/salary/template-list'),
  getSalaryDefTemplateList: post<InCompany, SalaryTemplate[]>()('/api/salary/template-def-list'),
  createSalaryTemplateList: post<InCompany & TemplateFields & Repeatable, { tplId: number }>()('/api/salary/template-create', asJson),
  updateSalaryTemplateList: post<OneTemplate & TemplateFields & { checkcode: string }, undefined>()('/api/salary/template-update', asJson),
  /** Which sheets would pay something else by it, where it names other columns for the pay. */
  getSalaryPayChanges: post<OneTemplate & TemplateFields, SalaryPayChange[]>()('/api/salary/template-pay-changes', asJson),
  allowStopSalaryTemplateList: post<OneTemplate & { isAvailable: Flag }, undefined>()('/api/salary/template-is-available'),
  removeSalaryTemplateList: post<OneTemplate, undefined>()('/api/salary/template-remove'),
  updateSalaryTemplateListItem: post<OneTemplate & { insertOrDelete: 'insert' | 'delete'; colName: ColumnCode }, SalaryTemplate>()(
    '/api/salary/template-insert-or-delete-item',
  ),
  getSalaryTemplateListById: post<OneTemplate, SalaryTemplate>()('/api/salary/template-get-by-id'),

  querySalaryDetail: post<RowsQuery, SalarySheet>()('/api/salary/detail-query'),
  createSalaryDetail: post<OneSheet & RowFields & WorkedOut & Repeatable, undefined>()('/api/salary/detail-create'),
  updateSalaryDetail: post<OneRow & RowFields & WorkedOut & { checkcode?: string }, SalaryDetail>()('/api/salary/detail-update'),
  insertSalaryDetailOnUp: post<OneRow, undefined>()('/api/salary/detail-insert-up'),
  moveSalaryDetail: post<OneRow & { upDown: 'up' | 'down' }, undefined>()('/api/salary/detail-move'),
  removeSalaryDetailByIds: post<SomeRows, undefined>()('/api/salary/detail-remove-by-ids'),

  checkSalaryByTplId: post<OneTemplate & { tplIdCheckCode: string }, SalaryMain[]>()('/api/salary/check-list-salary-main-by-tpl-id'),
  /** `compareMainIds`: the sheets to compare with, or "salaryCheck" and "shenpi" for what was changed since the last audit. */
  checkSalaryByQuery: post<RowsQuery & { compareMainIds: string }, SalarySheet>()('/api/salary/check-query'),

  previewSalarySms: post<
    OneRow & { salaryDetailIdCheckCode: string; employeeName: string; salaryYyyyMm: string; sfgz: Typed },
    { smsTemplate: string; smsDemo: string; salaryMain: SalaryMain }
  >()('/api/salary/sms-preview'),
  /** With the `smsTime` of each row, joined by commas. Left out is who would get a second one: his is on its way, or went out since. */
  sendSalarySms: post<
    SomeRows & Repeatable & { smsTimes: string },
    { leftOut: Pick<SalaryDetail, 'salaryDetailId' | 'employeeName' | 'smsTime'>[] }
  >()('/api/salary/sms-send'),
  getSalarySendSmsStatus: post<[companyId: number], SalarySmsStatus[]>()('/api/salary/sms-send-status-read', (companyId) => ({
    companyId,
  })),

  getSalaryStatList: post<Asked & { groupByDept?: string }, SalaryStat[]>()('/api/salary/stat-list'),
  getSalaryStatDetail: post<Asked & Page & Partial<Record<'queryType' | 'withoutDept' | 'withoutName', string>>, SalaryStatDetails>()(
    '/api/salary/stat-detail',
  ),

  querySalaryRelatedBalance: post<OneSheet & { balanceIds: string }, AccountBalance[]>()('/api/salary/balance-list'),
  /** An entry for each row. `sfgzJes`: what each paid when the user saw it, joined by commas. */
  batchCreateSalaryBalance: post<Booking & Repeatable & { sfgzJes: string }, undefined>()('/api/salary/balance-batch-create'),
  /** One entry for all of them. */
  batchMergeCreateSalaryBalance: post<Booking & Repeatable & { balanceJe: Typed; balanceZy: string }, undefined>()(
    '/api/salary/balance-multi-merge-create',
  ),
  /** With an entry that exists. */
  batchRelatedSalaryBalance: post<SomeRows & Entry & Agreed, undefined>()('/api/salary/balance-selected-save', { catch: true }),
  removeSalaryBalance: post<Entry, undefined>()('/api/salary/balance-selected-remove'),

  submitSalaryCheck: post<OneSheet & { force?: Typed }, undefined>()('/api/salary/check-for-submit'),
  /** `checkCreateTime`: when what is decided on was submitted. */
  finishSalaryCheck: post<OneSheet & Repeatable & { status: '1' | '2'; sm: string; checkCreateTime: string }, undefined>()(
    '/api/salary/check-for-next',
  ),
  updateSalaryLockStatus: post<OneSheet & { lockStatus: Flag }, undefined>()('/api/salary/update-lock-status'),

  // Not asked for today.
  updateSalaryDetailByCol: post()('/api/salary/detail-update-col'),
  importSalaryFromExcel: post()('/api/salary/import-from-excel'),
  exportSalaryFromExcel: post()('/api/salary/export-to-excel'),
  batchUpdateSalaryDetailCol: post()('/api/salary/detail-update-col-batch'),
})
