import type { DetailField, ItemField } from '@/components/lists/listConfig'
import { bookedLines } from '@/components/records/lastChange'
import type { AdvanceSettings } from '@/store/advances/config'
import type { AdvanceRow } from '@/store/advances/rows'
import { decimalAdd, decimalMultiply } from '@/utils/decimals'
import { dateFormat, numberFormat } from '@/utils/formatUtil'
import { deductionsText } from '../debts/deductions'
import { sideOf } from './sides'

type Line = ItemField<AdvanceRow>
type Amount = 'ysyfyjJe' | 'ysyfyjYe' | 'subendJeTotal'

const own = (amount: Amount) => (advance: AdvanceRow) => numberFormat(advance[amount]) + advance.notdbMoneyJldw
const yuan = (amount: Amount) => (advance: AdvanceRow) => `${numberFormat(decimalMultiply(advance[amount], advance.notdbMoneyRate))}元`

/** Lists add up to yuan: they say what another currency comes to. */
const listed = (amount: Amount) => (advance: AdvanceRow) =>
  own(amount)(advance) + (advance.notdbMoneyJldw === '元' ? '' : ` (${yuan(amount)(advance)})`)

const settled = ({ ysyfyjJe, ysyfyjYe, notdbMoneyJldw }: AdvanceRow) => numberFormat(decimalAdd(ysyfyjJe, -ysyfyjYe)) + notdbMoneyJldw

/** Left out where the advance has none. */
const ifAny = (label: Line['label'], value: keyof AdvanceRow): Line => ({ label, value, show: (advance) => advance[value] })

const lines = {
  code: { label: ({ balanceIncPay }) => `${sideOf(balanceIncPay).alias}编号`, value: 'ysyfyjCode' },
  date: { label: '业务日期', value: ({ ywjyRq }) => dateFormat(ywjyRq) },
  sum: { label: ({ balanceIncPay }) => `${sideOf(balanceIncPay).word}金额`, value: own('ysyfyjJe'), valueClass: 'amount' },
  balance: { label: ({ balanceIncPay }) => `${sideOf(balanceIncPay).word}余额`, value: own('ysyfyjYe'), valueClass: 'amount color-red' },
  settled: { label: '已核金额', value: settled, valueClass: 'amount' },
  partner: ifAny('对方单位', 'dmPartnerName'),
  handler: ifAny('经办人', 'employeeName'),
  type: ifAny(({ balanceIncPay }) => `${sideOf(balanceIncPay).alias}类别`, 'ysyfyjTypeName'),
  deductions: {
    label: '抹零扣费',
    value: (advance) => deductionsText(advance, advance.notdbMoneyJldw),
    show: ({ subendJeTotal }) => subendJeTotal,
  },
  project: ifAny('归属项目', 'dmProjectName'),
  dept: ifAny('归属部门', 'dmDeptName'),
  summary: ifAny('摘要', 'ysyfyjZy'),
} satisfies Record<string, Line>

type Name = keyof typeof lines

/** What is shown of an advance, from top to bottom: on cards, in sheets, at the head of pages. `changes` are those of the place. */
export const advanceLines = (order: readonly Name[], changes: Partial<Record<Name, Line>> = {}) =>
  order.map((name): Line => ({ ...lines[name], ...changes[name] }))

/** The columns that the company has chosen. */
const chosen = ({ columns }: AdvanceSettings) => [
  ...(columns.includes('dmProjectId') ? (['project'] as const) : []),
  ...(columns.includes('dmDeptId') ? (['dept'] as const) : []),
]

/** What lists show of an advance. */
export const cardLines = (settings: AdvanceSettings) =>
  advanceLines([...(['code', 'partner', 'handler', 'sum', 'balance', 'deductions'] as const), ...chosen(settings), 'summary'], {
    sum: { value: listed('ysyfyjJe') },
    balance: { value: listed('ysyfyjYe') },
    deductions: { value: yuan('subendJeTotal') },
  })

/** The last lines of the sheet of an advance. */
export const closingLines: DetailField<AdvanceRow>[] = [{ label: '附加票据', value: 'ysyfyjPics', type: 'file' }, ...bookedLines]

/** The whole advance, in its own currency. */
export const sheetLines = [
  ...advanceLines(['sum', 'balance', 'date', 'partner', 'handler', 'type', 'deductions', 'project', 'dept', 'summary']),
  ...closingLines,
]

/** Among the records of a project or department amounts are called by what is still to be cleared. */
const cleared = { sum: { label: '挂账金额' }, balance: { label: '挂账余额' } }

/** Both columns are there until the company has chosen. */
export const ownedCardLines = (settings: AdvanceSettings) =>
  advanceLines(['partner', 'sum', 'settled', 'balance', ...(settings.columns.length ? chosen(settings) : (['project', 'dept'] as const))], {
    sum: { ...cleared.sum, value: listed('ysyfyjJe') },
    balance: { ...cleared.balance, value: listed('ysyfyjYe') },
  })

export const ownedSheetLines = [
  ...advanceLines(['sum', 'settled', 'balance', 'date', 'partner', 'handler', 'type', 'project', 'dept', 'summary'], cleared),
  ...closingLines,
]
