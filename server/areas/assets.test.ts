/*
 * Tests the fixed assets endpoints over HTTP: numbering, searching, lending, writing off an
 * advance with an asset, and who may do what. The server is started once, but each test gets a new
 * company, so its asset list begins empty and exact lists and codes can be expected. Most tests
 * make an asset from the shared shelf fields, change it through the endpoints and read the list
 * again.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { AssetsLogRecord, AssetsRecord, ExternalAsset } from '@/api/assets'
import type { PagedResult } from '@/api/kit'
import { codeAfter } from '../books/assets/numbers'
import { startTestServer, type TestServer } from '../testing'
import { advanceCompany, type AdvanceCompany } from '../testing/advanceCompany'

let server: TestServer
let company: AdvanceCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await advanceCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/assets/${name}`
/**
 * Amounts are sent as text, even '.05' without a leading zero, and come back as the numbers 1200.5
 * and 0.05.
 */
const shelf = {
  assetsName: '货架',
  assetsJe: '1200.5',
  assetsRq: '2026-03-01',
  useYears: '5',
  leftRate: '.05',
  assetsCode: 'ZC-009',
  assetsSm: '二楼',
  assetsPics: '',
}
const lending = { employeeName: '张三', beginRq: '2026-04-01', logSm: '' }

/**
 * Reads as the company unless another member is given, which is how the last test compares what
 * different members see.
 */
const list = async (query: object = {}, member: Pick<AdvanceCompany, 'ok'> = company) =>
  (await member.ok<PagedResult<AssetsRecord>>(path('query'), query)).data
/**
 * create's answer is not used; the new asset is taken from the top of the list, which relies on
 * the newest coming first.
 */
async function make(fields: object = {}) {
  await company.ok(path('create'), { ...shelf, ...fields })
  return (await list())[0]
}

// The digits at the end are counted up and keep their width, 009 becoming 010, but grow when they
// overflow, 99 becoming 100. Without digits at the end a 1 is appended, even if there are digits
// earlier, as in A1B. The last row checks that padding survives at twenty digits.
it.each([
  ['ZC-009', 'ZC-010'],
  ['99', '100'],
  ['货架', '货架1'],
  ['A1B', 'A1B1'],
  ['00000000000000000009', '00000000000000000010'],
])('%s is followed by %s', (code, next) => expect(codeAfter(code)).toBe(next))

it('makes copies that are numbered on, all or none', async () => {
  await company.ok(path('create'), { ...shelf, batchMakeCount: 1000, requestKey: 'one' })
  // The same requestKey again must not make a second batch, so the total below stays at 1001.
  await company.ok(path('create'), { ...shelf, batchMakeCount: 1000, requestKey: 'one' })
  // Read in pages of 500, 500 and the single one left.
  const all = [await list({ countLimit: 500 }), await list({ startLimit: 500, countLimit: 500 }), await list({ startLimit: 1000 })].flat()
  // The original plus 1000 copies: counting on from 009 ends at 9 + 1000 = 1009, where the number
  // outgrows its three digits.
  expect([all.length, all[0].assetsCode, all.at(-1)!.assetsCode]).toEqual([1001, 'ZC-1009', 'ZC-009'])
  expect(all[0]).toMatchObject({ assetsJe: 1200.5, leftRate: 0.05, bfRq: '30001231', assetsKeeper: '' })
  // One above the limit is refused as a whole. The highest code checked below shows that no part
  // of the batch was made.
  expect(await company.refused(path('create'), { ...shelf, batchMakeCount: 1001 })).toMatch('400')
  await make({ assetsCode: 'B5' })
  // One suggestion follows the highest code and the other the last one made. Compared as plain
  // text, ZC-999 would come after ZC-1009, so the result ZC-1010 also shows that the numbers are
  // compared by value.
  expect([await company.ok(path('get-max-code')), await company.ok(path('get-last-code'))]).toEqual(['ZC-1010', 'B6'])
})

it('finds assets by what is known of them', async () => {
  const pics = JSON.stringify({ pics: [{ code: 'FP7788', name: 'a.png', remark: '发票' }] })
  const { assetsId } = await make({ assetsPics: pics })
  await make({ assetsName: '电脑', assetsRq: '2026-05-01', assetsCode: 'PC1', assetsSm: '' })
  // The keyword ignores case and also looks into the picture details, where FP7788 stands. The end
  // of the date range is included, and an empty isScrapped does not filter.
  const queries: [query: object, names: string[]][] = [
    [{ keyWord: 'fp77' }, ['货架']],
    [{ keyWord: 'pc' }, ['电脑']],
    [{ beginRq: '2026-04-01', endRq: '2026-05-01' }, ['电脑']],
    [{ isScrapped: 1 }, ['货架']],
    [{ isScrapped: 0 }, ['电脑']],
    [{ isScrapped: '' }, ['电脑', '货架']],
  ]
  // Runs before the queries and scraps the shelf. The pictures have to be sent again, since shelf
  // has an empty assetsPics that would replace them.
  await company.ok(path('update'), { ...shelf, assetsId, assetsPics: pics, bfRq: '2026-06-01', bfSm: '坏了' })
  for (const [query, names] of queries)
    expect(
      (await list(query)).map(({ assetsName }) => assetsName),
      JSON.stringify(query),
    ).toEqual(names)
})

