/*
 * Maps screen names to functions that import their component on demand, so a screen's code is
 * fetched when it is first asked for. The cancel screens are named exports of one shared module,
 * so they await it and pick theirs.
 */
import type { Screens } from '@/app/areaTable'

/** Linked to a payment: one screen for each kind of record. */
const candidates = () => import('./pay/candidates')

export const cashierScreens = {
  BaoxiaoCnfk: () => import('./list/BaoxiaoCnfk.vue'),
  BaoxiaoCnfkQuery: () => import('./list/BaoxiaoCnfkQuery.vue'),
  BaoxiaoCnfkDetail: () => import('./pay/ClaimPayment.vue'),
  BaoxiaoCnfkRjzAdd: () => import('./pay/ClaimEntry.vue'),
  BaoxiaoCancelByBalance: async () => (await candidates()).BaoxiaoCancelByBalance,
  BaoxiaoCancelByYsyfyj: async () => (await candidates()).BaoxiaoCancelByYsyfyj,
  BaoxiaoReportDetail: () => import('./pay/BaoxiaoCnfkView.vue'),
  ApplyCnfk: () => import('./list/ApplyCnfk.vue'),
  ApplyCnfkDetail: () => import('./pay/ApplicationPayment.vue'),
  ApplyCancelByBalance: async () => (await candidates()).ApplyCancelByBalance,
} satisfies Screens
