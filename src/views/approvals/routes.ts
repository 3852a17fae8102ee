import type { Screens } from '@/app/screens'

export const approvalScreens = {
  BaoxiaoSp: () => import('./SubmitterPage.vue'),
  ApplySp: () => import('./SubmitterPage.vue'),
} satisfies Screens
