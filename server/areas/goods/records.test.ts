import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { GoodsReportMonth } from '@/api/goods'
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
  await outdated()

  const bought = await inoutOf([line(10), line('5.5'), line(20, { goodsId: paper })])
  expect(await state()).toEqual(['15.5', '20', '03,04'])
  const taken = await inoutOf([line(4)], { inOrOut: -1, inoutRq: '2026-04-02' })
  const before = await inoutOf([line(30), line(1, { goodsId: paper })], { inOrOut: -1, inoutRq: '2026-02-02' })
  expect(await state()).toEqual(['-18.5 2026-04-02', '19 2026-02-02', '02,03,04'])

  const [first] = (await company.view(taken)).inoutList
  expect(await change(taken, [line(6, { inoutId: first.inoutId })], { inOrOut: -1, inoutRq: '2026-01-31' })).toBe('200 ')
  expect(await state()).toEqual(['-20.5 2026-02-02', '19 2026-02-02', '01,02,03,04'])
  expect(await change(before, [line(2, { goodsId: paper })], { inOrOut: -1, inoutRq: '2026-03-02' })).toBe('200 ')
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
  const typeOf = async (menu: object) => Object.keys((await ok<{ goodsType: object }>('/api/goods/goods-type-list', menu)).goodsType)[0]
  const foreignType = await typeOf(elsewhere)
  const hammer = await itemOf('锤子', elsewhere)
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
  expect(await change(mainId, [line(1, { inoutId: 99 })])).toBe('400 明细已被他人修改，请刷新后再试')
  expect((await send('update', { ...other.inout([line(1)]), mainId, companyId: other.admin.companyId }, other.admin)).status).toBe(400)
  expect((await company.item(pen)).goodsSlye).toBe(1)
})
