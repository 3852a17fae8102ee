/*
 * Recomputes the stored totals of debts and divides amounts among the parts of merged ones. A
 * recount loads the asked records with their families, derives the balances in memory and writes
 * back the rows that differ in one statement. Deductions go through the same spreading as the
 * settlements of a merged record, are written to the parts first, and end in a recount, because
 * the sums of the head follow from its parts.
 */
import type { Decimal } from 'decimal.js'
import { asc, eq, inArray, isNull, and, or, sql } from 'drizzle-orm'
import { Exact, total } from '@/utils/decimals'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { outdateDebts } from '../reports/outdated'
import { deducted, deductions, inCurrency, type Deducted } from '../writeOffs/amounts'
import type { Debt } from './held'

const cent = new Exact('0.01')

/**
 * Spreads an amount over records by what is open on each or, if nothing is, by their amounts. The odd cents go to the last ones,
 * one each: so none gets more than is open on it while the others still have something.
 */
export function spread(amount: Decimal, debts: { open: Decimal; je: Decimal }[]): Decimal[] {
  const direction = amount.lt(0) ? -1 : 1
  // The first way with a total above 0 is taken. Multiplying by the direction lets an open -10
  // weigh 10 when -10 is paid back. The equal weights keep the division below from being by zero.
  const ways = [
    debts.map(({ open }) => Exact.max(open.times(direction), 0)),
    debts.map(({ je }) => je.abs()),
    debts.map(() => new Exact(1)),
  ]
  // Without debts no way has a total, so the weights and the result are empty and nothing is
  // divided.
  const weights = ways.find((way) => total(way).gt(0)) ?? []
  const whole = total(weights)
  // Rounding towards zero means the parts never overshoot: 100 over three equal debts gives 33.33
  // each and leaves 0.01 to hand out.
  const parts = weights.map((weight) => amount.times(weight).div(whole).toDP(2, Exact.ROUND_DOWN))
  let odd = amount.minus(total(parts)).abs()
  for (let index = parts.length - 1; odd.gt(0) && index >= 0; index--) {
    // A weight of zero lost nothing in rounding, and a cent here would go to a debt that should
    // get none.
    if (weights[index].isZero()) continue
    parts[index] = parts[index].plus(cent.times(direction))
    odd = odd.minus(cent)
  }
  return parts
}

/**
 * Serves subqueries in both directions: the settlements of a debt in settled, and the debt of a
 * settlement in recountDebts.
 */
const ofDebt = eq(shouldIncPayCancel.shouldIncPayId, shouldIncPay.shouldIncPayId)

/**
 * The sum passes over settlements whose countedJe is still null, so recountDebts fills those in
 * before it reads.
 */
const settled = sql<string>`coalesce((select sum(${shouldIncPayCancel.countedJe}) from ${shouldIncPayCancel} where ${ofDebt}), 0)::text`

/** The records with all that they were merged into or from. */
async function families(tx: Db, ids: number[]) {
  // A part leads to its parent and any other record to itself. Being distinct, two parts of one
  // merged record load their family once.
  const asked = await tx
    .selectDistinct({ head: sql<number>`coalesce(${shouldIncPay.parentId}, ${shouldIncPay.shouldIncPayId})` })
    .from(shouldIncPay)
    .where(inArray(shouldIncPay.shouldIncPayId, ids))
  const heads = asked.map(({ head }) => head)
  if (heads.length === 0) return []
  const found = await tx
    .select({ debt: shouldIncPay, settled })
    .from(shouldIncPay)
    .where(or(inArray(shouldIncPay.shouldIncPayId, heads), inArray(shouldIncPay.parentId, heads)))
    .orderBy(asc(shouldIncPay.shouldIncPayId))
  const all = found.map(({ debt, settled }) => ({ ...debt, settledJe: settled }))
  return all
    .filter(({ parentId }) => !parentId)
    .map((head) => ({ head, children: all.filter(({ parentId }) => parentId === head.shouldIncPayId) }))
}

type Counted = Pick<Debt, 'shouldIncPayId' | 'shouldJe' | 'settledJe' | 'settledByParentJe' | 'shouldYe'> & Deducted

function counted<Row extends Counted>(debt: Row, settledByParent: Decimal.Value = 0): Row {
  // With 100 due, 10 deducted, 50 settled and 20 settled through the parent, 20 stays open.
  const open = new Exact(debt.shouldJe).minus(deducted(debt)).minus(debt.settledJe).minus(settledByParent)
  return { ...debt, settledByParentJe: new Exact(settledByParent).toFixed(2), shouldYe: open.toFixed(2) }
}

