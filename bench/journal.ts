import { sql } from 'drizzle-orm'
import { demoUserId } from '../server/books/users'
import { join } from '../server/books/members'
import { startCompany } from '../server/books/startCompany'
import { company } from '../server/db/companies'
import { plantDemo } from '../server/db/demo'
import { openDatabase, rows, type Db } from '../server/db/open'
import { median, newDataDir, newSession, post, report, startServer } from './kit'

/** Ten years of entries on six accounts, up to today. */
async function plantCompany(db: Db, entries: number) {
  const made = { createUserId: demoUserId, lastupdateUserId: demoUserId }
  const [{ companyId }] = await db.insert(company).values({ companyName: `${entries} 笔`, inviteCode: `bench-${entries}`, ...made }).returning()
  await join(db, companyId, demoUserId, { isAdmin: true })
  await startCompany(db, companyId, demoUserId)
  const author = sql`create_user_id, lastupdate_user_id`
  const by = sql`${demoUserId}::int, ${demoUserId}::int`
  const idsOf = async (query: ReturnType<typeof sql>) => sql`(array[${sql.join((await rows<{ id: number }>(db, query)).map(({ id }) => sql`${id}::int`), sql`, `)}])`
  const accounts = await idsOf(sql`insert into account (company_id, account_name, dm_money_rate_id, ${author}) select ${companyId}::int, '账户' || i, 1, ${by} from generate_series(1, 6) i returning account_id as id`)
  const partners = await idsOf(sql`insert into partner (company_id, partner_name, ${author}) select ${companyId}::int, '单位' || i, ${by} from generate_series(1, 50) i returning dm_partner_id as id`)
  const projects = await idsOf(sql`insert into project (company_id, project_name, ${author}) select ${companyId}::int, '项目' || i, ${by} from generate_series(1, 20) i returning dm_project_id as id`)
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

/** The rows alone, as a query by hand fetches them. */
const bareQueries = (companyId: number) => ({
  page: sql`select * from account_balance where company_id = ${companyId} order by balance_rq desc, balance_id desc limit 11`,
  search: sql`select * from account_balance where company_id = ${companyId} and balance_zy like ${'%第777笔%'} order by balance_rq desc, balance_id desc limit 11`,
  month: sql`select sum(case when balance_inc_pay = 1 then balance_je end), sum(case when balance_inc_pay = -1 then balance_je end)
    from account_balance where company_id = ${companyId} and balance_rq >= date_trunc('month', current_date)::date`,
})

/** The journal's requests beside the bare queries, for companies of growing size. With "million" also for a big one. */
export async function measureJournal() {
  const sizes = [10_000, 100_000, ...(process.argv.includes('million') ? [1_000_000] : [])]
  const dataDir = newDataDir()
  const planting = await openDatabase({ dataDir })
  await plantDemo(planting.db)
  const companies = []
  for (const size of sizes) companies.push({ size, companyId: await plantCompany(planting.db, size) })
  const bare = []
  for (const { companyId } of companies) {
    const { page, search, month } = bareQueries(companyId)
    const time = (query: ReturnType<typeof sql>, runs: number) => median(runs, () => planting.db.execute(query))
    bare.push({ page: await time(page, 400), search: await time(search, 20), month: await time(month, 20) })
  }
  await planting.close()

  const server = await startServer(dataDir)
  const subjectId = await newSession(server.address)
  await post(server.address, '/api/user-login/loginByDemo', {}, subjectId)
  for (const [index, { size, companyId }] of companies.entries()) {
    const ask = (path: string, fields = {}) => post<{ accountId: number }[]>(server.address, path, { companyId, ...fields }, subjectId)
    const page = await median(400, () => ask('/api/accountBalance/query'))
    console.log(size, 'page', page, bare[index].page)
    console.log(size, 'search', await median(20, () => ask('/api/accountBalance/query', { balanceZy: '第777笔' })), bare[index].search)
    console.log(size, 'month', await median(20, () => ask('/api/dashboard/list-jf-df-ye')), bare[index].month)
    const [{ accountId }] = await ask('/api/account/list-account-ye')
    await ask('/api/accountBalance/create', { accountId, isMultiDetail: 0, balanceIncPay: 1, balanceJe: '5', balanceRq: '2026-01-01', dmBalanceKmId: 5100003 })
    console.log(size, 'after back-dated', await median(400, () => ask('/api/accountBalance/query')))
    console.log(size, 'page 50', await median(400, () => ask('/api/accountBalance/query', { countLimit: 50 })))
    console.log(size, 'cheap', await median(400, () => ask('/api/file/get-base64-img-history')))
  }
  await server.stop()
}
