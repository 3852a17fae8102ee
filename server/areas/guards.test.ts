import { eq, getTableName, sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { formEncode } from '@/api/formEncode'
import { join } from '../books/people/members'
import { demoCompanyId, demoUserId } from '../books/people/users'
import { ysyfyj, ysyfyjCancel } from '../db/advances'
import { shouldIncPay, shouldIncPayCancel } from '../db/debts'
import { accountBalance } from '../db/journal'
import { rows, type Database, type Db } from '../db/db'
import { sharedRoles } from '../db/seed/roles'
import { companyTables, rowsOf } from '../db/tables'
import type { Endpoint } from '../http/endpoint'
import { startTestServer, type TestServer } from '../testing'
import { addMember } from '../testing/addMember'
import { namingFields, requestFor, shapeOf } from '../testing/requestFor'
import { wrongSums } from '../testing/sums'
import { twinCompany } from '../testing/twinCompany'
import { endpoints } from './index'

/** What holds for every endpoint there is. The caller is in a company whose twin, somebody else's, is full of marked words. */

const marker = '〖机密〗'

let server: TestServer
let twin: Awaited<ReturnType<typeof twinCompany>>
/** Of a member who may do everything. */
let headers: Record<string, string>
let storekeeper: Record<string, string>
/**
 * By the last request: whether it wrote anything, in which tables the marked company is no longer as it was, and which sums of the
 * caller's company don't agree with their records any more.
 */
let hasWritten = false
let harmed: string[] = []
let wrong: unknown[] = []

beforeAll(async () => {
  server = await startTestServer()
  const { db } = server
  const demo = await server.visitor()
  await demo.post('/api/user-login/loginByDemo')
  await demo.post('/api/balance-km/create', { companyId: demoCompanyId, balanceKmName: '样品', kmLb: '支出' })
  // Reconciled entries would be refused for that, and not because they are somebody else's.
  await db.update(accountBalance).set({ afterCheckBankId: 2 ** 31 - 1 })
  twin = await twinCompany(db, demoCompanyId, marker)
  const user = await server.newUser()
  await join(db, twin.twinId, user.userId, { isAdmin: true })
  headers = user.headers
  const other = await server.newUser()
  await addMember(db, twin.twinId, other.userId, sharedRoles.find(({ roleName }) => roleName === '仓管员')!.codes)
  storekeeper = other.headers
  await undoRequests(db)
})
afterAll(() => server.stop())

/** What the marked company has in each table. */
const holdings = (tx: Db) =>
  rows<{ name: string; hash: string }>(
    tx,
    sql.join(
      [...companyTables].map(
        (table) =>
          sql`select ${getTableName(table)}::text as name, md5(string_agg(held::text, '' order by held::text)) as hash
              from (select * from ${table} where ${rowsOf(table, demoCompanyId)}) as held`,
      ),
      sql` union all `,
    ),
  )

/** From now on every request finds the same records, whatever those before it have done. */
async function undoRequests(db: Database) {
  const before = new Map((await holdings(db)).map(({ name, hash }) => [name, hash]))
  const transaction = db.transaction.bind(db)
  const undone = new Error('undone')
  db.askedBy = () => db
  db.transaction = async (work, config) => {
    const results: Awaited<ReturnType<typeof work>>[] = []
    const attempt = transaction(async (tx) => {
      results.push(await work(tx))
      const [{ isWriter }] = await rows<{ isWriter: boolean }>(tx, sql`select pg_current_xact_id_if_assigned() is not null as "isWriter"`)
      if (isWriter) {
        hasWritten = true
        harmed = (await holdings(tx)).filter(({ name, hash }) => before.get(name) !== hash).map(({ name }) => name)
        wrong = await wrongSums(tx, twin.twinId)
      }
      throw undone
    }, config)
    await attempt.catch((error: unknown) => {
      if (error !== undone) throw error
    })
    return results[0]
  }
}

/** A field can be given as JSON, for what is odd can't always be written otherwise. */
async function ask({ method, path, content }: Endpoint, fields: Record<string, unknown>, { field = '', json = '', by = headers } = {}) {
  hasWritten = false
  harmed = []
  wrong = []
  const sent = { companyId: twin.twinId, ...fields, ...(field && { [field]: json }) }
  if (method === 'GET') return server.app.inject({ url: `${path}?${formEncode(sent)}`, headers: by })
  const asJson = { ...by, 'content-type': 'application/json' }
  if (content) {
    const { [content]: body, ...others }: Record<string, unknown> = sent
    const payload = field === content ? json : JSON.stringify(body)
    return server.app.inject({ method, url: `${path}?${formEncode(others)}`, headers: asJson, payload })
  }
  const whole = JSON.stringify(sent)
  const payload = field ? `${whole.slice(0, -1)},${JSON.stringify(field)}:${json}}` : whole
  return server.app.inject({ method, url: path, headers: asJson, payload })
}

/** Users belong to no company; this one is a member of both. */
const idIn = (whose: 'own' | 'foreign', key: string) => (/userids?$/i.test(key) ? String(demoUserId + 1) : twin.idsFor(key)[whose])

it(
  'shows and changes nothing of another company, whichever field names its records, and leaves no sum of its own wrong',
  { timeout: 300_000 },
  async () => {
    const faults: unknown[] = []
    let accepted = 0
    for (const endpoint of endpoints) {
      const shape = shapeOf(endpoint)
      for (const field of [undefined, ...namingFields(shape)]) {
        for (const whole of [false, true]) {
          const idFor = (key: string, path: string) => idIn(path === field ? 'foreign' : 'own', key)
          const { statusCode, body } = await ask(endpoint, requestFor(shape, { whole, field, idFor }))
          if (!field && statusCode === 200) accepted++
          if (statusCode >= 500 || body.includes(marker) || harmed.length || wrong.length || (field && hasWritten))
            faults.push([endpoint.path, { field, whole, statusCode, harmed, wrong, hasWritten }, body.slice(0, 300)])
        }
      }
    }
    expect(faults).toEqual([])
    // With ids of their own company most requests succeed, so it is the other one's that were refused.
    expect(accepted).toBeGreaterThan(endpoints.length)
  },
)

it('tells of the money only those members to whom a list or a page shows it', { timeout: 60_000 }, async () => {
  const { db } = server
  const word = '〖账目〗'
  for (const [table, text] of [
    [accountBalance, 'balanceZy'],
    [shouldIncPay, 'shouldZy'],
    [shouldIncPayCancel, 'ywTitle'],
    [ysyfyj, 'ysyfyjZy'],
    [ysyfyjCancel, 'ywTitle'],
  ] as const)
    await db
      .update(table)
      .set({ [text]: word })
      .where(eq(table.companyId, twin.twinId))

  const told: string[] = []
  for (const endpoint of endpoints) {
    for (const whole of [false, true]) {
      const asked = requestFor(shapeOf(endpoint), { whole, idFor: (key) => idIn('own', key) })
      const { body } = await ask(endpoint, asked, { by: storekeeper })
      if (body.includes(word)) told.push(endpoint.path)
    }
  }
  expect(told).toEqual([])
})

const forEachField = ['true', '[]', '"%"', '9'.repeat(20), JSON.stringify('{"0":{"toString":1}}')]
/** Refused whatever the field, or slow to send: each field gets one of them. */
const inTurn = ['{"toString":1}', '['.repeat(20_000) + ']'.repeat(20_000), '"a\\u0000"', '"\\ud800"', `"${'x'.repeat(1_000_000)}"`]

it('refuses odd values in words, whichever field they come in', { timeout: 300_000 }, async () => {
  const faults: unknown[] = []
  let turn = 0
  for (const endpoint of endpoints) {
    const shape = shapeOf(endpoint)
    const usual = requestFor(shape, { whole: true, idFor: (key) => idIn('own', key) })
    for (const field of Object.keys(shape)) {
      for (const json of [...forEachField, inTurn[turn++ % inTurn.length]]) {
        const { statusCode, body } = await ask(endpoint, usual, { field, json })
        if (statusCode >= 500 || (statusCode >= 400 && !/\p{Script=Han}/u.test(body)))
          faults.push([endpoint.path, field, json.slice(0, 30), body])
      }
    }
  }
  expect(faults).toEqual([])
})
