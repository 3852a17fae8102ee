/*
 * Checks the goods reports against sums worked out in the test itself. The first test lets fifty
 * clients create, change and remove documents at once, then reads the remaining lines back and
 * compares item balances and month figures with them. The second uses two documents to check
 * statistics per item and per category, and the comparison of months. Each test gets a fresh
 * company from beforeEach, while the server is shared.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { GoodsFlowRow, GoodsReportCompareRow, GoodsReportDetail, GoodsReportStat } from '@/api/goods'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../../testing'
import { goodsCompany } from '../../testing/goodsCompany'
import { random } from '../../testing/random'

let server: TestServer
let company: Awaited<ReturnType<typeof goodsCompany>>
beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await goodsCompany(server)
})
afterAll(() => server.stop())

const goodsMenu = 0
const months = ['2026-01', '2026-02', '2026-03']
/**
 * Reads company when called, not when defined, so it follows the fresh company of each test.
 */
const report = <T>(name: string, fields: object) => company.ok<T>(`/api/goods-report/report-month-detail-${name}`, { goodsMenu, ...fields })

it('keeps balances and reports the sums of the lines while many work on one item', async () => {
  const { pen, paper, line, inout, send, inoutOf, item, admin } = company
  // Gives the clients eight documents to change or remove from the start, with 0.25 to 7.25 of the
  // pen on 10 to 17 February.
  const known = await Promise.all(Array.from({ length: 8 }, (_, turn) => inoutOf([line(turn + 0.25)], { inoutRq: `2026-02-1${turn}` })))
  const answers: string[] = []

  async function client(seed: number) {
    const below = random(seed)
    for (let step = 0; step < 4; step++) {
      const lines = Array.from({ length: 1 + below(3) }, () =>
        line(`${below(9)}.${1000 + below(9000)}`, { goodsId: below(3) ? pen : paper }),
      )
      const fields = { inOrOut: 1, inoutRq: `${months[below(3)]}-1${below(9)}` }
      // The document may already have been removed by another client, which is why 400 is accepted
      // below as well as 200.
      const mainId = known[below(known.length)]
      const requests: [name: string, fields: object][] = [
        ['create', inout(lines, fields)],
        ['create', inout(lines, { ...fields, inOrOut: -1 })],
        ['update', { ...inout(lines, fields), mainId }],
        ['remove', { goodsMenu, mainId }],
      ]
      // The first step of each client is a creation, in for even seeds and out for odd ones; later
      // steps pick from all four.
      const [name, sent] = requests[step === 0 ? seed % 2 : below(4)]
      const { status, data } = await send(name, sent)
      if (name === 'create' && status === 200) known.push(data.inoutMain.mainId)
      answers.push(`${name} ${status}`)
    }
  }
  await Promise.all(Array.from({ length: 50 }, (_, turn) => client(turn + 1)))
  expect(answers.filter((answer) => !/ (200|400)$/.test(answer))).toEqual([])
  expect(answers).toEqual(expect.arrayContaining(['create 200', 'update 200', 'remove 200']))

  const lines: GoodsFlowRow[] = []
  for (let startLimit = 0, hasMore = true; hasMore; startLimit += 500) {
    const page = await admin.ok<PagedResult<GoodsFlowRow>>('/api/goods-inout/query-from-external', {
      goodsMenu,
      startLimit,
      countLimit: 500,
    })
    lines.push(...page.data)
    hasMore = page.hasMore
  }
  const numberOf = ({ inOrOut, goodsInOutMain }: GoodsFlowRow) => `${inOrOut} ${goodsInOutMain.mainCode}`
  // In and out are numbered apart, so direction and code together must tell documents apart: as
  // many distinct pairs as distinct mainIds.
  expect(new Set(lines.map(numberOf)).size).toBe(new Set(lines.map(({ mainId }) => mainId)).size)
  // Adds whole ten-thousandths, so decimals gather no rounding error, and counts out lines as
  // negative only when both sides are asked for. Dates compare as text: '2026-02-10' comes after
  // '2026-02', and '9999' lies beyond each month used here.
  const sum = (goodsId: number, until: string, key: 'inoutSl' | 'goodsJe' = 'inoutSl', sides = [1, -1], from = '') =>
    lines
      .filter((row) => row.goodsId === goodsId && row.inoutRq.slice(0, 7) <= until && row.inoutRq >= from && sides.includes(row.inOrOut))
      .reduce((total, row) => total + Math.round(row[key] * 10_000) * (sides.length > 1 ? row.inOrOut : 1), 0) / 10_000
  for (const goodsId of [pen, paper]) expect((await item(goodsId)).goodsSlye).toBe(sum(goodsId, '9999'))
  for (const yyyyMM of months) {
    const { dataList } = await report<GoodsReportDetail>('get', { yyyyMM })
    // qmJe and qcJe are expected as quantities. The first month has no earlier one to sum up to,
    // so its opening balance is 0.
    const expected = [paper, pen].map((goodsId) => ({
      goodsId,
      isAvalible: 1,
      qmJe: sum(goodsId, yyyyMM),
      qcJe: sum(goodsId, months[months.indexOf(yyyyMM) - 1] ?? ''),
      rkSl: sum(goodsId, yyyyMM, 'inoutSl', [1], yyyyMM),
      ckSl: sum(goodsId, yyyyMM, 'inoutSl', [-1], yyyyMM),
      rkJe: sum(goodsId, yyyyMM, 'goodsJe', [1], yyyyMM),
      ckJe: sum(goodsId, yyyyMM, 'goodsJe', [-1], yyyyMM),
    }))
    expect([yyyyMM, dataList]).toEqual([yyyyMM, expected])
  }
})

