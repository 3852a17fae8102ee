import { and, asc, eq, inArray, ne, or, sql, type SQL } from 'drizzle-orm'
import type { shouldIncPay } from '../../db/debts'
import { accountBalance, accountBalanceDetail } from '../../db/journal'
import type { Db } from '../../db/db'
import { reportConfig, reportMonth } from '../../db/reports'
import type { Member } from '../../http/access'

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

/** All reports are outdated: what they are reckoned by has changed. */
export const outdateAll = (tx: Db, companyId: number) => mark(tx, companyId)

/** Outdates the months of receivables and payables, in companies whose reports count them. */
export async function outdateDebts(
  tx: Db,
  companyId: number,
  debts: Pick<typeof shouldIncPay.$inferSelect, 'ywjyRq' | 'reportYearMonth'>[],
) {
  if (await countsDebts(tx, companyId))
    await outdate(
      tx,
      companyId,
      debts.map(({ ywjyRq, reportYearMonth }) => reportYearMonth || ywjyRq.slice(0, 7)),
    )
}

/** Outdates the months of entries that settle more or less of them than before: one, or those of a query. */
export async function outdateSettling({ tx, company: { companyId } }: Pick<Member, 'tx' | 'company'>, entries: number | SQL) {
  if (!(await countsDebts(tx, companyId))) return
  const monthOf = (table: typeof accountBalance | typeof accountBalanceDetail) =>
    tx
      .select({ month: table.reportYearMonth })
      .from(table)
      .where(and(sql`${table.balanceId} in (${entries})`, eq(table.companyId, companyId)))
  const months = [...(await monthOf(accountBalance)), ...(await monthOf(accountBalanceDetail))]
  await outdate(
    tx,
    companyId,
    months.map(({ month }) => month),
  )
}

async function countsDebts(tx: Db, companyId: number) {
  const { incomeCaculateType, paymentCaculateType } = reportConfig
  const any = or(ne(incomeCaculateType, 'BALANCE'), ne(paymentCaculateType, 'BALANCE'))
  return (await tx.$count(reportConfig, and(eq(reportConfig.companyId, companyId), any))) > 0
}
