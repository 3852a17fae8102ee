/*
 * Maps the names of the claim screens to loaders, so that a component is fetched on demand; adding
 * and editing share one.
 */
import type { Screens } from '@/app/areaTable'

const form = () => import('./ClaimForm.vue')

export const claimScreens = {
  BaoxiaoMain: () => import('./BaoxiaoMain.vue'),
  BaoxiaoAdd: form,
  BaoxiaoEdit: form,
  BaoxiaoReport: () => import('./report/BaoxiaoReport.vue'),
  BaoxiaoReportQuery: () => import('./report/BaoxiaoReportQuery.vue'),
} satisfies Screens
