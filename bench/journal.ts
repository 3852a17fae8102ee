import { rmSync } from 'node:fs'
import dayjs from 'dayjs'
import { sql, type SQL } from 'drizzle-orm'
import { createApp, createServices } from '../server/app'
import { demoUserId } from '../server/books/people/users'
import { join } from '../server/books/people/members'
import { startCompany } from '../server/books/masterData/startCompany'
import { company } from '../server/db/companies'
import { plantDemo } from '../server/db/demo'
import { openDatabase, rows, type Db } from '../server/db/open'
import { readSettings } from '../server/settings'
import { medians, newDataDir, newSession, post, report, testCode } from './kit'

/** Ten years of entries on six accounts, up to today. */
async function plantCompany(db: Db, entries: number) {
  const made = { createUserId: demoUserId, lastupdateUserId: demoUserId }
  const [{ companyId }] = await db
    .insert(company)
    .values({ companyName: `${entries} 笔`, inviteCode: `bench-${entries}`, ...made })
    .returning()
  await join(db, companyId, demoUserId, { isAdmin: true })
  await startCompany(db, companyId, demoUserId)
  const author = sql`create_user_id, lastupdate_user_id`
  const by = sql`${demoUserId}::int, ${demoUserId}::int`
  const idsOf = async (query: SQL) =>
    sql`(array[${sql.join(
      (await rows<{ id: number }>(db, query)).map(({ id }) => sql`${id}::int`),
      sql`, `,
    )}])`
  const accounts = await idsOf(
    sql`insert into account (company_id, account_name, dm_money_rate_id, ${author}) select ${companyId}::int, '账户' || i, 1, ${by} from generate_series(1, 6) i returning account_id as id`,
  )
  const partners = await idsOf(
    sql`insert into partner (company_id, partner_name, ${author}) select ${companyId}::int, '单位' || i, ${by} from generate_series(1, 50) i returning dm_partner_id as id`,
  )
  const projects = await idsOf(
    sql`insert into project (company_id, project_name, ${author}) select ${companyId}::int, '项目' || i, ${by} from generate_series(1, 20) i returning dm_project_id as id`,
  )
  await db.execute(sql`
    insert into account_balance (company_id, account_id, balance_inc_pay, balance_je, balance_rq, balance_code, balance_zy, search_text,
      dm_balance_km_id, dm_partner_id, dm_project_id, report_year_month, ${author})
    select ${companyId}::int, ${accounts}[1 + i % 6], case when i % 5 < 2 then 1 else -1 end, (i::bigint * 7919 % 100000) / 100.0, day, i::text, note, note,
      case when i % 5 < 2 then 5100003 else 1100000 end, ${partners}[1 + i % 50], ${projects}[1 + i % 20], to_char(day, 'YYYY-MM'), ${by}
    from (select i, current_date - ((${entries}::bigint - i) * 3650 / ${entries}::bigint)::int as day, '采购与销售第' || i || '笔' as note
      from generate_series(1, ${entries}::int) i) as entry`)
  await db.execute(sql`
    insert into account_month (account_id, month, incomes, expenses, entries)
    select account_id, date_trunc('month', balance_rq::timestamp)::date, sum(case when balance_inc_pay = 1 then balance_je else 0 end),
      sum(case when balance_inc_pay = -1 then balance_je else 0 end), count(*)
    from account_balance where company_id = ${companyId} group by 1, 2`)
  return companyId
}

/** The same rows with the names that they show, as a query by hand fetches them. */
const bareQueries = (companyId: number) => {
  const rows = (condition = '') => sql`
    with found as materialized (
      select * from account_balance where company_id = ${companyId} ${sql.raw(condition)} order by balance_rq desc, balance_id desc limit 11
    )
    select found.*, account_name, money_jldw, last_money_rate, above.balance_km_name as above_name, km.balance_km_name, partner_name, project_name,
      dept_name, e.employee_name, s.employee_name as salerman_name, dm_name
    from found join account using (account_id) join money_rate using (dm_money_rate_id)
      left join balance_km km on km.dm_balance_km_id = found.dm_balance_km_id
      left join balance_km above on above.dm_balance_km_id = km.parent_dm_balance_km_id
      left join partner on partner.dm_partner_id = found.dm_partner_id
      left join project on project.dm_project_id = found.dm_project_id
      left join dept on dept.dm_dept_id = found.dm_dept_id
      left join employee e on e.employee_id = found.employee_id
      left join employee s on s.employee_id = found.dm_salerman_id
      left join dm_common on dm_id = found.balance_hw_id
    order by found.balance_rq desc, found.balance_id desc`
  return {
    page: rows(),
    search: rows("and balance_zy like '%第777笔%'"),
    month: sql`select sum(case when balance_inc_pay = 1 then balance_je end), sum(case when balance_inc_pay = -1 then balance_je end)
      from account_balance where company_id = ${companyId} and balance_rq >= date_trunc('month', current_date)::date`,
  }
}

/**
 * The journal for companies of growing size. Its requests are measured beside the bare query in a request that does
 * nothing else: signing, rights and the wire cost the same for both.
 */
export async function measureJournal() {
  const dataDir = newDataDir()
  const { db, close } = await openDatabase({ dataDir, databaseUrl: process.env.DATABASE_URL })
  await plantDemo(db)
  const app = await createApp(db, await createServices(db, { ...readSettings({}), dataDir, testCode }))
  const address = await app.listen({ port: 0, host: '127.0.0.1' })
  const subjectId = await newSession(address)
  await post(address, '/api/user-login/loginByDemo', {}, subjectId)

  let smaller: { request: number; bare: number } | undefined
  for (const size of [10_000, 100_000, 1_000_000]) {
    const companyId = await plantCompany(db, size)
    await db.execute(sql`vacuum analyze`)
    const bareOf = bareQueries(companyId)
    const ask = <T>(path: string, fields = {}) => post<T>(address, path, { companyId, ...fields }, subjectId)
    const compare = async (what: string, runs: number, query: SQL, path: string, fields = {}, limit?: number) => {
      const works = [() => ask('/api/dm/getAccountTypeNamesByCompanyId'), () => db.execute(query), () => ask(path, fields)]
      const [nothing, alone, request] = await medians(runs, works)
      const bare = nothing + alone
      report(`${size} entries: ${what}`, request, 'ms')
      report(`${size} entries: the same, bare query (${alone.toFixed(1)} ms) = 1`, request / bare, 'times', limit)
      return { request, bare }
    }

    const first = await compare('first page', 300, bareOf.page, '/api/accountBalance/query', {}, 2)
    if (smaller)
      report(
        `${size} entries: growth, that of the bare query = 1`,
        first.request / smaller.request / (first.bare / smaller.bare),
        'times',
        1.2,
      )
    smaller = first
    await compare('keyword search', 20, bareOf.search, '/api/accountBalance/query', { balanceZy: '第777笔' })
    const [{ accountId }] = await ask<{ accountId: number }[]>('/api/account/list-account-ye')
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
    const month = await compare('totals of a month', 50, bareOf.month, '/api/dashboard/list-jf-df-ye')
    report(`${size} entries: totals of a month, in seconds`, month.request / 1000, 's', 1)
  }
  await app.close()
  await close()
  rmSync(dataDir, { recursive: true, force: true })
}
