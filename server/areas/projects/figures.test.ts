/*
 * Checks the money figures of a project under each way of reckoning and a range of settings. One
 * set of books is kept once for the whole run; each case then changes only the company's settings
 * and the project's own mode and kind, and reads the figures back. The cases therefore share one
 * project and must not add to its books. Each reads both the detail and the list, which present
 * hidden figures differently.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { PagedResult } from '@/api/kit'
import type { PmProject, ProjectDetail, ShownFigures } from '@/api/projects'
import { startTestServer, type TestServer } from '../../testing'
import { debtCompany, type DebtCompany } from '../../testing/debtCompany'

let server: TestServer
let company: DebtCompany
let dmProjectId: number

const path = (name: string) => `/api/project/pm-${name}`
/**
 * Spreading an array into an object gives numbered keys, so two rows become {"0":{…},"1":{…}} and
 * not a JSON array.
 */
const rowsJson = (...rows: object[]) => JSON.stringify({ ...rows })
/**
 * Sent again with every update, because the project form clears what it leaves empty; without it
 * mode 0 would lose the 5000 that it reckons with.
 */
const fields = { projectName: '装修', projectJe: '5000' }

/**
 * Received 1000 and 100 of a shared 300 for sales, and 10 dollars for something else: 1171.50. Paid 50 for purchases and a line
 * of 200: 250. Owed 2000 with 500 settled and 10 deducted, 20 dollars, and 100 merged with another project's 300, of which
 * 200 are settled: 2243, 550, 1683. Owes 800 with 300 settled.
 */
async function keepBooks() {
  const { ok, book, earned, spent, dollars, owe, letOff, payable, inDollars, named } = company
  const made = await ok(path('create'), fields)
  const { dmProjectId: other } = await ok(path('create'), { projectName: '其他' })
  const own = made

  await book({ ...earned, ...own, balanceJe: '1000' })
  // Counts as 71.50, and its later day is the last income day that the list is expected to show.
  // With `sum_inc` at '0' it drops out, leaving 1100.
  await book({ ...earned, ...own, accountId: dollars, balanceJe: '10', dmBalanceKmId: 5100005, balanceRq: '2026-04-02' })
  // The shares need not add up to the entry: 100 and 150 of 300 leave 50 with no project.
  const shares = rowsJson({ ...own, balanceProjectJe: '100' }, { dmProjectId: other, balanceProjectJe: '150' })
  await book({ ...earned, balanceJe: '300', multiProjectJson: shares })
  await book({ ...spent, ...own, balanceJe: '50', dmBalanceKmId: 1100000 })
  // To the company's own petty cash.
  await book({ ...spent, ...own, balanceJe: '7000', dmBalanceKmId: 1200005 })
  // Expected to change nothing either: received stays 1171.50 with this 7000 in the books.
  await book({ ...earned, ...own, balanceJe: '7000', dmBalanceKmId: 3200005 })
  const line = { balanceJe: '200', dmBalanceKmId: 5500004 }
  await book({
    balanceJe: '500',
    isMultiDetail: 1,
    multiDetailJson: rowsJson({ ...line, ...own }, { ...line, balanceJe: '300', dmProjectId: other }),
  })

  const settle = (id: number, cancelJe: string) =>
    ok('/api/should-inc-pay/cancel-other-create', { ...named(id), cancelJe, ywTitle: '抵账', cancelRq: '2026-03-01' })
  // The 10 let off lowers neither what is owed nor what counts as received, only what is still to
  // come: 2243 - 550 - 10 = 1683.
  const large = await owe({ ...own, shouldJe: '2000' })
  await letOff(large, '10')
  await settle(large, '500')
  await owe({ ...own, ...inDollars, shouldJe: '20' })
  // The project's part of the merged 400 is a quarter, so 50 of the 200 settled is its own: 500 +
  // 50 = 550.
  const merged = [await owe({ ...own, shouldJe: '100' }), await owe({ dmProjectId: other, shouldJe: '300' })]
  const { shouldIncPayId } = await ok('/api/should-inc-pay/merge', { shouldIncPay: 1, shouldIncPayIds: merged.join() })
  await settle(shouldIncPayId, '200')
  await settle(await owe({ ...payable, ...own, shouldJe: '800' }), '300')
  return own.dmProjectId
}

