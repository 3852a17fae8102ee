import type { Decimal } from 'decimal.js'
import { and, eq, inArray, isNotNull, isNull, ne, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { UsedElsewhere } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import { converted, Exact, total } from '@/utils/decimals'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import { apply } from '../../db/applications'
import { baoxiao } from '../../db/claims'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { accountBalance, balanceLink, type LinkedType } from '../../db/journal'
import { account, moneyRate, yuanId } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import { stuffOrder } from '../../db/orders'
import { salaryDetail, salaryMain } from '../../db/salary'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { inCurrency } from '../writeOffs/amounts'
import { entryScope } from './held'

/** What an entry pays, and what is left of it: whoever uses one asks here. */

/** A business record that entries settle, pay or make up. */
export interface Linked {
  ywType: LinkedType
  ywId: number
}

const linkOf = (balanceId: number, { ywType, ywId }: Linked) =>
  and(eq(balanceLink.balanceId, balanceId), eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId))

const advance = sql`case ${ysyfyj.balanceIncPay} when 1 then '预收' else '预付' end as title, ${ysyfyj.ysyfyjCode} as code`

/** What each kind of record is called where somebody is asked about it. */
const takers: Record<LinkedType, SQL> = {
  SHOULDINCPAY: sql`select case ${shouldIncPay.shouldIncPay} when 1 then '应收' else '应付' end as title, ${shouldIncPay.shouldCode} as code
    from ${shouldIncPayCancel} join ${shouldIncPay} on ${eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId)}
    where ${eq(shouldIncPayCancel.cancelId, balanceLink.ywId)}`,
  YSYFYJ: sql`select ${advance} from ${ysyfyj} where ${eq(ysyfyj.ysyfyjId, balanceLink.ywId)}`,
  YSYFYJ_CANCEL: sql`select ${advance} from ${ysyfyjCancel} join ${ysyfyj} on ${eq(ysyfyj.ysyfyjId, ysyfyjCancel.ysyfyjId)}
    where ${eq(ysyfyjCancel.cancelId, balanceLink.ywId)}`,
  BAOXIAO: sql`select '报销单', ${baoxiao.baoxiaoCode} from ${baoxiao} where ${eq(baoxiao.baoxiaoId, balanceLink.ywId)}`,
  APPLY_M: sql`select '用款申请单', ${apply.applyCode} from ${apply} where ${eq(apply.applyId, balanceLink.ywId)}`,
  STUFF_ORDER: sql`select case ${stuffOrder.type} when 'GH' then '购货订单' when 'XH' then '销货订单' else '退货订单' end, ${stuffOrder.code}
    from ${stuffOrder} where ${eq(stuffOrder.stuffOrderId, balanceLink.ywId)}`,
  SALARY: sql`select '工资表', ${salaryMain.salaryYyyyMm} || ' ' || ${salaryMain.salaryMc}
    from ${salaryDetail} join ${salaryMain} on ${eq(salaryMain.salaryMainId, salaryDetail.salaryMainId)}
    where ${eq(salaryDetail.salaryDetailId, balanceLink.ywId)}`,
}

const named = sql.join(
  Object.entries(takers).map(([ywType, record]) => sql`${record} and ${eq(balanceLink.ywType, ywType as LinkedType)}`),
  sql` union all `,
)

/** An application is none of an entry's uses: what the money was applied for is paid by the same entry. */
const isUse = ne(balanceLink.ywType, 'APPLY_M')

/** An advance takes all of its entries, whatever they are corrected to; of others it is known how much. */
const taken = sql`coalesce(${balanceLink.taken}, ${accountBalance.balanceJe})`

export type Use = {
  balanceId: number
  ywType: LinkedType
  title: string
  code: string
  /** In the currency of the entry. */
  je: number
}

const listed = (uses: Use[]) => uses.map(({ title, code }) => title + code).join('、')

/** A record that has several links to an entry, as a pay list has, is one use of it. */
export const usesOf = async (tx: Db, balanceIds: number[], which = isUse) =>
  balanceIds.length
    ? rows<Use>(
        tx,
        sql`select ${balanceLink.balanceId} as "balanceId", ${balanceLink.ywType} as "ywType", title, code, sum(${taken})::float8 as je
          from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
          cross join lateral (${named}) as named
          where ${and(inArray(balanceLink.balanceId, balanceIds), which)}
          group by 1, 2, 3, 4 order by min(${balanceLink.createTime}), title, code`,
      )
    : []

