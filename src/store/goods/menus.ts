import { getGoodsMenu, type GoodsMenu } from '@/api/goods'

/** With its number, which its rights, settings and items go by. */
export type NumberedGoodsMenu = GoodsMenu & { _index: number }

/** A company's goods menus. Here, as the home screen names them and needs nothing else of the goods store. */
export async function goodsMenusOf(companyId: number): Promise<Record<number, NumberedGoodsMenu>> {
  const { data } = await getGoodsMenu(companyId)
  return Object.fromEntries(Object.values(data ?? {}).map((menu, _index) => [_index, { ...menu, _index }]))
}
