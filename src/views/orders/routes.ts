import type { Screens } from '@/app/areaTable'

export const orderScreens = {
  OrderView: () => import('./view/OrderView.vue'),
  OrderCancelByBalance: async () => (await import('./view/candidates')).OrderCancelByBalance,
  InoutView: () => import('./view/InoutView.vue'),
  StoreRkdManage: () => import('./stock/InoutManage.vue'),
  StoreCkdManage: () => import('./stock/InoutManage.vue'),
  StoreStockManage: () => import('./stock/StoreStockManage.vue'),
  StoreInoutManage: () => import('./stock/StoreInoutManage.vue'),
  OrderGhManage: () => import('./list/OrderManage.vue'),
  OrderXhManage: () => import('./list/OrderManage.vue'),
  OrderForm: () => import('./form/PaperForm.vue'),
  InoutForm: () => import('./form/PaperForm.vue'),
  StoreCkdEdit: async () => (await import('./form/stockOut')).StoreCkdEdit,
  StuffSetting: () => import('./StuffSetting.vue'),
} satisfies Screens
