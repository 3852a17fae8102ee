/*
 * Checks that a page of a list ends not only at the number of rows asked for, but also where its
 * rows become too large together. The rows are written by SQL straight into the tables, then read
 * through the endpoints, with nextIndex of one page as startLimit of the next. Each test has a
 * company of its own, so it meets no rows of the others.
 */
import { sql, type SQL } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { PagedResult } from '@/api/kit'
import { journalCompany } from '../testing/journalCompany'
import { startTestServer, type TestServer } from '../testing'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const by = sql`create_user_id, lastupdate_user_id`
/**
 * Ten letters, repeated thousands * 100 times: letters(1000) is a million characters. The database
 * builds them, so the text needn't travel there.
 */
const letters = (thousands: number) => sql`repeat('abcdefghij', ${thousands * 100}::int)`

/** What makes ten rows ten megabytes: their own texts, or what is read with them. */
const large: [string, string, string, (company: Awaited<ReturnType<typeof journalCompany>>) => SQL[]][] = [
  [
    'texts',
    '/api/work-log/query',
    'worklogId',
    ({ admin }) => [
      sql`insert into work_log (company_id, begin_rq, end_rq, work_log, is_open, ${by})
          select ${admin.companyId}::int, '2026-03-02', '2026-03-08', ${letters(1000)}, 1, 1, 1 from generate_series(1, 10)`,
    ],
  ],
  [
    'records that are read by their ids',
    '/api/project/pm-query',
    'dmProjectId',
    ({ admin }) => [
      sql`insert into project (company_id, project_name, project_bzu, ${by})
          select ${admin.companyId}::int, '项目' || i, ${letters(1000)}, 1, 1 from generate_series(1, 10) i`,
    ],
  ],
  [
    'lines',
    '/api/accountBalance/query',
    'balanceId',
    ({ admin, cash }) => [
      sql`insert into account_balance (company_id, account_id, balance_inc_pay, balance_je, balance_rq, is_multi_detail, report_year_month, ${by})
          select ${admin.companyId}::int, ${cash}::int, 1, 1, '2026-03-02', 1, '2026-03', 1, 1 from generate_series(1, 10)`,
      sql`insert into account_balance_detail (balance_id, company_id, mxh, orderby, balance_je, balance_zy, report_year_month)
          select balance_id, company_id, i, i, 1, ${letters(10)}, '2026-03' from account_balance, generate_series(1, 100) i
          where company_id = ${admin.companyId}`,
    ],
  ],
]

it.each(large)('ends a page where its rows become too large, and goes on from there: %s', async (_, path, id, made) => {
  const company = await journalCompany(server)
  // One after the other, for the lines of the balances are inserted by a select from the balances
  // before them. There the rows are small, but each has 100 lines of 10,000 characters, again a
  // million.
  for (const query of made(company)) await server.db.execute(query)
  type Answer = PagedResult<Record<string, number>>
  // 500 is far more than the ten rows, so only their size can end a page. The work logs come
  // wrapped in workLogData, the others as the page itself.
  const read = async (startLimit: number, countLimit = 500) => {
    const answer = await company.ok<Answer | { workLogData: Answer }>(path, { startLimit, countLimit })
    return 'workLogData' in answer ? answer.workLogData : answer
  }
  const pages = [await read(0)]
  while (pages.at(-1)!.hasMore) pages.push(await read(pages.at(-1)!.nextIndex))
  // Three rows of a million characters fit, a fourth doesn't, so ten rows take four pages.
  expect(pages.map(({ data }) => data.length)).toEqual([3, 3, 3, 1])
  // Ten different ids in ten rows: none is left out or repeated where one page ends and the next
  // begins.
  expect(new Set(pages.flatMap(({ data }) => data.map((row) => row[id]))).size).toBe(10)
  // The number asked for still holds when it is reached before the size.
  expect(await read(0, 2)).toMatchObject({ hasMore: true, nextIndex: 2 })
})

it('shows a row that is too large for any page by itself', async () => {
  const { companyId, ok } = await server.newCompany()
  await server.db.execute(
    sql`insert into work_log (company_id, begin_rq, end_rq, work_plan, work_log, is_open, ${by})
        select ${companyId}::int, '2026-03-02', '2026-03-08', i, case i when 2 then ${letters(5000)} else '' end, 1, 1, 1 from generate_series(1, 3) i`,
  )
  const plans = async (startLimit: number) => {
    const { workLogData } = await ok<{ workLogData: PagedResult<{ workPlan: string }> }>('/api/work-log/query', { startLimit })
    return [...workLogData.data.map(({ workPlan }) => workPlan), workLogData.hasMore]
  }
  // Row 3 comes first, and its page ends early because row 2, with five million characters,
  // doesn't fit beside it. Row 2 then gets a page alone, though it is over the limit: an empty
  // page would never let the reader get past it. Row 1 is the last, so hasMore is false.
  expect([await plans(0), await plans(1), await plans(2)]).toEqual([
    ['3', true],
    ['2', true],
    ['1', false],
  ])
})