it('adds up by item, by category and by the one above it, and compares months', async () => {
  const { ok, pen, line, inoutOf, itemOf } = company
  const typeOf = async (typeName: string, parentTypeId = 0) => {
    await ok('/api/goods/goods-type-create', { goodsMenu, typeName, parentTypeId })
    return Number(Object.keys((await ok<{ goodsType: object }>('/api/goods/goods-type-list', { goodsMenu })).goodsType).at(-1))
  }
  const top = await typeOf('办公')
  const [red, blue] = [await typeOf('红', top), await typeOf('蓝', top)]
  const [first, second] = [await itemOf('红笔', { goodsType: red }), await itemOf('蓝笔', { goodsType: blue })]
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '客户' })
  // Lies one day before the range below, so these quantities appear as opening balances and not as
  // movements.
  await inoutOf([line(10, { goodsId: first }), line(20, { goodsId: second }), line(1)], { inoutRq: '2026-01-31' })
  await inoutOf([line(3, { goodsId: first }), line(4, { goodsId: second })], { inoutRq: '2026-03-01', inOrOut: -1, dmPartnerId })

  const range = { beginYyyyMm: '2026-02', endYyyyMm: '2026-03' }
  const stat = async (fields: object) => {
    const { dataList, goodsTypeNameMap } = await report<GoodsReportStat>('stat', { ...range, ...fields })
    return dataList.map(({ goodsId, qcSl, ckSl, ckJe, qmSl }) => [goodsId, goodsTypeNameMap[goodsId], qcSl, ckSl, ckJe, qmSl])
  }
  // Opening 10, 3 out for an amount of 6, closing 7.
  const ofFirst = [10, 3, 6, 7]
  const ofSecond = [20, 4, 8, 16]
  const ofPen = [1, 0, 0, 1]
  expect(await stat({})).toEqual([
    [second, '蓝', ...ofSecond],
    [first, '红', ...ofFirst],
    [pen, '', ...ofPen],
  ])
  expect(await stat({ statLevel: '0', goodsType: red })).toEqual([[first, '红', ...ofFirst]])
  expect(await stat({ statLevel: '2' })).toEqual([
    [red, '红', ...ofFirst],
    [blue, '蓝', ...ofSecond],
    [0, '未分类', ...ofPen],
  ])
  // Both colours fall under the category above them: 10 + 20 opening, 3 + 4 out, 6 + 8 in amount,
  // 7 + 16 closing.
  expect(await stat({ statLevel: '1' })).toEqual([
    [top, '办公', 30, 7, 14, 23],
    [0, '未分类', ...ofPen],
  ])

  const compare = (fields: object) =>
    report<GoodsReportCompareRow[]>('compare', { beginYyyyMm: '2026-01', endYyyyMm: '2026-03', ...fields })
  const rows = (rkJe: number, ckJe: number) => [
    { reportMonth: '2026-01', rkJe, ckJe: 0 },
    { reportMonth: '2026-02', rkJe: 0, ckJe: 0 },
    { reportMonth: '2026-03', rkJe: 0, ckJe },
  ]
  expect(await compare({ goodsIds: first })).toEqual(rows(20, 6))
  // Only the outgoing document names the partner, so the 20 that came in drops to 0.
  expect(await compare({ goodsIds: first, dmPartnerIds: dmPartnerId })).toEqual(rows(0, 6))
  expect(await compare({ goodsIds: '' })).toEqual([])
  expect(await company.refused('/api/goods-report/report-month-list', { goodsMenu, beginYyyyMm: '0001-01', endYyyyMm: '9999-12' })).toBe(
    '400 一次最多查询240个月',
  )
})
