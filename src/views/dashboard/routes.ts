import type { Screens } from '@/app/screens'

export const dashboardScreens = {
  Dashboard: () => import('./JxcDashboard.vue'),
  DashboardTabs: () => import('./DashboardTabs.vue'),
  AccountList: () => import('./AccountList.vue'),
} satisfies Screens
