/*
 * Checks the catalogue endpoints by sending real requests to one test server, with a new company
 * before each test so that numbers start afresh. The helpers at the top create units, categories,
 * attributes and commodities and read them back from the lists, since their ids are needed by the
 * next request. The first group covers the lists and what may be changed or removed in them; the
 * second covers commodities, their combinations and the search.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { AssistCombine, Jldw, JldwCombine, Stuff, StuffAssist, StuffType, Warehouse } from '@/api/catalogue'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestMember, type TestServer } from '../../testing'
import { today } from '../../time'

let server: TestServer
/**
 * Replaced before each test, and once in the middle of one. The helpers read it when they are
 * called, so they follow such a switch.
 */
let company: TestMember

beforeAll(async () => {
  server = await startTestServer()
})
beforeEach(async () => {
  company = await server.newCompany()
})
afterAll(() => server.stop())

const path = (name: string) => `/api/stuff/${name}`
const ok = <T = undefined>(name: string, fields: object = {}) => company.ok<T>(path(name), fields)
/**
 * Gives status and message as one string, so '200 ' with its trailing space stands for success
 * with an empty message. Some tests use it for requests that are meant to succeed.
 */
const refused = (name: string, fields: object = {}) => company.refused(path(name), fields)

/** The body as the app sends commodities, whose combinations no form has room for. */
async function send(name: string, fields: object) {
  const payload = { companyId: company.companyId, ...fields }
  // Goes straight to the app instead of through `company.ok`, and builds the same kind of string
  // as `refused` does.
  const { statusCode, body } = await server.app.inject({ method: 'POST', url: path(name), headers: company.headers, payload })
  return `${statusCode} ${JSON.parse(body).msg}`
}

/** The newest record of a list once one is made. */
async function made<Row>(kind: string, list: string, idKey: keyof Row, fields: object) {
  await ok(`create-${kind}`, fields)
  // The newest record is the one with the highest key, which works because keys rise. The reduce
  // has no start value, so it would throw on an empty list; the record made just before rules that
  // out.
  return (await ok<Row[]>(`list-${list}`)).reduce((newest, row) => (row[idKey] > newest[idKey] ? row : newest))
}
const unit = (jldwName: string) => made<Jldw>('jldw', 'jldws', 'dmJldwId', { jldwName })
/**
 * The first attribute slot gets a name by default, because a value can be added only to a slot
 * that its category names. Passing an empty `nameStuffAssist1` gives a category without that slot.
 */
const category = (stuffTypeName: string, fields: object = {}) =>
  made<StuffType>('stuff-type', 'stuff-types', 'stuffType', { stuffTypeName, nameStuffAssist1: '颜色', ...fields })
const attribute = (assistName: string, stuffType: number, stuffAssist = 1) =>
  made<StuffAssist>('assist', 'assist', 'dmAssistId', { assistName, stuffType, stuffAssist })

const found = async (query: object = {}) => (await ok<PagedResult<Stuff>>('query-stuff', query)).data
const names = async (query: object = {}) => (await found(query)).map(({ stuffName }) => stuffName)
async function commodity(stuffName: string, fields: object = {}) {
  expect(await send('create-stuff', { stuffName, ...fields })).toBe('200 ')
  // Looks the new commodity up by its name, even if `fields` carry a `stuffBzu` of their own.
  // Names within a test must therefore not contain each other, or the first hit could be another
  // commodity.
  return (await found({ stuffBzu: stuffName }))[0]
}
const combinationsOf = async (stuffId: number) => (await ok<Stuff>('get-stuff-by-id', { stuffId })).dmAssistCombineList!

