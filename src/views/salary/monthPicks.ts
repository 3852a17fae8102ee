import type { RowPick } from '@/components/forms/formTable'
import { nextMonthOf, previousMonthOf } from '@/utils/dateUtil'

/** The month before the chosen one, and the one after it. */
export const monthPicks: RowPick[] = [
  { text: '上月', value: (now) => previousMonthOf(String(now)) },
  { text: '下月', value: (now) => nextMonthOf(String(now)) },
]
