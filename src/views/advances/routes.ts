import type { Screens } from '@/app/screens'

export const advanceScreens = {
  YsyfyjIndex: () => import('./list/YsyfyjIndex.vue'),
  YsyfyjBj: () => import('./list/YsyfyjBj.vue'),
  YsyfyjQuery: () => import('./list/YsyfyjQuery.vue'),
  YsyfyjConfigPage: () => import('./YsyfyjConfigPage.vue'),
} satisfies Screens
