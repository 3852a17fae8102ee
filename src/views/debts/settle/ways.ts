/*
 * Tells for each kind of settlement which screen makes it and, where there is one, which page
 * shows the record behind it. The links carry the debt in their query, and the picker screens in
 * `candidates.ts` read it from there, so the names of the parameters must agree on both sides.
 */
import type { SettledBy } from '@/api/debts'
import { routeTo } from '@/app/routeTable'
import type { Way } from '@/components/writeOffs/writeOffs'
import type { DebtDetail } from '@/store/debts/rows'
import { signOf } from '@/utils/decimals'
import { settledByNames } from '@/utils/optionTables'

/**
 * What identifies the debt in each of these links. The check code is renamed because the record
 * that settles has one of its own.
 */
const one = ({ companyId, shouldIncPayId, shouldIncPay, checkcode }: DebtDetail, ywType: SettledBy) => ({
  companyId,
  shouldIncPayId,
  shouldIncPay,
  shouldIncPayIdCheckCode: checkcode,
  ywType,
})

export interface SettledDebt {
  debt: DebtDetail
  /** The records that have settled a part already. */
  settledWith: readonly { ywType: SettledBy; ywId: number }[]
}

const asked = ({ debt, settledWith }: SettledDebt, ywType: SettledBy) => {
  const { balanceIncPay, shouldJe, shouldYe, hasChildRecord, ywjyRq, shouldRq, dmPartnerId, employeeId } = debt
  // An id of 0 means none and is turned into `undefined`. As the text "0" it would count as filled
  // on the picker screen and be set as a condition.
  const query = { ...one(debt, ywType), dmPartnerId: dmPartnerId || undefined, employeeId: employeeId || undefined, balanceIncPay }
  // Records of different kinds can have the same id.
  const taken = settledWith.filter((settlement) => settlement.ywType === ywType).map(({ ywId }) => ywId)
  // Spread after `query`, so this direction replaces the debt's own one. For `BALANCE`,
  // settlements by journal entries 7 and 9 and by advance 7 give "7,9".
  const chosen = { balanceIncPay: balanceIncPay * signOf(shouldYe, shouldJe), disabledIds: taken.join(','), hasChildRecord, ywjyRq }
  return { query, chosen, shouldRq }
}

/** How a receivable or payable can be settled, beside money that is entered on the spot. */
export const ways: Record<SettledBy, Way<SettledDebt>> = {
  BALANCE: {
    text: settledByNames.BALANCE,
    // The due date goes along just here, because the search for journal entries runs up to its
    // month.
    to(settled) {
      const { query, chosen, shouldRq } = asked(settled, 'BALANCE')
      return routeTo('ShouldIncPayCancelByBalance', { ...query, ...chosen, shouldRq })
    },
    source: ({ companyId, ywId }) => routeTo('AccountBalanceDetail', { companyId, balanceId: ywId }),
  },
  YSYFYJ: {
    text: settledByNames.YSYFYJ,
    more: '预借',
    to(settled) {
      const { query, chosen } = asked(settled, 'YSYFYJ')
      return routeTo('ShouldIncPayCancelByYsyfyj', { ...query, ...chosen })
    },
    source: ({ companyId, ywId }) => routeTo('YsyfyjDetail', { companyId, ysyfyjId: ywId }),
  },
  OTHER: {
    text: settledByNames.OTHER,
    more: '方式',
    // There is no list to choose from, so nothing of `chosen` is passed, and the direction stays
    // that of the debt. Without a `source`, such settlements aren't shown as links in the reports.
    to: (settled) => routeTo('ShouldIncPayCancelByOther', asked(settled, 'OTHER').query),
  },
}

/**
 * Leads to a settlement that exists already, so its id is added to what identifies the debt.
 */
export const toSettlement = (debt: DebtDetail, { cancelId, ywType }: { cancelId: number; ywType: SettledBy }) =>
  routeTo('ShouldIncPayCancelEdit', { ...one(debt, ywType), canelId: cancelId })
