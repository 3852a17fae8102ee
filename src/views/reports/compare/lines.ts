/*
 * Turns comparison rows, one for a subject in a month, into a shared list of months and one line
 * of amounts per subject. The months fix the positions in every line's `amounts`, so the two must
 * be used together. Names come from the company store.
 */
import type { ReportBalanceCompareRow } from '@/api/reports'
import { useCompanyStore } from '@/store/masterData/company'
import { decimalAdd } from '@/utils/decimals'

/** A line for each subject, the largest first. Those that share their name have their parent's before it. */
export function comparedLines(rows: readonly ReportBalanceCompareRow[]) {
  const { subjectOf } = useCompanyStore()
  // Sorted as text, which follows time as long as the year comes first and months have two digits.
  const months = [...new Set(rows.map(({ reportMonth }) => reportMonth))].sort()
  const ids = [...new Set(rows.map(({ dmBalanceKmId }) => dmBalanceKmId))]
  const nameOf = (id: number) => subjectOf(id)?.balanceKmName ?? ''
  const lines = ids.map((id) => {
    const own = rows.filter(({ dmBalanceKmId }) => dmBalanceKmId === id)
    // The count includes the subject itself, so 1 means that its name is unique among those
    // compared.
    const isAlone = ids.filter((other) => nameOf(other) === nameOf(id)).length === 1
    return {
      id,
      name: (isAlone ? undefined : subjectOf(id)?.fullKmName4show) ?? nameOf(id),
      amounts: months.map((month) => own.find(({ reportMonth }) => reportMonth === month)?.itemJe ?? 0),
      total: decimalAdd(...own.map(({ itemJe }) => itemJe)),
    }
  })
  return { months, lines: lines.sort((one, other) => other.total - one.total) }
}
