/*
 * Ties names of stock screens to loaders, so a view's code is fetched when its loader is called.
 */
import type { Screens } from '@/app/areaTable'

export const stockScreens = {
  InoutView: () => import('./InoutView.vue'),
  StoreRkdManage: () => import('./InoutManage.vue'),
  // Shares its component with `StoreRkdManage`; both names are also keys in `directions`.
  StoreCkdManage: () => import('./InoutManage.vue'),
  StoreStockManage: () => import('./StoreStockManage.vue'),
  StoreInoutManage: () => import('./StoreInoutManage.vue'),
  InoutForm: () => import('@/views/orders/form/PaperForm.vue'),
  StoreCkdEdit: async () => (await import('./stockOut')).StoreCkdEdit,
} satisfies Screens
