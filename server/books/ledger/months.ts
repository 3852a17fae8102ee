import { sql } from 'drizzle-orm'
import { accountMonth, type accountBalance } from '../../db/journal'
import type { Db } from '../../db/db'
import { outdate } from '../reports/outdated'

interface Entry {
  head: Pick<typeof accountBalance.$inferSelect, 'accountId' | 'balanceIncPay' | 'balanceJe' | 'balanceRq' | 'reportYearMonth'>
  lines?: { reportYearMonth?: string }[]
}

interface Moved {
  gone?: Entry[]
  come?: Entry[]
}

/**
 * Brings the sums of the months up to date with entries that went and came, and tells their reports. One statement takes
 * all months in one order, so that two changes on the same accounts never wait for each other.
 */
export async function countIn(tx: Db, companyId: number, { gone = [], come = [] }: Moved) {
  const rows = [...gone.map(({ head }) => ({ entry: head, count: -1 })), ...come.map(({ head }) => ({ entry: head, count: 1 }))].map(
    ({ entry, count }) =>
      sql`(${entry.accountId}::int, ${entry.balanceRq}::date, ${entry.balanceIncPay}::int, ${entry.balanceJe}::numeric, ${count}::int)`,
  )
  await tx.execute(sql`
    insert into ${accountMonth} (account_id, month, incomes, expenses, entries)
    select account_id, date_trunc('month', rq::timestamp)::date,
      sum(case when inc_pay = 1 then je * count else 0 end), sum(case when inc_pay = -1 then je * count else 0 end), sum(count)
    from (values ${sql.join(rows, sql`, `)}) as changed (account_id, rq, inc_pay, je, count)
    group by 1, 2
    order by 1, 2
    on conflict (account_id, month) do update set
      incomes = account_month.incomes + excluded.incomes,
      expenses = account_month.expenses + excluded.expenses,
      entries = account_month.entries + excluded.entries,
      change_time = now()`)
  const months = [...gone, ...come].flatMap(({ head, lines = [] }) => [head, ...lines].map(({ reportYearMonth }) => reportYearMonth))
  await outdate(tx, companyId, months.filter(Boolean) as string[])
}
