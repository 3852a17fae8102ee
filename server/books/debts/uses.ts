import { and, eq } from 'drizzle-orm'
import { converted } from '@/utils/decimals'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import type { Advance } from '../advances/held'
import { refuseUsed } from '../ledger/uses'
import { rateOf } from '../writeOffs/amounts'

/** An advance has settled no debt, or the user was told of it and goes on. */
export async function needUnsettled({ tx }: Member, { ysyfyjId, dmMoneyRateId }: Advance, isForce: boolean) {
  if (isForce) return
  const { ywType, ywId, cancelJe } = shouldIncPayCancel
  const uses = await tx
    .select({ cancelJe, rate: moneyRate.lastMoneyRate, side: shouldIncPay.shouldIncPay, code: shouldIncPay.shouldCode })
    .from(shouldIncPayCancel)
    .innerJoin(shouldIncPay, eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, shouldIncPayCancel.dmMoneyRateId))
    .where(and(eq(ywType, 'YSYFYJ'), eq(ywId, ysyfyjId)))
  if (uses.length === 0) return
  const own = await rateOf(tx, dmMoneyRateId)
  refuseUsed(
    uses.map(({ cancelJe, rate, side, code }) => ({
      je: Number(converted(cancelJe, rate, own)),
      title: side === 1 ? '应收' : '应付',
      code,
    })),
  )
}
