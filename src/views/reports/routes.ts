import { forRights } from '@/app/forRights'
import type { Screens } from '@/app/screens'

export const reportScreens = {
  ReportBalanceMain: forRights('日记账报表', ['1021', '1022'], () => import('./ReportBalanceMain.vue')),
  ReportBalancerConfig: () => import('./ReportBalancerConfig.vue'),
  ReportBalanceMonthBuildList: () => import('./months/MonthBuildPage.vue'),
  ReportBalanceMonthDetailReport: () => import('./figures/MonthPage.vue'),
  ReportBalanceMonthStat: () => import('./figures/MonthsPage.vue'),
  ReportBalanceKmCompare: () => import('./compare/ComparePage.vue'),
} satisfies Screens
