import type { Screens } from '@/app/screens'

const assignment = () => import('./assign')

export const departmentScreens = {
  DeptIndex: () => import('./DeptIndex.vue'),
  DeptManageConfig: () => import('./DeptManageConfig.vue'),
  DeptDistribute: async () => (await assignment()).DeptDistribute,
  DeptUnDistribute: async () => (await assignment()).DeptUnDistribute,
} satisfies Screens
