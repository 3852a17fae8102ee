import type { AccountBalance, BalanceDetail } from '@/api/journal'
import type { AttachmentItem } from '@/components/files/attachments'
import { filled } from '@/components/forms/filled'
import { Exact } from '@/utils/decimals'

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

export const entryOf = (record: AccountBalance) => filled(newEntry(), record)
export const lineOf = (line: BalanceDetail) => filled(newLine(), line)

/** Amount, quantity and unit price are all there and don't agree. */
export const isPricedOtherwise = ({ balanceJe, balanceSl, balanceDj }: Pick<EntryLine, 'balanceJe' | 'balanceSl' | 'balanceDj'>) =>
  Boolean(balanceJe && balanceSl && balanceDj) && !new Exact(Number(balanceSl)).times(Number(balanceDj)).eq(Number(balanceJe))
