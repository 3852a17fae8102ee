/*
 * Decides which record tabs the home screen shows and whether the active one has a search. Both
 * follow from lists of exclusions in the state, which are empty at first.
 */
import { defineStore } from 'pinia'
import { useUserStore } from './user'

export const dashboardTabList = [
  { title: '看日记账', prop: 'rjz', component: 'TabsRjz' },
  { title: '看应收账', prop: 'shouldInc', component: 'TabsShouldInc' },
  { title: '看应付账', prop: 'shouldPay', component: 'TabsShouldPay' },
  { title: '预收预付', prop: 'ysyfyj', component: 'TabsYsyfyj' },
  { title: '报表', prop: 'reportBalance', component: 'TabsReportBalance' },
  { title: '账户', prop: 'account', component: 'TabsAccount' },
]

/** The home screen's page of record tabs. */
export const useTabsStore = defineStore('tabs', {
  state: () => ({
    active: 'TabsShouldPay',
    title: '收支',
    showSearchBlacklist: [] as string[],
    tabsBlacklist: [] as string[],
  }),
  getters: {
    companyId: () => useUserStore().currentCompanyId,
    // Compared with `active`, so this list holds component names such as 'TabsShouldPay'.
    showSearch: (state) => !state.showSearchBlacklist.includes(state.active),
    // This one holds `prop` values, such as 'shouldPay'.
    tabs: (state) => dashboardTabList.filter(({ prop }) => !state.tabsBlacklist.includes(prop)),
  },
})
