/*
 * Loads the application screens on demand; adding and editing share one form.
 */
import type { Screens } from '@/app/areaTable'

const form = () => import('./ApplicationForm.vue')

export const applicationScreens = {
  ApplyIndex: () => import('./ApplyIndex.vue'),
  ApplyAdd: form,
  ApplyEdit: form,
} satisfies Screens
