import type { Decimal } from 'decimal.js'
import { and, eq } from 'drizzle-orm'
import type { SettledBy } from '@/api/debts'
import type { PagedResult } from '@/api/kit'
import { shouldIncPayCancel } from '../../db/debts'
import { accountBalance } from '../../db/journal'
import { account, moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { CodeKind } from '../../http/secrets'
import type { Page } from '../../http/paging'
import { asExternal } from '../journal/external'
import { matching, type JournalFilter } from '../journal/filter'
import { journalPage } from '../journal/query'
import { entryScope, follow, link, unlink } from '../ledger'
import { Exact } from '../ledger/currencies'

/** Records that debts are settled with. */

interface Picked {
  ywTitle: string
  cancelRq: string
  /** Yuan for one unit of its currency. */
  rate: number
  /** What it can settle, given what it settles already: both in yuan. */
  left(used: Decimal): Decimal
}

interface Source {
  codeKind: CodeKind
  /** The record, if the member may see it. Until the work is done nothing else is settled with it. */
  hold(member: Member, ywId: number): Promise<Picked>
  /** What there is to choose from, a page at a time. */
  candidates(member: Member, asked: JournalFilter & Page): Promise<PagedResult<unknown>>
  /** While the settlement is there, so is the record. */
  keep(member: Member, ywId: number, cancelId: number): Promise<unknown>
  release(member: Member, ywId: number, cancelId: number): Promise<unknown>
}

const ywType = 'SHOULDINCPAY'

type Entry = typeof accountBalance.$inferSelect

const ofEntry = ({ balanceCode, balanceZy, balanceRq }: Entry) => ({
  ywTitle: [balanceCode, balanceZy].filter(Boolean).join(' ') || '日记账',
  cancelRq: balanceRq,
})

export const sources: Partial<Record<SettledBy, Source>> = {
  BALANCE: {
    codeKind: 'balance',
    async hold(member, balanceId) {
      const entry = await entryScope.hold(member, balanceId)
      const [{ rate }] = await member.tx
        .select({ rate: moneyRate.lastMoneyRate })
        .from(account)
        .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
        .where(eq(account.accountId, entry.accountId))
      const whole = new Exact(entry.balanceJe).times(rate)
      // Who goes on with a used-up entry means all of it.
      return { ...ofEntry(entry), rate, left: (used) => (used.lt(whole) ? whole.minus(used) : whole) }
    },
    async candidates(member, asked) {
      const { data, ...more } = await journalPage(member, matching(asked), asked)
      return { data: await asExternal(member, data, asked.dmProjectId), ...more }
    },
    keep: (member, balanceId, cancelId) => link(member, balanceId, { ywType, ywId: cancelId }),
    release: (member, balanceId, cancelId) => unlink(member, balanceId, { ywType, ywId: cancelId }),
  },
}

export const sourceOf = (kind: SettledBy) => sources[kind] ?? refuse('该类记录暂时不能用于核销')

/** Nobody types the day and title of such a settlement, so they are those that the entry has now. Its amount is its own. */
follow(ywType, async ({ tx, company }, cancelId) => {
  const { ywId, companyId } = shouldIncPayCancel
  const own = and(eq(shouldIncPayCancel.cancelId, cancelId), eq(companyId, company.companyId))
  const [found] = await tx.select().from(accountBalance).innerJoin(shouldIncPayCancel, eq(ywId, accountBalance.balanceId)).where(own)
  if (found) await tx.update(shouldIncPayCancel).set(ofEntry(found.account_balance)).where(own)
})
