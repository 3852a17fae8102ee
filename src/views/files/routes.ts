import type { Screens } from '@/app/screens'

export const fileScreens = {
  SelectRecentImage: () => import('./SelectRecentImage.vue'),
} satisfies Screens
