/*
 * Checks that the goods store follows the settings of the open menu and keeps menus apart. Each
 * test gets a fresh Pinia and a stubbed `request`, which answers by address and notes the item
 * queries in `asked`.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { request } from '@/api/request'
import { useGoodsStore } from './goods'
import { useUserStore } from '../session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

const item = (goodsMenu: number, goodsSlye: number, goodsCgdj: number, goodsXsdj: number) => ({
  goodsId: goodsMenu * 10 + goodsSlye,
  goodsMenu,
  goodsName: '笔',
  goodsType: 0,
  createUserid: 9,
  goodsSlye,
  goodsCgdj,
  goodsXsdj,
})

let asked: Record<string, unknown>[]

const configValue = JSON.stringify({
  menu_0: { goods_type_valid: 1 },
  menu_3: { je_col_dj: 'xsdj', goods_type_valid: 0, edit_self: 1 },
})

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 5, groupUserIds: [1] }
  asked = []
  vi.mocked(request).mockImplementation(async ({ url, data }) => {
    const form = data as Record<string, number>
    const answers: Record<string, unknown> = {
      '/api/goods/get-config': { companyConfig: { configValue } },
      '/api/goods/goods-type-list': { goodsType: {} },
    }
    // Other requests are answered before anything is noted, so `asked` holds item queries only.
    if (url !== '/api/goods/query') return { code: 200, msg: '', data: answers[url!] ?? {} } as never
    asked.push(form)
    const rows = [item(form.goodsMenu, 2, 10, 15), item(form.goodsMenu, 3, 20, 25)]
    return { code: 200, msg: '', data: { data: rows, hasMore: false, nextIndex: 0 } } as never
  })
})

// Menu 0 counts at `goodsCgdj`: 2 × 10 + 3 × 20 = 80. Menu 3 is set to `xsdj`: 2 × 15 + 3 × 25 =
// 105. It has no categories, so the 7 is sent as an empty `typeId`, and `edit_self` bars the items
// of user 9, who isn't in the group.
it.each([
  { menu: 0, typeId: 7, worth: 80, extOperable: true },
  { menu: 3, typeId: '', worth: 105, extOperable: false },
])('menu $menu asks, counts and guards as it is set to', async ({ menu, typeId, worth, extOperable }) => {
  const goods = useGoodsStore()
  goods.openMenu(menu)
  await goods.queryData.load({ ...goods.queryParams, typeId: 7 }, 30)
  expect(asked).toMatchObject([{ goodsMenu: menu, typeId, countLimit: 30 }])
  expect(goods.itemTotals).toEqual({ totalGoodsSlye: 5, totalGoodsJe: worth })
  expect(goods.queryData.data[0].extOperable).toBe(extOperable)
})

it('another menu begins with nothing of the one before, late answers included', async () => {
  const goods = useGoodsStore()
  goods.openMenu(0)
  goods.queryParams.keyWord = '笔'
  // Not awaited yet, so the menu changes while the answer is under way. It then lands in the list
  // that `openMenu` has replaced.
  const late = goods.queryData.load(goods.queryParams, 30)
  goods.openMenu(3)
  await late
  expect([goods.queryParams.keyWord, goods.queryData.data]).toEqual(['', []])
  await goods.queryData.load(goods.queryParams, 30)
  // Opening the menu that is open already replaces nothing, so both rows stay.
  goods.openMenu(3)
  expect(goods.queryData.data.map(({ goodsMenu }) => goodsMenu)).toEqual([3, 3])
})
