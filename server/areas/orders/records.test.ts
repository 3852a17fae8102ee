/*
 * Runs orders and the stock documents that move them through the endpoints, from the first saving
 * to removal. One server serves all tests, but every test gets a new company, so codes start at
 * 001 and stock starts empty. The helpers of that company build the requests; a last argument of 0
 * to orderOf or move leaves the paper unaudited. The last test lets many clients work at once and
 * then adds everything up again from the documents.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Stuff } from '@/api/catalogue'
import type { StuffOrder, StuffOrderWithLines } from '@/api/orders'
import type { StuffInout, StuffInoutDetail } from '@/api/stock'
import { startTestServer, type TestServer } from '../../testing'
import { orderCompany, type OrderCompany } from '../../testing/orderCompany'
import { random } from '../../testing/random'
import { today } from '../../time'

let server: TestServer
let company: OrderCompany

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await orderCompany(server)
})
afterAll(() => server.stop())

/**
 * Codes carry the day of creation without dashes, and not the date written on the order:
 * 2026-03-10 would be 20260310.
 */
const day = today().replaceAll('-', '')

describe('an order', () => {
  it('is added up to the cent, changed line by line, and fixed once it is audited', async () => {
    const { ok, refusedTo, line, order, orderOf, orderView, box } = company
    // The first line is 0.5 × 0.15 = 0.075, rounded to 0.08. Its discount is taken from the
    // rounded amount: 0.08 × 0.19 = 0.0152 gives 0.02, while 0.075 × 0.19 would give 0.01.
    const first = await orderOf([line('0.5', { stuffDj: '0.15', stuffYhrate: '0.19' }), line('0.1'), line('0.2')], {}, 0)
    const before = await orderView(first)
    expect(before).toMatchObject({
      stuffOrderCode: `GH${day}001`,
      stuffOrderSymbol: 1,
      stuffOrderSl: 0.8,
      stuffOrderTotalJe: 100,
      balanceNeedJe: 100,
      spStatus: 0,
      spUserId: null,
      dmPartnerId: null,
      prevOrderId: null,
      orderDetailList: [{ stuffJe: 0.08, stuffYhje: 0.02 }, { stuffJe: 0.25 }, { stuffJe: 0.5 }],
    })

    const [, kept] = before.orderDetailList
    // The box line has no id and is new, the other one names a line of the order and keeps its id.
    // The two old lines that aren't sent are dropped. The sums become 3 × 0.0245 = 0.0735, so
    // 0.07, and a quantity of 3 + 1.2345 = 4.2345.
    const lines = [
      line(3, { stuffId: box.stuffId, stuffName: '纸箱', stuffDj: '0.0245' }),
      line('1.2345', { stuffOrderDetailId: kept.stuffOrderDetailId }),
    ]
    await ok('/api/stuff/update-stuff-order', order(lines, { stuffOrderId: first, stuffOrderZy: '加急' }))
    expect(await orderView(first)).toMatchObject({
      stuffOrderSl: 4.2345,
      stuffOrderZy: '加急',
      orderDetailList: [
        { stuffName: '纸箱', stuffDj: 0.0245, stuffJe: 0.07 },
        { stuffOrderDetailId: kept.stuffOrderDetailId, stuffSl: 1.2345 },
      ],
    })
    const other = await server.newMember(company.admin.companyId)
    // The time sent is older than the last change, which somebody else made. Both actions must
    // refuse it, or that change would be lost unseen.
    const stale = order(lines, { stuffOrderId: first, lastupdateTime: '2026-01-01 08:00:00' })
    for (const action of ['update', 'remove'])
      expect(await other.refused(`/api/stuff/${action}-stuff-order`, stale)).toBe('409 该记录已有新的修改，请刷新后再试')

    const second = await orderOf([line()], { stuffOrderType: 'XH' }, 0)
    // The times stand in the same order as the ids below. The one of the second order is current,
    // the one of the first dates from before its update.
    const seen = [(await orderView(second)).lastupdateTime, before.lastupdateTime].join()
    const both = { stuffOrderIds: [second, first].join(), spStatus: 1, lastupdateTime: seen }
    expect(await refusedTo('audit-stuff-order', both)).toBe(`409 ${before.stuffOrderCode}已有新的修改，请刷新后再试`)
    // One stale order stops the whole batch: the second stays unaudited although its own time was
    // right.
    expect((await orderView(second)).spStatus).toBe(0)
    const third = await orderOf([line()])
    // Each type counts for itself, so the first sale gets 001 while the second purchase goes on
    // with 002.
    expect([(await orderView(second)).stuffOrderCode, (await orderView(third)).stuffOrderCode]).toEqual([`XH${day}001`, `GH${day}002`])
    // The neighbours are looked for within the same type, so the next order is the third and not
    // the sale made in between.
    expect(await orderView(first)).toMatchObject({ prevOrderId: null, nextOrderId: third })

    // The third order is audited and serves the first two cases. The next one sends a line of the
    // first order for the second. The id 7 stands for something that doesn't exist, and the large
    // numbers overflow either the amount or the quantity.
    const cases: [name: string, fields: object, msg: string][] = [
      ['update-stuff-order', order([line()], { stuffOrderId: third }), '已审核的单据不能修改或删除，请先反审核'],
      ['remove-stuff-order', { stuffOrderId: third }, '已审核的单据不能修改或删除，请先反审核'],
      [
        'update-stuff-order',
        order([line(1, { stuffOrderDetailId: kept.stuffOrderDetailId })], { stuffOrderId: second }),
        '明细已被他人修改，请刷新后再试',
      ],
      ['create-stuff-order', order([]), '至少需要选择一个商品'],
      ['create-stuff-order', order([line(1, { stuffId: 7 })]), '所选的商品不存在，请重新选择'],
      ['create-stuff-order', order([line(1, { stuffJldw: 7 })]), '所选的计量单位不存在，请重新选择'],
      ['create-stuff-order', order([line(1, { assistCombineId: 7 })]), '所选的辅助属性组合不存在，请重新选择'],
      ['create-stuff-order', order([line('9999999999999', { stuffDj: '9999999999999' })]), '数量或金额太大了'],
      ['create-stuff-order', order([line(1e15)]), '数量太大了'],
      ['create-stuff-order', order([line()], { dmSalesmanId: 7 }), '所选的人员不存在，请重新选择'],
      ['create-stuff-order', order([line()], { stuffOrderType: 'RK' }), '单据类型不正确'],
    ]
    for (const [name, fields, msg] of cases) expect(await refusedTo(name, fields)).toBe(`400 ${msg}`)
    // The first order was never audited, so it can be removed. Afterwards it is answered like one
    // the member may not see.
    await ok('/api/stuff/remove-stuff-order', { stuffOrderId: first })
    expect(await refusedTo('get-stuff-order-by-id', { stuffOrderId: first })).toBe('400 该订单不存在，或者您不能查看')
  })

  it('follows what documents move of it, from their saving on', async () => {
    const { ok, refusedTo, admin, line, inout, orderOf, orderView, inoutView, move, audit, stock, box, screw } = company
    // Stays unaudited for the case below in which a document is to be linked to it.
    const open = await orderOf([line()], {}, 0)
    const stuffOrderId = await orderOf([line(10), line(4, { stuffId: box.stuffId })])
    const [screws, boxes] = (await orderView(stuffOrderId)).orderDetailList
    const [unaudited] = (await orderView(open)).orderDetailList
    const { stuffOrderDetailId } = screws

    // Unaudited on purpose: the order has to count the 4 from the moment the document is saved.
    const stuffInoutId = await move([line(4, { stuffOrderDetailId })], {}, 0)
    // Both lines together need 10 + 4 = 14. The first number is the sum for the order, the second
    // what has moved of the screw line; the box line is left open.
    const moved = (inoutTotalSl: number, stuffSlInout: number) => ({
      inoutNeedSl: 14,
      inoutTotalSl,
      orderDetailList: [{ stuffSlInout }, {}],
    })
    expect([await orderView(stuffOrderId), await stock()]).toMatchObject([{ ...moved(4, 4), inoutDatas: `RK${day}001` }, {}])
    const { inoutDetailList, stuffOrderRq } = await inoutView(stuffInoutId)
    expect([inoutDetailList, stuffOrderRq]).toMatchObject([
      [{ stuffOrderDetailId, stuffSlOrdered: 10, stuffSlInout: 4, stuffOrderCode: `GH${day}002` }],
      '2026-03-10',
    ])

    // Who loaded it before a colleague linked it doesn't undo the link.
    const { stuffInoutDetailId } = inoutDetailList[0]
    // The line is sent without its order line, as by somebody who loaded it before the link was
    // made. The link has to survive.
    await ok('/api/stuff/update-stuff-inout', inout([line(12, { stuffInoutDetailId })], { stuffInoutId }))
    // The line itself shows all 12 that moved, but the order counts no more than the 10 ordered.
    // Otherwise too many screws would hide missing boxes.
    expect(await orderView(stuffOrderId)).toMatchObject(moved(10, 12))
    await ok('/api/stuff/audit-stuff-inout', audit([stuffInoutId]))
    // Stock follows the audit: the 12 screws are in store 1 now.
    expect(await stock()).toEqual({ 1: 12 })

    // Two lines that belong to no order yet, to be linked afterwards.
    const loose = await move([line(4, { stuffId: box.stuffId }), line(1)])
    const [looseBoxes, looseScrew] = (await inoutView(loose)).inoutDetailList.map((found) => found.stuffInoutDetailId)
    const link = (to: number[], from: number[]) => ({ stuffOrderDetailIds: to, stuffInoutDetailIds: from })
    await ok('/api/stuff/relate-stuff-inout-to-order', link([boxes.stuffOrderDetailId], [looseBoxes]))
    // The 4 boxes complete the order, 10 + 4 = 14, and its documents are listed by code.
    expect(await orderView(stuffOrderId)).toMatchObject({ inoutTotalSl: 14, inoutDatas: `RK${day}001、RK${day}002` })

    await ok('/api/stuff/update-stuff', { stuffId: screw.stuffId, dmAssistCombineList: JSON.stringify([{ assistCombineName: '镀锌' }]) })
    const [{ dmAssistCombineId: assistCombineId }] = (await ok<Stuff>('/api/stuff/get-stuff-by-id', screw)).dmAssistCombineList!
    // The same screw but with an attribute combination, which the order line doesn't have. It has
    // to count as a different thing when linking.
    const [coated] = (await inoutView(await move([line(1, { assistCombineId })], {}, 0))).inoutDetailList

    // Each case breaks one condition of a link: the same attributes, not being linked already,
    // being in the order that releases it, the same goods, an audited order, a fitting document
    // type. The last two show that an order with movements stays audited and an audited document
    // can't be removed.
    const cases: [name: string, fields: object, msg: string][] = [
      ['relate-stuff-inout-to-order', link([stuffOrderDetailId], [coated.stuffInoutDetailId]), '没有匹配的订单明细'],
      [
        'relate-stuff-inout-to-order',
        link([boxes.stuffOrderDetailId], [looseBoxes]),
        `已经关联订单GH${day}002，请先在该订单的“更多操作 - 关联入库单”中移出`,
      ],
      [
        'relate-stuff-inout-to-order',
        { ...link([stuffOrderDetailId], [looseBoxes]), isReleased: 1 },
        '所选明细已不在该订单中，请刷新后再试',
      ],
      ['relate-stuff-inout-to-order', link([boxes.stuffOrderDetailId], [looseScrew]), '没有匹配的订单明细'],
      ['relate-stuff-inout-to-order', link([unaudited.stuffOrderDetailId], [looseScrew]), '已审核的订单才能出入库'],
      ['create-stuff-inout', inout([line(1, { stuffOrderDetailId })], { stuffInoutType: 'XH' }), '没有匹配的订单明细'],
      ['audit-stuff-order', { stuffOrderIds: [open, stuffOrderId], spStatus: 0 }, '订单已有出入库，不能反审核'],
      ['remove-stuff-inout', { stuffInoutId }, '已审核的单据不能修改或删除，请先反审核'],
    ]
    for (const [name, fields, msg] of cases) expect(await refusedTo(name, fields)).toBe(`400 ${msg}`)

    // What was linked by mistake gets free again, audited or not.
    await ok('/api/stuff/relate-stuff-inout-to-order', { ...link([boxes.stuffOrderDetailId], [looseBoxes]), isReleased: 1 })
    expect(await orderView(stuffOrderId)).toMatchObject({ inoutTotalSl: 10, inoutDatas: `RK${day}001` })
    // Linked again, so that the steps below undo an order with two documents.
    await ok('/api/stuff/relate-stuff-inout-to-order', link([boxes.stuffOrderDetailId], [looseBoxes]))

    // The order of undoing matters: documents lose their audit before they are removed, and the
    // order can lose its own only when nothing has moved of it any more.
    await ok('/api/stuff/audit-stuff-inout', audit([stuffInoutId, loose], 0))
    // The store stays listed with 0 once everything is taken out again.
    expect(await stock()).toEqual({ 1: 0 })
    await ok('/api/stuff/remove-stuff-inout', { stuffInoutId })
    await ok('/api/stuff/remove-stuff-inout', { stuffInoutId: loose })
    expect(await orderView(stuffOrderId)).toMatchObject({ ...moved(0, 0), inoutDatas: '' })
    await ok('/api/stuff/audit-stuff-order', { stuffOrderIds: [stuffOrderId], spStatus: 0 })

    // With need_sp at '0' nothing waits for an audit. The order is asked for unaudited and still
    // comes out audited by its maker, and the document below changes stock at once.
    await admin.configure('ccc_stuff_jsons', { need_sp: '0' })
    expect(await orderView(await orderOf([line()], {}, 0))).toMatchObject({ spStatus: 1, spUserId: admin.userId })
    await move([line(3)], {}, 0)
    expect(await stock()).toEqual({ 1: 3 })
  })
})

