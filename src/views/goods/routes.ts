import type { Screens } from '@/app/screens'

export const goodsScreens = {
  GoodsItemMain: () => import('./lists/GoodsItemMain.vue'),
  GoodsInOutMain: () => import('./lists/GoodsInOutMain.vue'),
  GoodsReportMonthList: () => import('./reports/GoodsReportMonthList.vue'),
  GoodsReportMonthDetail: () => import('./reports/GoodsReportMonthDetail.vue'),
  GoodsReportMonthStat: () => import('./reports/GoodsReportMonthStat.vue'),
  GoodsReportCompare: () => import('./reports/GoodsReportCompare.vue'),
  GoodsReportInOut: () => import('./reports/GoodsReportInOut.vue'),
  GoodsMenuConfig: () => import('./config/GoodsMenuConfig.vue'),
} satisfies Screens
