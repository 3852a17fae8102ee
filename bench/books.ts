/*
 * Gives the benches a running server, a database to fill by hand and a way to time a request
 * against a bare query. A bench opens the books, plants a company, fills tables with SQL built
 * from the shared fragments, and then sends its requests through one signed-in session. That
 * session belongs to the demonstration user, who is made a member of each planted company.
 * Stopping comes last, since it also deletes the data directory.
 */
import { sql, type SQL } from 'drizzle-orm'
import { createApp, createServices } from '../server/app'
import { startCompany } from '../server/books/masterData/startCompany'
import { join } from '../server/books/people/members'
import { demoUserId } from '../server/books/people/users'
import { company } from '../server/db/companies'
import { plantDemo } from '../server/db/demo'
import { rows, type Db } from '../server/db/db'
import { openDatabase } from '../server/db/open'
import { readSettings } from '../server/settings'
import { medians, newDataDir, newSession, post, removeDataDir, report, testCode } from './kit'

/**
 * Goes with the values in by: an insert names these two columns in the same place of its column
 * list as by has in its select list.
 */
export const author = sql`create_user_id, lastupdate_user_id`
export const by = sql`${demoUserId}::int, ${demoUserId}::int`

/** A company of the demonstration user. `account`, `partner` and `project` are one of its own for the row `i`. */
export async function plantCompany(db: Db, companyName: string, { accounts = 6, partners = 50, projects = 20 } = {}) {
  const made = { createUserId: demoUserId, lastupdateUserId: demoUserId }
  const [{ companyId }] = await db
    .insert(company)
    .values({ companyName, inviteCode: `bench-${companyName}`, ...made })
    .returning()
  await join(db, companyId, demoUserId, { isAdmin: true })
  await startCompany(db, companyId, demoUserId)
  const oneOf = async (query: SQL) => {
    const ids = (await rows<{ id: number }>(db, query)).map(({ id }) => id)
    // Postgres arrays count from 1: with 50 partners i = 49 gives the last and i = 50 the first
    // again. The fragment reads i from the query that it is put into, so that query needs a column
    // of this name. An empty list would divide by zero, so each count has to be at least 1.
    return sql`(${`{${ids}}`}::int[])[1 + i % ${ids.length}::int]`
  }
  return {
    companyId,
    account: await oneOf(
      sql`insert into account (company_id, account_name, dm_money_rate_id, ${author}) select ${companyId}::int, '账户' || i, 1, ${by} from generate_series(1, ${accounts}::int) i returning account_id as id`,
    ),
    partner: await oneOf(
      sql`insert into partner (company_id, partner_name, ${author}) select ${companyId}::int, '单位' || i, ${by} from generate_series(1, ${partners}::int) i returning dm_partner_id as id`,
    ),
    project: await oneOf(
      sql`insert into project (company_id, project_name, ${author}) select ${companyId}::int, '项目' || i, ${by} from generate_series(1, ${projects}::int) i returning dm_project_id as id`,
    ),
  }
}

export type Company = Awaited<ReturnType<typeof plantCompany>>

/** The names that rows of `found` show, as a query by hand fetches them. */
export const shownNames = sql`above.balance_km_name as above_name, km.balance_km_name, partner_name, project_name, dept_name,
  e.employee_name, s.employee_name as salerman_name, dm_name`
/**
 * The query around it must have a found with these id columns. balance_km is joined twice, for the
 * row's own and its parent, and employee twice, for employee_id and dm_salerman_id. Left joins
 * keep the rows whose ids are null.
 */
export const namesJoined = sql`
  left join balance_km km on km.dm_balance_km_id = found.dm_balance_km_id
  left join balance_km above on above.dm_balance_km_id = km.parent_dm_balance_km_id
  left join partner on partner.dm_partner_id = found.dm_partner_id
  left join project on project.dm_project_id = found.dm_project_id
  left join dept on dept.dm_dept_id = found.dm_dept_id
  left join employee e on e.employee_id = found.employee_id
  left join employee s on s.employee_id = found.dm_salerman_id
  left join dm_common on dm_id = found.balance_hw_id`

/**
 * A server in this process, on a database that can be filled by hand. Its requests are measured beside the bare query in a
 * request that does nothing else: signing, rights and the wire cost the same for both.
 */
export async function openBooks() {
  const dataDir = newDataDir()
  const { db, close } = await openDatabase({ dataDir, databaseUrl: process.env.DATABASE_URL })
  await plantDemo(db)
  const app = await createApp(db, await createServices(db, { ...readSettings({}), dataDir, testCode }))
  const address = await app.listen({ port: 0, host: '127.0.0.1' })
  const subjectId = await newSession(address)
  await post(address, '/api/user-login/loginByDemo', {}, subjectId)

  const ask = <T>(companyId: number, path: string, fields = {}) => post<T>(address, path, { companyId, ...fields }, subjectId)
  return {
    db,
    ask,
    async compare(companyId: number, what: string, runs: number, query: SQL, path: string, fields = {}, limit?: number) {
      const works = [
        () => ask(companyId, '/api/dm/getAccountTypeNamesByCompanyId'),
        () => db.execute(query),
        () => ask(companyId, path, fields),
      ]
      // The medians come back in the order of works, so the two lists have to be changed together.
      const [nothing, alone, request] = await medians(runs, works)
      // A request that does next to nothing plus the query alone stands for a request that only
      // ran the query. With 2 and 3 ms, and 8 ms for the real request, the ratio is 8 / 5 = 1.6.
      const bare = nothing + alone
      report(what, request, 'ms')
      // The ratio is named by what stands before the colon: '100000 advances: first page' becomes
      // '100000 advances'.
      report(`${what.split(':')[0]}: the same, bare query (${alone.toFixed(1)} ms) = 1`, request / bare, 'times', limit)
      return { request, bare }
    },
    async stop() {
      // The server goes before the database that it uses, and the directory only after both.
      await app.close()
      await close()
      removeDataDir(dataDir)
    },
  }
}
