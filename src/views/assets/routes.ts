/*
 * Loads the asset screens on demand; adding and editing share AssetsForm, the others have a
 * component each.
 */
import type { Screens } from '@/app/areaTable'

export const assetScreens = {
  AssetsMain: () => import('./AssetsMain.vue'),
  AssetsAdd: () => import('./AssetsForm.vue'),
  AssetsEdit: () => import('./AssetsForm.vue'),
  AssetsDetail: () => import('./AssetsDetail.vue'),
  AssetsLog: () => import('./AssetsLog.vue'),
  AssetsQueryForm: () => import('./AssetsQueryForm.vue'),
  AssetsConfig: () => import('./AssetsConfig.vue'),
} satisfies Screens
