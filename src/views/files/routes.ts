/*
 * Maps a screen name to a function loading its view.
 */
import type { Screens } from '@/app/areaTable'

export const fileScreens = {
  SelectRecentImage: () => import('./SelectRecentImage.vue'),
} satisfies Screens
