/*
 * Plants companies of 10,000, 100,000 and 1,000,000 entries and times the journal at each size.
 * They all stay in one database, so a later company shares its tables with the earlier ones. The
 * first page is measured before and after an entry of last year is added. From the second size on,
 * the growth of the request is set against that of the bare query.
 */
import dayjs from 'dayjs'
import { sql } from 'drizzle-orm'
import type { Db } from '../server/db/db'
import { author, by, namesJoined, openBooks, plantCompany, shownNames, type Company } from './books'
import { median, report } from './kit'

/** Years of entries on all accounts, up to today. */
export async function plantEntries(db: Db, entries: number, { of, years = 10 }: { of?: Company; years?: number } = {}) {
  const { companyId, account, partner, project } = of ?? (await plantCompany(db, `${entries} 笔`))
  // The bigint casts are needed at the largest size, where 1,000,000 * 3650 and 1,000,000 * 7919
  // both exceed an int. Two of five entries are incomes, those with i % 5 below 2, and
  // dm_balance_km_id follows the same test.
  await db.execute(sql`
    insert into account_balance (company_id, account_id, balance_inc_pay, balance_je, balance_rq, balance_code, balance_zy, search_text,
      dm_balance_km_id, dm_partner_id, dm_project_id, report_year_month, ${author})
    select ${companyId}::int, ${account}, case when i % 5 < 2 then 1 else -1 end, (i::bigint * 7919 % 100000) / 100.0, day, i::text, note, note,
      case when i % 5 < 2 then 5100003 else 1100000 end, ${partner}, ${project}, to_char(day, 'YYYY-MM'), ${by}
    from (select i, current_date - ((${entries}::bigint - i) * ${years * 365} / ${entries}::bigint)::int as day, '采购与销售第' || i || '笔' as note
      from generate_series(1, ${entries}::int) i) as entry`)
  // The monthly sums must agree with the entries, which were inserted past the server. All entries
  // of the company are summed, so a second call for the same company would insert its months
  // again. The cast to timestamp keeps the session's time zone out of date_trunc.
  await db.execute(sql`
    insert into account_month (account_id, month, incomes, expenses, entries)
    select account_id, date_trunc('month', balance_rq::timestamp)::date, sum(case when balance_inc_pay = 1 then balance_je else 0 end),
      sum(case when balance_inc_pay = -1 then balance_je else 0 end), count(*)
    from account_balance where company_id = ${companyId} group by 1, 2`)
  return companyId
}

/** The same rows with the names that they show, as a query by hand fetches them. */
const bareQueries = (companyId: number) => {
  // condition becomes part of the SQL as it stands, not a parameter, so it has to be SQL written
  // in this function.
  const rows = (condition = '') => sql`
    with found as materialized (
      select * from account_balance where company_id = ${companyId} ${sql.raw(condition)} order by balance_rq desc, balance_id desc limit 11
    )
    select found.*, account_name, money_jldw, last_money_rate, ${shownNames}
    from found join account using (account_id) join money_rate using (dm_money_rate_id) ${namesJoined}
    order by found.balance_rq desc, found.balance_id desc`
  return {
    page: rows(),
    search: rows("and balance_zy like '%第777笔%'"),
    month: sql`select sum(case when balance_inc_pay = 1 then balance_je end), sum(case when balance_inc_pay = -1 then balance_je end)
      from account_balance where company_id = ${companyId} and balance_rq >= date_trunc('month', current_date)::date`,
  }
}

/**
 * Applied twice, it drops companyId and what from the parameters of books.compare, so the shorter
 * compare below follows any change to the others.
 */
type Tail<List extends unknown[]> = List extends [unknown, ...infer Rest] ? Rest : never

/** The journal for companies of growing size. */
export async function measureJournal() {
  const books = await openBooks()
  const { db } = books
  let smaller: { request: number; bare: number } | undefined
  for (const size of [10_000, 100_000, 1_000_000]) {
    const companyId = await plantEntries(db, size)
    await db.execute(sql`vacuum analyze`)
    const bareOf = bareQueries(companyId)
    const ask = <T>(path: string, fields = {}) => books.ask<T>(companyId, path, fields)
    const compare = (what: string, ...others: Tail<Tail<Parameters<typeof books.compare>>>) =>
      books.compare(companyId, `${size} entries: ${what}`, ...others)

    const first = await compare('first page', 300, bareOf.page, '/api/accountBalance/query', {}, 2)
    // If the request goes from 5 to 6 ms and the bare query from 4 to 5, the growth is 1.2 / 1.25
    // = 0.96. The first size has nothing to be set against.
    if (smaller)
      report(
        `${size} entries: growth, that of the bare query = 1`,
        first.request / smaller.request / (first.bare / smaller.bare),
        'times',
        1.2,
      )
    smaller = first
    // Of the planted entries only number 777 contains this text, so the limit of eleven is never
    // reached and the bare query cannot stop early.
    await compare('keyword search', 20, bareOf.search, '/api/accountBalance/query', { balanceZy: '第777笔' })
    const accounts = await ask<{ accountId: number; accountYe: number }[]>('/api/account/list-account-ye')
    // Takes the first account whose balance is not zero.
    const { accountId } = accounts.find(({ accountYe }) => accountYe)!
    const lastYear = {
      accountId,
      isMultiDetail: 0,
      balanceIncPay: 1,
      balanceJe: '5',
      balanceRq: dayjs().subtract(1, 'year').format('YYYY-MM-DD'),
      dmBalanceKmId: 5100003,
    }
    await ask('/api/accountBalance/create', lastYear)
    await compare('first page after an entry of last year', 300, bareOf.page, '/api/accountBalance/query', {}, 2)
    const reconcile = () => ask('/api/accountBalance/query-from-check-bank', { accountId })
    report(`${size} entries: the first reconciliation of an account`, await median(5, reconcile), 'ms', 1000)
    // No limit is given for the ratio here; the limit of 1 applies to the seconds reported next.
    const month = await compare('totals of a month', 50, bareOf.month, '/api/dashboard/list-jf-df-ye')
    report(`${size} entries: totals of a month, in seconds`, month.request / 1000, 's', 1)
  }
  await books.stop()
}
