import { forRights } from '@/app/forRights'
import type { Screens } from '@/app/screens'
import { right } from '@/utils/rightNames'

export const reportScreens = {
  ReportBalanceMain: forRights('日记账报表', [right.reports, right.readReports], () => import('./ReportBalanceMain.vue')),
  ReportBalancerConfig: () => import('./ReportBalancerConfig.vue'),
  ReportBalanceMonthBuildList: () => import('./months/MonthBuildPage.vue'),
  ReportBalanceMonthDetailReport: () => import('./figures/MonthPage.vue'),
  ReportBalanceMonthStat: () => import('./figures/MonthsPage.vue'),
  ReportBalanceKmCompare: () => import('./compare/ComparePage.vue'),
} satisfies Screens
