/*
 * Maps screen names to functions that import their components, so a screen's code is fetched when
 * its function is called. `satisfies` checks the table while keeping its exact names.
 */
import type { Screens } from '@/app/areaTable'

/** Moved in, or written off against: one screen for each kind of record. */
const candidates = () => import('./settle/candidates')

export const advanceScreens = {
  YsyfyjIndex: () => import('./list/YsyfyjIndex.vue'),
  YsyfyjBj: () => import('./list/YsyfyjBj.vue'),
  YsyfyjQuery: () => import('./list/YsyfyjQuery.vue'),
  YsyfyjConfigPage: () => import('./YsyfyjConfigPage.vue'),
  // Two names share one component here, as do the pairs for `AdvanceWriteOff.vue` and
  // `AdvanceEdit.vue`.
  YsyfyjDetail: () => import('./settle/AdvancePage.vue'),
  YsyfyjCancel: () => import('./settle/AdvancePage.vue'),
  // These screens are named exports of one module, so the loader awaits the module and picks one.
  YsyfyjAddCancelByBalance: async () => (await candidates()).YsyfyjAddCancelByBalance,
  YsyfyjAddCancelByBaoxiao: async () => (await candidates()).YsyfyjAddCancelByBaoxiao,
  YsyfyjAddCancelByAssets: async () => (await candidates()).YsyfyjAddCancelByAssets,
  YsyfyjAddCancelByOther: () => import('./settle/AdvanceWriteOff.vue'),
  YsyfyjEditCancel: () => import('./settle/AdvanceWriteOff.vue'),
  YsyfyjAddDetail: async () => (await candidates()).YsyfyjAddDetail,
  YsyfyjEdit: () => import('./forms/AdvanceEdit.vue'),
  YsyfyjInitSetting: () => import('./forms/AdvanceEdit.vue'),
} satisfies Screens
