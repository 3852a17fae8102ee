import type { Decimal } from 'decimal.js'
import { eq } from 'drizzle-orm'
import type { SettledBy } from '@/api/debts'
import type { PagedResult } from '@/api/kit'
import { Exact } from '@/utils/decimals'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import type { Page } from '../../http/paging'
import { today } from '../../time'
import { asSettling, draw } from '../advances/balance'
import { matching as matchingAdvances, type AdvanceFilter } from '../advances/filter'
import { advanceScope } from '../advances/held'
import { advancePage } from '../advances/rows'
import { asExternal } from '../journal/external'
import { matching, type JournalFilter } from '../journal/filter'
import { journalPage } from '../journal/query'
import { outdateSettling } from '../reports/outdated'
import { writeOffs, type Source } from '../writeOffs'
import { rateOf } from '../writeOffs/amounts'
import { entrySource } from '../writeOffs/entries'
import { recount } from './balance'
import { needUnsettled, takenOfAdvance } from './uses'

/** Records that debts are settled with. */

interface Picked {
  ywTitle: string
  cancelRq: string
  /** What it can settle, in yuan. */
  left: Decimal
}

interface DebtSource extends Source<Picked> {
  /** What there is to choose from, a page at a time. */
  candidates(member: Member, asked: JournalFilter & AdvanceFilter & Page): Promise<PagedResult<unknown>>
}

export const settlingEntries = entrySource(shouldIncPayCancel, 'SHOULDINCPAY', {
  async open({ tx }, { shouldIncPayId }) {
    const [debt] = await tx.select().from(shouldIncPay).where(eq(shouldIncPay.shouldIncPayId, shouldIncPayId))
    return new Exact(debt.shouldYe).times(await rateOf(tx, debt.dmMoneyRateId))
  },
  recount: ({ tx }, { shouldIncPayId }) => recount(tx, shouldIncPayId),
})

const entries = settlingEntries.source

async function takeOfAdvance(member: Member, ysyfyjId: number, cancelId: number) {
  await member.tx.update(shouldIncPayCancel).set({ advanceJe: takenOfAdvance }).where(eq(shouldIncPayCancel.cancelId, cancelId))
  await draw(member, ysyfyjId)
}

export const sources: Record<Exclude<SettledBy, 'OTHER'>, DebtSource> = {
  BALANCE: {
    ...entries,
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
    async candidates(member, asked) {
      const { data, ...more } = await journalPage(member, matching(member, asked), asked)
      return { data: await asExternal(member, data, asked.dmProjectId), ...more }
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
    candidates: (member, asked) => advancePage(member, matchingAdvances(asked), asked),
  },
}

export const settlementBook = writeOffs(shouldIncPayCancel, sources)
