import type { Screens } from '@/app/screens'

export const demoScreens = {
  DemoMyDatePicker: () => import('./DemoMyDatePicker.vue'),
  DemoMyPicker: () => import('./DemoMyPicker.vue'),
  DemoMyImgUploader: () => import('./DemoMyImgUploader.vue'),
  DemoMyPdf: () => import('./DemoMyPdf.vue'),
} satisfies Screens