describe('the lists of the catalogue', () => {
  it('count categories and warehouses from 1 in each company, and start with one warehouse', async () => {
    const [first] = await ok<Warehouse[]>('list-warehouses')
    expect(first).toMatchObject({ storeId: 1, storeCode: '1', storeName: '默认仓库', isAvailable: 1, orderby: 100000 })
    // Both are created at once, so which of them gets 1 is open. What counts is that the two codes
    // are 1 and 2, without a gap or a repeat.
    const [second, third] = await Promise.all([category('文具'), category('礼品')])
    expect([second.stuffType, third.stuffType].every((code) => code === 1 || code === 2)).toBe(true)
    expect((await ok<StuffType[]>('list-stuff-types')).map(({ stuffType }) => stuffType)).toEqual([1, 2])

    const other = await server.newCompany()
    await other.ok(path('create-warehouse'), { storeName: '别家的' })
    // Warehouse 1 exists in both companies. Changing and removing it in the other one must leave
    // this company's warehouse 1 as it was, so a number means something only together with its
    // company.
    await other.ok(path('update-warehouse'), { storeId: 1, storeName: '改了' })
    await other.ok(path('remove-warehouse'), { storeId: 1 })
    expect((await ok<Warehouse[]>('list-warehouses')).map(({ storeName }) => storeName)).toEqual(['默认仓库'])
    // Number 2 exists in the other company alone, so here it has to be refused as unknown.
    expect(await refused('update-warehouse', { storeId: 2, storeName: '不是我的' })).toBe('400 该仓库不存在，请刷新后再试')
  })

  it('give no number twice: a phone may still hold the list with the warehouse that is gone', async () => {
    const next = async (storeName: string) => (await made<Warehouse>('warehouse', 'warehouses', 'storeId', { storeName })).storeId
    expect(await next('城南')).toBe(2)
    await ok('remove-warehouse', { storeId: 2 })
    // Taking the highest number left plus one would give 2 again here, since only warehouse 1
    // remains. The expected 3 shows that numbers once given out are remembered beyond the record.
    expect(await next('城北')).toBe(3)
    await ok('remove-warehouse', { storeId: 3 })
    expect([await next('城东'), await next('城西')]).toEqual([4, 5])
  })

  it('put high order numbers first; a category is pinned to the top and let go of', async () => {
    const [paper, pens, gifts] = [await category('纸张'), await category('笔类'), await category('礼品')]
    const order = async () => (await ok<StuffType[]>('list-stuff-types')).map(({ stuffTypeName, orderby }) => [stuffTypeName, orderby])
    // Each pinning goes one above the highest so far: pens get 100001, gifts then 100002, and
    // paper stays at 100000. The category pinned last is therefore on top.
    await ok('top-stuff-type', { stuffType: pens.stuffType, isTop: 1 })
    await ok('top-stuff-type', { stuffType: gifts.stuffType, isTop: 1 })
    expect(await order()).toEqual([
      ['礼品', 100002],
      ['笔类', 100001],
      ['纸张', 100000],
    ])
    // Their forms send the order number that they were opened with. Pinning may have taken until the next second.
    await ok('update-stuff-type', { ...gifts, stuffTypeName: '礼物', lastupdateTime: '' })
    // The update above sent the gifts with the order number from before they were pinned. They
    // still come first afterwards, so an update doesn't take the place of a category from the
    // request.
    await ok('top-stuff-type', { stuffType: pens.stuffType, isTop: 0 })
    expect((await order()).map(([name]) => name)).toEqual(['礼物', '纸张', '笔类'])

    // Without any fee type there is no highest number, and the answer falls back to 100000. Once
    // one with 100007 exists, that number is returned as it is, not the one after it.
    expect(await ok('get-max-fee-type-orderby')).toBe(100000)
    await ok('create-fee-type', { feeTypeName: '运费', orderby: '100007' })
    expect(await ok('get-max-fee-type-orderby')).toBe(100007)
    expect(await refused('create-stuff-type', { stuffTypeName: '第三级', parentStuffType: paper.stuffType })).toBe('200 ')
    const below = (await ok<StuffType[]>('list-stuff-types')).find(({ parentStuffType }) => parentStuffType)!
    expect(below.parentStuffTypeName).toBe('纸张')
    // A category that has a parent can't become a parent itself.
    expect(await refused('create-stuff-type', { stuffTypeName: '第三级', parentStuffType: below.stuffType })).toBe('400 商品类别只有两级')
    // The same limit from the other side: paper already has a category below it, so moving paper
    // under the pens would make three levels.
    expect(await refused('update-stuff-type', { ...paper, parentStuffType: pens.stuffType })).toBe('400 商品类别只有两级')
  })

  it('refuse what their forms would', async () => {
    const [piece, box, { stuffType }] = [await unit('个'), await unit('箱'), await category('文具')]
    // A valid start with the piece as first unit; each row below spoils one thing in it.
    const units = { jldwCombineName: '个:箱(1:12)', jldw1: piece.dmJldwId }
    // Values for slot 2 are refused because the category names just slot 1, and category 9 doesn't
    // exist. Among the packings, one lacks its first unit, one uses the piece twice, and one has a
    // third unit but no second.
    for (const [name, fields, reason] of [
      ['create-warehouse', { storeName: ' ' }, '请输入仓库名称'],
      ['create-jldw', { jldwName: '只', orderby: '' }, '请输入排序号'],
      ['create-assist', { assistName: '红', stuffType: '', stuffAssist: 1 }, '请选择商品类型'],
      ['create-assist', { assistName: '红', stuffType, stuffAssist: '' }, '请选择属性类型'],
      ['create-assist', { assistName: '大', stuffType, stuffAssist: 2 }, '请选择属性类型'],
      ['create-assist', { assistName: '红', stuffType: 9, stuffAssist: 1 }, '所选的商品类别不存在，请重新选择'],
      ['create-jldw-combine', { ...units, jldw1: '' }, '请选择计量单位'],
      ['create-jldw-combine', { ...units, jldw2: piece.dmJldwId }, '请选择计量单位'],
      ['create-jldw-combine', { ...units, jldw3: box.dmJldwId }, '请选择计量单位'],
    ] as const)
      expect(await refused(name, fields)).toBe(`400 ${reason}`)

    // An empty rate is none.
    await ok('create-jldw-combine', { ...units, jldw2: box.dmJldwId, jldw2Rate: '', jldw3: '' })
    const [combination] = await ok<JldwCombine[]>('list-jldw-combines')
    // A rate sent empty is stored as 0, while those that weren't sent at all come back as 1.
    // Leaving a field out and sending it empty are thus different things.
    expect(combination).toMatchObject({ jldw1Rate: 1, jldw2Rate: 0, jldw3Rate: 1, jldw3: null })
    // The box is already the second unit, so it can't become the first one as well. The check has
    // to look at the stored record too, not just at what a request changes.
    expect(await refused('update-jldw-combine', { ...combination, jldw1: box.dmJldwId })).toBe('400 请选择计量单位')
    const { stuffType: plain } = await category('礼品', { nameStuffAssist1: '' })
    // Moving the value would put it into slot 1 of a category that gives this slot no name.
    expect(await refused('update-assist', { ...(await attribute('红', stuffType)), stuffType: plain })).toBe('400 请选择属性类型')
  })

  it('keep what others name', async () => {
    const [piece, box, { stuffType }] = [await unit('个'), await unit('箱'), await category('文具')]
    await ok('create-jldw-combine', { jldwCombineName: '个:箱(1:12)', jldw1: piece.dmJldwId, jldw2: box.dmJldwId, jldw2Rate: 12 })
    const [{ dmJldwCombineId }] = await ok<JldwCombine[]>('list-jldw-combines')
    const red = await attribute('红', stuffType)
    // This one commodity refers to the category, the warehouse, the packing and the attribute; the
    // box is held through the packing.
    const { stuffId } = await commodity('螺丝', {
      stuffType,
      stuffStoreDefault: 1,
      stuffJldw1: piece.dmJldwId,
      stuffJldwCombine: dmJldwCombineId,
      dmAssistCombineList: [{ dmAssistId1: red.dmAssistId }],
    })
    const parts: [string, object, string][] = [
      ['stuff-type', { stuffType }, '商品类别'],
      ['warehouse', { storeId: 1 }, '仓库'],
      ['jldw', box, '计量单位'],
      ['jldw-combine', { dmJldwCombineId }, '组合单位'],
      ['assist', red, '辅助属性'],
    ]
    for (const [kind, record, label] of parts)
      expect(await refused(`remove-${kind}`, record)).toBe(`400 该${label}已被使用，不能删除，可以停用`)

    // The order matters: the commodity goes first, as it holds the rest. The attribute still names
    // the category and the packing still names the box, so these two go before the first three of
    // `parts`.
    await ok('remove-stuff', { stuffId })
    await ok('remove-assist', red)
    await ok('remove-jldw-combine', { dmJldwCombineId })
    for (const [kind, record] of parts.slice(0, 3)) await ok(`remove-${kind}`, record)
  })
})

