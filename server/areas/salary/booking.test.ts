/*
 * Books salary rows against journal entries through the HTTP endpoints and checks both sides, the
 * balanceId of each row and the entries that come about. Rows can get an entry each, share one, or
 * be linked to an entry that exists already. The first test runs as one long story in which later
 * steps rely on earlier bookings, so its order matters. The other two cover amounts that changed
 * since they were seen, and several bookings at the same moment. Each test has its own company on
 * a shared server.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { AccountBalance, ExternalBalance } from '@/api/journal'
import { startTestServer, type TestServer } from '../../testing'
import { salaryCompany, type SalaryCompany } from '../../testing/salaryCompany'

let server: TestServer
let company: SalaryCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await salaryCompany(server)
})
afterAll(() => server.stop())

const wages = 5400001

it('books rows each by itself, together, or with an entry that is there, and lets go of them again', async () => {
  const { sheetOf, sheets, rowsOf, pay, cash, dollars, book, earned, entries, ok, refused, refusedTo, checkBalances } = company
  const salaryMainId = await sheetOf([pay('张三', '1000.5'), pay('李四', '2000'), pay('王五', '715'), pay('赵六', '-1'), pay('钱七', '5')])
  // The steps below pick rows by position, so ids[3] is the row with -1 and ids[4] the one with 5.
  const ids = (await rowsOf(salaryMainId)).map(({ salaryDetailId }) => salaryDetailId)
  const entry = { salaryMainId, accountId: cash, dmBalanceKmId: wages, balanceRq: '2026-04-10' }
  // Gives the entry of each row in sheet order, with 0 for a row that isn't booked.
  const booked = async () => (await rowsOf(salaryMainId)).map(({ balanceId }) => balanceId)

  // The amount is the sum of the first two rows, 1000.5 + 2000 = 3000.50. The requestKey lets the
  // server recognise the same request when it is sent again.
  const together = {
    ...entry,
    salaryDetailIds: `${ids[0]},${ids[1]}`,
    balanceJe: '3000.50',
    balanceZy: '工资: 张三,李四共2位人员',
    requestKey: 'one',
  }
  // A lost answer, then somebody who hasn't seen that it is done.
  expect([await refusedTo('balance-multi-merge-create', together), await refusedTo('balance-multi-merge-create', together)]).toEqual([
    '200 ',
    '200 ',
  ])
  // The same rows under another key are a new request, and that one is refused because they are
  // booked already.
  expect(await refusedTo('balance-multi-merge-create', { ...together, requestKey: 'two' })).toBe('400 张三的工资已经记账，请刷新后再试。')
  await ok('/api/salary/balance-batch-create', { ...entry, accountId: dollars, salaryDetailIds: ids[2] })
  const income = await book({ ...earned, balanceJe: '5' })
  const link = { salaryMainId, balanceId: income, salaryDetailIds: ids[4] }
  // Linking carries no key: asking again for a link that exists already is simply answered with
  // success.
  expect([await refusedTo('balance-selected-save', link), await refusedTo('balance-selected-save', link)]).toEqual(['200 ', '200 '])

  const gaps = async () => (await rowsOf(salaryMainId)).map(({ balanceGap }) => balanceGap)
  // The gap is what the entry paid minus what its rows are owed. Income of 5 linked to pay of 5
  // counts as -5 paid, so the gap is -5 - 5 = -10.
  expect(await gaps()).toEqual([0, 0, 0, 0, -10])
  // The rows of an entry are told together that they pay something else now.
  await ok('/api/salary/detail-update', { salaryMainId, salaryDetailId: ids[1], ...pay('李四', '2100.5') })
  // Both rows of the shared entry show the whole difference, 3000.5 - (1000.5 + 2100.5) = -100.5,
  // not just the row that changed.
  expect(await gaps()).toEqual([-100.5, -100.5, 0, 0, -10])
  await ok('/api/salary/detail-update', { salaryMainId, salaryDetailId: ids[1], ...pay('李四', '2000') })

  const [first, , third, , last] = await booked()
  // The first two rows share one entry, and the negative row has none.
  expect(await booked()).toEqual([first, first, third, 0, income])
  expect(last).toBe(income)
  // 715 yuan are 100 dollars.
  expect(await entries()).toMatchObject([
    { balanceId: income },
    { balanceJe: 3000.5, balanceIncPay: -1, balanceZy: '工资: 张三,李四共2位人员', dmBalanceKmId: wages },
    { balanceJe: 100, accountId: dollars, balanceZy: '工资: 王五 2026-03, 三月工资' },
  ])
  // balanceSl counts booked rows, not entries: four of the five rows are paid by three entries.
  expect((await sheets())[0]).toMatchObject({ gztSl: 5, balanceSl: 4 })

  const other = await book()
  const listed = await ok<AccountBalance[]>('/api/salary/balance-list', { salaryMainId, balanceIds: `${first},${third},${other}` })
  // The entry outside the sheet is left out without an error, although its id was asked for.
  expect(listed.map(({ balanceId }) => balanceId).sort()).toEqual([first, third].sort())
  expect(await ok('/api/salary/balance-list', { salaryMainId: '', balanceIds: '' })).toEqual([])

  const elsewhere = await sheetOf([pay('孙八', '1')])
  const abroad = await sheetOf([pay('周九', '715'), pay('吴十', '715')], { name: '外派' })
  const both = (await rowsOf(abroad)).map(({ salaryDetailId }) => salaryDetailId).join()
  await ok('/api/salary/balance-multi-merge-create', {
    ...entry,
    salaryMainId: abroad,
    accountId: dollars,
    salaryDetailIds: both,
    balanceJe: '1430',
    balanceZy: '外派工资',
  })
  // The amount is given in yuan and converted for the account: 1430 / 7.15 = 200 dollars.
  expect((await entries()).find(({ balanceZy }) => balanceZy === '外派工资')).toMatchObject({ balanceJe: 200, accountId: dollars })
  // Who has been paid too much pays it back with the next pay.
  const less = await sheetOf([pay('郑一', '1000'), pay('冯二', '-1')], { name: '补发' })
  const lessIds = (await rowsOf(less)).map(({ salaryDetailId }) => salaryDetailId).join()
  const lessBooked = { ...entry, salaryMainId: less, salaryDetailIds: lessIds, balanceJe: '999', balanceZy: '补发工资' }
  await ok('/api/salary/balance-multi-merge-create', lessBooked)
  const { data: paid } = await ok<{ data: ExternalBalance[] }>('/api/accountBalance/query-from-external', { balanceZy: '补发工资' })
  expect(paid).toMatchObject([{ uses: [{ title: '工资表', je: 999 }] }])
  // 4800 yuan don't divide into whole cents at 7.15, so the booked dollars are rounded, and that
  // rounding must not show as a gap. The last row is owed 7150 but linked to 500 dollars, that is
  // 3575 yuan, which leaves -3575.
  const fromDollars = await sheetOf([pay('陈一', '5000'), pay('褚二', '-200'), pay('卫三', '7150')], { name: '美元' })
  const [whole, back, more] = (await rowsOf(fromDollars)).map(({ salaryDetailId }) => salaryDetailId)
  const inDollars = { ...entry, salaryMainId: fromDollars, accountId: dollars, balanceJe: '4800', balanceZy: '美元工资' }
  await ok('/api/salary/balance-multi-merge-create', { ...inDollars, salaryDetailIds: `${whole},${back}` })
  const balanceId = await book({ accountId: dollars, balanceJe: '500' })
  await ok('/api/salary/balance-selected-save', { salaryMainId: fromDollars, balanceId, salaryDetailIds: more })
  expect((await rowsOf(fromDollars)).map(({ balanceGap }) => balanceGap)).toEqual([0, 0, -3575])
  // The calls start while the array is being built and run side by side. That does no harm, since
  // each is to be refused and so changes nothing for the others.
  const cases: [refused: Promise<string>, msg: string][] = [
    [refusedTo('balance-batch-create', { ...entry, salaryDetailIds: ids[3] }), '赵六的实发工资是负数，不能记账。'],
    [refusedTo('balance-batch-create', { ...entry, salaryDetailIds: ids[2] }), '王五的工资已经记账，请刷新后再试。'],
    [
      refusedTo('balance-batch-create', { ...entry, salaryMainId: elsewhere, salaryDetailIds: ids[3] }),
      '所选的行不在该工资表中，请刷新后再试',
    ],
    [refusedTo('detail-remove-by-ids', { salaryMainId: elsewhere, salaryDetailIds: ids[3] }), '所选的行不在该工资表中，请刷新后再试'],
    [refusedTo('balance-selected-save', { ...link, balanceId: other }), '钱七的工资已经记账，请刷新后再试。'],
    [refused('/api/accountBalance/remove', { balanceId: first }), '该记录已用于工资表2026-03 三月工资，请先取消关联。'],
    [refusedTo('balance-selected-remove', { salaryMainId, balanceId: other }), '该日记账已不在工资表中，请刷新后再试'],
  ]
  for (const [answer, msg] of cases) expect(await answer).toBe(`400 ${msg}`)

  await ok('/api/salary/balance-selected-remove', { salaryMainId, balanceId: first })
  // Letting go of the shared entry frees both of its rows and touches no other.
  expect(await booked()).toEqual([0, 0, third, 0, income])
  await ok('/api/salary/detail-remove-by-ids', { salaryMainId, salaryDetailIds: ids[4] })
  await ok('/api/salary/remove', { salaryMainId })
  // An entry in use can't be removed, as shown above. That all three can go now proves that
  // removing a row, and then the whole sheet, released the entries they held.
  for (const balanceId of [first, third, income]) await ok('/api/accountBalance/remove', { balanceId })
  await checkBalances()
})

it('books one by one what was seen, and nothing for who gets nothing', async () => {
  const { sheetOf, rowsOf, pay, cash, entries, ok, refusedTo } = company
  const salaryMainId = await sheetOf([pay('张三', '3000'), pay('李四', '3000.50'), pay('王五', '0')])
  const rows = await rowsOf(salaryMainId)
  const entry = { salaryMainId, accountId: cash, dmBalanceKmId: wages, balanceRq: '2026-04-10' }
  // The amounts seen are sent as a comma list in the same order as the ticked rows.
  const book = (sfgzJes: string, ticked = rows) =>
    refusedTo('balance-batch-create', { ...entry, sfgzJes, salaryDetailIds: ticked.map(({ salaryDetailId }) => salaryDetailId).join() })
  await ok('/api/salary/detail-update', { ...rows[0], ...pay('张三', '30000') })
  // The rows were read before the raise, so 3000 no longer fits. The refusal holds for the whole
  // batch; none of the other rows is booked either.
  expect(await book('3000,3000.5,0')).toBe('400 张三的实发工资已改为30000.00元，请核对后再记账。')
  // A corrected number changes nothing about the pay.
  await ok('/api/salary/detail-update', { ...rows[1], smsMobile: '13900000001', lastupdateTime: undefined })
  // Rows with nothing to pay are refused when they are all there is, but passed over when others
  // are booked with them.
  expect([await book('0', rows.slice(2)), await book('30000,3000.5,0')]).toEqual(['400 所选人员的实发工资都是0，不需要记账。', '200 '])
  // sort compares as text, and '3000.5' comes before '30000' because the dot sorts before the
  // digit.
  expect((await entries()).map(({ balanceJe }) => balanceJe).sort()).toEqual([3000.5, 30000])
  expect((await rowsOf(salaryMainId)).map(({ balanceId }) => balanceId > 0)).toEqual([true, true, false])
})

it('books a row once when several people do so at the same time', async () => {
  const { sheetOf, rowsOf, pay, cash, book, entries, refusedTo } = company
  const salaryMainId = await sheetOf([pay('张三', '1000'), pay('李四', '2000')])
  const salaryDetailIds = (await rowsOf(salaryMainId)).map(({ salaryDetailId }) => salaryDetailId).join()
  const balanceId = await book()
  const entry = { salaryMainId, salaryDetailIds, accountId: cash, dmBalanceKmId: wages, balanceRq: '2026-04-10' }
  // Three ways of booking the same two rows compete. Whichever comes first takes both rows, and
  // the others have to find them taken.
  const answers = await Promise.all([
    refusedTo('balance-batch-create', entry),
    refusedTo('balance-multi-merge-create', { ...entry, balanceJe: '3000' }),
    refusedTo('balance-selected-save', { salaryMainId, salaryDetailIds, balanceId }),
  ])
  expect(answers.filter((answer) => answer === '200 ')).toHaveLength(1)
  const paying = new Set((await rowsOf(salaryMainId)).map((row) => row.balanceId))
  const made = (await entries()).filter((found) => found.balanceId !== balanceId)
  // Compares the entries the rows point to with those that were made, leaving out the one booked
  // beforehand. That comes to none, one or two entries depending on the winner; a losing request
  // that left an entry behind would make the lists differ.
  expect([...paying].filter((id) => id !== balanceId)).toEqual(made.map((found) => found.balanceId))
})
