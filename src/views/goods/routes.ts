/*
 * Maps the names of the goods screens to functions that import their components when called, so
 * that a screen's code isn't loaded with the table.
 */
import type { Screens } from '@/app/areaTable'

export const goodsScreens = {
  GoodsItemMain: () => import('./lists/GoodsItemMain.vue'),
  // Adding and editing share one form, here and for the records below; `satisfies` checks the
  // table but keeps its exact names.
  GoodsItemAdd: () => import('./forms/ItemForm.vue'),
  GoodsItemEdit: () => import('./forms/ItemForm.vue'),
  GoodsInOutMain: () => import('./lists/GoodsInOutMain.vue'),
  GoodsInOutAdd: () => import('./forms/GoodsInOutForm.vue'),
  GoodsInOutEdit: () => import('./forms/GoodsInOutForm.vue'),
  GoodsReportMonthList: () => import('./reports/GoodsReportMonthList.vue'),
  GoodsReportMonthDetail: () => import('./reports/GoodsReportMonthDetail.vue'),
  GoodsReportMonthStat: () => import('./reports/GoodsReportMonthStat.vue'),
  GoodsReportCompare: () => import('./reports/GoodsReportCompare.vue'),
  GoodsReportInOut: () => import('./reports/GoodsReportInOut.vue'),
  GoodsMenuConfig: () => import('./config/GoodsMenuConfig.vue'),
} satisfies Screens
