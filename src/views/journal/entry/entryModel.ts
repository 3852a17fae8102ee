import type { AccountBalance, BalanceDetail } from '@/api/journal'
import type { AttachmentItem } from '@/components/files/attachments'
import { decimalMultiply } from '@/utils/commonUtil'

/** An entry as the form holds it: amounts as typed, and of chosen records their ids. What is empty was not filled in. */
export const newEntry = () => ({
  balanceCode: '',
  balanceZy: '',
  balanceJe: '',
  ysyfBj: 0,
  balanceRq: '',
  accountId: '',
  dmBalanceKmId: '',
  dmPartnerId: '',
  dmProjectId: '',
  dmDeptId: '',
  employeeId: '',
  dmSalermanId: '',
  balanceHwId: '',
  balanceSl: '',
  balanceDj: '',
  reportYearMonth: '',
  reportYearMonthShow: 0,
  userField1: '',
  userField2: '',
  userField3: '',
  userField4: '',
  userField5: '',
  pics: [] as AttachmentItem[],
})

export type EntryModel = ReturnType<typeof newEntry>

export const newLine = (reportYearMonth = '') => ({
  /** Names a line that is stored already. */
  mxh: '',
  dmBalanceKmId: '',
  balanceJe: '',
  dmProjectId: '',
  dmDeptId: '',
  reportYearMonth,
  dmSalermanId: '',
  balanceHwId: '',
  balanceSl: '',
  balanceDj: '',
  balanceZy: '',
  isChecked: false,
})

export type EntryLine = ReturnType<typeof newLine>

/** Takes over what the form has a place for. An id of 0 names nothing; any other 0 is a value. */
function filled<Form extends object>(form: Form, record: object): Form {
  const values = Object.entries(record).flatMap(([key, value]) => {
    const held = (form as Record<string, unknown>)[key]
    if (typeof held === 'string') return [[key, value == null || (key.endsWith('Id') && !value) ? '' : String(value)]]
    return typeof held === 'number' ? [[key, Number(value)]] : []
  })
  return Object.assign(form, Object.fromEntries(values))
}

export const entryOf = (record: AccountBalance) => filled(newEntry(), record)
export const lineOf = (line: BalanceDetail) => filled(newLine(), line)

/** Amount, quantity and unit price are all there and don't agree. */
export const isPricedOtherwise = ({ balanceJe, balanceSl, balanceDj }: Pick<EntryLine, 'balanceJe' | 'balanceSl' | 'balanceDj'>) =>
  Boolean(balanceJe && balanceSl && balanceDj) && decimalMultiply(balanceSl, balanceDj) !== Number(balanceJe)
