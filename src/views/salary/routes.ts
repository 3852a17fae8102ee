/*
 * Maps the names of the salary screens to functions that import them when called, which splits
 * their code from the rest.
 */
import type { Screens } from '@/app/areaTable'

/**
 * SalarySelectRjz is a named export and is picked out of its module; the others hand over the
 * whole module.
 */
export const salaryScreens = {
  SalaryMain: () => import('./sheets/SalaryMain.vue'),
  SalaryDetail: () => import('./sheet/SalaryDetail.vue'),
  SalarySelectRjz: async () => (await import('./sheet/selectRjz')).SalarySelectRjz,
  SalaryTemplateMain: () => import('./templates/SalaryTemplateMain.vue'),
  SalaryTemplateUpdate: () => import('./templates/SalaryTemplateUpdate.vue'),
  SalaryReport: () => import('./statistics/SalaryReport.vue'),
  // Shown by the page itself, as its tabs.
  SalaryReportStat: () => import('./statistics/PaySums.vue'),
  SalaryReportDetail: () => import('./statistics/PayDetails.vue'),
} satisfies Screens
