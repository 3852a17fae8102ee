import { and, asc, eq, inArray } from 'drizzle-orm'
import { reportMonth } from '../../db/reports'
import type { Db } from '../../db/open'

/** Months are taken in one order, so that two changes never wait for each other. */
const mark = (tx: Db, companyId: number, months?: string[]) =>
  tx
    .update(reportMonth)
    .set({ isOutdated: true })
    .where(
      inArray(
        reportMonth.reportId,
        tx
          .select({ id: reportMonth.reportId })
          .from(reportMonth)
          .where(and(eq(reportMonth.companyId, companyId), months && inArray(reportMonth.month, months)))
          .orderBy(asc(reportMonth.month))
          .for('update'),
      ),
    )
    .returning({ month: reportMonth.month })

/**
 * To be called in the transaction that changes records of these months: their reports are no longer current. A month without
 * a report gets its row here, too, so that whoever builds the first one meanwhile waits for the change or is told of it.
 */
export async function outdate(tx: Db, companyId: number, changed: string[]) {
  const months = [...new Set(changed)].sort()
  if (months.length === 0) return
  const known = (await mark(tx, companyId, months)).map(({ month }) => month)
  const others = months.filter((month) => !known.includes(month))
  if (others.length)
    await tx
      .insert(reportMonth)
      .values(others.map((month) => ({ companyId, month })))
      .onConflictDoUpdate({ target: [reportMonth.companyId, reportMonth.month], set: { isOutdated: true } })
}

/** The same when what all of them are reckoned by has changed. */
export const outdateAll = (tx: Db, companyId: number) => mark(tx, companyId)
