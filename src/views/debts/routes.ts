import type { Screens } from '@/app/screens'

export const debtScreens = {} satisfies Screens
