/*
 * Maps screen names to functions that import a component only when they are called, with
 * `satisfies` checking the table but keeping its exact keys.
 */
import type { Screens } from '@/app/areaTable'

export const orderScreens = {
  OrderView: () => import('./view/OrderView.vue'),
  // This screen is a named export, so it has to be taken out of the loaded module.
  OrderCancelByBalance: async () => (await import('./view/candidates')).OrderCancelByBalance,
  OrderGhManage: () => import('./list/OrderManage.vue'),
  OrderXhManage: () => import('./list/OrderManage.vue'),
  OrderForm: () => import('./form/PaperForm.vue'),
  StuffSetting: () => import('./StuffSetting.vue'),
} satisfies Screens
