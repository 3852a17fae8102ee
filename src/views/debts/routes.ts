/*
 * Maps the names of screens to functions that import their components when they are needed. The
 * paired names for receivables and payables point at one loader, so a shared screen has to learn
 * its side from elsewhere. `useSide` reads it from the start of the route's name: `ShouldPay`
 * means payables, and anything else, `ShouldIncPay` names included, means receivables.
 */
import type { Screens } from '@/app/areaTable'

/** Receivables and payables share their screens. */
const list = () => import('./list/DebtList.vue')
const query = () => import('./list/DebtQuery.vue')
const quick = () => import('./forms/QuickDebt.vue')
const edit = () => import('./forms/DebtEdit.vue')

/** The screens on which another area's record is chosen to settle one. */
const candidates = () => import('./settle/candidates')

export const debtScreens = {
  ShouldIncList: list,
  ShouldPayList: list,
  ShouldIncQuery: query,
  ShouldPayQuery: query,
  ShouldIncPaySetting: () => import('./ShouldIncPaySetting.vue'),
  ShouldIncAdd: quick,
  ShouldPayAdd: quick,
  ShouldIncEdit: edit,
  ShouldPayEdit: edit,
  ShouldIncEditChild: edit,
  ShouldPayEditChild: edit,
  ShouldIncCancel: () => import('./settle/SettlePage.vue'),
  ShouldPayCancel: () => import('./settle/SettlePage.vue'),
  // The module exports two screens by name and has no default export, so the loader waits for it
  // and hands over the one that is wanted.
  ShouldIncPayCancelByBalance: async () => (await candidates()).ShouldIncPayCancelByBalance,
  ShouldIncPayCancelByYsyfyj: async () => (await candidates()).ShouldIncPayCancelByYsyfyj,
  ShouldIncPayCancelByOther: () => import('./settle/SettlementForm.vue'),
  ShouldIncPayCancelEdit: () => import('./settle/SettlementForm.vue'),
  ShouldIncPayStatistics: () => import('./statistics/ShouldIncPayStatistics.vue'),
  ShouldIncPayPartnerDetail: () => import('./statistics/ShouldIncPayPartnerDetail.vue'),
} satisfies Screens
