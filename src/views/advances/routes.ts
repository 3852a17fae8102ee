import type { Screens } from '@/app/screens'

export const advanceScreens = {
  YsyfyjConfigPage: () => import('./YsyfyjConfigPage.vue'),
} satisfies Screens
