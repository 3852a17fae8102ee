/*
 * Maps the names of the report screens to functions that import their components when called, so a
 * page's code loads when it is wanted; `satisfies` checks the map but keeps its exact keys.
 */
import type { Screens } from '@/app/areaTable'

export const reportScreens = {
  ReportBalanceMain: () => import('./ReportBalanceMain.vue'),
  ReportBalancerConfig: () => import('./ReportBalancerConfig.vue'),
  ReportBalanceMonthBuildList: () => import('./months/MonthBuildPage.vue'),
  ReportBalanceMonthDetailReport: () => import('./figures/MonthPage.vue'),
  ReportBalanceMonthStat: () => import('./figures/MonthsPage.vue'),
  ReportBalanceKmCompare: () => import('./compare/ComparePage.vue'),
} satisfies Screens
