/*
 * Tests stock quantities through the endpoints, mostly with competing requests, against a company
 * prepared anew for each test by orderCompany. Its helpers create and audit documents, and stock
 * gives the quantities by warehouse number. The quantity of a row is its opening value plus the
 * audited documents, and the tests check that this holds whatever the order of changes.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { StuffStoreYe } from '@/api/stock'
import { stuffStoreYe } from '../../db/stock'
import { startTestServer, type TestServer } from '../../testing'
import { orderCompany, type OrderCompany } from '../../testing/orderCompany'

let server: TestServer
let company: OrderCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await orderCompany(server)
})
afterAll(() => server.stop())

it('begins with an opening quantity for each warehouse and unit', async () => {
  const { ok, path, refusedTo, list, screw, unit } = company
  const { stuffId } = screw
  const place = { storeId: 1, stuffId, assistCombineId: 0, stuffJldw: unit.dmJldwId }
  const rows = () => ok<StuffStoreYe[]>(path('list-stuff-store-ye'), { stuffId })
  // Two equal requests at once: one creates the row and the other must find it, so there is never
  // a second row for the same place.
  const both = await Promise.all(['100', '100'].map((initStuffSlye) => refusedTo('create-stuff-store-ye', { ...place, initStuffSlye })))
  expect(both.sort()).toEqual(['200 ', '400 已有该仓库的库存记录，请修改原记录。'])
  expect(await rows()).toMatchObject([{ ...place, storeCode: '1', initStuffSlye: 100, stuffSlye: 100, initStuffCgdj: null }])

  // Sends the whole row back with changed values, as a form would. Quantities go out as strings
  // and are read back as numbers, with four decimals kept.
  await ok(path('update-stuff-store-ye'), { ...(await rows())[0], initStuffSlye: '0.1234', stuffSlyeAlertMin: '5' })
  const colleague = await server.newMember(company.admin.companyId)
  // The old time of last change makes this fail with a 409, and the next line checks that 0.1234
  // was not overwritten by 100.
  const stale = { ...place, initStuffSlye: 100, lastupdateTime: '2026-01-01 08:00:00' }
  expect(await colleague.refused(path('update-stuff-store-ye'), stale)).toBe('409 该记录已有新的修改，请刷新后再试')
  expect(await rows()).toMatchObject([{ initStuffSlye: 0.1234, stuffSlye: 0.1234, stuffSlyeAlertMin: 5 }])
  expect(await ok(path('get-stuff-slye'), place)).toEqual({ stuffSlye: 0.1234 })
  // Asking about a place without a stock row gives 0 instead of a refusal.
  expect(await ok(path('get-stuff-slye'), { ...place, storeId: 7 })).toEqual({ stuffSlye: 0 })
  expect(await list('query-stuff-stock', { storeId: 1, stuffId })).toMatchObject([
    { notDbStuffName: '螺丝', notDbStuffCode: '101', stuffSlye: 0.1234 },
  ])
  expect(await refusedTo('remove-stuff', { stuffId })).toBe('400 该商品已被使用，不能删除，可以停用')
})

it('follows documents and its opening quantity, whichever changes first', async () => {
  const { ok, path, refusedTo, screw, unit, line, move, audit, stock } = company
  const place = { storeId: 1, stuffId: screw.stuffId, assistCombineId: '', stuffJldw: unit.dmJldwId }
  await ok(path('create-stuff-store-ye'), { ...place, initStuffSlye: 100 })
  // The document adds 10 while the opening drops from 100 to 50.5. Either order must give 60.5; a
  // lost update would show as 110 or 50.5.
  const [stuffInoutId] = await Promise.all([move([line(10)]), ok(path('update-stuff-store-ye'), { ...place, initStuffSlye: '50.5' })])
  expect(await stock()).toEqual({ 1: 60.5 })

  // Writes a wrong quantity straight into the table, so that the refresh has something to correct.
  // It must work out 60.5 again from the opening and the document.
  await server.db.update(stuffStoreYe).set({ stuffSlye: '7' }).where(eq(stuffStoreYe.stuffId, screw.stuffId))
  await ok(path('refresh-stuff-slye'), place)
  expect(await stock()).toEqual({ 1: 60.5 })

  expect(await refusedTo('remove-stuff-store-ye', place)).toBe('400 该库存已有出入库记录，不能删除')
  // Status 0 takes the document out of the stock again, after which the row can be removed.
  await ok(path('audit-stuff-inout'), audit([stuffInoutId], 0))
  await ok(path('remove-stuff-store-ye'), place)
  // The elements are awaited in order. The stock is an empty object, not a 0, because the row
  // itself is gone.
  expect([await stock(), await refusedTo('remove-stuff-store-ye', place)]).toEqual([{}, '400 该库存记录不存在，请刷新后再试'])
})

it('stores one of two documents that count on the same goods, and has who was later asked again', async () => {
  const { ok, refusedTo, line, inout, move, audit, orderOf, orderView, stock, screw, unit } = company
  const stuffOrderId = await orderOf([line(20)])
  const [{ stuffOrderDetailId }] = (await orderView(stuffOrderId)).orderDetailList
  // counted travels as a JSON string. Without sl it is left out, which stands for a user who was
  // not asked.
  const delivery = (sl?: number) =>
    inout([line(20, { stuffOrderDetailId })], { counted: sl === undefined ? undefined : JSON.stringify([{ stuffOrderDetailId, sl }]) })
  const again = '412 数量刚刚有变动，请核对后再提交'
  const create = (fields: object) => refusedTo('create-stuff-inout', fields)
  // Both say that nothing was delivered yet. The first is stored, which makes it 20, so the second
  // no longer matches and gets the 412.
  expect((await Promise.all([create(delivery(0)), create(delivery(0))])).sort()).toEqual(['200 ', again])
  // Counting 20 now matches what was stored, and a request without a count is not compared.
  expect([await create(delivery(20)), await create(delivery())]).toEqual(['200 ', '200 '])

  await move([line(5)])
  // The last argument 0 leaves both documents waiting, so neither touches the stock yet.
  const ids = [await move([line(5)], { stuffInoutType: 'CK' }, 0), await move([line(5)], { stuffInoutType: 'CK' }, 0)]
  const counted = JSON.stringify([{ storeId: 1, stuffId: screw.stuffId, assistCombineId: '', stuffJldw: unit.dmJldwId, sl: 5 }])
  // Each document takes 5 and was counted against a stock of 5. Whichever is audited first leaves
  // 0, so the other must be asked again.
  const audited = await Promise.all(ids.map((id) => refusedTo('audit-stuff-inout', { ...audit([id]), counted })))
  expect([audited.sort(), await stock()]).toEqual([['200 ', again], { 1: 0 }])
  await ok('/api/stuff/audit-stuff-inout', audit(ids))
})

it('audits all documents or none, and each once', async () => {
  const { ok, refusedTo, list, line, move, audit, stock } = company
  const ids = await Promise.all(Array.from({ length: 9 }, () => move([line(1)], {}, 0)))
  const documents = await list<{ stuffInoutCode: string }>('query-stuff-inout')
  expect(new Set(documents.map(({ stuffInoutCode }) => stuffInoutCode)).size, 'different numbers').toBe(ids.length)
  // Number 7 does not exist, so the nine valid documents in the same request must stay unaudited
  // too.
  expect(await refusedTo('audit-stuff-inout', audit([...ids, 7]))).toBe('400 该出入库单不存在，或者您不能查看')
  expect(await stock()).toEqual({})
  // The three lists overlap, 9, 6 and 9 documents of one piece. Counting each document once gives
  // 9; counting each request would give 24.
  await Promise.all([audit(ids), audit(ids.slice(3)), audit(ids)].map((all) => ok('/api/stuff/audit-stuff-inout', all)))
  expect(await stock()).toEqual({ 1: 9 })
  await ok('/api/stuff/audit-stuff-inout', { spStatus: 0 })
  expect(await stock()).toEqual({ 1: 9 })
})

it('lets what is left in a closed warehouse out, and nothing in', async () => {
  const { ok, path, refusedTo, line, inout, move, audit, stock, list, box, screw, unit } = company
  const opening = (stuffId: number, initStuffSlye: number) => ({ stuffId, initStuffSlye, storeId: 1, stuffJldw: unit.dmJldwId })
  await move([line(100)])
  // Created while the warehouse is open and left waiting, to show that auditing it later is
  // refused as well.
  const waiting = await move([line(5)], {}, 0)
  await ok(path('update-warehouse'), { storeId: 1, storeName: '旧仓', isAvailable: 0 })
  const closed = '400 仓库“旧仓”已停用，不能入库'
  expect(await refusedTo('create-stuff-inout', inout([line(1)]))).toBe(closed)
  // XH normally takes goods out, but a negative quantity brings them in, so the closed warehouse
  // refuses it.
  expect(await refusedTo('create-stuff-inout', inout([line(-1)], { stuffInoutType: 'XH' }))).toBe(closed)
  expect(await refusedTo('audit-stuff-inout', audit([waiting]))).toBe(closed)
  expect(await refusedTo('create-stuff-store-ye', opening(box.stuffId, 5))).toBe(closed)
  expect(await refusedTo('update-stuff-store-ye', opening(screw.stuffId, 5))).toBe(closed)
  expect(await list('query-stuff-stock', { storeId: 1, isStocked: 1 })).toMatchObject([{ stuffSlye: 100 }])
  const out = await move([line(100)], { stuffInoutType: 'XH' })
  // The row remains with 0, yet the filter isStocked leaves it out.
  expect([await stock(), await list('query-stuff-stock', { isStocked: 1 })]).toEqual([{ 1: 0 }, []])
  // Taking back the audit of an outgoing document returns 100 pieces to the closed warehouse, and
  // this is allowed.
  await ok(path('audit-stuff-inout'), audit([out], 0))
  expect(await stock()).toEqual({ 1: 100 })
})
