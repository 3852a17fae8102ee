/*
 * Asks for three balance reports, first with 100,000 entries and then with a million, and sets
 * each against a bare query over the same months. Besides the time itself it reports how much
 * faster the request grows than the bare query, so that a slow machine does not count against it.
 */
import dayjs from 'dayjs'
import { sql } from 'drizzle-orm'
import { openBooks } from './books'
import { plantEntries } from './journal'
import { report } from './kit'

/** Balance reports of companies of growing size, with ten years of entries. */
export async function measureReports() {
  const books = await openBooks()
  // Times of the previous size by the name of the report, so the sizes below must go upwards.
  const smaller: Record<string, { request: number; bare: number }> = {}
  const thisMonth = dayjs().startOf('month')
  const monthAgo = (months: number) => thisMonth.subtract(months, 'month').format('YYYY-MM')
  for (const size of [100_000, 1_000_000]) {
    const companyId = await plantEntries(books.db, size)
    await books.db.execute(sql`vacuum analyze`)
    // Months written as YYYY-MM sort as text in the order of time, and `between` includes both
    // ends.
    const bare = (begin: string, end: string) => sql`
      select report_year_month, dm_balance_km_id, balance_inc_pay, sum(balance_je * last_money_rate), min(balance_rq), max(balance_rq)
      from account_balance join account using (account_id) join money_rate using (dm_money_rate_id)
      where account_balance.company_id = ${companyId} and report_year_month between ${begin} and ${end} group by 1, 2, 3`

    // With the figures since January, so December has the most to add up.
    const december = `${thisMonth.year() - 1}-12`
    // Twelve months with the current one: in May 2025, from 2024-06 to 2025-05.
    const [begin, end] = [monthAgo(11), monthAgo(0)]
    const subjects = { beginRq: begin, endRq: end, balanceKmIds: [5100003, 1100000] }
    const questions = [
      {
        what: 'a month',
        query: bare(december.replace('12', '01'), december),
        path: 'query-report-detail',
        fields: { yyyyMM: december },
        seconds: 1,
      },
      {
        what: 'a year',
        query: bare(begin, end),
        path: 'query-report-detail-stat',
        fields: { begin_yyyy_MM: begin, end_yyyy_MM: end },
        seconds: 2,
      },
      { what: 'a year by months', query: bare(begin, end), path: 'query-report-detail-compare', fields: subjects, seconds: 2 },
    ]
    for (const { what, query, path, fields, seconds } of questions) {
      const name = `${size} entries: report of ${what}`
      const times = await books.compare(companyId, name, 15, query, `/api/report-balance/${path}`, fields)
      report(`${name}, in seconds`, times.request / 1000, 's', size === 100_000 ? seconds : undefined)
      // Empty in the first round. A request that takes 11 times as long while the bare query takes
      // 10 times gives 1.1.
      const before = smaller[what]
      if (before)
        report(`${name}: growth, that of the bare query = 1`, times.request / before.request / (times.bare / before.bare), 'times', 1.2)
      smaller[what] = times
    }
  }
  await books.stop()
}
