import type { Decimal } from 'decimal.js'
import { and, eq, isNotNull, isNull, sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { converted, Exact, total } from '@/utils/decimals'
import { ysyfyj } from '../../db/advances'
import { apply } from '../../db/applications'
import { balanceLink, type LinkedType } from '../../db/journal'
import { moneyRate } from '../../db/masterData'
import type { Db } from '../../db/db'
import { refuse } from '../../http/refusal'
import { linkOf, worths, type Linked, type Worth } from './taken'
import { listed, usesOf, type Use } from './uses'

/** What becomes of an entry's uses when it is corrected. */

type Amount = Pick<Worth, 'balanceIncPay' | 'je' | 'rate'>

export const amountOf = async (tx: Db, balanceId: number): Promise<Amount> => (await worths(tx, [balanceId]))[0]

interface Correction {
  balanceId: number
  before: Amount
  after: Amount
  /** Money that came has gone, or the other way round. */
  isTurned: boolean
  hasOtherRate: boolean
  isWorthSame: boolean
}

function compared(balanceId: number, before: Amount, after: Amount): Correction {
  const hasOtherRate = before.rate !== after.rate
  const isTurned = before.balanceIncPay !== after.balanceIncPay
  return { balanceId, before, after, isTurned, hasOtherRate, isWorthSame: new Exact(before.je).eq(after.je) && !hasOtherRate }
}

/** An amount that is put right goes on counting by the rate of its day, unless it was too small to tell that. */
function growthOf(before: Decimal.Value, after: Decimal.Value) {
  const growth = new Exact(after).div(before)
  return growth.lte(2) ? growth : undefined
}

/** Yuan for one unit of the currency that a linked advance or application has. */
const rateOfRecord = sql`(select ${moneyRate.lastMoneyRate} from ${moneyRate} where ${moneyRate.dmMoneyRateId} = case ${balanceLink.ywType}
  when 'YSYFYJ' then (select ${ysyfyj.dmMoneyRateId} from ${ysyfyj} where ${eq(ysyfyj.ysyfyjId, balanceLink.ywId)})
  else (select ${apply.dmMoneyRateId} from ${apply} where ${eq(apply.applyId, balanceLink.ywId)}) end)`

/**
 * Advances and applications have what the entry comes to. They count it themselves, by the rates of now, unless it grows by that of
 * its day. `isDivided`: projects have parts of it, or had: an application has that of its own one.
 */
async function followWhole(tx: Db, { balanceId, before, after, hasOtherRate, isWorthSame }: Correction, isDivided: boolean) {
  const isGrown = !hasOtherRate && !isDivided && growthOf(before.je, after.je)
  const grown = (amount: AnyPgColumn) => sql`round(${amount} * ${after.je}::numeric / ${before.je}::numeric, 2)`
  // As long as the rates are those of its day it is counted anew, so that no correction leaves a cent behind.
  const byRatesOfNow = sql`round(${before.je}::numeric * ${after.rate}::numeric / ${rateOfRecord}, 2)`
  const recordJe = sql`case ${balanceLink.recordJe} when ${byRatesOfNow} then null else ${grown(balanceLink.recordJe)} end`
  await tx
    .update(balanceLink)
    .set(isGrown ? { je: grown(balanceLink.je), recordJe } : { recordJe: null })
    .where(
      and(
        eq(balanceLink.balanceId, balanceId),
        isNotNull(balanceLink.recordJe),
        isNull(balanceLink.taken),
        isWorthSame ? eq(balanceLink.ywType, 'APPLY_M') : undefined,
      ),
    )
}

/** They count an entry whichever way its money went. */
const writesOff: readonly LinkedType[] = ['SHOULDINCPAY', 'YSYFYJ_CANCEL']

/** What a link takes, in what is now the currency of the entry, and counts, in yuan. */
interface Part extends Linked {
  taken: Decimal
  /** As long as the entry hasn't so much, it takes less. */
  wanted: Decimal
  je: string
  isAll: boolean
}

async function partsOf(tx: Db, { balanceId, before, after, hasOtherRate }: Correction): Promise<Part[]> {
  const links = await tx
    .select()
    .from(balanceLink)
    .where(and(eq(balanceLink.balanceId, balanceId), isNotNull(balanceLink.taken)))
  return links.map(({ ywType, ywId, je, ...link }) => {
    const taken = new Exact(hasOtherRate ? converted(je!, 1, after.rate) : link.taken!)
    const wanted = hasOtherRate || !link.wanted ? taken : new Exact(link.wanted)
    return { ywType, ywId, taken, wanted, je: je!, isAll: !link.wanted && new Exact(link.taken!).gte(before.je) }
  })
}

function needFit({ before, after, isTurned }: Correction, parts: Part[], uses: Use[]) {
  // A customer who was paid has settled nothing.
  if (isTurned && parts.some(({ ywType }) => writesOff.includes(ywType)))
    refuse(`这笔款项已用于${listed(uses)}，不能改变收支方向，请先取消关联。`)
  const isLess = new Exact(after.je).times(after.rate).lt(new Exact(before.je).times(before.rate))
  if (uses.length > 1 && isLess && total(parts.map(({ taken }) => taken)).gt(after.je))
    refuse(`这笔款项已用于${listed(uses)}，金额不能低于已核销的部分`)
}

/** What each part takes from now on. The rows of a pay list are one use: the last of them have less. */
function fitted({ after }: Correction, parts: Part[], isShared: boolean) {
  if (isShared) return parts.map(({ taken }) => taken)
  let left = new Exact(after.je)
  if (parts.length === 1 && parts[0].isAll) return [left]
  return parts.map(({ wanted }) => {
    const now = Exact.min(wanted, left)
    left = left.minus(now)
    return now
  })
}

/** A use that comes to something else since its entry was corrected. */
export interface Resized extends Linked {
  balanceId: number
  /** What it counted until then, in yuan: less than 0 if the money went the other way. */
  before: string
  /** By how much it has grown, if it goes on counting by the rate of its day. */
  growth?: Decimal
  isTurned: boolean
}

/**
 * After an entry was corrected. `divided`: what parts of it its projects had and have.
 *
 *     the entry        its uses took       and take now
 *     100 → 120        100                 120: it was all, and still is, as far as its record is open
 *     100 → 80         100                 80
 *     100 → 120        60                  60
 *     100 → 50         60                  50
 *     50 → 100         50, before that 60  60
 *     300 → 250        100 and 150         100 and 150
 *     300 → 200        100 and 150         refused: nobody knows which of them has less
 *     100美元 → 500元   60, worth 429元     429
 */
export async function fitUses(tx: Db, balanceId: number, before: Amount, divided: [before: string, after: string]) {
  const correction = compared(balanceId, before, await amountOf(tx, balanceId))
  const { after, isTurned, hasOtherRate, isWorthSame } = correction
  if (!isWorthSame || divided[0] !== divided[1]) await followWhole(tx, correction, divided.some(Boolean))
  if (isWorthSame && !isTurned) return []

  const parts = await partsOf(tx, correction)
  const uses = await usesOf(tx, [balanceId])
  needFit(correction, parts, uses)
  const resized: Resized[] = []
  for (const [index, now] of fitted(correction, parts, uses.length > 1).entries()) {
    const { ywType, ywId, taken, wanted, je, isAll } = parts[index]
    const isSame = now.eq(taken)
    const growth = hasOtherRate ? undefined : growthOf(taken, now)
    const worth = growth ? growth.times(je).toFixed(2) : converted(now, after.rate, 1)
    await tx
      .update(balanceLink)
      .set({
        taken: now.toFixed(2),
        wanted: now.lt(wanted) && !(isAll && parts.length === 1) ? wanted.toFixed(2) : null,
        je: isSame ? je : worth,
        ...(!isSame && { recordJe: null }),
      })
      .where(linkOf(balanceId, { ywType, ywId }))
    if (!isSame || isTurned) resized.push({ ywType, ywId, balanceId, before: isTurned ? `-${je}` : je, growth, isTurned })
  }
  return resized
}

/**
 * Before an account gets another currency, in which its entries then keep their figures: what they pay of claims, orders and pay
 * follows, while debts and advances keep what was written off. What advances and applications have of them is counted anew.
 */
export async function revalueUses(tx: Db, accountId: number, dmMoneyRateId: number) {
  await tx.execute(sql`
    update balance_link set record_je = null,
      je = case when yw_type in ('SHOULDINCPAY', 'YSYFYJ_CANCEL') then je else round(taken * rate, 2) end,
      taken = case when yw_type in ('SHOULDINCPAY', 'YSYFYJ_CANCEL') then least(round(je / rate, 2), entry.balance_je) else taken end
    from account_balance as entry, account, (select last_money_rate as rate from money_rate where dm_money_rate_id = ${dmMoneyRateId}) as currency
    where entry.balance_id = balance_link.balance_id and entry.account_id = account.account_id and account.account_id = ${accountId}
      and account.dm_money_rate_id <> ${dmMoneyRateId}`)
}