describe('commodities', () => {
  it('change in what is sent alone, and not from what somebody else has changed since', async () => {
    const { dmJldwId } = await unit('个')
    const pics = JSON.stringify({ pics: [{ code: 'a', name: 'a.png', remark: '' }] })
    // The time of the last change is set aside because it moves with each update, while the
    // remaining fields are compared again further down.
    const { lastupdateTime: _, ...before } = await commodity('螺丝', {
      stuffJldw1: dmJldwId,
      stuffJldw1Cgdj: '1.2345',
      stuffBzu: '镀锌',
      stuffPics: pics,
    })
    expect(before).toMatchObject({ stuffCode: '1', stuffJldw1Cgdj: 1.2345, stuffJldw1Xsdj: null, isFavorite: 0, extOperable: true })

    expect(await send('update-stuff', { stuffId: before.stuffId, isFavorite: 1 })).toBe('200 ')
    expect(await found({ isFavorite: 1 })).toMatchObject([{ ...before, isFavorite: 1 }])
    // Sent empty, a price is cleared to null and the pictures to an empty string. The note isn't
    // sent and stays.
    expect(await send('update-stuff', { stuffId: before.stuffId, stuffPics: '', stuffJldw1Cgdj: '' })).toBe('200 ')
    const after = { ...before, isFavorite: 1, stuffPics: '', stuffJldw1Cgdj: null }
    expect(await found()).toMatchObject([after])

    const other = await server.newMember(company.companyId)
    // A second member sends the whole record with an old time of change. It is refused with 409,
    // and the values saved in between must survive.
    const stale = { ...before, lastupdateTime: '2026-01-01 08:00:00' }
    expect(await other.refused('/api/stuff/update-stuff', stale)).toBe('409 该记录已有新的修改，请刷新后再试')
    expect(await found()).toMatchObject([after])
  })

  it('have the base unit of their packing, whatever that becomes', async () => {
    const [piece, box] = [await unit('个'), await unit('箱')]
    await ok('create-jldw-combine', { jldwCombineName: '个:箱(1:12)', jldw1: piece.dmJldwId, jldw2: box.dmJldwId, jldw2Rate: 12 })
    const [packing] = await ok<JldwCombine[]>('list-jldw-combines')
    // No `stuffJldw1` is sent; it comes from the first unit of the packing.
    const before = await commodity('螺丝', { stuffJldwCombine: packing.dmJldwCombineId })
    // With both units swapped, the commodity must move from the piece to the box without being
    // saved itself.
    await ok('update-jldw-combine', { ...packing, jldw1: box.dmJldwId, jldw2: piece.dmJldwId })
    expect([before, ...(await found())].map(({ stuffJldw1 }) => stuffJldw1)).toEqual([piece.dmJldwId, box.dmJldwId])

    await ok('update-jldw', { ...piece, jldwName: '只' })
    // The name of a packing is made from its units and rates, so it shows both the swap and the
    // new name of the piece.
    expect(await ok('list-jldw-combines')).toMatchObject([{ jldwCombineName: '箱:只(1:12)' }])
  })

  it('keep the combinations that stay, and let go of the others', async () => {
    const { stuffType } = await category('衣物', { nameStuffAssist1: '颜色' })
    const [red, blue, green] = [await attribute('红', stuffType), await attribute('蓝', stuffType), await attribute('绿', stuffType)]
    const combination = ({ dmAssistId, assistName }: StuffAssist) => ({ dmAssistId1: dmAssistId, assistCombineName: assistName })
    const { stuffId } = await commodity('帽子', { stuffType, dmAssistCombineList: [red, blue].map(combination) })
    const [first, second] = await combinationsOf(stuffId)

    // Blue is sent without its id and is recognised by its attribute value. It has to keep its id,
    // because stock may refer to it; red is dropped and green is new.
    expect(await send('update-stuff', { stuffId, dmAssistCombineList: [green, blue].map(combination) })).toBe('200 ')
    const now = await combinationsOf(stuffId)
    expect(now.map(({ assistCombineName }) => assistCombineName)).toEqual(['蓝', '绿'])
    expect(now[0].dmAssistCombineId).toBe(second.dmAssistCombineId)

    // Opening stock now refers to the blue combination, which decides what happens to it below.
    await ok('create-stuff-store-ye', {
      storeId: 1,
      stuffId,
      assistCombineId: second.dmAssistCombineId,
      stuffJldw: (await unit('顶')).dmJldwId,
    })
    // An empty combination is refused as long as the commodity has some in use, and accepted once
    // its list has been emptied.
    const plain = { storeId: 1, stuffId, assistCombineId: '', stuffJldw: (await unit('打')).dmJldwId }
    expect(await refused('create-stuff-store-ye', plain)).toBe('400 请选择辅助属性')
    expect(await send('update-stuff', { stuffId, dmAssistCombineList: [] })).toBe('200 ')
    expect(await refused('create-stuff-store-ye', plain)).toBe('200 ')
    // Blue can't vanish because the stock names it, so it stays and is switched off. Green was
    // used by nothing and is gone.
    expect(await combinationsOf(stuffId)).toMatchObject([{ assistCombineName: '蓝', isAvailable: 0 } satisfies Partial<AssistCombine>])
    const other = await commodity('围巾', { stuffType })
    // Neither the id that was removed nor the one still kept by the hat may be taken over by
    // another commodity.
    for (const { dmAssistCombineId } of [first, second])
      expect(await send('update-stuff', { stuffId: other.stuffId, dmAssistCombineList: [{ dmAssistCombineId }] })).toBe(
        '400 该辅助属性组合不存在，请刷新后再试',
      )
  })

  it('are found by category, word, state and the time in which they were offered', async () => {
    const above = await category('文具')
    const pens = await category('笔类', { parentStuffType: above.stuffType })
    const pen = await commodity('签字笔', { stuffType: pens.stuffType, stuffBzu: 'Gel 0.5' })
    await commodity('订书机', { stuffType: above.stuffType, orderby: 100001 })
    await commodity('水杯', { isAvailable: 0 })
    // The stapler leads with order number 100001. A category also finds what is in the ones below
    // it, and each word must match, be it by name, note, code or initials such as `qzb`; `_` and
    // `%` are plain characters. A begin date in 2999 drops the cup, which is switched off, and an
    // end date in 2020 lies before anything was created. Pages begin at a position counted from 0,
    // so position 1 is the pen.
    for (const [query, expected] of [
      [{}, ['订书机', '签字笔', '水杯']],
      [{ stuffType: above.stuffType }, ['订书机', '签字笔']],
      [{ stuffType: pens.stuffType }, ['签字笔']],
      [{ stuffBzu: 'gel' }, ['签字笔']],
      [{ stuffBzu: 'qzb  0.5' }, ['签字笔']],
      [{ stuffBzu: '_ %' }, []],
      [{ stuffBzu: '签字 纸' }, []],
      [{ stuffBzu: pen.stuffCode }, ['签字笔']],
      [{ isAvailable: '' }, ['订书机', '签字笔', '水杯']],
      [{ isAvailable: 0 }, ['水杯']],
      [{ isAvailable: -1 }, []],
      [{ beginRq: today(), endRq: today() }, ['订书机', '签字笔', '水杯']],
      [{ beginRq: '2999-01-01' }, ['订书机', '签字笔']],
      [{ endRq: '2020-01-01' }, []],
      [{ countLimit: 1, nextIndex: 1, startLimit: '' }, ['签字笔']],
      [{ countLimit: 1, startLimit: 2 }, ['水杯']],
    ] as const)
      expect([query, await names(query)]).toEqual([query, expected])
  })

  it('name nothing of another company', async () => {
    const [{ dmJldwId }, { stuffType }] = [await unit('个'), await category('文具')]
    const { dmAssistId } = await attribute('红', stuffType)
    // The ids above belong to the first company. From here on requests come from a second one,
    // which has no units, categories or attributes and just warehouse 1.
    company = await server.newCompany()
    for (const [fields, label] of [
      [{ stuffJldw1: dmJldwId }, '计量单位'],
      [{ stuffType }, '商品类别'],
      [{ stuffStoreDefault: 2 }, '仓库'],
      [{ dmAssistCombineList: [{ dmAssistId2: dmAssistId }] }, '辅助属性'],
    ] as const)
      expect(await send('create-stuff', { stuffName: '螺丝', ...fields })).toBe(`400 所选的${label}不存在，请重新选择`)
    // The refused requests must not have left a commodity behind.
    expect(await names()).toEqual([])
  })
})
