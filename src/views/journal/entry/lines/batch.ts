import { monthList } from '@/utils/commonUtil'
import { splitAmount } from '@/utils/decimals'
import type { EntryLine } from '../entryModel'

/** What several lines are given at once. What is empty leaves the lines as they are. */
export const newBatch = () => ({
  dmBalanceKmId: '',
  dmProjectId: '',
  dmDeptId: '',
  /** Each line gets the whole amount, or its part of it. */
  amountMode: 'same' as 'same' | 'split',
  balanceJe: '',
  /** The next line gets the same month, or the one so many later. */
  monthStep: '0' as '-1' | '0' | '1',
  reportYearMonth: '',
})

export type Batch = ReturnType<typeof newBatch>

export function applyBatch(
  lines: EntryLine[],
  { dmBalanceKmId, dmProjectId, dmDeptId, amountMode, balanceJe, monthStep, reportYearMonth }: Batch,
) {
  const amounts = amountMode === 'split' && balanceJe ? splitAmount(balanceJe, lines.length).map(String) : lines.map(() => balanceJe)
  const step = Number(monthStep)
  const months = step && reportYearMonth ? monthList(reportYearMonth, lines.length, step) : lines.map(() => reportYearMonth)
  lines.forEach((line, index) => {
    const values = { dmBalanceKmId, dmProjectId, dmDeptId, balanceJe: amounts[index], reportYearMonth: months[index] }
    Object.assign(line, Object.fromEntries(Object.entries(values).filter(([, value]) => value)))
  })
}
