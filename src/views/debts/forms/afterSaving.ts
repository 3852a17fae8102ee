import { routeTable } from '@/app/routeTable'
import { useShouldIncPayStore } from '@/store/debts/shouldIncPay'
import type { Side } from '../sides'

/** The phone's back button may have opened the list before the answer came: then it is read anew. */
export function afterSaving({ side, screen }: Side) {
  const debts = useShouldIncPayStore()
  debts.outdate()
  if (location.pathname !== routeTable[`Should${screen}List`].path) return
  debts.queryData.renew(debts.queryParams, debts.conf(side).listPageSize).catch(() => {})
}
