import type { Screens } from '@/app/screens'

const form = () => import('./ClaimForm.vue')

export const claimScreens = {
  BaoxiaoMain: () => import('./BaoxiaoMain.vue'),
  BaoxiaoAdd: form,
  BaoxiaoEdit: form,
} satisfies Screens
