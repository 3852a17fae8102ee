import type { Screens } from '@/app/screens'

export const salaryScreens = {
  SalaryDetail: () => import('./sheet/SalaryDetail.vue'),
  SalarySelectRjz: async () => (await import('./sheet/selectRjz')).SalarySelectRjz,
} satisfies Screens