beforeAll(async () => {
  server = await startTestServer()
  company = await debtCompany(server)
  // Needs the company, which needs the server, so these three steps cannot change places.
  dmProjectId = await keepBooks()
})
afterAll(() => server.stop())

const [sale, purchase, ownUse] = [1, 2, 3]
/**
 * Null stands for a figure that the detail does not show under the case's settings.
 */
type Amount = number | null

/** Owed to it, received, still to come; owed by it, paid, still to pay; profit. */
const cases: [mode: number, kind: number, config: object, ...figures: Amount[]][] = [
  [0, sale, {}, 5000, 1171.5, 3828.5, 5000, 250, 4750, 921.5],
  [1, sale, {}, 2243, 550, 1683, 800, 300, 500, 250],
  [2, sale, {}, 2243, 550, 1683, 800, 250, 500, 300],
  [3, sale, {}, 2243, 1171.5, 1683, 800, 300, 500, 871.5],
  [3, sale, { sum_inc: '0', sum_pay: '0' }, 2243, 1100, 1683, 800, 300, 500, 800],
  [0, purchase, { sum_inc: '0', sum_pay: '0' }, 5000, 1171.5, 3828.5, 5000, 50, 4950, null],
  [2, sale, { show_pay: '1', profit_type: '1' }, 2243, 550, 1683, null, 250, null, 1443],
  [2, sale, { show_pay: '0', show_inc: '0', profit_type: '2' }, 2243, 550, 1683, null, null, null, 1993],
  [2, purchase, { show_pay: '0', show_inc: '1' }, null, 550, null, 800, 250, 500, null],
  [2, ownUse, { show_inc: '0', profit_show: 'SELF', profit_type: '3' }, null, null, null, 800, 250, 500, -250],
  [2, sale, { profit_show: 'SELF' }, 2243, 550, 1683, 800, 250, 500, null],
]

const shown = (project: ShownFigures) => [
  project.sumIncShouldJe4show,
  project.sumIncShouldedJe4show,
  project.sumIncShouldYe4show,
  project.sumPayShouldJe4show,
  project.sumPayShouldedJe4show,
  project.sumPayShouldYe4show,
  project.profitJe4show,
]

// Profit is normally received less paid: 1171.5 - 250 = 921.5 in mode 0. The other types mix in
// what is owed: type 1 gives 2243 - 800 = 1443, type 2 gives 2243 - 250 = 1993 and type 3 gives
// 550 - 800 = -250.
it.each(cases)('mode %i of kind %i with %o', async (projectShouldType, saleBuySelf, config, ...figures) => {
  const { admin, ok } = company
  await admin.configure('ccc_project_jsons', config)
  await ok(path('update'), { ...fields, dmProjectId, projectShouldType, saleBuySelf, isAvailable: 1 })
  const { project, canRecalculateShould } = await ok<ProjectDetail>(path('detail-get'), { dmProjectId })
  expect(shown(project)).toEqual(figures)
  // Modes 1 to 3 draw on receivables and payables and give 1; mode 0 gives 0.
  expect(canRecalculateShould).toBe(projectShouldType ? 1 : 0)
  const { data } = await ok<PagedResult<PmProject>>(path('query'), { projectName: '装' })
  // The name filter leaves out the second project, so one row is expected. The list gives 0 where
  // the detail gives null.
  expect(data.map(shown)).toEqual([figures.map((figure) => figure ?? 0)])
  // These come from the journal alone, so they are the same in every case, whatever the mode or
  // settings.
  expect(data[0]).toMatchObject({ sumIncBalanceJe: 1171.5, sumPayBalanceJe: 250, lastIncBalanceRq: '2026-04-02' })
})