it('lends what nobody has, once, and knows who had it', async () => {
  const { assetsId } = await make()
  expect(await company.refused(path('log-return'), { assetsId, endRq: '2026-04-02' })).toBe('400 该资产未被领用')
  // Three people ask at once for an asset that is free. One gets it and the others learn that it
  // is taken.
  const answers = await Promise.all(
    ['张三', '李四', '王五'].map((employeeName) => company.refused(path('log-borrow'), { ...lending, assetsId, employeeName })),
  )
  expect(answers.sort()).toEqual(['200 ', '400 该资产已被领用', '400 该资产已被领用'])
  // The winner varies from run to run, so his name is read back and compared with the log.
  const { assetsKeeper } = (await list())[0]
  await company.ok(path('log-return'), { assetsId, endRq: '2026-04-09', logSm: '完好' })
  const { data } = await company.ok<PagedResult<AssetsLogRecord>>(path('log-query'), { assetsId })
  // Returning adds a row instead of closing the earlier one: the newest carries the end date, and
  // the row from the lending keeps an empty endRq.
  expect(data).toMatchObject([
    { employeeName: assetsKeeper, beginRq: '2026-04-01', endRq: '2026-04-09', logSm: '完好' },
    { employeeName: assetsKeeper, beginRq: '2026-04-01', endRq: '' },
  ])
  expect((await list())[0].assetsKeeper).toBe('')

  const { employeeId } = await company.ok('/api/employee/create', { employeeName: '赵六' })
  // Lent to an employee by id, not by name alone, so the keeper shown follows when the employee is
  // renamed.
  await company.ok(path('log-borrow'), { ...lending, assetsId, employeeId, employeeName: '赵六' })
  await company.ok('/api/employee/update', { employeeId, employeeName: '赵陆' })
  expect(await list({ assetsKeeper: '赵陆' })).toMatchObject([{ assetsKeeper: '赵陆' }])
})

it('writes off an advance with an asset, which then stays', async () => {
  const { ok, refused, advanceBy, advance, writeOffs } = company
  const asset = await make()
  const ysyfyjId = await advanceBy({ balanceJe: '2000' })
  // The advance's check code comes from the server's own service, the asset's from the row the
  // list returned.
  const chosen = {
    ysyfyjId,
    ysyfyjIdCheckCode: server.services.checkCodes.of('ysyfyj', ysyfyjId),
    ywType: 'ASSETS',
    ywId: asset.assetsId,
    ywIdCheckCode: asset.checkcode,
  }
  const select = '/api/ysyfyj-cancel/cancel-by-selected-yw'
  expect(await refused(select, { ...chosen, ywIdCheckCode: 'x' })).toMatch('400')
  await ok(select, chosen)
  // 2000 - 1200.5 leaves 799.5 on the advance.
  expect(await advance(ysyfyjId)).toMatchObject({ ysyfyjYe: 799.5 })
  expect(await refused(select, chosen)).toBe('400 该记录已被关联，请先取消关联。')
  expect(await refused(path('remove'), asset)).toBe('400 该记录已被关联，请先取消关联。')

  expect(await ok(path('get-by-id'), asset)).toMatchObject({ writtenOff: { title: '预收1', je: 1200.5, moneyJldw: '元' } })
  // Lowers the price to 1 after the write-off. The write-off keeps its 1200.5 but shows the new
  // name.
  await ok(path('update'), { ...shelf, assetsId: asset.assetsId, assetsName: '钢货架', assetsJe: '1' })
  const [{ cancelId, ...writeOff }] = await writeOffs(ysyfyjId)
  expect(writeOff).toMatchObject({ ywTitle: 'ZC-009 钢货架', cancelRq: '2026-03-01', cancelJe: 1200.5 })
  // Saving the write-off again is measured against the present price: 1.01 is more than 1.00 and
  // is refused.
  const more = { ...writeOff, ysyfyjId, cancelId, cancelJe: '1.01' }
  expect(await refused('/api/ysyfyj-cancel/cancel-other-create-or-update', more)).toBe(
    '400 核销金额不能大于所选记录可核销的1.00，请先修改资产的价格',
  )
  // Reads the same asset as a candidate for linking; both ids are 0 as long as nothing is linked.
  const linkable = async () => (await ok<PagedResult<ExternalAsset>>(path('query-from-external'))).data[0]
  expect(await linkable()).toMatchObject({ ysyfyjId, ysyfyjCancelId: cancelId })
  await ok('/api/ysyfyj-cancel/cancel-remove', { cancelId })
  expect(await linkable()).toMatchObject({ ysyfyjId: 0, ysyfyjCancelId: 0 })
  // Removal was refused above while the link existed and succeeds once it is gone.
  await ok(path('remove'), { assetsId: asset.assetsId })
  expect(await list()).toEqual([])
})

it('is for those who may, and for the company alone', async () => {
  const asset = await make()
  const [reader, keeper, stranger] = [
    await server.newMember(company.admin.companyId),
    await server.newMember(company.admin.companyId, ['5021', '9901']),
    await server.newCompany(),
  ]
  // Without the right the reader can still see the list, but not lend.
  expect(await reader.refused(path('log-borrow'), { ...lending, ...asset })).toMatch('403')
  expect((await list({}, reader)).length).toBe(1)
  // To another company the asset looks the same as one that does not exist, whichever endpoint is
  // asked.
  for (const name of ['get-by-id', 'remove', 'log-query'])
    expect(await stranger.refused(path(name), { assetsId: asset.assetsId })).toBe('400 该固定资产不存在，或者您不能查看')

  // Changes what the keeper's rights allow: with query_self at 0 he may not lend this asset.
  await company.admin.configure('ccc_assets_jsons', { edit_self: 1, query_self: 0 })
  expect(await keeper.refused(path('log-borrow'), { ...lending, assetsId: asset.assetsId })).toMatch('403')
  await company.admin.configure('ccc_assets_jsons', { edit_self: 1, query_self: 1 })
  // With both settings on, the reader no longer sees the asset, while the keeper still does.
  expect([await list({}, reader), (await list({}, keeper)).length]).toEqual([[], 1])
})