/** A merged record is the sum of its children, over which its own settlements are spread. */
function countedTogether(head: Debt, children: Debt[]): Counted[] {
  if (children.length === 0) return [counted(head)]
  // Weighs the children by what is open before any share of the head, not by the stored shares, so
  // a repeated recount comes to the same result.
  const shares = spread(
    new Exact(head.settledJe),
    children.map((child) => ({ open: new Exact(counted(child).shouldYe), je: new Exact(child.shouldJe) })),
  )
  const parts = children.map((child, index) => counted(child, shares[index]))
  const sum = (key: keyof Deducted | 'shouldJe' | 'shouldYe') => total(parts.map((part) => part[key])).toFixed(2)
  const sums = Object.fromEntries(deductions.map((key) => [key, sum(key)])) as unknown as Deducted
  // The head's own settlements are not subtracted again: the shares have already lowered the
  // balances of the children that are summed here.
  return [...parts, { ...head, ...sums, shouldJe: sum('shouldJe'), shouldYe: sum('shouldYe') }]
}

/** To be called after every change of debts or their settlements: `await recountDebts(tx, shouldIncPayId)`. */
export async function recountDebts(tx: Db, ...shouldIncPayIds: number[]) {
  const { shouldIncPayId, cancelJe, dmMoneyRateId, countedJe } = shouldIncPayCancel
  await tx
    .update(shouldIncPayCancel)
    .set({
      countedJe: inCurrency(cancelJe, dmMoneyRateId, sql`(select ${shouldIncPay.dmMoneyRateId} from ${shouldIncPay} where ${ofDebt})`),
    })
    .where(and(inArray(shouldIncPayId, shouldIncPayIds), isNull(countedJe)))
  const found = await families(tx, shouldIncPayIds)
  const rows = found.flatMap(({ head, children }) => countedTogether(head, children))
  const results = rows.map((debt) => ({
    id: debt.shouldIncPayId,
    je: debt.shouldJe,
    mdlt: debt.subendJeMdlt,
    ksxf: debt.subendJeKsxf,
    qtfy: debt.subendJeQtfy,
    settled: debt.settledJe,
    by_parent: debt.settledByParentJe,
    ye: debt.shouldYe,
  }))
  // Rows that already hold these values are left alone. "is distinct from" also notices a change
  // from null, which a plain inequality would miss.
  await tx.execute(sql`
    update should_inc_pay set should_je = je, subend_je_mdlt = mdlt, subend_je_ksxf = ksxf, subend_je_qtfy = qtfy,
      settled_je = settled, settled_by_parent_je = by_parent, should_ye = ye
    from json_to_recordset(${JSON.stringify(results)}::json) as counted
      (id int, je numeric, mdlt numeric, ksxf numeric, qtfy numeric, settled numeric, by_parent numeric, ye numeric)
    where should_inc_pay_id = id
      and (should_je, subend_je_mdlt, subend_je_ksxf, subend_je_qtfy, settled_je, settled_by_parent_je, should_ye)
        is distinct from (je, mdlt, ksxf, qtfy, settled, by_parent, ye)`)
  // The company is taken from the first family, so the ids of one call have to belong to one
  // company.
  if (found.length)
    await outdateDebts(
      tx,
      found[0].head.companyId,
      found.flatMap(({ head, children }) => [head, ...children]),
    )
}

/** Deductions of a merged record take the place of those of its children. */
export async function deduct({ tx, userId }: Member, debt: Debt, { subendQtsm, ...amounts }: Deducted & { subendQtsm: string }) {
  const change = { subendQtsm, lastupdateUserId: userId, lastupdateTime: new Date() }
  const [{ head, children }] = await families(tx, [debt.shouldIncPayId])
  const parts = debt.hasChildRecord ? children : [debt]
  // Earlier deductions are left out of this on purpose, since the new ones replace them.
  const open = parts.map((part) => new Exact(part.shouldJe).minus(part.settledJe))
  const shares = deductions.map((key) => {
    const spreadOut = spread(
      new Exact(amounts[key]).toDP(2),
      parts.map((part, index) => ({ open: open[index], je: new Exact(part.shouldJe) })),
    )
    // Each kind lowers what is open before the next is spread: if the first takes 80 of 100, the
    // part weighs 20 for the second.
    spreadOut.forEach((share, index) => (open[index] = open[index].minus(share)))
    return spreadOut
  })
  for (const [index, { shouldIncPayId }] of parts.entries()) {
    const own = Object.fromEntries(deductions.map((key, kind) => [key, shares[kind][index].toFixed(2)]))
    await tx
      .update(shouldIncPay)
      .set({ ...own, ...change })
      .where(eq(shouldIncPay.shouldIncPayId, shouldIncPayId))
  }
  // The head gets only the text and the mark of the change here. Its amounts come from the
  // recount, which must run after the parts are written.
  if (debt.hasChildRecord) await tx.update(shouldIncPay).set(change).where(eq(shouldIncPay.shouldIncPayId, head.shouldIncPayId))
  await recountDebts(tx, debt.shouldIncPayId)
}
