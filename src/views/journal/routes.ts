import type { Screens } from '@/app/screens'

export const journalScreens = {
  SelectJeRange: () => import('./SelectJeRange.vue'),
  SelectDept: () => import('./SelectDept.vue'),
} satisfies Screens