it('has moved what an order takes back only once that has moved', async () => {
  const { line, orderOf, orderView, move } = company
  // A line below zero goes the opposite way, so the order needs 10 − 3 = 7.
  const stuffOrderId = await orderOf([line(10), line(-3)])
  const [bought, returned] = (await orderView(stuffOrderId)).orderDetailList
  await move([line(10, { stuffOrderDetailId: bought.stuffOrderDetailId })])
  // The 3 to be returned haven't moved, so they take nothing off. Counting the smaller of −3 and 0
  // would already give 7 and make the order look complete.
  expect(await orderView(stuffOrderId)).toMatchObject({ inoutNeedSl: 7, inoutTotalSl: 10 })
  await move([line(-4, { stuffOrderDetailId: returned.stuffOrderDetailId })])
  // Of the 4 returned just the 3 ordered count: 10 − 3 = 7.
  expect(await orderView(stuffOrderId)).toMatchObject({ inoutNeedSl: 7, inoutTotalSl: 7 })
})

it('finds orders and documents by what is asked of them', async () => {
  const { ok, line, orderOf, orderView, move, list, box } = company
  const { dmPartnerId } = await ok('/api/partner/create', { partnerName: '五金厂' })
  // The capital letter is there for the search below, which is written in small letters.
  const boxes = { stuffId: box.stuffId, stuffName: '纸箱 Large' }
  const first = await orderOf([line(10)], { stuffOrderRq: '2026-01-05', dmPartnerId, stuffOrderZy: '加急 50%' })
  const second = await orderOf([line(10, boxes)], { stuffOrderRq: '2026-02-05' })
  const third = await orderOf([line(10)], { stuffOrderRq: '2026-03-05' }, 0)
  const sale = await orderOf([line(10)], { stuffOrderRq: '2026-03-06', stuffOrderType: 'XH' })
  const lineOf = async (id: number) => (await orderView(id)).orderDetailList[0].stuffOrderDetailId
  // The three documents set up the states to be found: the first order has moved completely, the
  // second with 4 of 10, and the last document is unaudited, in another store and belongs to no
  // order.
  const all = await move([line(10, { stuffOrderDetailId: await lineOf(first) })], { stuffInoutRq: '2026-01-06' })
  const part = await move([line(4, { ...boxes, stuffOrderDetailId: await lineOf(second) })], { stuffInoutRq: '2026-02-06' })
  const out = await move([line(1, { storeId: 2 })], { stuffInoutType: 'CK', stuffInoutRq: '2026-03-01' }, 0)
  // The invoice endpoints want a check code along with the id, so it is made here by the server's
  // own service.
  const invoiced = { ywType: 'STUFF_ORDER', ywId: second, ywIdCheckCode: server.services.checkCodes.of('stuffOrder', second) }
  // Covers the whole 100 of the second order, so nothing of it is left to be invoiced.
  await ok('/api/invoice-relate/create-by-yw', { ...invoiced, rq: '2026-02-07', je: '100' })
  const none = { ywType: 'STUFF_ORDER', ywId: sale, ywIdCheckCode: server.services.checkCodes.of('stuffOrder', sale) }
  await ok('/api/invoice-relate/set-need-or-not-invoice-relate', { ...none, isNotNeed: 1 })

  // Newest dates come first. Status 0 finds orders of which nothing has moved, 1 those moved in
  // part, 2 those moved in full, and 3 those with something left to move. The text filter looks in
  // notes, names of goods and codes alike, in capital or small letters. A full code finds its
  // order even when the date filter would exclude it, as with the first order of January.
  const orders: [filter: object, found: number[]][] = [
    [{}, [sale, third, second, first]],
    [{ stuffOrderType: 'GH', stuffOrderSymbol: 1 }, [third, second, first]],
    [{ beginRq: '2026-02-01', endRq: '2026-03-05' }, [third, second]],
    [{ stuffOrderZy: 'large' }, [second]],
    [{ stuffOrderZy: '50%' }, [first]],
    [{ stuffOrderZy: `xh${day}` }, [sale]],
    [{ stuffOrderZy: (await orderView(first)).stuffOrderCode, beginRq: '2026-03-01' }, [first]],
    [{ stuffName: '螺丝' }, [sale, third, first]],
    [{ orderStatus: 0 }, [sale, third]],
    [{ orderStatus: 1 }, [second]],
    [{ orderStatus: 2 }, [first]],
    [{ orderStatus: 3, spStatus: 1 }, [sale, second]],
    [{ orderStatus: 4 }, []],
    [{ orderStatus: 5, endRq: '2026-03-01' }, [second, first]],
    [{ spStatus: 0 }, [third]],
    [{ orderFpye: 1 }, [third, first]],
    [{ orderFpye: 3 }, [third, first]],
    [{ orderFpye: 4 }, [sale]],
    [{ dmPartnerId: [dmPartnerId, 7] }, [first]],
  ]
  // The filter is compared along with the result, so that a failure shows which entry of the table
  // it belongs to.
  for (const [filter, found] of orders)
    expect([filter, (await list<StuffOrder>('query-stuff-order', filter)).map(({ stuffOrderId }) => stuffOrderId)]).toEqual([filter, found])

  const older = (filter: object) => ok('/api/stuff/query-older-orders', filter)
  // Sums up what lies before the first day of the list: three orders of 100 each. With the status
  // filter below just the second order remains, as the first has moved in full and the third is
  // unaudited.
  expect(await older({ beginRq: '2026-03-06' })).toEqual([{ count: 3, ye: 300 }])
  expect(await older({ beginRq: '2026-03-06', orderStatus: 3, spStatus: 1 })).toEqual([{ count: 1, ye: 100 }])
  expect(await older({ beginRq: '2026-01-05' })).toEqual([])
  // The list has it already.
  expect(await older({ beginRq: '2026-03-06', stuffOrderZy: (await orderView(second)).stuffOrderCode })).toEqual([])

  const documents: [filter: object, found: number[]][] = [
    [{ stuffInoutType: '' }, [out, part, all]],
    [{ stuffInoutType: 'RK' }, [part, all]],
    [{ stuffInoutType: 'CK' }, [out]],
    [{ stuffInoutType: 'XH' }, []],
    [{ orderStatus: 2 }, [all]],
    [{ orderStatus: 3 }, [part]],
    [{ stuffInoutZy: '纸箱', spStatus: 1 }, [part]],
  ]
  for (const [filter, found] of documents)
    expect([filter, (await list<StuffInout>('query-stuff-inout', filter)).map(({ stuffInoutId }) => stuffInoutId)]).toEqual([filter, found])

  // The flow contains audited movements. The document of store 2 is unaudited, so that store gives
  // nothing, while an empty store means all of them.
  const flow = (filter: object) => list<StuffInoutDetail>('query-stuff-inout-flow', filter)
  expect(await flow({ storeId: '' })).toMatchObject([{ stuffSl: 4, balanceRq: '2026-02-06' }, { stuffSl: 10 }])
  expect(await flow({ storeId: 2 })).toEqual([])
  expect(await flow({ stuffInoutDetailBzu: '纸箱', beginRq: '2026-02-01' })).toHaveLength(1)

  // Four orders make a page of 3 and a page of 1. The third request gives its start as nextIndex,
  // with startLimit empty, and has to reach the same page as the second.
  const pages = [{ countLimit: 3 }, { countLimit: 3, startLimit: 3 }, { countLimit: 3, startLimit: '', nextIndex: 3 }]
  expect(await Promise.all(pages.map(async (page) => (await list('query-stuff-order', page)).length))).toEqual([3, 1, 1])
  const inOrder = await ok<StuffOrderWithLines[]>('/api/stuff/list-stuff-orders-with-detail', { stuffOrderIds: [first, sale, second] })
  // The answer keeps the order of the ids asked for, not that of the dates.
  expect(inOrder.map(({ stuffOrderId }) => stuffOrderId)).toEqual([first, sale, second])
  expect(await ok('/api/stuff/list-stuff-orders-with-detail')).toEqual([])
})

