import { and, eq, sql } from 'drizzle-orm'
import { ysyfyj } from '../../db/advances'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import type { Advance } from '../advances/held'
import { refuseUsed } from '../ledger/uses'
import { inCurrency } from '../writeOffs/amounts'

/** In a change of settlements made with advances: what they take of them, by the rates of now. */
export const takenOfAdvance = inCurrency(
  shouldIncPayCancel.cancelJe,
  shouldIncPayCancel.dmMoneyRateId,
  sql`(select ${ysyfyj.dmMoneyRateId} from ${ysyfyj} where ${eq(ysyfyj.ysyfyjId, shouldIncPayCancel.ywId)})`,
)

/** An advance has settled no debt, or the user was told of it and goes on. */
export async function needUnsettled({ tx }: Member, { ysyfyjId }: Advance, isForce: boolean) {
  if (isForce) return
  const { ywType, ywId, advanceJe } = shouldIncPayCancel
  const uses = await tx
    .select({ je: sql<number>`${advanceJe}::float8`, side: shouldIncPay.shouldIncPay, code: shouldIncPay.shouldCode })
    .from(shouldIncPayCancel)
    .innerJoin(shouldIncPay, eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId))
    .where(and(eq(ywType, 'YSYFYJ'), eq(ywId, ysyfyjId)))
  if (uses.length) refuseUsed(uses.map(({ side, ...use }) => ({ ...use, title: side === 1 ? '应收' : '应付' })))
}
