/*
 * Runs one test server with a visitor signed in to the demonstration company and tests how the
 * company is put back, taken away and planted again. The cases share the server, the visitor and
 * the times in demoState, which are reset before each case to those of a company just left. A
 * snapshot of the company's rows, taken before and after, shows what a restoration changed. The
 * last case ends the visitor's session and signs in a new one, so a case added after it would
 * start from that visitor.
 */
import dayjs from 'dayjs'
import { eq, getTableName } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { clearFiles } from '../../books/files/store'
import { demoCompanyId as companyId } from '../../books/people/users'
import { startTestServer, type TestServer } from '../../testing'
import { company } from '../companies'
import { demoState } from '../session'
import * as sharedTables from '../session'
import { companyTables, rowsOf, tables } from '../tables'
import { plantDemo } from '.'
import { demoKeeper } from './restore'

let server: TestServer
let visitor: Awaited<ReturnType<TestServer['visitor']>>
beforeAll(async () => {
  server = await startTestServer()
  visitor = await server.visitor()
  await visitor.post('/api/user-login/loginByDemo')
})
afterAll(() => server.stop())

/** It was over two hours ago, whatever time it is. */
const night = dayjs().subtract(2, 'hour')
/**
 * Each keeper starts with no twins of its own, as a freshly started server does, so its first
 * restoration also plants the company aside.
 */
const newKeeper = () => demoKeeper(server.db, () => night)

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000)
/**
 * Due just because it was left: used 12 minutes ago is later than restored 60 minutes ago and
 * beyond the limit of 11. Restored 60 minutes ago is still after the night of two hours ago, so
 * the nightly rule stays out of it, and the last try is older than the 10 minutes that would block
 * a new one.
 */
const left = { usedTime: minutesAgo(12), restoredTime: minutesAgo(60), triedTime: minutesAgo(60) }
const setState = (times: object) => server.db.update(demoState).set({ ...left, ...times })
beforeEach(() => setState({}))

/** All that a company has, in whatever table. Ids and times may be others once it is restored. */
async function holdings(id: number, besides = /^$/) {
  const found: Record<string, string[]> = {}
  for (const table of companyTables) {
    const rows = await server.db.select().from(table).where(rowsOf(table, id))
    // Rows become sorted text without their nulls, so neither the order in which the database
    // returns them nor an empty column makes a difference. The default pattern matches no column
    // name and so leaves nothing out.
    found[getTableName(table)] = rows
      .map((row) => JSON.stringify(Object.entries(row).filter(([key, value]) => value !== null && !besides.test(key))))
      .sort()
  }
  return found
}

it('knows of every table whether its rows are a company’s', () => {
  // A new table has to be in companyTables or be exported by the session tables. Otherwise its
  // name turns up here, before a restoration could pass over its rows.
  const unknown = tables.filter((table) => !companyTables.has(table) && !Object.values<unknown>(sharedTables).includes(table))
  expect(unknown.map(getTableName)).toEqual([])
})

