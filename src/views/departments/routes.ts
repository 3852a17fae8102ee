/*
 * Maps department screen names to functions that load them when called. Most load a view of their
 * own or of the owners; the two assignment screens come out of one module.
 */
import type { Screens } from '@/app/areaTable'

/**
 * Both assignment screens go through this import, and the module is evaluated only once.
 */
const assignment = () => import('./assign')

export const departmentScreens = {
  DeptIndex: () => import('./DeptIndex.vue'),
  DeptDetail: () => import('./DeptDetail.vue'),
  // Shown by the page itself: named here, their code comes with it.
  DeptDetailRjz: () => import('../owners/OwnerJournal.vue'),
  DeptDetailShouldIncPay: () => import('../owners/OwnerDebts.vue'),
  DeptDetailYsyfyj: () => import('../owners/OwnerAdvances.vue'),
  DeptDetailReportBalance: () => import('../owners/OwnerReports.vue'),
  DeptDetailReportBalanceStat: () => import('../owners/OwnerReports.vue'),
  DeptDetailGoods: () => import('../owners/OwnerGoods.vue'),
  DeptDetailAccount: () => import('../owners/OwnerAccounts.vue'),
  DeptManageConfig: () => import('./DeptManageConfig.vue'),
  // Picks a named export, as the module holds two screens.
  DeptDistribute: async () => (await assignment()).DeptDistribute,
  DeptUnDistribute: async () => (await assignment()).DeptUnDistribute,
} satisfies Screens
