import { and, inArray, sql, type SQL } from 'drizzle-orm'
import type { OwnedBalance } from '@/api/journal'
import { accountBalance } from '../../db/journal'
import type { Member } from '../../http/access'
import { isPay, seesPay } from '../ledger'
import { fixedSubjects } from '../masterData/subjects'
import type { Owner } from '../records/owner'
import { matchingEntries, type JournalFilter } from './filter'

/**
 * Pay is private. Who reads neither it nor the journal learns on the page of a project or department what was paid and when, not to
 * whom.
 */

const told: (keyof OwnedBalance)[] = [
  'balanceId',
  'companyId',
  'accountId',
  'accountName',
  'balanceCode',
  'balanceIncPay',
  'nodbIncPayTitle',
  'balanceRq',
  'balanceJe',
  'balanceJf',
  'balanceDf',
  'balanceDeptJe',
  'notdbItemJe',
  'notdbMoneyRate',
  'notdbMoneyJldw',
  'createUserid',
  'createTime',
]

const nothing = (value: unknown) => (typeof value === 'string' ? '' : typeof value === 'number' ? 0 : Array.isArray(value) ? [] : undefined)

export const asPay = (entry: OwnedBalance): OwnedBalance => ({
  ...entry,
  ...Object.fromEntries(
    Object.entries(entry).map(([key, value]) => [key, told.includes(key as keyof OwnedBalance) ? value : nothing(value)]),
  ),
  dmBalanceKmId: fixedSubjects.wages,
  balanceKmNameOnlyShow: '工资',
})

/** Which of these entries are pay of which the member learns no more. */
export async function payUntold({ tx, company }: Member, entries: { balanceId: number }[]) {
  const ids = entries.map(({ balanceId }) => balanceId)
  const isThere = and(inArray(accountBalance.balanceId, ids), isPay)
  const found = seesPay(company) ? [] : await tx.select({ id: accountBalance.balanceId }).from(accountBalance).where(isThere)
  return new Set(found.map(({ id }) => id))
}

/** Nor does a condition on anything else find them: else it would tell what the page doesn't. */
export function hidingPay(member: Member, filter: JournalFilter, { key }: Owner): SQL | undefined {
  if (seesPay(member.company)) return undefined
  const { accountId, createUserId, beginBalanceRq, endBalanceRq, beginBalanceJe, endBalanceJe, ...more } = filter
  const { balanceIncPay, dmBalanceKmId, [key]: _, ...others } = more
  return matchingEntries(member, others) && sql`(${isPay}) is not true`
}
