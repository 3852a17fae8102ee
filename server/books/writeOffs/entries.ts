import type { Decimal } from 'decimal.js'
import { and, eq } from 'drizzle-orm'
import { Exact } from '@/utils/decimals'
import { accountBalance, balanceLink } from '../../db/journal'
import type { Member } from '../../http/access'
import { holdToUse, link, unlink, type Follow } from '../ledger'
import { isCovered } from '../ledger/reconciled'
import { mostOf, resize, shrink } from '../ledger/taken'
import { titled, type Source, type WriteOffTable } from '.'
import { rateOf } from './amounts'

/** Entries of the journal, with which debts and advances alike are written off. */

export const describe = ({ balanceCode, balanceZy, balanceRq }: typeof accountBalance.$inferSelect) => ({
  ywTitle: titled('日记账', balanceCode, balanceZy),
  cancelRq: balanceRq,
})

interface Held {
  ywTitle: string
  cancelRq: string
  /** What it can write off, in yuan. */
  left: Decimal
}

/** What is written off in a table. */
interface WrittenOff<Row> {
  /** What is open of it, in yuan. */
  open(member: Member, row: Row): Promise<Decimal>
  recount(member: Member, row: Row): Promise<unknown>
}

/**
 * While the write-off is there, so is the entry. Nobody types its day and title, so they are those that the entry has now. When
 * the entry comes to something else, so does what it writes off, as far as that is open.
 */
export function entrySource<Table extends WriteOffTable>(
  given: Table,
  ywType: 'SHOULDINCPAY' | 'YSYFYJ_CANCEL',
  owner: WrittenOff<Table['$inferSelect']>,
): { source: Source<Held>; follow: Follow } {
  // All that is done here is the same for both.
  const table = given as WriteOffTable
  const follow: Follow = async (member, cancelId, resized) => {
    const { tx, company } = member
    const own = and(eq(table.cancelId, cancelId), eq(table.companyId, company.companyId))
    const [found] = await tx
      .select({ entry: accountBalance, row: table, je: balanceLink.je })
      .from(table)
      .innerJoin(balanceLink, and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, table.cancelId)))
      .innerJoin(accountBalance, eq(accountBalance.balanceId, balanceLink.balanceId))
      .where(own)
    if (!found) return
    const row = found.row as Table['$inferSelect']
    await tx.update(table).set(describe(found.entry)).where(own)
    if (!resized) return
    const rate = await rateOf(tx, row.dmMoneyRateId)
    const open = await owner.open(member, row)
    // It goes on the way that it went.
    const sign = Number(row.cancelJe) < 0 ? -1 : 1
    const before = new Exact(row.cancelJe).times(sign)
    const now = resized.growth?.times(before) ?? new Exact(found.je!).div(rate)
    const most = Exact.max(open.times(sign), 0).div(rate).plus(before)
    await tx
      .update(table)
      .set({ cancelJe: Exact.min(now, most).times(sign).toFixed(2), countedJe: null })
      .where(own)
    if (now.gt(most)) await shrink(tx, resized.balanceId, resized, most.div(now).times(found.je!))
    await owner.recount(member, row)
  }
  const source: Source<Held> = {
    codeKind: 'balance',
    remedy: async ({ tx }, balanceId) =>
      (await isCovered(tx, balanceId)) ? '该笔日记账已对账，请先撤销对账，再修改金额' : '请先在日记账中修改金额',
    async hold(member, balanceId, agreed) {
      const { entry, left } = await holdToUse(member, { ...agreed, balanceId }, { ywType })
      return { ...describe(entry), left }
    },
    most: (member, balanceId, cancelId) => mostOf(member.tx, balanceId, { ywType, ywId: cancelId }),
    made: (member, balanceId, cancelId, je) => link(member, balanceId, { ywType, ywId: cancelId, je }),
    changed: (member, balanceId, cancelId, je) => resize(member.tx, balanceId, { ywType, ywId: cancelId }, je),
    removed: (member, balanceId, cancelId) => unlink(member, balanceId, { ywType, ywId: cancelId }),
  }
  return { source, follow }
}
