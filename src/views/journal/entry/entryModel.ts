import type { AccountBalance, JournalRecord } from '@/api/journal'
import type { AttachmentItem } from '@/components/files/attachments'
import { filled } from '@/components/forms/filled'
import type { SplitProject } from '@/components/pickers/projectSplit'
import { monthOf } from '@/utils/dateUtil'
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
  lastupdateTime: '',
  /** What its amount is made of, where it has lines. */
  lines: [] as EntryLine[],
  /** Whose it is, where it belongs to several projects or to one in part. */
  projects: [] as SplitProject[],
  pics: [] as AttachmentItem[],
})

export type EntryModel = ReturnType<typeof newEntry>

export const newLine = () => ({
  /** Names a line that is stored already. */
  mxh: '',
  dmBalanceKmId: '',
  balanceJe: '',
  dmProjectId: '',
  dmDeptId: '',
  /** Left empty it is that of the entry's date. */
  reportYearMonth: '',
  dmSalermanId: '',
  balanceHwId: '',
  balanceSl: '',
  balanceDj: '',
  balanceZy: '',
  isChecked: false,
})

export type EntryLine = ReturnType<typeof newLine>

export const entryOf = (record: AccountBalance) => filled(newEntry(), record)

export function linesOf({ accountBalance: { balanceRq }, list_abdetail }: JournalRecord) {
  // Nobody has chosen months that are all that of the date.
  const follow = list_abdetail.every(({ reportYearMonth }) => reportYearMonth === monthOf(balanceRq))
  return list_abdetail.map((line) => filled(newLine(), follow ? { ...line, reportYearMonth: '' } : line))
}

/** Amount, quantity and unit price are all there and don't agree. */
export const isPricedOtherwise = ({ balanceJe, balanceSl, balanceDj }: Pick<EntryLine, 'balanceJe' | 'balanceSl' | 'balanceDj'>) =>
  Boolean(balanceJe && balanceSl && balanceDj) && !new Exact(Number(balanceSl)).times(Number(balanceDj)).eq(Number(balanceJe))