it('keeps stock and orders the sums of what has moved while many work on them', async () => {
  const { admin, line, inout, orderOf, orderView, inoutView, move, list, stock, box } = company
  // The quantities are large next to what one document moves, and the sale is there so that goods
  // go out as well as in.
  const orders = [await orderOf([line(500), line(300, { stuffId: box.stuffId })]), await orderOf([line(200)], { stuffOrderType: 'XH' })]
  // One flat list of order lines: 0 and 1 belong to the purchase, 2 to the sale.
  const ordered = (await Promise.all(orders.map(orderView))).flatMap(({ orderDetailList }) => orderDetailList)
  // What has moved of them keeps the orders audited.
  await move([line(1, { stuffOrderDetailId: ordered[0].stuffOrderDetailId })], {}, 0)
  // Neither of these two documents is put into known, so no client can touch them and both orders
  // keep a movement to the end.
  await move([line(1, { stuffOrderDetailId: ordered[2].stuffOrderDetailId })], { stuffInoutType: 'XH' }, 0)
  // Twelve documents of 0.25 to 11.25 screws for all clients to fight over, every second one
  // audited.
  const known = await Promise.all(Array.from({ length: 12 }, (_, turn) => move([line(turn + 0.25)], {}, turn % 2)))
  const answers: string[] = []

  async function client(seed: number) {
    // Each client draws from its own seed, so the fifty don't all do the same.
    const below = random(seed)
    const one = <T>(from: readonly T[]) => from[below(from.length)]
    // A document of its own, which nobody else changes first.
    const own = await move([line(1)], {}, 0)
    // Must succeed, unlike the requests below, since no other client knows the id yet. It is put
    // into known only afterwards.
    await admin.ok('/api/stuff/update-stuff-inout', inout([line(2)], { stuffInoutId: own }))
    known.push(own)
    for (let step = 0; step < 5; step++) {
      const lines = Array.from({ length: 1 + below(3) }, () => {
        // One of the four choices is undefined, so some lines belong to no order. The others take
        // over the goods of their order line, or the link could not match.
        const linked = one([undefined, ...ordered])
        const stuffId = linked?.stuffId ?? one([company.screw, box]).stuffId
        // The part after the point runs from 1000 to 9999, so a quantity has four decimals and is
        // at least 0.1, never zero.
        return line(`${below(9)}.${1000 + below(9000)}`, {
          stuffId,
          storeId: 1 + below(2),
          stuffOrderDetailId: linked?.stuffOrderDetailId ?? 0,
        })
      })
      // Gives days from the 10th to the 18th of January to March. The type is drawn without regard
      // to the linked order, so a refusal is a normal outcome.
      const fields = { stuffInoutType: one(['GH', 'XH', 'TH', 'CK']), stuffInoutRq: `2026-0${1 + below(3)}-1${below(9)}` }
      // May name the same document twice, which an audit of several has to stand.
      const some = Array.from({ length: 1 + below(3) }, () => one(known))
      // Creating and auditing are listed twice and thus drawn twice as often as the other
      // requests. Taking back the audit of the orders has to be refused, as both have movements.
      const requests: [name: string, fields: object][] = [
        ['create-stuff-inout', inout(lines, fields)],
        ['create-stuff-inout', inout(lines, fields)],
        ['update-stuff-inout', inout(lines, { ...fields, stuffInoutId: some[0] })],
        ['remove-stuff-inout', { stuffInoutId: some[0] }],
        ['audit-stuff-inout', { stuffInoutIds: some, spStatus: 1 }],
        ['audit-stuff-inout', { stuffInoutIds: some, spStatus: 1 }],
        ['audit-stuff-inout', { stuffInoutIds: some, spStatus: 0 }],
        ['audit-stuff-order', { stuffOrderIds: orders, spStatus: 0 }],
      ]
      const [name, sent] = one(requests)
      // Sent with post and not with ok, because a 400 is a proper answer here and must not end the
      // client.
      const { status, data } = await admin.post(`/api/stuff/${name}`, { companyId: admin.companyId, ...sent })
      // What one client makes is open to all the others from now on.
      if (name === 'create-stuff-inout' && status === 200) known.push(Number(data))
      answers.push(`${name} ${status}`)
    }
  }
  // Fifty clients with five steps each give 250 answers.
  await Promise.all(Array.from({ length: 50 }, (_, turn) => client(turn + 1)))

  // A request may succeed or be refused. Any other status, such as a 500 from two transactions
  // blocking each other, is shown here with the name of its request.
  expect(answers.filter((answer) => !/ (200|400)$/.test(answer))).toEqual([])
  // Makes sure that these changes did get through at least once; if all had been refused, the sums
  // below would prove little.
  const changes = ['create', 'remove', 'audit'].map((change) => `${change}-stuff-inout 200`)
  expect(answers).toEqual(expect.arrayContaining(changes))
  // The limit lies above what can have been created: 2 + 12 + 50 documents beforehand and at most
  // 250 by the steps.
  const documents = await Promise.all(
    (await list<StuffInout>('query-stuff-inout', { countLimit: 1000 })).map(({ stuffInoutId }) => inoutView(stuffInoutId)),
  )
  const lines = documents.flatMap((document) => document.inoutDetailList.map((found) => ({ ...found, spStatus: document.spStatus })))
  // Counts in whole ten-thousandths, as sums of decimals like 0.1 + 0.2 aren't exact in floating
  // point: 3.1234 becomes 31234.
  const parts = (sl: number) => Math.round(sl * 10_000)
  for (const { stuffId } of [company.screw, box]) {
    const sums: Record<number, number> = {}
    // Stock is made of audited lines alone, each with the sign of its document, so goods going out
    // are subtracted.
    for (const found of lines.filter((found) => found.spStatus && found.stuffId === stuffId))
      sums[found.storeId] = (sums[found.storeId] ?? 0) + parts(found.stuffSl) * found.stuffInoutSymbol
    const held = Object.entries(await stock(stuffId)).map(([storeId, sl]) => [storeId, parts(sl)])
    const place = { stuffId, stuffJldw: company.unit.dmJldwId }
    for (const [storeId] of held) await company.ok('/api/stuff/refresh-stuff-slye', { ...place, storeId, assistCombineId: 0 })
    // Refreshing a store's stock must not change it: what was kept up step by step has to equal
    // the result of the refresh.
    expect(Object.entries(await stock(stuffId)).map(([storeId, sl]) => [storeId, parts(sl)])).toEqual(held)
    // A store may be missing on one side and stand at 0 on the other, so both sides start from
    // zeros for the two stores.
    expect({ 1: 0, 2: 0, ...Object.fromEntries(held) }).toEqual({ 1: 0, 2: 0, ...sums })
  }
  for (const order of await Promise.all(orders.map(orderView))) {
    // Unlike stock, an order counts its lines in unaudited documents too, so spStatus isn't looked
    // at here.
    const moved = order.orderDetailList.map(({ stuffOrderDetailId }) =>
      lines.filter((found) => found.stuffOrderDetailId === stuffOrderDetailId).reduce((sum, { stuffSl }) => sum + parts(stuffSl), 0),
    )
    expect(order.orderDetailList.map(({ stuffSlInout }) => parts(stuffSlInout))).toEqual(moved)
    // No line counts for more than was ordered: of 200 ordered and 212.5 moved, 200 go into the
    // total. The smaller number is right because all quantities here are above zero.
    const counted = order.orderDetailList.map(({ stuffSl }, index) => Math.min(parts(stuffSl), moved[index]))
    expect(parts(order.inoutTotalSl)).toBe(counted.reduce((sum, sl) => sum + sl, 0))
  }
})
