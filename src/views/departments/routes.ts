import type { Screens } from '@/app/screens'

const assignment = () => import('./assign')

export const departmentScreens = {
  DeptDistribute: async () => (await assignment()).DeptDistribute,
  DeptUnDistribute: async () => (await assignment()).DeptUnDistribute,
} satisfies Screens
