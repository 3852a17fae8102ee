/*
 * Maps the names of the reconciliation screens to functions that load each one when it is first
 * needed.
 */
import type { Screens } from '@/app/areaTable'

export const reconciliationScreens = {
  AccountCheckBankMain: () => import('./AccountCheckBankMain.vue'),
  AccountCheckBankDetail: () => import('./AccountCheckBankDetail.vue'),
  AccountCheckBankHistory: () => import('./AccountCheckBankHistory.vue'),
  AccountCheckBankEdit: () => import('./AccountCheckBankEdit.vue'),
} satisfies Screens
