/*
 * Checks goods documents and items through the endpoints of a test server: how balances and
 * reports follow documents, what is refused, how rights and configuration steer access, and what
 * happens when several people write at once. The server is started once for all tests, while
 * beforeEach makes a new company, so quantities, rights and settings do not carry over from one
 * test to the next.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { GoodsFlowRow, GoodsReportMonth } from '@/api/goods'
import { startTestServer, type TestServer } from '../../testing'
import { goodsCompany } from '../../testing/goodsCompany'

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

it('lets balances, last requisitions and outdated months follow every change of a document', async () => {
  const { ok, pen, paper, line, inoutOf, change, remove, item } = company
  const months = ['2026-01', '2026-02', '2026-03', '2026-04']
  // Tells which months need rebuilding and then builds all four, so the next call shows just what
  // was touched in between. The list must be read before the building, which clears the marks.
  const outdated = async () => {
    const found = await ok<Record<string, GoodsReportMonth | null>>('/api/goods-report/report-month-list', {
      goodsMenu,
      beginYyyyMm: months[0],
      endYyyyMm: months[3],
    })
    const those = Object.entries(found).filter(([, report]) => report?.isneedRebuild)
    for (const yyyyMM of months) await ok('/api/goods-report/report-month-build', { goodsMenu, yyyyMM })
    return those.map(([month]) => month.slice(5)).join()
  }
  const state = async () => {
    const [of, on] = [await item(pen), await item(paper)].map((found) => [`${found.goodsSlye} ${found.lastOutRq ?? ''}`.trim()])
    return [...of, ...on, await outdated()]
  }
  // Builds the months once, since a month whose report is null is not counted as outdated.
  await outdated()

  const bought = await inoutOf([line(10), line('5.5'), line(20, { goodsId: paper })])
  // The pen gets 10 + 5.5 and the paper 20. A document outdates its own month and the later ones.
  expect(await state()).toEqual(['15.5', '20', '03,04'])
  const taken = await inoutOf([line(4)], { inOrOut: -1, inoutRq: '2026-04-02' })
  const before = await inoutOf([line(30), line(1, { goodsId: paper })], { inOrOut: -1, inoutRq: '2026-02-02' })
  // The pen goes below zero, 15.5 - 4 - 30 = -18.5, which is accepted when no counted balance is
  // sent. The April document still gives the pen's last date, though the February one was entered
  // later.
  expect(await state()).toEqual(['-18.5 2026-04-02', '19 2026-02-02', '02,03,04'])

  const [first] = (await company.view(taken)).inoutList
  expect(await change(taken, [line(6, { inoutId: first.inoutId })], { inOrOut: -1, inoutRq: '2026-01-31' })).toBe('200 ')
  // Taking 6 instead of 4 leaves -20.5, and moving the document to January makes the February one
  // the pen's latest.
  expect(await state()).toEqual(['-20.5 2026-02-02', '19 2026-02-02', '01,02,03,04'])
  expect(await change(before, [line(2, { goodsId: paper })], { inOrOut: -1, inoutRq: '2026-03-02' })).toBe('200 ')
  // The pen gets its 30 back and the paper loses 2 instead of 1. Months are outdated from the
  // earlier of the old and new dates, here February.
  expect(await state()).toEqual(['9.5 2026-01-31', '18 2026-03-02', '02,03,04'])
  await remove(bought)
  await remove(taken)
  expect(await state()).toEqual(['0', '-2 2026-03-02', '01,02,03,04'])
  await remove(before)
  expect(await state()).toEqual(['0', '0', '03,04'])
})

it('refuses what is not of this menu and company', async () => {
  const { ok, refused, pen, line, inout, send, inoutOf, change, itemOf } = company
  const other = await goodsCompany(server)
  const elsewhere = { goodsMenu: 3 }
  await ok('/api/goods/goods-type-create', { goodsMenu, typeName: '文具' })
  await ok('/api/goods/goods-type-create', { ...elsewhere, typeName: '工具' })
  // Reads the id of the first category listed, as its creation does not return it.
  const typeOf = async (menu: object) => Object.keys((await ok<{ goodsType: object }>('/api/goods/goods-type-list', menu)).goodsType)[0]
  const foreignType = await typeOf(elsewhere)
  const hammer = await itemOf('锤子', elsewhere)
  // Makes the pen a used item, so its removal is refused below, and serves as the document for the
  // update cases.
  const mainId = await inoutOf([line(1)])

  const item = { goodsMenu, goodsName: '尺子' }
  const records: [path: string, fields: object, answer: string][] = [
    ['create', { ...item, goodsType: foreignType }, '所选的类别不存在，请重新选择'],
    ['create', { ...item, goodsJldw: '车皮' }, '所选的计量单位不存在，请重新选择'],
    ['create', { ...item, goodsName: '' }, '请输入物品名称'],
    ['update', { ...item, goodsId: pen, goodsType: foreignType }, '所选的类别不存在，请重新选择'],
    ['update', { ...item, goodsId: hammer }, '该物品不存在，或者您不能查看'],
    ['update', { ...item, goodsId: other.pen }, '该物品不存在，或者您不能查看'],
    ['remove', { goodsMenu, goodsId: pen }, '该物品已被使用，不能删除，可以停用'],
    ['goods-type-create', { goodsMenu, typeName: '锤', parentTypeId: foreignType }, '所选的上级类别不存在，请重新选择'],
    ['goods-type-remove', {}, '暂不支持此操作'],
  ]
  for (const [path, fields, answer] of records)
    expect([path, fields, await refused(`/api/goods/${path}`, fields)]).toEqual([path, fields, `400 ${answer}`])

  const { dmPartnerId } = await other.ok('/api/partner/create', { partnerName: '别家的客户' })
  const documents: [lines: object[], fields: object, answer: string][] = [
    [[line(1, { goodsId: hammer })], {}, '所选的物品不存在，请重新选择'],
    [[line(1, { goodsId: other.pen })], {}, '所选的物品不存在，请重新选择'],
    [[line(1, { goodsName: '新笔', createOrUpdateGoodsWhenIn: 1 })], {}, '登记时不能修改物品，请先在物品管理中修改'],
    [[], {}, '至少需要选择一个物品'],
    [[line(1)], { dmPartnerId }, '所选的对方单位不存在，请重新选择'],
    [[line(1)], { inoutRq: '2026-02-30' }, '业务日期不正确'],
  ]
  for (const [lines, fields, answer] of documents)
    expect([answer, (await send('create', inout(lines, fields))).msg]).toEqual([answer, answer])
  expect(await change(mainId, [line(1)], { inOrOut: -1 })).toBe('400 入库与领用不能互换')
  // inoutId 99 belongs to no line of this document, which is answered like a line changed by
  // somebody else.
  expect(await change(mainId, [line(1, { inoutId: 99 })])).toBe('400 明细已被他人修改，请刷新后再试')
  expect((await send('update', { ...other.inout([line(1)]), mainId, companyId: other.admin.companyId }, other.admin)).status).toBe(400)
  // None of the refused requests moved the balance, which is still the 1 from the first document.
  expect((await company.item(pen)).goodsSlye).toBe(1)
})

it('lets a line of what comes in bring a new item, once, or change the one it names', async () => {
  const { admin, pen, line, inoutOf, view, items, item } = company
  // Without this setting such lines are refused, as the test above shows.
  await admin.configure('ccc_goods_menu_jsons', { menu_0: { create_or_update_goods_when_in: '1' } })
  const ruler = { goodsId: '', goodsName: '尺子', goodsSpec: '30厘米', goodsJldw: '个', goodsXsdj: '3', createOrUpdateGoodsWhenIn: 1 }
  const first = await inoutOf([{ ...ruler, inoutSl: 2 }, { ...ruler, inoutSl: 3, goodsXsdj: 4 }, line(1, { goodsName: '别的名字' })])
  await inoutOf([{ ...ruler, inoutSl: 5 }])
  // Lines naming the same new item share one: 2 + 3 + 5 = 10. The price of 3 comes from the line
  // that created it, and the later 4 does not replace it.
  expect((await items({ keyWord: '尺' })).map(({ goodsSlye, goodsXsdj }) => [goodsSlye, goodsXsdj])).toEqual([[10, 3]])

  await inoutOf([line('0.5', { goodsName: '签字笔', goodsJldw: '盒', goodsXsdj: '1.11', createOrUpdateGoodsWhenIn: 2 })])
  expect(await item(pen)).toMatchObject({ goodsName: '签字笔', goodsJldw: '盒', goodsXsdj: 1.11, goodsSlye: 1.5, firstSpell: 'qzb' })
  await inoutOf([line(1, { goodsName: '圆珠笔', createOrUpdateGoodsWhenIn: 2 })])
  expect(await item(pen)).toMatchObject({ goodsName: '圆珠笔', goodsJldw: '盒' })
  await company.ok('/api/goods/update', { goodsMenu, goodsId: pen, goodsName: '签字笔', goodsSlye: '77', goodsBzu: '' })
  // The goodsSlye of 77 that was sent is ignored: the balance is 1 + 0.5 + 1 = 2.5. Unit, price
  // and isAvalible were not sent and stay as they were.
  expect(await item(pen)).toMatchObject({ goodsName: '签字笔', goodsJldw: '盒', goodsXsdj: 2, goodsSlye: 2.5, isAvalible: 1 })
  const { inoutMain, inoutList } = await view(first)
  // 2 at 3, 3 at 4 and 1 at 2 make 20. The other name sent for the pen without
  // createOrUpdateGoodsWhenIn gave way to the item's own.
  expect(inoutMain).toMatchObject({ mainSl: 6, mainJe: 20, detailMsg: '尺子 2个、尺子 3个、笔 1个', nodbInOrOutTitle: '入库' })
  // A line keeps the name the item had at entry, while goods4show gives the present one.
  expect(inoutList.map(({ goodsName, goods4show }) => [goodsName, goods4show.goodsName])[2]).toEqual(['笔', '签字笔'])
})

it('takes no item or document back to what it was before somebody else changed it', async () => {
  const { admin, pen, line, inout, send, inoutOf, item, view } = company
  const mainId = await inoutOf([line(5)])
  const colleague = await server.newMember(admin.companyId, ['5011'])
  // Differs from the time stored with the records, as if somebody had saved since the client read
  // them.
  const lastupdateTime = '2026-01-01 08:00:00'
  const changed = '409 该记录已有新的修改，请刷新后再试'
  const before = await item(pen)
  expect(await colleague.refused('/api/goods/update', { goodsMenu, goodsId: pen, goodsName: '铅笔', lastupdateTime })).toBe(changed)
  const { status, msg } = await send('update', { ...inout([line(1)]), mainId, lastupdateTime }, colleague)
  expect(`${status} ${msg}`).toBe(changed)
  expect(await item(pen)).toEqual(before)
  await colleague.ok('/api/goods/update', { goodsMenu, goodsId: pen, goodsName: '铅笔', lastupdateTime: before.lastupdate_time })
  expect((await view(mainId)).inoutMain.mainSl).toBe(5)
})

it('hands out to one of two who count on the same goods, and has the other one asked again', async () => {
  const { pen, line, inout, send, inoutOf, item } = company
  await inoutOf([line(5)])
  // The balance the client relied on goes along with the request; here both requests count on 5.
  const counted = [{ goodsId: pen, sl: (await item(pen)).goodsSlye }]
  const hand = async () => (await send('create', inout([line(5)], { inOrOut: -1, counted }))).status
  // Whichever comes first takes all 5, and the other finds the counted balance gone and gets 412.
  // Sorting makes it irrelevant which of the two won.
  expect((await Promise.all([hand(), hand()])).sort()).toEqual([200, 412])
})

it('opens each thing to those whose rights to the menu name it, and may keep their documents apart', async () => {
  const { admin, pen, line, inout, send, inoutOf } = company
  const comes = await inoutOf([line(5)])
  const goes = await inoutOf([line(1)], { inOrOut: -1 })
  const all = ['create', 'in', 'out', 'changeIn', 'changeOut', 'removeIn', 'removeOut', 'query', 'report'] as const
  // Makes a member with these rights, tries each action in the order of all and joins the names of
  // those answered with 200.
  const may = async (rights: string[]) => {
    const member = await server.newMember(admin.companyId, rights)
    const forms: Record<(typeof all)[number], () => Promise<number>> = {
      create: async () => (await member.post('/api/goods/create', { goodsMenu, goodsName: '新的' })).status,
      in: async () => (await send('create', inout([line(1)]), member)).status,
      out: async () => (await send('create', inout([line(1)], { inOrOut: -1 }), member)).status,
      changeIn: async () => (await send('update', { ...inout([line(5)]), mainId: comes }, member)).status,
      changeOut: async () => (await send('update', { ...inout([line(1)], { inOrOut: -1 }), mainId: goes }, member)).status,
      // A removal uses its document up, so a new one is entered for each attempt, and not by the
      // member who removes it.
      removeIn: async () => (await member.post('/api/goods-inout/remove', { goodsMenu, mainId: await inoutOf([line(1)]) })).status,
      removeOut: async () =>
        (await member.post('/api/goods-inout/remove', { goodsMenu, mainId: await inoutOf([line(1)], { inOrOut: -1 }) })).status,
      query: async () => (await member.post('/api/goods-inout/query', { goodsMenu })).status,
      report: async () => (await member.post('/api/goods-report/report-month-build', { goodsMenu, yyyyMM: '2026-03' })).status,
    }
    const opened: string[] = []
    for (const name of all) if ((await forms[name]()) === 200) opened.push(name)
    return opened.join(' ')
  }
  expect(await may([])).toBe('')
  expect(await may(['501341', '501343'])).toBe('')
  expect(await may(['5012'])).toBe('query')
  expect(await may(['501203', '501204', '501205'])).toBe('in changeIn removeIn query')
  expect(await may(['501206', '501207', '501208'])).toBe('out changeOut removeOut query')
  expect(await may(['5011'])).toBe(all.join(' '))

  await admin.configure('ccc_goods_menu_jsons', { menu_0: { edit_self: 1, query_self: 1 } })
  // The documents to change and remove were entered by somebody else, so those actions close.
  // query still answers 200, but the rows are held back, as checked below.
  expect(await may(['5011'])).toBe('create in out query report')
  // With 9901 added, documents of others can be changed and removed again.
  expect(await may(['5011', '9901'])).toBe(all.join(' '))
  const member = await server.newMember(admin.companyId, ['5011'])
  expect((await member.ok<{ data: [] }>('/api/goods-inout/query', { goodsMenu })).data).toEqual([])
  expect(await member.refused('/api/goods/remove', { goodsMenu, goodsId: pen })).toBe('403 只能修改自己或同组成员添加的记录')
})

it('loses nothing of the configuration that several people write at once', async () => {
  const { admin, ok } = company
  const units = Array.from({ length: 8 }, (_, turn) => `桶${turn}`)
  // Twelve writes go to the same stored configuration at once; a writer that put back an old copy
  // would drop units or titles of the others.
  await Promise.all([
    ...units.map((goodsJldw) => ok('/api/goods/add-jldw', { goodsMenu, goodsJldw })),
    ...[1, 2, 3].map((menu) => admin.configure('ccc_goods_menu_jsons', { [`menu_${menu}`]: { title: `第${menu}` } })),
    admin.configure('ccc_goods_menu_jsons', { menu_0: { update_def_days: '5' } }),
  ])
  await ok('/api/goods/add-jldw', { goodsMenu, goodsJldw: '桶1' })
  const { companyConfig } = await ok<{ companyConfig: { configValue: string } }>('/api/goods/get-config')
  const config = JSON.parse(companyConfig.configValue)
  // 桶1 was added a second time above; had it been stored twice, one of the eight would have been
  // pushed out of this slice.
  expect(config.menu_0.jldw.split(',').slice(-8).sort()).toEqual(units)
  expect([config.menu_0.update_def_days, config.menu_1.title, config.menu_2.title, config.menu_3.title]).toEqual(['5', '第1', '第2', '第3'])
})

it('finds items and documents by what they are searched for', async () => {
  const { ok, pen, paper, line, inoutOf, items, itemOf } = company
  await ok('/api/goods/goods-type-create', { goodsMenu, typeName: '文具' })
  const types = async () =>
    Object.keys((await ok<{ goodsType: object }>('/api/goods/goods-type-list', { goodsMenu })).goodsType).map(Number)
  await ok('/api/goods/goods-type-create', { goodsMenu, typeName: '本册', parentTypeId: (await types())[0] })
  const [stationery, books] = await types()
  const book = await itemOf('练习本', { goodsType: books, goodsSlyeAlert: 3, goodsBzu: 'a-4 大小' })
  const { dmDeptId } = await ok('/api/dept/create', { deptName: '销售部' })
  const first = await inoutOf([line(4, { goodsId: book }), line(2)], { inoutZy: '开学备货', inoutRq: '2001-03-10' })
  const second = await inoutOf([line(1, { goodsId: book, inoutZy: '样品' })], { inOrOut: -1, inoutRq: '2026-03-11', dmDeptId })

  // Balances are 4 - 1 = 3 for the book, 2 for the pen and 0 for the paper. quantity '1' finds
  // those above zero, '0' those at zero, and '-1' those at or below their alert, which the book
  // meets with 3 against 3. The parent category also finds the book, which lies in its child.
  const itemQueries: [filter: object, found: number[]][] = [
    [{}, [book, paper, pen]],
    [{ keyWord: 'A4' }, [paper]],
    [{ keyWord: 'a4 z' }, [paper]],
    [{ keyWord: 'A-4' }, [book]],
    [{ quantity: '1' }, [book, pen]],
    [{ quantity: '0' }, [paper]],
    [{ quantity: '-1' }, [book, paper]],
    [{ typeId: stationery }, [book]],
    [{ isAvailable: 0 }, []],
    [{ countLimit: 1, startLimit: 1 }, [paper]],
  ]
  for (const [filter, found] of itemQueries) expect([filter, (await items(filter)).map(({ goodsId }) => goodsId)]).toEqual([filter, found])

  const rows = async (filter: object, path = 'query') =>
    (await ok<{ data: GoodsFlowRow[] }>(`/api/goods-inout/${path}`, { goodsMenu, ...filter })).data
  // In the detail style there is a row per line and mainSl holds that line's quantity, so the
  // first document's 6 shows as 4 and 2. There inoutZy also matches the text of a line and the
  // item's name. With isInoutRq1CreateRq2 the dates are held against the day of creation, so the
  // document dated 2001 is not found.
  const documentQueries: [filter: object, found: [mainId: number, mainSl: number][]][] = [
    [
      {},
      [
        [second, 1],
        [first, 6],
      ],
    ],
    [
      { inoutListStyle: 'detail' },
      [
        [second, 1],
        [first, 4],
        [first, 2],
      ],
    ],
    [{ inoutZy: '备货' }, [[first, 6]]],
    [{ inoutZy: '样品', inoutListStyle: 'detail' }, [[second, 1]]],
    [
      { inoutZy: '练习', inoutListStyle: 'detail' },
      [
        [second, 1],
        [first, 4],
      ],
    ],
    [{ goodsId4query: pen }, [[first, 6]]],
    [{ typeId: stationery, inOrOut: 1, inoutListStyle: 'detail' }, [[first, 4]]],
    [{ mainCode: '1', inOrOut: -1 }, [[second, 1]]],
    [{ beginRq: '2026-03-11', endRq: '2026-03-31' }, [[second, 1]]],
    [{ endRq: '2001-12-31' }, [[first, 6]]],
    [{ endRq: '2001-12-31', isInoutRq1CreateRq2: '1' }, []],
    [{ dmDeptId, isAvailable: 1 }, [[second, 1]]],
  ]
  for (const [filter, found] of documentQueries)
    expect([filter, (await rows(filter)).map(({ mainId, mainSl }) => [mainId, mainSl])]).toEqual([filter, found])
  // The second document has code '1' since in and out are numbered apart. An outgoing quantity
  // stands in inoutSldf, with inoutSljf at 0.
  expect((await rows({}, 'query-from-external'))[0]).toMatchObject({
    inoutSldf: 1,
    inoutSljf: 0,
    goodsJe: 2,
    inoutZy: '样品',
    goodsInOutMain: { mainCode: '1', nodbInOrOutTitle: '领用', mainSl: 1 },
    goods4show: { goodsId: book, goodsType: books, parentGoodsType: stationery },
  })
})
