/*
 * Works out which tabs a project or department page offers to the current user. The rights of the
 * owner's kind are looked up first, then a computed list is made from them and from the goods
 * menus in the store. Those menus are loaded without waiting, so the list can grow after the first
 * drawing, and `complete` says when it can be relied on.
 */
import { computed, ref } from 'vue'
import { fetchNext } from '@/app/areaScreens'
import { later } from '@/components/later'
import type { HostedTab } from '@/components/TabHost.vue'
import { present } from '@/components/lists/listConfig'
import { useGoodsStore } from '@/store/goods/goods'
import { useUserStore } from '@/store/session/user'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import type { OwnerKind } from './owner'

/**
 * Both kinds use the same names, so the functions below can take `rights[kind]` apart without
 * asking which kind it is.
 */
const rights = {
  project: {
    incomes: right.projectIncome,
    expenses: right.projectSpending,
    debts: right.projectDebts,
    advances: right.projectAdvances,
    reports: right.projectReports,
    goods: right.projectGoods,
  },
  dept: {
    incomes: right.deptIncome,
    expenses: right.deptSpending,
    debts: right.deptDebts,
    advances: right.deptAdvances,
    reports: right.deptReports,
    goods: right.deptGoods,
  },
} satisfies Record<OwnerKind, Record<string, RightCode>>

/** Which entries the user may see, by name and by the key that asks for them. */
export function entriesSeen(kind: OwnerKind) {
  const may = useUserStore().hasPermissionAny
  const { incomes, expenses } = rights[kind]
  // Equal answers mean both rights or neither. With neither, the name goes unused in
  // `useOwnerTabs`, which then has no 'rjz' tab.
  if (may(incomes) === may(expenses)) return { name: '收支', balanceIncPay: '' } as const
  // Exactly one of the two rights is held here, so asking for one settles it.
  return may(incomes) ? ({ name: '收入', balanceIncPay: '1' } as const) : ({ name: '支出', balanceIncPay: '-1' } as const)
}

/**
 * Made once for the module, not inside the computed list: a new component on each recomputation
 * would make Vue discard the mounted tab and its state.
 */
const components = {
  rjz: later(() => import('./OwnerJournal.vue')),
  should: later(() => import('./OwnerDebts.vue')),
  ysyfyj: later(() => import('./OwnerAdvances.vue')),
  reportBalance: later(() => import('./OwnerReports.vue')),
  goods: later(() => import('./OwnerGoods.vue')),
  account: later(() => import('./OwnerAccounts.vue')),
}

/** What other areas have of a project or department, as far as the user may see it. Each goods menu in use has a tab. */
export function useOwnerTabs(kind: OwnerKind) {
  const may = useUserStore().hasPermissionAny
  const store = useGoodsStore()
  const { incomes, expenses, debts, advances, reports, goods } = rights[kind]
  // Without the right to goods there is nothing to wait for, so this starts as true.
  const menusRead = ref(!may(goods))
  if (!menusRead.value) void store.goodsMenuDataLoad().then(() => (menusRead.value = true))
  // Projects and departments lead to these alike.
  fetchNext('DeptDetailRjz', 'DeptDetailShouldIncPay', 'DeptDetailYsyfyj', 'DeptDetailReportBalance')

  const tabs = computed((): HostedTab[] => {
    // `Number` lets both 1 and '1' count as in use. Reading the store inside the computed makes
    // the tabs appear once the menus arrive.
    const menus = may(goods) ? Object.values(store.goodsMenuData).filter(({ is_avalible }) => Number(is_avalible) === 1) : []
    // A tab that the user has no right to is `false` here and has to be taken out by `present`.
    return present([
      may(incomes, expenses) && { name: 'rjz', title: entriesSeen(kind).name, component: components.rjz, props: { kind } },
      may(debts) && { name: 'shouldInc', title: '应收', component: components.should, props: { kind, shouldIncPay: 1 } },
      may(debts) && { name: 'shouldPay', title: '应付', component: components.should, props: { kind, shouldIncPay: -1 } },
      may(advances) && { name: 'ysyfyj', title: '预收预付', component: components.ysyfyj, props: { kind } },
      may(reports) && { name: 'reportBalance', title: '报表', component: components.reportBalance, props: { kind } },
      ...menus.map(({ _index: menu, title }) => {
        // All goods tabs share one component, so the menu's index must make the name unique: index
        // 3 gives 'goods3'.
        return { name: `goods${menu}`, title, component: components.goods, props: { kind, menu, title }, renewed: true }
      }),
      kind === 'dept' && may(right.members) && { name: 'account', title: '账户', component: components.account, noSearch: true },
    ])
  })
  /** Before, the tabs of goods menus may be missing. */
  const complete = computed(() => menusRead.value || Object.keys(store.goodsMenuData).length > 0)
  return { tabs, complete }
}
