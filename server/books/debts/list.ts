import { and, eq, lt, sql, type SQL } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { shouldIncPay } from '../../db/debts'
import { inYuan, openSums } from '../../db/filters'
import type { Member } from '../../http/access'
import type { Page } from '../../http/paging'
import type { Owner } from '../records/owner'
import { matchingDebts, olderThan, type DebtFilter } from './filter'
import { debtScopes } from './held'
import { sortedDebts } from './rows'

interface Asked extends DebtFilter, Page {
  /** Who made them; 0 stands for anybody. */
  userId?: number
}

/** The receivables (1) or payables (-1) that the member may see; with an owner, what is that project's or department's of them. */
export async function debtList(member: Member, side: IncPay, { userId, ...asked }: Asked, owner?: Owner) {
  const { readable, makers } = await debtScopes[side].of(member)
  const ofCreator = userId ? eq(shouldIncPay.createUserId, userId) : undefined
  return sortedDebts(member, side, and(readable, ofCreator, matchingDebts(asked, { owner, makers })), asked)
}

/** What is still open from before the days that a list shows, and what was paid too much, where it shows only balances above 0. */
export async function olderDebts(member: Member, side: IncPay, asked: DebtFilter, owner?: Owner) {
  const { readable, makers } = await debtScopes[side].of(member)
  const sumsOf = (where: SQL | undefined) =>
    member.tx
      .select({
        incPay: shouldIncPay.shouldIncPay,
        since: sql<string>`min(${shouldIncPay.ywjyRq})::text`,
        ...openSums(inYuan(shouldIncPay.shouldYe, shouldIncPay.dmMoneyRateId)),
      })
      .from(shouldIncPay)
      .where(and(readable, where))
      .groupBy(shouldIncPay.shouldIncPay)
  const older = await sumsOf(olderThan(asked, { owner, makers }))
  if (Number(asked.queryShouldYeType ?? 0) <= 0) return older
  const ofAnyDay = matchingDebts({ ...asked, beginShouldRq: '', endShouldRq: '', queryShouldYeType: 0 }, { owner, makers })
  const below = await sumsOf(and(ofAnyDay, lt(shouldIncPay.shouldYe, '0')))
  return [...older, ...below.map((sums) => ({ ...sums, isBelow: true as const }))]
}
