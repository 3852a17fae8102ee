import { and, asc, eq, inArray, or, sql, type SQL } from 'drizzle-orm'
import type { Deductions, SettledBy, ShouldIncPayCancelRecord } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import { Exact, signOf, total } from '@/utils/decimals'
import { ysyfyj } from '../../db/advances'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { accountBalance, balanceLink } from '../../db/journal'
import { account, moneyRate, yuanId } from '../../db/masterData'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { anyEntryScope, book, classOf, type Agreed, type Entry } from '../ledger'
import { isUsedUp } from '../ledger/taken'
import { needRecords } from '../masterData/records'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { shownWriteOff, type WriteOffFields } from '../writeOffs'
import { deductions, inCurrency, payableFrom } from '../writeOffs/amounts'
import { correctBooked } from '../writeOffs/booked'
import { describe } from '../writeOffs/entries'
import { deduct, recountDebts } from './balance'
import { findDebt, holdDebt, type Debt } from './held'
import { settlementBook, sources } from './sources'

const settlement = shouldIncPayCancel

const paidInYuan = sql`select ${balanceLink.je} from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
  join ${account} on ${eq(account.accountId, accountBalance.accountId)}
  where ${and(eq(balanceLink.ywType, 'SHOULDINCPAY'), eq(balanceLink.ywId, settlement.cancelId), eq(account.dmMoneyRateId, yuanId))}
  union all select ${settlement.advanceJe} from ${ysyfyj}
  where ${and(eq(settlement.ywType, 'YSYFYJ'), eq(ysyfyj.ysyfyjId, settlement.ywId), eq(ysyfyj.dmMoneyRateId, yuanId))}`

/** In a query of settlements with what they settle: what was paid in yuan counts as these, whatever the record's currency is worth now. */
export const inYuan = sql`case ${settlement.dmMoneyRateId} when ${yuanId} then ${settlement.cancelJe}
  else coalesce(sign(${settlement.cancelJe}) * (${paidInYuan}), ${inCurrency(settlement.countedJe, shouldIncPay.dmMoneyRateId, yuanId)}) end`

/** As the app is told of them. */
export const settlementFields = {
  ...shownWriteOff(settlement),
  shouldIncPayId: settlement.shouldIncPayId,
  shouldIncPay: shouldIncPay.shouldIncPay,
  notdbCancelJe: sql<number>`${inYuan}::float8`,
}

const settlements = (tx: Db) =>
  tx
    .select({ ...settlementFields, parentId: shouldIncPay.parentId })
    .from(settlement)
    .innerJoin(shouldIncPay, eq(shouldIncPay.shouldIncPayId, settlement.shouldIncPayId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, settlement.dmMoneyRateId))

type Found = Awaited<ReturnType<typeof settlements>>[number]

const shown = ({ parentId: _, ...row }: Found): ShouldIncPayCancelRecord => row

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

/** The settlement, if the member may see its debt. */
export async function findSettlement(member: Member, cancelId: number) {
  const found = await findRow(member, cancelId)
  await findDebt(member, found.shouldIncPayId)
  return shown(found)
}

/** The settlement, if the member may change it. Until the work is done nobody else does. */
async function hold(member: Member, cancelId: number) {
  await takeBooksTurn(member)
  const found = await findRow(member, cancelId)
  await holdDebt(member, found.shouldIncPayId, 'changeSettlement')
  return found
}

type Settlement = Pick<typeof settlement.$inferInsert, 'ywType' | 'ywId'> & WriteOffFields

/** Whoever calls holds the debt. */
async function settle(member: Member, { shouldIncPayId }: Debt, given: Settlement) {
  await settlementBook.make(member, { shouldIncPayId }, given)
  await recountDebts(member.tx, shouldIncPayId)
}

const signOfDebt = ({ shouldYe, shouldJe }: Debt) => signOf(shouldYe, shouldJe)

/** What lowers a balance above 0 would raise one below. */
function needSign(sign: number, { cancelJe }: WriteOffFields, like: string) {
  if (sign * Number(cancelJe) < 0) refuse(`核销金额必须${sign > 0 ? '大' : '小'}于0，与${like}一致`)
}

/** Settles by what no other record tells of. */
export async function settleOtherwise(member: Member, debt: Debt, fields: WriteOffFields) {
  needSign(signOfDebt(debt), fields, `该记录的${Number(debt.shouldYe) ? '余额' : '金额'}`)
  await settle(member, debt, { ...fields, ywType: 'OTHER', ywId: 0 })
}

interface Choice extends Agreed {
  ywType: keyof typeof sources
  ywId: number
}

