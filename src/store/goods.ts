import { defineStore } from 'pinia'
import { getGoodsMenu, type GoodsMenu } from '@/api/goods'
import { loadList } from './kit/heldList'
import { useUserStore } from './session/user'

/** With its number, which its rights, settings and items go by. */
export type NumberedGoodsMenu = GoodsMenu & { _index: number }

async function menus() {
  const { data } = await getGoodsMenu(useUserStore().getCurrentCompanyId())
  return Object.fromEntries(Object.values(data ?? {}).map((menu, _index) => [_index, { ...menu, _index }]))
}

export const useGoodsStore = defineStore('goods', {
  state: () => ({
    goodsMenuData: {} as Record<number, NumberedGoodsMenu>,
  }),
  actions: {
    /** Never fails: without an answer the menus stay as they are. */
    async goodsMenuDataLoad() {
      await loadList(this, 'goodsMenuData', menus).catch(() => {})
    },
  },
})
