import dayjs from 'dayjs'
import { and, eq } from 'drizzle-orm'
import { build } from '../../books/reports/months'
import type { Db } from '../db'
import { reportMonth } from '../reports'

const months = 13

/** Each month was built soon after its end. In the last one something has changed since, and the present one is not built yet. */
export async function plantReports(tx: Db, companyId: number) {
  const thisMonth = dayjs().startOf('month')
  for (let ago = months; ago > 0; ago--) {
    const month = thisMonth.subtract(ago, 'month')
    const isLast = ago === 1
    const buildTime = month.add(1, 'month').add(isLast ? -370 : 3450 + 37 * ago, 'minute')
    const own = and(eq(reportMonth.companyId, companyId), eq(reportMonth.month, month.format('YYYY-MM')))
    await build(tx, companyId, month.format('YYYY-MM'))
    await tx.update(reportMonth).set({ buildTime: buildTime.toDate(), isOutdated: isLast }).where(own)
  }
}
