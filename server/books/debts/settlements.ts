import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import type { Deductions, ShouldIncPayCancelRecord, UsedElsewhere } from '@/api/debts'
import { shownTime } from '../../db/columns'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { moneyRate } from '../../db/masterData'
import type { Db } from '../../db/open'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { book, type Entry } from '../ledger'
import { converted, Exact, total } from '../ledger/currencies'
import { takeTurn } from '../records/turn'
import { deductions } from '../writeOffs/amounts'
import { deduct, recount } from './balance'
import { holdDebt, type Debt } from './held'
import { sourceOf, sources } from './sources'

const settlement = shouldIncPayCancel

/** As the app is told of them. */
export const settlementFields = {
  cancelId: settlement.cancelId,
  shouldIncPayId: settlement.shouldIncPayId,
  shouldIncPay: shouldIncPay.shouldIncPay,
  ywType: settlement.ywType,
  ywId: settlement.ywId,
  ywTitle: settlement.ywTitle,
  cancelRq: settlement.cancelRq,
  cancelJe: sql<number>`${settlement.cancelJe}::float8`,
  dmMoneyRateId: settlement.dmMoneyRateId,
  notdbMoneyRate: moneyRate.lastMoneyRate,
  notdbMoneyJldw: moneyRate.moneyJldw,
  cancelBz: settlement.cancelBz,
  cancelPics: settlement.cancelPics,
  createTime: shownTime(settlement.createTime),
  lastupdateUserid: settlement.lastupdateUserId,
  lastupdateTime: shownTime(settlement.lastupdateTime),
}

const settlements = (tx: Db) =>
  tx
    .select({ ...settlementFields, parentId: shouldIncPay.parentId, shouldCode: shouldIncPay.shouldCode })
    .from(settlement)
    .innerJoin(shouldIncPay, eq(shouldIncPay.shouldIncPayId, settlement.shouldIncPayId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, settlement.dmMoneyRateId))

type Found = Awaited<ReturnType<typeof settlements>>[number]

const shown = ({ parentId: _, shouldCode: __, ...row }: Found): ShouldIncPayCancelRecord => row

/** What settles a debt, in the order of the days; of a merged one also what settles its children. */
export async function settlementsOf(tx: Db, shouldIncPayId: number) {
  const family = tx
    .select({ id: shouldIncPay.shouldIncPayId })
    .from(shouldIncPay)
    .where(or(eq(shouldIncPay.shouldIncPayId, shouldIncPayId), eq(shouldIncPay.parentId, shouldIncPayId)))
  const found = await settlements(tx)
    .where(inArray(settlement.shouldIncPayId, family))
    .orderBy(asc(settlement.cancelRq), asc(settlement.cancelId))
  return found.map(shown)
}

async function findRow({ tx, company }: Member, cancelId: number) {
  const [found] = await settlements(tx).where(and(eq(settlement.cancelId, cancelId), eq(settlement.companyId, company.companyId)))
  return found ?? refuse('该核销记录不存在，请刷新后再试')
}

export const findSettlement = async (member: Member, cancelId: number) => shown(await findRow(member, cancelId))

/** The settlement with its debt, if the member may change them. Until the work is done nobody else does. */
async function hold(member: Member, cancelId: number) {
  await takeTurn(member)
  const found = await findRow(member, cancelId)
  await holdDebt(member, found.shouldIncPayId, 'changeSettlement')
  return found
}

type Settlement = Pick<
  typeof settlement.$inferInsert,
  'ywType' | 'ywId' | 'ywTitle' | 'cancelRq' | 'cancelJe' | 'dmMoneyRateId' | 'cancelBz' | 'cancelPics'
>

/** Whoever calls holds the debt. */
export async function settle(member: Member, { shouldIncPayId }: Debt, given: Settlement) {
  const { tx, userId, company } = member
  const [{ cancelId }] = await tx
    .insert(settlement)
    .values({ ...given, shouldIncPayId, companyId: company.companyId, createUserId: userId, lastupdateUserId: userId })
    .returning({ cancelId: settlement.cancelId })
  await sources[given.ywType]?.keep(member, given.ywId, cancelId)
  await recount(tx, shouldIncPayId)
}

interface Choice extends Pick<Settlement, 'ywType' | 'ywId'> {
  /** Although it settles others already. */
  isForce: boolean
}

