import { goodsCodes } from '@/utils/goodsRights'
import { ownerTabs } from './ownerTabs'

export const tabs = ownerTabs('project', '/api/project/pm-', {
  incomes: '801301',
  expenses: '801302',
  debts: '801303',
  advances: '801304',
  goods: (menu) => ['801305', ...goodsCodes(menu)],
})
