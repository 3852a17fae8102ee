import type { SettledBy } from '@/api/debts'
import { routeTo } from '@/app/routeTable'
import { waysOf } from '@/components/writeOffs/writeOffs'
import type { DebtDetail } from '@/store/debts/rows'
import { cancelSourceOptions } from '@/utils/optionTables'

/** How a receivable or payable can be settled, beside money that is entered on the spot. */
export const ways = waysOf<SettledBy>(cancelSourceOptions)

const one = ({ companyId, shouldIncPayId, shouldIncPay, checkcode }: DebtDetail, ywType: SettledBy) => ({
  companyId,
  shouldIncPayId,
  shouldIncPay,
  shouldIncPayIdCheckCode: checkcode,
  ywType,
})

/** The screen of one way. `settledWith`: the records that have settled a part already. */
export function wayTo(ywType: SettledBy, debt: DebtDetail, settledWith: readonly number[]) {
  const { balanceIncPay, ywjyRq, shouldRq, dmPartnerId, employeeId } = debt
  const query = { ...one(debt, ywType), dmPartnerId: dmPartnerId || undefined, employeeId: employeeId || undefined }
  const disabledIds = settledWith.join(',')
  if (ywType === 'OTHER') return routeTo('ShouldIncPayCancelByOther', { ...query, balanceIncPay })
  if (ywType === 'YSYFYJ') return routeTo('ShouldIncPayCancelByYsyfyj', { ...query, disabledIds, ywjyRq })
  return routeTo('ShouldIncPayCancelByBalance', { ...query, balanceIncPay, disabledIds, ywjyRq, shouldRq })
}

export const toSettlement = (debt: DebtDetail, { cancelId, ywType }: { cancelId: number; ywType: SettledBy }) =>
  routeTo('ShouldIncPayCancelEdit', { ...one(debt, ywType), canelId: cancelId })
