import type { Screens } from '@/app/screens'

export const orderScreens = {
  OrderView: () => import('./view/OrderView.vue'),
  OrderCancelByBalance: async () => (await import('./view/candidates')).OrderCancelByBalance,
  InoutView: () => import('./view/InoutView.vue'),
  StoreRkdManage: () => import('./stock/InoutManage.vue'),
  StoreCkdManage: () => import('./stock/InoutManage.vue'),
  StoreStockManage: () => import('./stock/StoreStockManage.vue'),
  StoreInoutManage: () => import('./stock/StoreInoutManage.vue'),
} satisfies Screens
