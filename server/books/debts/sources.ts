/*
 * Defines what debts can be settled with, journal entries and advances, and joins both to the
 * table of settlements as settlementBook. A source's `hold` tells what the chosen record has left,
 * and its other hooks bring that record up to date once a settlement is made, changed or removed.
 * Recounting the debt is left to the callers of the book.
 */
import type { Decimal } from 'decimal.js'
import { eq } from 'drizzle-orm'
import type { SettledBy } from '@/api/debts'
import { Exact } from '@/utils/decimals'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import { today } from '../../time'
import { asSettling, draw } from '../advances/balance'
import { advanceScope } from '../advances/held'
import { outdateSettling } from '../reports/outdated'
import { writeOffs, type Source } from '../writeOffs'
import { rateOf } from '../writeOffs/amounts'
import { entrySource } from '../writeOffs/entries'
import { recountDebts } from './balance'
import { needUnsettled, takenOfAdvance } from './uses'

/** Records that debts are settled with. */

interface Picked {
  /**
   * settleWith copies the title and the day into the settlement; `left` only limits the amount.
   */
  ywTitle: string
  cancelRq: string
  /** What it can settle, in yuan. */
  left: Decimal
}

export const settlingEntries = entrySource(shouldIncPayCancel, 'SHOULDINCPAY', {
  // In yuan, as Picked.left is: 200 open at a rate of 7 gives 1400. A balance below 0 stays
  // negative. The debt must exist.
  async open({ tx }, { shouldIncPayId }) {
    const [debt] = await tx.select().from(shouldIncPay).where(eq(shouldIncPay.shouldIncPayId, shouldIncPayId))
    return new Exact(debt.shouldYe).times(await rateOf(tx, debt.dmMoneyRateId))
  },
  recount: ({ tx }, { shouldIncPayId }) => recountDebts(tx, shouldIncPayId),
})

const entries = settlingEntries.source

/**
 * advanceJe is written before `draw` runs, in the same transaction. On removal there is no
 * settlement left to write to, so `draw` runs alone.
 */
async function takeOfAdvance(member: Member, ysyfyjId: number, cancelId: number) {
  await member.tx.update(shouldIncPayCancel).set({ advanceJe: takenOfAdvance }).where(eq(shouldIncPayCancel.cancelId, cancelId))
  await draw(member, ysyfyjId)
}

export const sources: Record<Exclude<SettledBy, 'OTHER'>, Source<Picked>> = {
  BALANCE: {
    ...entries,
    // Replaces the hook spread in from `entries`, so it has to call that one itself.
    async made(member, balanceId, ...settled) {
      await entries.made?.(member, balanceId, ...settled)
      await outdateSettling(member, balanceId)
    },
    async changed(member, balanceId, ...settled) {
      await entries.changed?.(member, balanceId, ...settled)
      await outdateSettling(member, balanceId)
    },
    async removed(member, balanceId, cancelId) {
      await entries.removed?.(member, balanceId, cancelId)
      await outdateSettling(member, balanceId)
    },
  },
  YSYFYJ: {
    codeKind: 'ysyfyj',
    async hold(member, ysyfyjId, agreed) {
      const advance = await advanceScope.hold(member, ysyfyjId)
      await needUnsettled(member, advance, agreed)
      const left = new Exact(advance.ysyfyjYe).times(await rateOf(member.tx, advance.dmMoneyRateId))
      return { ywTitle: asSettling(advance).ywTitle, cancelRq: today(), left }
    },
    made: takeOfAdvance,
    changed: takeOfAdvance,
    removed: draw,
  },
}

export const settlementBook = writeOffs(shouldIncPayCancel, sources)
