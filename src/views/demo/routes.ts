import type { Screens } from '@/app/screens'

export const demoScreens = {
  DemoMyDatePicker: () => import('./DemoMyDatePicker.vue'),
  DemoMyPicker: () => import('./DemoMyPicker.vue'),
} satisfies Screens
