import type { Screens } from '@/app/screens'

export const goodsScreens = {
  GoodsMenuConfig: () => import('./config/GoodsMenuConfig.vue'),
} satisfies Screens
