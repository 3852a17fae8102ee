import type { Screens } from '@/app/areaTable'

export const orderScreens = {
  OrderView: () => import('./view/OrderView.vue'),
  OrderCancelByBalance: async () => (await import('./view/candidates')).OrderCancelByBalance,
  InoutView: () => import('@/views/stock/InoutView.vue'),
  StoreRkdManage: () => import('@/views/stock/InoutManage.vue'),
  StoreCkdManage: () => import('@/views/stock/InoutManage.vue'),
  StoreStockManage: () => import('@/views/stock/StoreStockManage.vue'),
  StoreInoutManage: () => import('@/views/stock/StoreInoutManage.vue'),
  OrderGhManage: () => import('./list/OrderManage.vue'),
  OrderXhManage: () => import('./list/OrderManage.vue'),
  OrderForm: () => import('./form/PaperForm.vue'),
  InoutForm: () => import('./form/PaperForm.vue'),
  StoreCkdEdit: async () => (await import('@/views/stock/stockOut')).StoreCkdEdit,
  StuffSetting: () => import('./StuffSetting.vue'),
} satisfies Screens
