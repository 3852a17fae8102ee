import { and, eq, sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { ysyfyj } from '../../db/advances'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import type { Advance } from '../advances/held'
import { needAgreed, type Agreed } from '../ledger/uses'
import { inCurrency } from '../writeOffs/amounts'

const { advanceJe, cancelJe, dmMoneyRateId } = shouldIncPayCancel
/** Debts below 0 take of advances, too. */
const settledJe = sql`abs(${cancelJe})`
const ofAdvance = (value: AnyPgColumn) => sql`(select ${value} from ${ysyfyj} where ${eq(ysyfyj.ysyfyjId, shouldIncPayCancel.ywId)})`

/** In a change of settlements made with advances whose currency has changed: what they take of them, by the rates of now. */
export const takenAnew = inCurrency(settledJe, dmMoneyRateId, ofAdvance(ysyfyj.dmMoneyRateId))

const all = sql`(${ofAdvance(ysyfyj.ysyfyjYe)} + coalesce(${advanceJe}, 0))`

/** What new and changed settlements take of their advances: if it comes to all that is left, to the cent, all. */
export const takenOfAdvance = sql`case ${settledJe} when ${inCurrency(all, ofAdvance(ysyfyj.dmMoneyRateId), dmMoneyRateId)} then ${all} else ${takenAnew} end`

/** An advance has settled no debt, or the user has agreed to that. */
export async function needUnsettled({ tx }: Member, { ysyfyjId }: Advance, agreed: Agreed) {
  const { ywType, ywId } = shouldIncPayCancel
  const uses = await tx
    .select({ je: sql<number>`${advanceJe}::float8`, side: shouldIncPay.shouldIncPay, code: shouldIncPay.shouldCode })
    .from(shouldIncPayCancel)
    .innerJoin(shouldIncPay, eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId))
    .where(and(eq(ywType, 'YSYFYJ'), eq(ywId, ysyfyjId)))
  needAgreed(
    uses.map(({ side, ...use }) => ({ ...use, title: side === 1 ? '应收' : '应付' })),
    agreed,
  )
}
