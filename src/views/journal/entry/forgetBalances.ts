import { routeTable } from '@/app/routeTable'
import { useCompanyStore } from '@/store/masterData/company'
import { resetStore } from '@/store/kit/registry'
import { useRjzStore } from '@/store/journal/rjz'

const isShown = (screen: 'Dashboard' | 'AccountBalanceIndex' | 'AccountCheckBankMain') => location.pathname === routeTable[screen].path

/** The screens that show what is on the accounts read it when they open. */
export function forgetAccounts() {
  if (!isShown('Dashboard')) resetStore('dashboard')
  if (!isShown('AccountCheckBankMain')) resetStore('checkBank')
}

/**
 * What was read before something was booked says no more what is there. The phone's back button may have opened the journal
 * before the answer came.
 */
export function forgetBalances() {
  const rjz = useRjzStore()
  void useCompanyStore().renew('dmAccounts')
  forgetAccounts()
  if (!isShown('AccountBalanceIndex')) return
  rjz.queryData.clear()
  rjz.queryDataLoad().catch(() => {})
}
