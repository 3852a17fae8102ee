import type { Decimal } from 'decimal.js'
import { and, eq, inArray, isNull, ne, sql, type SQL } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { converted, Exact } from '@/utils/decimals'
import { accountBalance, balanceLink, type LinkedType } from '../../db/journal'
import { account, moneyRate, yuanId } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import { inCurrency } from '../writeOffs/amounts'

/**
 * How much of an entry its uses take, and what is left. Each link has it in up to three currencies; new rates change none of them.
 *
 *     100美元, worth 715元, are for     taken (美元)     je (元)     recordJe (the record's currency)
 *     a claim of 400元                  55.94            400
 *     an advance in yuan                all, unsaid      715         715
 *     an application for 100美元        nothing          715         100
 */

/** A business record that entries settle, pay or make up. */
export interface Linked {
  ywType: LinkedType
  ywId: number
}

/** Its link to an entry. */
export const linkOf = (balanceId: number, { ywType, ywId }: Linked) =>
  and(eq(balanceLink.balanceId, balanceId), eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId))

/** An application is none of an entry's uses: what the money was applied for is paid by the same entry. */
export const isUse = ne(balanceLink.ywType, 'APPLY_M')

/** An advance takes all that its entries are corrected to, unless they were used before; of others it is known how much. */
export const taken = sql`coalesce(${balanceLink.taken}, ${accountBalance.balanceJe})`

export type Worth = {
  balanceId: number
  balanceIncPay: IncPay
  /** In its currency, as is what its uses take. */
  je: string
  used: string
  /** Yuan for one unit. */
  rate: number
}

export const worths = (tx: Db, balanceIds: number[]) =>
  rows<Worth>(
    tx,
    sql`select ${accountBalance.balanceId} as "balanceId", ${accountBalance.balanceIncPay} as "balanceIncPay", ${accountBalance.balanceJe} as je, ${moneyRate.lastMoneyRate} as rate,
        coalesce((select sum(${taken}) from ${balanceLink}
          where ${and(eq(balanceLink.balanceId, accountBalance.balanceId), isUse)}), 0)::text as used
      from ${accountBalance} join ${account} on ${eq(account.accountId, accountBalance.accountId)}
      join ${moneyRate} on ${eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId)}
      where ${accountBalance.balanceId} in ${balanceIds}`,
  )

/** What a use can take beside the others. Who goes on with a used-up entry means all of it. */
function free({ je, used }: Pick<Worth, 'je' | 'used'>, least = 0) {
  const left = new Exact(je).minus(used)
  return left.gt(least) ? left : new Exact(je)
}

/** Odd cents of another currency are nothing. */
export const oddCents = 0.05

/** What one more use can take. */
export const freeForMore = (worth: Worth) => free(worth, oddCents)

export async function isUsedUp(tx: Db, balanceId: number) {
  const [worth] = await worths(tx, [balanceId])
  return !worth || new Exact(worth.je).minus(worth.used).lte(oddCents)
}

/** In a query of entries: whether there is something left of one that nothing takes. */
export const hasLeft = sql`not exists (select 1 from ${balanceLink}
  where ${and(eq(balanceLink.balanceId, accountBalance.balanceId), isUse)} having sum(${taken}) >= ${accountBalance.balanceJe} - ${oddCents})`

interface Taking {
  balanceId: number
  ywType: LinkedType
  /** What it counts for its record, in yuan. */
  je?: Decimal.Value
  /** What it counts in the currency of the record, where that has one. */
  recordJe?: string
}

/** Adds to links what they take of their entries. Those made together share what is left. */
export async function withTaken<Link extends Taking>(tx: Db, links: Link[]) {
  const found = await worths(tx, [...new Set(links.map(({ balanceId }) => balanceId))])
  const entries = new Map(found.map((worth) => [worth.balanceId, { rate: worth.rate, left: freeForMore(worth) }]))
  return links.map((link) => {
    if (link.je === undefined) return { ...link, je: null, taken: null }
    if (link.ywType === 'APPLY_M') return { ...link, je: new Exact(link.je).toFixed(2), taken: null }
    const entry = entries.get(link.balanceId)!
    const part = Exact.min(converted(link.je, 1, entry.rate), entry.left)
    entry.left = entry.left.minus(part)
    // It counts no more than the entry has.
    const je = part.lt(converted(link.je, 1, entry.rate)) ? part.times(entry.rate) : new Exact(link.je)
    return { ...link, je: je.toFixed(2), taken: part.toFixed(2) }
  })
}

/** What an entry counts for a record, in yuan. */
export const worthTo = async (tx: Db, balanceId: number, record: Linked) =>
  new Exact((await tx.select().from(balanceLink).where(linkOf(balanceId, record)))[0].je ?? 0)

/** What a use could come to at most, in yuan: what it takes, and what is left of the entry. */
export async function mostOf(tx: Db, balanceId: number, record: Linked) {
  const [own] = await tx.select().from(balanceLink).where(linkOf(balanceId, record))
  const [{ je, used, rate }] = await worths(tx, [balanceId])
  return free({ je, used: new Exact(used).minus(own.taken ?? 0).toFixed(2) }).times(rate)
}

interface Counted {
  ywType: LinkedType
  ywIds: number[]
  /** That of the record. */
  currency: SQL
  /** What of an entry is for the record, if not all of it. */
  part?: SQL
}

/** What entries come to for records that have a currency of their own, by the rates of now, where that isn't counted yet. */
export const countEntries = (tx: Db, { ywType, ywIds, currency, part = taken }: Counted) =>
  tx.execute(sql`update ${balanceLink} set
      je = ${inCurrency(part, account.dmMoneyRateId, yuanId)}, record_je = ${inCurrency(part, account.dmMoneyRateId, currency)}
    from ${accountBalance} join ${account} on ${eq(account.accountId, accountBalance.accountId)}
    where ${and(
      eq(accountBalance.balanceId, balanceLink.balanceId),
      eq(balanceLink.ywType, ywType),
      inArray(balanceLink.ywId, ywIds),
      isNull(balanceLink.recordJe),
    )}`)

/** A use comes to another amount, in yuan. */
export async function resize(tx: Db, balanceId: number, record: Linked, je: Decimal.Value) {
  const [{ rate }] = await worths(tx, [balanceId])
  const most = await mostOf(tx, balanceId, record)
  const change = { je: new Exact(je).toFixed(2), taken: converted(Exact.min(je, most), 1, rate), wanted: null, recordJe: null }
  await tx.update(balanceLink).set(change).where(linkOf(balanceId, record))
}

/** A use takes less of its entry than that was corrected to: `je` of it, in yuan. What counts nothing stays so. */
export const shrink = (tx: Db, balanceId: number, record: Linked, je: Decimal.Value) =>
  tx
    .update(balanceLink)
    .set({
      je: new Exact(je).toFixed(2),
      taken: sql`coalesce(round(${balanceLink.taken} * ${new Exact(je).toFixed(2)}::numeric / nullif(${balanceLink.je}, 0), 2), 0)`,
    })
    .where(linkOf(balanceId, record))
