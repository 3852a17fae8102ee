import { computed } from 'vue'
import { useRoute } from 'vue-router'
import { useGoodsStore } from '@/store/goods/goods'
import { useCompanyStore } from '@/store/masterData/company'
import { useUserStore } from '@/store/session/user'
import { goodsCodes } from '@/utils/goodsRights'

type Digits = Parameters<typeof goodsCodes> extends [number, ...infer Some] ? Some : never

/** The goods menu that a screen is about, as its address tells. */
export function useGoodsMenu() {
  const { query } = useRoute()
  const user = useUserStore()
  const goods = useGoodsStore()
  const menu = Number(query.menu) || 0
  const title = String(query.title || '物品')

  goods.openMenu(menu)

  return {
    menu,
    /** What the menu calls its items. */
    title,
    /** For the addresses of its other screens. */
    at: { companyId: user.getCurrentCompanyId(), menu, title },
    /** What it is set to, once `prepare` has read that. */
    section: computed(() => goods.section(menu)),
    prepare: () => Promise.all([goods.configLoad(), useCompanyStore().needGoodsType(menu)]),
    may: (...digits: Digits) => user.hasPermissionAny(...goodsCodes(menu, ...digits)),
  }
}
