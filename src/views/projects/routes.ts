import type { Screens } from '@/app/screens'

const assignment = () => import('./assign')

export const projectScreens = {
  ProjectDistribute: async () => (await assignment()).ProjectDistribute,
  ProjectUnDistribute: async () => (await assignment()).ProjectUnDistribute,
} satisfies Screens
