/*
 * Leads to the detail edit form if `isMultiDetail` is truthy, otherwise to the plain one, with the
 * same parameters.
 */
import { routeTo } from '@/app/routeTable'

interface Named {
  accountId: number
  balanceId: number
  isMultiDetail: unknown
}

/** The form that changes an entry. */
export const wayToForm = ({ isMultiDetail, accountId, balanceId }: Named) =>
  routeTo(isMultiDetail ? 'AccountBalanceRjzDetailEdit' : 'AccountBalanceRjzEdit', { type: 'editor', accountId, balanceId })
