/*
 * Checks the catalogue stores with the whole catalogue API mocked, so every answer comes from the
 * small builders below or from a test's own queue. `beforeEach` lays down one set of linked lists
 * for company 7: categories, units, a combination of units and attribute values. The tests then
 * follow labels derived from these lists, loading that resumes after a failure, paging with a
 * fixed query, and answers that arrive in the wrong order.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/catalogue'
import type { Answer } from '@/api/request'
import { useUserStore } from '../session/user'
import { useGoodsManageStore } from './goodsManage'
import { offered } from './lists'
import { useStuffStore } from './stuff'

vi.mock('@/api/catalogue')

const answer = <T>(data: T): Answer<T> => ({ code: 200, msg: '', data })
const placed = { companyId: 7, isAvailable: 1, orderby: 100000, extOperable: true, firstSpell: '' }
const slots = (one = '', two = '', three = '') => ({ nameStuffAssist1: one, nameStuffAssist2: two, nameStuffAssist3: three })

const category = (stuffType: number, stuffTypeName: string, parentStuffType = 0, names = slots()) => ({
  ...placed,
  ...names,
  stuffType,
  stuffTypeName,
  parentStuffType,
  parentStuffTypeName: '',
})
const unit = (dmJldwId: number, jldwName: string) => ({ ...placed, dmJldwId, jldwName })
const value = (dmAssistId: number, assistName: string, stuffAssist: 1 | 2 | 3) => ({
  ...placed,
  dmAssistId,
  assistName,
  stuffType: 1,
  stuffAssist,
})

beforeEach(() => {
  // Drops call counts and leftover queued answers too; the tests below count calls and queue
  // answers that are used once.
  vi.resetAllMocks()
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 7 }
  // Category 1 names slots 1 and 3 with a gap between them, and category 3 has a parent, 9, that
  // isn't in the list.
  const types = [category(1, '衣物', 0, slots('颜色', '', '品牌')), category(2, '帽子', 1), category(3, '没有上级', 9)]
  vi.mocked(api.listStuffTypes).mockResolvedValue(answer(types))
  vi.mocked(api.listWarehouses).mockResolvedValue(answer([]))
  vi.mocked(api.listJldws).mockResolvedValue(answer([unit(1, '个'), unit(2, '箱')]))
  const rates = { jldw1Rate: 1, jldw2Rate: 12, jldw3Rate: 1 }
  const combination = { ...placed, ...rates, dmJldwCombineId: 4, jldwCombineName: '个:箱(1:12)', jldw1: 1, jldw2: 2, jldw3: null }
  vi.mocked(api.listJldwCombines).mockResolvedValue(answer([combination]))
  vi.mocked(api.listAssist).mockResolvedValue(answer([value(5, '红', 1), value(6, '蓝', 1), value(7, '云', 3)]))
  vi.mocked(api.listFeeTypes).mockResolvedValue(answer([]))
})

it('names what commodities are described by', async () => {
  const stuff = useStuffStore()
  // Before anything is loaded the getters give empty results and don't throw.
  expect([stuff.getStuffTypeLabel(1), stuff.getMultiUnitList(4), stuff.getStuffAssistList(1)]).toEqual(['', [], []])
  await stuff.stuffDefaultLoad()

  expect(stuff.stuffTypeTree).toMatchObject([{ _label: '1 衣物', _children: [{ _label: '2 帽子' }] }])
  // Without its parent, category 3 has no place in the tree, but its label is still found, even by
  // an id that is text.
  expect([stuff.stuffTypeTree.length, stuff.getStuffTypeLabel('3')]).toEqual([1, '没有上级'])
  // The list ends before `jldw3`, which is null. Rate 12 says how many base units make one of the
  // second unit.
  expect(stuff.getMultiUnitList(4).map(({ value, rateText, title }) => [value, rateText, title])).toEqual([
    ['jldw1', '基本单位', '个(基本单位)'],
    ['jldw2', '1 箱=12个', '箱(1 箱=12个)'],
  ])
  // The slots in use run from the first one.
  expect(stuff.getStuffAssistList(1)).toMatchObject([{ value: 1, text: '颜色', option: [{ assistName: '红' }, { assistName: '蓝' }] }])
  // This getter skips the gap at slot 2 and goes on to slot 3, where the one above stops.
  expect(stuff.getAssistList(1)).toEqual(['颜色', '品牌'])
  // 99 is in no list and null is no id, so both drop out before the names are joined.
  expect(stuff.getStuffAssistNames([5, 99, null, 7])).toBe('红_云')
})

it('offers what is stopped only where it was chosen', () => {
  const units = [unit(1, '个'), { ...unit(2, '箱'), isAvailable: 0 }, { ...unit(3, '打'), isAvailable: 0 }]
  const names = (chosen?: unknown) => offered(units, 'dmJldwId', chosen).map(({ jldwName }) => jldwName)
  // No choice and an empty one keep only what is available. Choosing 3 brings back that stopped
  // unit, but not 2, which is stopped as well.
  expect([names(), names(''), names(3)]).toEqual([['个'], ['个'], ['个', '打']])
})

it('reads each list once, be it empty, and none after one that fails', async () => {
  const stuff = useStuffStore()
  vi.mocked(api.listWarehouses).mockRejectedValueOnce(new Error('down'))
  await stuff.stuffDefaultLoad()
  // Lists are read one after another, so the failure at the warehouses leaves the units unread,
  // while the three categories stay.
  expect([stuff.stuffTypes.size, stuff.units.size]).toEqual([3, 0])
  await stuff.stuffDefaultLoad()
  await stuff.stuffDefaultLoad()
  expect([stuff.units.size, stuff.feeMap.size]).toEqual([2, 0])
  // Warehouses are asked for twice because the first try failed. Fee types came back empty and
  // still count as read, so the third load asks for nothing.
  const counts = [api.listStuffTypes, api.listWarehouses, api.listJldws, api.listFeeTypes].map((list) => vi.mocked(list).mock.calls.length)
  expect(counts).toEqual([1, 2, 1, 1])
})

it('goes on with the query that the list shows, whatever is typed meanwhile', async () => {
  const goods = useGoodsManageStore()
  // As many rows as `nextIndex` says, so the list length tells which answer is shown.
  const page = (hasMore: boolean, nextIndex: number) => answer({ data: Array(nextIndex).fill({} as api.Stuff), hasMore, nextIndex })
  vi.mocked(api.queryStuff)
    .mockResolvedValueOnce(page(true, 1))
    .mockRejectedValueOnce(new Error('down'))
    .mockResolvedValueOnce(page(false, 2))
  goods.query.stuffBzu = '笔'
  await goods.search('reload')
  goods.query.stuffBzu = '纸'
  await goods.search()
  // The failed page leaves the row that was there, and the list can still go on.
  expect([goods.list.length, goods.finished, goods.loading]).toEqual([1, false, false])
  await goods.search()
  expect([goods.list.length, goods.finished]).toEqual([2, true])
  // "纸" is never sent, since only "reload" takes over what was typed. Each request starts at 0,
  // and the last answer's two rows replace the first one.
  expect(vi.mocked(api.queryStuff).mock.calls.map(([{ stuffBzu, nextIndex }]) => [stuffBzu, nextIndex])).toEqual([
    ['笔', 0],
    ['笔', 0],
    ['笔', 0],
  ])
})

it('never puts a commodity into the form that is not the one asked for last', async () => {
  const goods = useGoodsManageStore()
  const found = (stuffId: number) => answer({ stuffId } as api.Stuff)
  // Holds back the answer for commodity 1 until commodity 2 has been opened.
  let answerLate = (_: Answer<api.Stuff>) => {}
  vi.mocked(api.getStuffById)
    .mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
    .mockResolvedValueOnce(found(2))
  const first = goods.getStuffDetail(1)
  await goods.getStuffDetail(2)
  answerLate(found(1))
  // Waits until the late answer has been dealt with; otherwise the check could pass before it had
  // a chance to overwrite the form.
  await first
  expect(goods.currentItem.stuffId).toBe(2)
})