/** Whoever wants to be rid of an entry is told where it has to be let go of first. */
export async function needUnused(tx: Db, balanceId: number) {
  const uses = await usesOf(tx, [balanceId], sql`true`)
  if (uses.length) refuse(`该记录已用于${listed(uses)}，请先取消关联。`)
}

/** In a query of entries: whether one pays anything. */
export const isUsed = sql`exists (select 1 from ${balanceLink}
  where ${and(eq(balanceLink.balanceId, accountBalance.balanceId), isUse)})`

/** What an advance settles itself, so that its entries don't. Other records can't be settled with one. */
const byAdvances: readonly LinkedType[] = ['YSYFYJ', 'YSYFYJ_CANCEL', 'SHOULDINCPAY', 'BAOXIAO']

const exclude = (one: LinkedType, other: LinkedType) =>
  (one === 'YSYFYJ' && byAdvances.includes(other)) || (one === 'YSYFYJ_CANCEL' && one === other)

/** A new use. `ywId`: that of the record, if it is known. */
type Wanted = Pick<Linked, 'ywType'> & Partial<Linked>

/** Refuses an entry that can't be used so at all, and one that is used unless the user was told of it and goes on. */
async function needFree({ tx }: Member, balanceId: number, { ywType, ywId }: Wanted, isForce: boolean) {
  if (ywId && (await tx.$count(balanceLink, linkOf(balanceId, { ywType, ywId })))) refuse('已关联当前记录')
  // Two applications aren't paid by the same money either.
  const uses = await usesOf(tx, [balanceId], ywType === 'APPLY_M' ? sql`true` : isUse)
  if (uses.some((use) => exclude(ywType, use.ywType) || exclude(use.ywType, ywType)))
    refuse(['SHOULDINCPAY', 'BAOXIAO'].includes(ywType) ? '这笔款项已计入预收预付，请通过预收预付核销' : '该记录已被关联，请先取消关联。')
  if (uses.length && !isForce) refuseUsed(uses)
}

/** A refusal that the user may overrule: it tells what a picked record is used for, in that record's currency. */
export function refuseUsed(uses: Pick<Use, 'je' | 'title' | 'code'>[]): never {
  const entity = uses.map(({ je, title, code }) => ({ cancelJe: je, mainShouldIncPay: { nodbIncPayTitle: title, shouldCode: code } }))
  return refuse(`(-1)${JSON.stringify({ message: '所选记录已用于核销', entity } satisfies UsedElsewhere)}`)
}

type Worth = {
  balanceId: number
  balanceIncPay: IncPay
  /** In its currency, as is what its uses take. */
  je: string
  used: string
  /** Yuan for one unit. */
  rate: number
}

const worths = (tx: Db, balanceIds: number[]) =>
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

/** What one more use can take: odd cents of another currency are nothing. */
const freeForMore = (worth: Worth) => free(worth, 0.05)

/** The entry with what one more use can take, in yuan. Until the work is done nobody else uses it. */
export async function holdToUse(member: Member, balanceId: number, wanted: Wanted, isForce: boolean) {
  const entry = await entryScope.hold(member, balanceId)
  await needFree(member, balanceId, wanted, isForce)
  const [worth] = await worths(member.tx, [balanceId])
  return { entry, left: freeForMore(worth).times(worth.rate) }
}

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
    return { ...link, je: new Exact(link.je).toFixed(2), taken: part.toFixed(2) }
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
export const countEntries = (tx: Db, { ywType, ywIds, currency, part = sql`${accountBalance.balanceJe}` }: Counted) =>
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
  const change = { je: new Exact(je).toFixed(2), taken: converted(Exact.min(je, most), 1, rate) }
  await tx.update(balanceLink).set(change).where(linkOf(balanceId, record))
}

/** A use takes less of its entry than that was corrected to: `je` of it, in yuan. */
export const shrink = (tx: Db, balanceId: number, record: Linked, je: Decimal.Value) =>
  tx
    .update(balanceLink)
    .set({
      je: new Exact(je).toFixed(2),
      taken: sql`round(${balanceLink.taken} * ${new Exact(je).toFixed(2)}::numeric / ${balanceLink.je}, 2)`,
    })
    .where(linkOf(balanceId, record))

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