it('puts the company back as it was once it is left, and nothing else, while everybody goes on', { timeout: 60_000 }, async () => {
  // Planting anew draws new ids from the live sequences and writes new times, so keys such as
  // balanceId and createTime can't be compared for this company. The neighbour is compared with
  // them, since its rows must not be touched at all.
  const idsAndTimes = /Ids?$|Time$/
  const planted = await holdings(companyId, idsAndTimes)
  const neighbour = await server.newCompany()
  const others = await holdings(neighbour.companyId)

  const did = async (path: string, fields: object = {}) => {
    // An empty msg means success. The path stands in the comparison so that a failure tells which
    // request it was.
    const { msg, data } = await visitor.post(path, { companyId, ...fields })
    expect([path, msg]).toEqual([path, ''])
    return data
  }
  const entry = { accountId: 1, balanceIncPay: -1, balanceRq: '2026-03-10', balanceJe: '1', dmBalanceKmId: 5500004, isMultiDetail: 0 }
  const { balanceId } = await did('/api/accountBalance/create', { ...entry, balanceZy: '到此一游' })
  await did('/api/invoice-relate/create-by-yw', { ywType: 'BALANCE', ywId: 600, rq: '2026-03-10', je: '1' })
  await did('/api/partner/create', { partnerName: '到此一游' })
  await did('/api/account/create', { accountName: '到此一游', accountType: 'BANK', dmMoneyRateId: 1 })
  await did('/api/balance-km/create', { balanceKmName: '到此一游', kmLb: '支出' })
  await did('/api/company/set-company-config', { configCode: 'ccc_dept_jsons', configValue: '{"query_self":1}' })
  const dataBase64 = `data:image/png;base64,${Buffer.from('89504e470d0a1a0a', 'hex').toString('base64')}`
  await did('/api/file/upload-base64-img', { uploadPath: 'balance_pics', suffix: 'png', dataBase64 })
  // Without this the comparison after the restoration would prove nothing, as it would also hold
  // if no request had changed a row.
  expect(await holdings(companyId, idsAndTimes)).not.toEqual(planted)
  expect(await server.services.files.namesOf(companyId)).toHaveLength(1)

  const restore = newKeeper()
  // The test expects the requests above to have counted as a visit, so the company is in use again
  // and not due. Setting the state back makes it due for the same keeper.
  expect(await restore()).toBe(false)
  await setState({})
  let isRestored = false
  // Not awaited here, so that the requests below run beside it. The flag is set in finally, which
  // ends their loops even if the restoration fails.
  const restoring = restore().finally(() => (isRestored = true))
  const goOn = async (ask: () => Promise<{ msg: string }>) => {
    const answers = []
    // One request at a time, until the restoration is over. The messages are kept to be looked at
    // afterwards.
    while (!isRestored) answers.push((await ask()).msg)
    return answers
  }
  const answers = await Promise.all([
    goOn(() => neighbour.post('/app/dm/getAccountsByCompanyId')),
    goOn(() => visitor.post('/api/accountBalance/query', { companyId })),
  ])
  expect(await restoring).toBe(true)
  // Successful answers have an empty message and are filtered out, so whatever remains is an error
  // that somebody met meanwhile.
  expect(answers.flatMap((each) => each.filter(Boolean))).toEqual([])
  // Even the slower of the two got at least six answers, so the restoration did not simply make
  // everybody wait until its end.
  expect(Math.min(...answers.map((each) => each.length))).toBeGreaterThan(5)

  expect(await holdings(companyId, idsAndTimes)).toEqual(planted)
  expect(await holdings(neighbour.companyId)).toEqual(others)
  // The visitor's entry is gone, and no planted entry has taken over its id.
  expect((await visitor.post('/api/accountBalance/get-by-id', { companyId, balanceId })).msg).toContain('不存在')
  // The exchange replaces rows and leaves the file store alone, so the uploaded picture has to be
  // cleared in a step of its own.
  await clearFiles(server.db, server.services)
  expect(await server.services.files.namesOf(companyId)).toEqual([])
})

// Each row replaces some of the times in left and gives the sorted answers of two keepers. Used 5
// minutes ago is within the 11. Used 12 minutes ago and restored 11 minutes ago means that no
// visit followed. Minus 600 puts a time ten hours ahead, which counts as due and as free to try.
// Restored 24 hours ago is before the night, so a visit right now doesn't hold it up.
it.each([
  ['while somebody is in it', { usedTime: minutesAgo(5) }, [false, false]],
  ['when nobody has been in it since', { restoredTime: minutesAgo(11) }, [false, false]],
  ['on one of two servers', {}, [false, true]],
  ['when the clock was ahead', { usedTime: minutesAgo(-600), restoredTime: minutesAgo(-600), triedTime: minutesAgo(-600) }, [false, true]],
  ['each night, visitors or not', { usedTime: minutesAgo(0), restoredTime: minutesAgo(24 * 60) }, [false, true]],
])('is due or not: %s', async (_, times, expected) => {
  await setState(times)
  const keepers = [newKeeper(), newKeeper()]
  // Both ask at once, and the one whose update sets triedTime first shuts the other out. False
  // sorts before true, so [false, true] means exactly one restoration, whichever keeper did it.
  expect((await Promise.all(keepers.map((restore) => restore()))).sort()).toEqual(expected)
})

it('is removed where none is wanted, with its visitors and nothing else, and comes back', async () => {
  const neighbour = await server.newCompany()
  const others = await holdings(neighbour.companyId)
  // Looks at both sides: whether the company's row exists, and whether the visitor's old session
  // is still accepted.
  const isThere = async () => [
    await server.db.$count(company, eq(company.companyId, companyId)),
    (await visitor.get('/app/userself/currentUserInfo')).status,
  ]
  expect(await isThere()).toEqual([1, 200])
  await plantDemo(server.db, false)
  // Removing it a second time must do no harm, as there is then nothing left to remove.
  await plantDemo(server.db, false)
  expect(await isThere()).toEqual([0, 401])
  expect(await holdings(neighbour.companyId)).toEqual(others)

  server.settings.demo = false
  expect(await visitor.refused('/api/user-login/loginByDemo')).toBe('400 这台服务器没有体验账号')
  server.settings.demo = true
  await plantDemo(server.db)
  // The old session ended with the removal and does not come back, so a new visitor signs in. The
  // answer '200 ' is a success with an empty message, and the check after it relies on that
  // session.
  visitor = await server.visitor()
  expect(await visitor.refused('/api/user-login/loginByDemo')).toBe('200 ')
  expect(await isThere()).toEqual([1, 200])
})
