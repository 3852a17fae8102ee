/*
 * Loads work log screens on demand; adding and editing share one form.
 */
import type { Screens } from '@/app/areaTable'

export const workLogScreens = {
  WorkLogMain: () => import('./WorkLogMain.vue'),
  WorkLogAdd: () => import('./WorkLogForm.vue'),
  WorkLogEdit: () => import('./WorkLogForm.vue'),
} satisfies Screens