/** Settles as much of the debt as the chosen record has left. What has settled a part of a merged one can settle more of it. */
export async function settleWith(member: Member, debt: Debt, { ywType, ywId, ...agreed }: Choice) {
  const { tx, company } = member
  const own = await settlements(tx).where(
    and(eq(settlement.ywType, ywType), eq(settlement.ywId, ywId), eq(settlement.companyId, company.companyId)),
  )
  const isLinked = own.some((use) => [use.shouldIncPayId, use.parentId].includes(debt.shouldIncPayId))
  const isSpent = !debt.hasChildRecord || (ywType === 'BALANCE' && (await isUsedUp(tx, ywId)))
  if (isLinked && isSpent) refuse('已关联当前记录')
  const { left, ...described } = await sources[ywType].hold(member, ywId, agreed)
  const { dmMoneyRateId } = debt
  const sign = signOfDebt(debt)
  const open = new Exact(debt.shouldYe).times(sign)
  const covered = await payableFrom(tx, { je: open, dmMoneyRateId }, left)
  await settle(member, debt, { ...described, ywType, ywId, cancelJe: covered.times(sign).toFixed(2), dmMoneyRateId })
}

type Money = Omit<Entry, 'balanceIncPay' | 'dmPartnerId' | 'dmDeptId' | 'employeeId'>

/**
 * Books money received or paid for the debt, in its currency, and settles it therewith. What is let off adds to what was. Money that is
 * given back has a subject of its own.
 */
export async function settleByMoney(member: Member, debt: Debt, money: Money, letOff: Partial<Record<keyof Deductions, string>>) {
  const { dmMoneyRateId, dmPartnerId, dmDeptId, employeeId } = debt
  const sign = signOfDebt(debt)
  const balanceIncPay: IncPay = debt.shouldIncPay === sign ? 1 : -1
  await needRecords(member.tx, member.company.companyId, { subject: money.dmBalanceKmId })
  const dmBalanceKmId = sign > 0 ? debt.dmBalanceKmId : money.dmBalanceKmId
  if (!dmBalanceKmId) refuse(sign > 0 ? '该记录没有收支科目，请先修改并选择科目' : `请选择${classOf(balanceIncPay)}科目`)
  const entry = { ...money, balanceZy: money.balanceZy || debt.shouldZy, balanceIncPay, dmBalanceKmId, dmPartnerId, dmDeptId, employeeId }
  const ywId = await book(member, entry, { dmMoneyRateId })
  await settle(member, debt, {
    ...describe(await anyEntryScope.hold(member, ywId)),
    ywType: 'BALANCE',
    ywId,
    cancelJe: new Exact(money.balanceJe).times(sign).toFixed(2),
    dmMoneyRateId,
  })

  const added = deductions.filter((key) => Number(letOff[key] ?? 0))
  if (!added.length && !letOff.subendQtsm) return
  const sum = (key: (typeof deductions)[number]) => total([debt[key], new Exact(letOff[key] ?? 0).times(sign)]).toFixed(2)
  const sums = { subendJeMdlt: sum('subendJeMdlt'), subendJeKsxf: sum('subendJeKsxf'), subendJeQtfy: sum('subendJeQtfy') }
  await deduct(member, debt, { ...sums, subendQtsm: letOff.subendQtsm || debt.subendQtsm })
}

/** `seenWith`: the debt on whose page the settlement is changed. `withEntry`: the entry that was booked for it gets the same amount. */
export async function changeSettlement(member: Member, cancelId: number, seenWith: number, changes: WriteOffFields, withEntry: boolean) {
  const found = await hold(member, cancelId)
  if (![found.shouldIncPayId, found.parentId].includes(seenWith)) refuse('该核销记录刚刚有变动，请刷新后再试')
  needSign(found.cancelJe, changes, '原来的金额')
  if (withEntry) await correctBooked(member, cancelId, changes)
  await settlementBook.change(member, found, changes, withEntry)
  await recountDebts(member.tx, found.shouldIncPayId)
}

export async function removeSettlement(member: Member, cancelId: number) {
  const found = await hold(member, cancelId)
  needUnchanged(member, found)
  await settlementBook.remove(member, found)
  await recountDebts(member.tx, found.shouldIncPayId)
}

const by = ({ company }: Member, ywType: SettledBy, ywIds: number[]) =>
  and(eq(settlement.companyId, company.companyId), eq(settlement.ywType, ywType), inArray(settlement.ywId, ywIds))

/** What records have settled is settled by another one, in which they end. */
export const passSettlements = (
  member: Member,
  ywType: SettledBy,
  ywIds: number[],
  record: Pick<typeof settlement.$inferInsert, 'ywId' | 'ywTitle'> & { advanceJe?: SQL },
) =>
  member.tx
    .update(settlement)
    .set(record)
    .where(by(member, ywType, ywIds))
