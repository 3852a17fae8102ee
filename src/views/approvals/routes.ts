/*
 * Loads the approval screens on demand; BaoxiaoSp and ApplySp share the submitter's page,
 * ShenpiDetail and ShenpiApply the approver's.
 */
import type { Screens } from '@/app/areaTable'

export const approvalScreens = {
  BaoxiaoSp: () => import('./SubmitterPage.vue'),
  ApplySp: () => import('./SubmitterPage.vue'),
  BaoxiaoDetail: () => import('./ClaimDetail.vue'),
  ShenpiMain: () => import('./ShenpiMain.vue'),
  ShenpiDetail: () => import('./ApproverPage.vue'),
  ShenpiApply: () => import('./ApproverPage.vue'),
} satisfies Screens
