import type { Decimal } from 'decimal.js'
import { and, eq, sql } from 'drizzle-orm'
import type { StuffOrderCancel } from '@/api/orders'
import { Exact, signOf } from '@/utils/decimals'
import { accountBalance, balanceLink } from '../../db/journal'
import { yuanId } from '../../db/masterData'
import { stuffOrder } from '../../db/orders'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { entriesLinkedTo } from '../journal/external'
import { book, holdToUse, link, unlink, type Entry, type Follow, type Linked, type PickedEntry } from '../ledger'
import { mostOf, resize, shrink, worthTo } from '../ledger/taken'
import { fixedSubjects } from '../masterData/subjects'
import { takeBooksTurn } from '../records/turn'
import { needSeen } from '../writeOffs/amounts'
import { orderScope } from './held'
import { settled } from './settled'

/** Orders are settled by entries of the journal: money for what came in, income for what went out. */

const asLinked = (stuffOrderId: number): Linked => ({ ywType: 'STUFF_ORDER', ywId: stuffOrderId })

async function holdAudited(member: Member, stuffOrderId: number) {
  await takeBooksTurn(member)
  const order = await orderScope.hold(member, stuffOrderId)
  return order.spStatus ? order : refuse('已审核的订单才能核销')
}

const linksOf = async ({ tx }: Member, { ywType, ywId }: Linked) =>
  (
    await tx
      .select()
      .from(balanceLink)
      .where(and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId)))
  )
    .map(({ balanceId, purpose }) => ({ id: balanceId, idx: Number(purpose) }))
    .sort((a, b) => a.idx - b.idx)

/** Each entry gets the next number of the order and keeps it. */
async function settleBy(member: Member, stuffOrderId: number, balanceId: number, je: Decimal.Value) {
  const record = asLinked(stuffOrderId)
  const last = (await linksOf(member, record)).at(-1)?.idx ?? 0
  await link(member, balanceId, { ...record, purpose: String(last + 1), je })
}

async function openOf({ tx }: Member, stuffOrderId: number) {
  const open = sql<string>`${stuffOrder.je} - ${settled}`
  const [order] = await tx.select({ open }).from(stuffOrder).where(eq(stuffOrder.stuffOrderId, stuffOrderId))
  return new Exact(order.open)
}

/** With as much of an entry as is open. What came back though nothing was to be given back counts as a whole. */
export async function settleWith(member: Member, stuffOrderId: number, picked: PickedEntry) {
  const { balanceId } = picked
  const order = await holdAudited(member, stuffOrderId)
  const { entry, left } = await holdToUse(member, picked, asLinked(stuffOrderId))
  const pays = -entry.balanceIncPay * order.symbol
  const open = (await openOf(member, stuffOrderId)).times(pays)
  if (pays === 1 && open.lte(0)) refuse('没有可核销的金额')
  await settleBy(member, stuffOrderId, balanceId, open.gt(0) ? Exact.min(left, open) : left)
}

/** Others may have paid since what came back, so that it can't just go. */
function needFit({ symbol, code }: Pick<typeof stuffOrder.$inferSelect, 'symbol' | 'code'>, before: Decimal, after: Decimal) {
  const word = symbol === 1 ? '付' : '收'
  if (after.lt(0) && after.lt(before)) refuse(`订单${code}会多${word}${after.abs().toFixed(2)}元，请先移出其他${word}款记录`)
}

/** Of an entry that was corrected an order takes no more than is open, unless it was paid more than that before. */
export const followOrder: Follow = async (member, stuffOrderId, resized) => {
  if (!resized) return
  const { tx } = member
  const { balanceId, before, isTurned } = resized
  const [order] = await tx.select().from(stuffOrder).where(eq(stuffOrder.stuffOrderId, stuffOrderId))
  const [{ balanceIncPay }] = await tx.select().from(accountBalance).where(eq(accountBalance.balanceId, balanceId))
  const pays = -balanceIncPay * order.symbol
  if (pays === -1 && isTurned) await resize(tx, balanceId, resized, await mostOf(tx, balanceId, resized))
  const now = await worthTo(tx, balanceId, resized)
  const openBefore = (await openOf(member, stuffOrderId)).plus(now.minus(before).times(pays))
  const openWithout = openBefore.times(pays).plus(before)
  if (pays === 1 || openWithout.gt(0)) {
    const most = Exact.max(openWithout, before, 0)
    if (now.gt(most)) await shrink(tx, balanceId, resized, most)
  }
  if ((await linksOf(member, resized)).at(-1)?.id !== balanceId) needFit(order, openBefore, await openOf(member, stuffOrderId))
}

/** With a new entry, whose amount is in yuan: paid back, if the order is below 0. `seenNeedJe`: what was open when the user looked at it. */
export async function settle(
  member: Member,
  stuffOrderId: number,
  entry: Pick<Entry, 'accountId' | 'balanceRq' | 'balanceJe' | 'balanceZy' | 'balancePics'>,
  seenNeedJe?: string,
) {
  const { symbol, je, dmPartnerId, dmProjectId, dmDeptId, employeeId, dmSalesmanId } = await holdAudited(member, stuffOrderId)
  const open = await openOf(member, stuffOrderId)
  needSeen(seenNeedJe, open.toFixed(2))
  const named = { dmPartnerId, dmProjectId, dmDeptId, employeeId, dmSalermanId: dmSalesmanId }
  const toward =
    symbol === signOf(open, je)
      ? ({ balanceIncPay: -1, dmBalanceKmId: fixedSubjects.purchase } as const)
      : ({ balanceIncPay: 1, dmBalanceKmId: fixedSubjects.sales } as const)
  const balanceId = await book(member, { ...entry, ...named, ...toward }, { dmMoneyRateId: yuanId })
  await settleBy(member, stuffOrderId, balanceId, entry.balanceJe)
}

/** The entry itself stays. An order that is overpaid then says so. */
export async function release(member: Member, stuffOrderId: number, balanceId: number) {
  await takeBooksTurn(member)
  await orderScope.hold(member, stuffOrderId)
  if (!(await unlink(member, balanceId, asLinked(stuffOrderId)))) refuse('该日记账已不在核销记录中，请刷新后再试')
}

/** Those that the member may see. */
export async function settlementsOf(member: Member, stuffOrderId: number): Promise<StuffOrderCancel> {
  await orderScope.find(member, stuffOrderId)
  const record = asLinked(stuffOrderId)
  const entries = await entriesLinkedTo(member, record)
  const balanceMap = Object.fromEntries(entries.map((entry) => [entry.balanceId, entry]))
  return { relateData: (await linksOf(member, record)).filter(({ id }) => id in balanceMap), balanceMap }
}
