/*
 * Maps screen names to functions that load their components, so a screen's code is fetched when it
 * is asked for. Screens with a .vue file of their own are imported directly, while the four record
 * choosers are named exports of one shared module.
 */
import type { Screens } from '@/app/areaTable'

/** The screens on which one record is chosen. */
const records = () => import('./select/records')

export const journalScreens = {
  SelectJeRange: () => import('./select/SelectJeRange.vue'),
  // The import yields the whole module, so the wanted export is picked after awaiting it; later
  // calls get the same module again.
  SelectDept: async () => (await records()).SelectDept,
  AccountBalanceConfig: () => import('./AccountBalanceConfig.vue'),
  AccountBalanceRjzEdit: () => import('./entry/RjzEdit.vue'),
  AccountBalanceRjzDetailEdit: () => import('./entry/RjzDetailEdit.vue'),
  AccountBalanceIndex: () => import('./AccountBalanceIndex.vue'),
  AccountBalanceAddAccountToAccount: () => import('./entry/AccountTransfer.vue'),
  AccountBalanceRjzAdd: () => import('./entry/SimpleEntry.vue'),
  // Adding and modifying load the same component under two names.
  AccountBalanceRjzModify: () => import('./entry/SimpleEntry.vue'),
  ReportBalanceAccountBalance: () => import('./ReportBalanceAccountBalance.vue'),
  AccountBalanceDetail: () => import('./AccountBalanceDetail.vue'),
  AccountBalanceQueryForm: () => import('./AccountBalanceQueryForm.vue'),
  AccountBalanceSelectProject: async () => (await records()).AccountBalanceSelectProject,
  AccountBalanceSelectPartner: async () => (await records()).AccountBalanceSelectPartner,
  AccountBalanceSelectEmployee: async () => (await records()).AccountBalanceSelectEmployee,
  AccountBalanceSelectKm: () => import('./select/AccountBalanceSelectKm.vue'),
  AccountBalanceSelectDate: () => import('./select/AccountBalanceSelectDate.vue'),
} satisfies Screens
