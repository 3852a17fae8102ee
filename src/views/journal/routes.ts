import type { Screens } from '@/app/screens'

export const journalScreens = {
  SelectJeRange: () => import('./SelectJeRange.vue'),
  SelectDept: () => import('./SelectDept.vue'),
  AccountBalanceConfig: () => import('./AccountBalanceConfig.vue'),
  AccountBalanceRjzEdit: () => import('./entry/RjzEdit.vue'),
  AccountBalanceRjzDetailEdit: () => import('./entry/RjzDetailEdit.vue'),
  AccountBalanceIndex: () => import('./AccountBalanceIndex.vue'),
} satisfies Screens
