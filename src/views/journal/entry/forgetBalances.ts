import { routeTable } from '@/app/routeTable'
import { useCompanyStore } from '@/store/masterData/company'
import { resetStore } from '@/store/kit/registry'
import { useRjzStore } from '@/store/journal/rjz'

/**
 * What was read before something was booked says no more what is there. Screens read it when they open;
 * the phone's back button may have opened one before the answer came.
 */
export function forgetBalances() {
  const { pathname } = location
  const rjz = useRjzStore()
  void useCompanyStore().renew('dmAccounts')
  if (pathname !== routeTable.Dashboard.path) resetStore('dashboard')
  if (pathname !== routeTable.AccountBalanceIndex.path) return
  rjz.queryData.clear()
  rjz.queryDataLoad().catch(() => {})
}
