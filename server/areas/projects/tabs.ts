/*
 * Ties each project tab to its right; goods alone gets a list, worked out from the menu.
 */
import { goodsCodes } from '@/utils/goodsRights'
import { right } from '@/utils/rightNames'
import { ownerTabs } from './ownerTabs'

export const tabs = ownerTabs('project', '/api/project/pm-', {
  incomes: right.projectIncome,
  expenses: right.projectSpending,
  debts: right.projectDebts,
  advances: right.projectAdvances,
  goods: (menu) => [right.projectGoods, ...goodsCodes(menu)],
})
