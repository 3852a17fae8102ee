import type { Decimal } from 'decimal.js'
import type { SettledBy } from '@/api/debts'
import type { PagedResult } from '@/api/kit'
import { ysyfyjCancel } from '../../db/advances'
import { shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import type { Page } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { today } from '../../time'
import { asSettling, draw } from '../advances/balance'
import { isAdvance } from '../advances/entries'
import { matching as matchingAdvances, type AdvanceFilter } from '../advances/filter'
import { advanceScope } from '../advances/held'
import { advancePage } from '../advances/rows'
import { asExternal } from '../journal/external'
import { matching, type JournalFilter } from '../journal/filter'
import { journalPage } from '../journal/query'
import { Exact } from '../ledger/currencies'
import { outdateSettling } from '../reports/outdated'
import { writeOffs, type Source } from '../writeOffs'
import { rateOf } from '../writeOffs/amounts'
import { entrySource, writtenOffWith } from '../writeOffs/entries'

/** Records that debts are settled with. */

interface Picked {
  ywTitle: string
  cancelRq: string
  /** Yuan for one unit of its currency. */
  rate: number
  /** What it can settle, given what it settles already: both in yuan. */
  left(used: Decimal): Decimal
  rounding?: Decimal.Rounding
}

interface DebtSource extends Source<Picked> {
  /** What there is to choose from, a page at a time. */
  candidates(member: Member, asked: JournalFilter & AdvanceFilter & Page): Promise<PagedResult<unknown>>
}

const entries = entrySource(shouldIncPayCancel, 'SHOULDINCPAY')

export const sources: Record<Exclude<SettledBy, 'OTHER'>, DebtSource> = {
  BALANCE: {
    ...entries,
    async hold(member, balanceId) {
      const { inYuan: whole, ...entry } = await entries.hold(member, balanceId)
      if (await isAdvance(member, balanceId)) refuse('这笔款项已计入预收预付，请通过预收预付核销')
      const inYuan = whole.minus(await writtenOffWith(member.tx, ysyfyjCancel, balanceId))
      // Who goes on with a used-up entry means all of it.
      return { ...entry, left: (used) => (used.lt(inYuan) ? inYuan.minus(used) : inYuan) }
    },
    async made(member, balanceId, cancelId) {
      await entries.made?.(member, balanceId, cancelId)
      await outdateSettling(member, balanceId)
    },
    changed: outdateSettling,
    async removed(member, balanceId, cancelId) {
      await entries.removed?.(member, balanceId, cancelId)
      await outdateSettling(member, balanceId)
    },
    async candidates(member, asked) {
      const { data, ...more } = await journalPage(member, matching(asked), asked)
      return { data: await asExternal(member, data, asked.dmProjectId), ...more }
    },
  },
  YSYFYJ: {
    codeKind: 'ysyfyj',
    async hold(member, ysyfyjId) {
      const advance = await advanceScope.hold(member, ysyfyjId)
      const rate = await rateOf(member.tx, advance.dmMoneyRateId)
      // It never gives more than it has, so an odd cent stays with it.
      const left = () => new Exact(advance.ysyfyjYe).times(rate)
      return { ywTitle: asSettling(advance).ywTitle, cancelRq: today(), rate, left, rounding: Exact.ROUND_DOWN }
    },
    made: draw,
    changed: draw,
    removed: draw,
    candidates: (member, asked) => advancePage(member, matchingAdvances(asked), asked),
  },
}

export const settlementBook = writeOffs(shouldIncPayCancel, sources)
