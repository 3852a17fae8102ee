/*
 * Gives each dashboard screen name a function that imports its component, so that it loads on
 * demand.
 */
import type { Screens } from '@/app/areaTable'

export const dashboardScreens = {
  Dashboard: () => import('./JxcDashboard.vue'),
  DashboardTabs: () => import('./DashboardTabs.vue'),
  AccountList: () => import('./AccountList.vue'),
} satisfies Screens