type Amount = Pick<Worth, 'balanceIncPay' | 'je' | 'rate'>

export const amountOf = async (tx: Db, balanceId: number): Promise<Amount> => (await worths(tx, [balanceId]))[0]

/** They count an entry whichever way its money went. */
const writesOff: readonly LinkedType[] = ['SHOULDINCPAY', 'YSYFYJ_CANCEL']

/** A use that comes to something else since its entry was corrected. */
export interface Resized extends Linked {
  balanceId: number
  /** What it counted until then, in yuan: less than 0 if the money went the other way. */
  before: string
  /** By how much it has grown, if it goes on counting by the rate of its day. */
  growth?: Decimal
  isTurned: boolean
}

/** Yuan for one unit of the currency that a linked advance or application has. */
const rateOfRecord = sql`(select ${moneyRate.lastMoneyRate} from ${moneyRate} where ${moneyRate.dmMoneyRateId} = case ${balanceLink.ywType}
  when 'YSYFYJ' then (select ${ysyfyj.dmMoneyRateId} from ${ysyfyj} where ${eq(ysyfyj.ysyfyjId, balanceLink.ywId)})
  else (select ${apply.dmMoneyRateId} from ${apply} where ${eq(apply.applyId, balanceLink.ywId)}) end)`

/** An amount that is put right goes on counting by the rate of its day, unless it was too small to tell that. */
function growthOf(before: Decimal.Value, after: Decimal.Value) {
  const growth = new Exact(after).div(before)
  return growth.lte(2) ? growth : undefined
}

/**
 * After an entry was corrected: its only use follows if it took all of it, and otherwise shrinks to what there is; what several
 * share is left to them. In another currency they take as much as before. `split`: what parts of it its projects had and have.
 */
export async function fitUses(tx: Db, balanceId: number, before: Amount, split: [before: string, after: string]) {
  const after = await amountOf(tx, balanceId)
  const hasOtherRate = before.rate !== after.rate
  const isWorthSame = new Exact(before.je).eq(after.je) && !hasOtherRate
  const isTurned = before.balanceIncPay !== after.balanceIncPay
  // Only applications ask what is for their project.
  if (!isWorthSame || split[0] !== split[1]) {
    const isGrown = !hasOtherRate && !split.some(Boolean) && growthOf(before.je, after.je)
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
          isWorthSame ? eq(balanceLink.ywType, 'APPLY_M') : undefined,
        ),
      )
  }
  if (isWorthSame && !isTurned) return []
  const links = await tx
    .select()
    .from(balanceLink)
    .where(and(eq(balanceLink.balanceId, balanceId), isNotNull(balanceLink.taken)))
  const parts = links.map((link) => ({ ...link, part: new Exact(hasOtherRate ? converted(link.je!, 1, after.rate) : link.taken!) }))
  const uses = await usesOf(tx, [balanceId])
  // A customer who was paid has settled nothing.
  if (isTurned && links.some(({ ywType }) => writesOff.includes(ywType)))
    refuse(`这笔款项已用于${listed(uses)}，不能改变收支方向，请先取消关联。`)
  const isShared = uses.length > 1
  const isLess = new Exact(after.je).times(after.rate).lt(new Exact(before.je).times(before.rate))
  if (isShared && isLess && total(parts.map(({ part }) => part)).gt(after.je))
    refuse(`这笔款项已用于${listed(uses)}，金额不能低于已核销的部分`)
  const wasAll = !isShared && links.length === 1 && new Exact(links[0].taken!).gte(before.je)
  let left = new Exact(after.je)
  const resized: Resized[] = []
  for (const { ywType, ywId, part, je } of parts) {
    const now = wasAll ? left : isShared ? part : Exact.min(part, left)
    left = left.minus(now)
    const isSame = isWorthSame || (!wasAll && now.eq(part))
    const growth = hasOtherRate ? undefined : growthOf(part, now)
    const worth = growth ? growth.times(je!).toFixed(2) : converted(now, after.rate, 1)
    await tx
      .update(balanceLink)
      .set({ taken: now.toFixed(2), ...(!isSame && { je: worth }) })
      .where(linkOf(balanceId, { ywType, ywId }))
    if (!isSame || isTurned) resized.push({ ywType, ywId, balanceId, before: isTurned ? `-${je}` : je!, growth, isTurned })
  }
  return resized
}