/** Settles as much of the debt as the chosen record has left. */
export async function settleWith(member: Member, debt: Debt, { ywType, ywId, isForce }: Choice) {
  const { tx, company } = member
  const { left, rate, ywTitle, cancelRq } = await sourceOf(ywType).hold(member, ywId)
  const uses = await settlements(tx).where(
    and(eq(settlement.ywType, ywType), eq(settlement.ywId, ywId), eq(settlement.companyId, company.companyId)),
  )
  if (uses.some((use) => [use.shouldIncPayId, use.parentId].includes(debt.shouldIncPayId))) refuse('已关联当前记录')
  if (uses.length && !isForce) refuse(`(-1)${JSON.stringify(usedElsewhere(uses, rate))}`)

  const used = total(uses.map(({ cancelJe, notdbMoneyRate }) => new Exact(cancelJe).times(notdbMoneyRate)))
  const [own] = await tx.select().from(moneyRate).where(eq(moneyRate.dmMoneyRateId, debt.dmMoneyRateId))
  const cancelJe = Exact.min(debt.shouldYe, left(used).div(own.lastMoneyRate)).toFixed(2)
  if (Number(cancelJe) <= 0) refuse('没有可核销的金额')
  await settle(member, debt, { ywType, ywId, ywTitle, cancelRq, cancelJe, dmMoneyRateId: debt.dmMoneyRateId })
}

/** Amounts are in the currency of the chosen record, so that they can be added up. */
const usedElsewhere = (uses: Found[], rate: number): UsedElsewhere => ({
  message: '所选记录已用于核销',
  entity: uses.map(({ cancelJe, notdbMoneyRate, shouldIncPay, shouldCode }) => ({
    cancelJe: Number(converted(cancelJe, notdbMoneyRate, rate)),
    mainShouldIncPay: { nodbIncPayTitle: shouldIncPay === 1 ? '应收' : '应付', shouldCode },
  })),
})

type Money = Omit<Entry, 'balanceIncPay' | 'dmBalanceKmId' | 'dmPartnerId' | 'dmDeptId' | 'employeeId'>

/** Books money received or paid for the debt, in its currency, and settles it therewith. What is let off adds to what was. */
export async function settleByMoney(member: Member, debt: Debt, money: Money, letOff: Partial<Record<keyof Deductions, string>>) {
  const { shouldIncPay: balanceIncPay, dmMoneyRateId, dmBalanceKmId, dmPartnerId, dmDeptId, employeeId } = debt
  if (!dmBalanceKmId) refuse('该记录没有收支科目，请先修改并选择科目')
  const entry = { ...money, balanceZy: money.balanceZy || debt.shouldZy, balanceIncPay, dmBalanceKmId, dmPartnerId, dmDeptId, employeeId }
  const ywId = await book(member, entry, { dmMoneyRateId })
  const { ywTitle, cancelRq } = await sourceOf('BALANCE').hold(member, ywId)
  await settle(member, debt, { ywType: 'BALANCE', ywId, ywTitle, cancelRq, cancelJe: money.balanceJe, dmMoneyRateId })

  const added = deductions.filter((key) => Number(letOff[key] ?? 0))
  if (!added.length && !letOff.subendQtsm) return
  const sum = (key: (typeof deductions)[number]) => total([debt[key], letOff[key] ?? 0]).toFixed(2)
  const sums = { subendJeMdlt: sum('subendJeMdlt'), subendJeKsxf: sum('subendJeKsxf'), subendJeQtfy: sum('subendJeQtfy') }
  await deduct(member.tx, debt, { ...sums, subendQtsm: letOff.subendQtsm || debt.subendQtsm })
}

type Changes = Omit<Settlement, 'ywType' | 'ywId'>

/** `seenWith`: the debt on whose page the settlement is changed. */
export async function changeSettlement(member: Member, cancelId: number, seenWith: number, { ywTitle, cancelRq, ...changes }: Changes) {
  const { tx, userId } = member
  const { shouldIncPayId, parentId, ywType } = await hold(member, cancelId)
  if (![shouldIncPayId, parentId].includes(seenWith)) refuse('该核销记录刚刚有变动，请刷新后再试')
  if (ywType === 'OTHER' && !ywTitle) refuse('核销标题不能为空')
  await tx
    .update(settlement)
    // What another record settles has its day and its title.
    .set({ ...changes, ...(ywType === 'OTHER' && { ywTitle, cancelRq }), lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(eq(settlement.cancelId, cancelId))
  await recount(tx, shouldIncPayId)
}

/** What it was settled with stays, and can settle others. */
export async function removeSettlement(member: Member, cancelId: number) {
  const { shouldIncPayId, ywType, ywId } = await hold(member, cancelId)
  await sources[ywType]?.release(member, ywId, cancelId)
  await member.tx.delete(settlement).where(eq(settlement.cancelId, cancelId))
  await recount(member.tx, shouldIncPayId)
}
