import { and, desc, eq, type SQL } from 'drizzle-orm'
import type { WrittenOffBy, YsyfyjCancelRecord } from '@/api/advances'
import { ysyfyjCancel } from '../../db/advances'
import { moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { Agreed } from '../ledger'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { shownWriteOff, type WriteOffFields } from '../writeOffs'
import { payableFrom } from '../writeOffs/amounts'
import { draw } from './balance'
import { advanceScope, holdAdvance, type Advance } from './held'
import { writeOffBook, type Picked } from './sources'

const select = ({ tx, company }: Member, where: SQL): Promise<YsyfyjCancelRecord[]> =>
  tx
    .select({ ...shownWriteOff(ysyfyjCancel), ysyfyjId: ysyfyjCancel.ysyfyjId })
    .from(ysyfyjCancel)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, ysyfyjCancel.dmMoneyRateId))
    .where(and(where, eq(ysyfyjCancel.companyId, company.companyId)))
    .orderBy(desc(ysyfyjCancel.cancelRq), desc(ysyfyjCancel.cancelId))

/** What an advance was written off with, the newest first. */
export async function writeOffsOf(member: Member, ysyfyjId: number) {
  await advanceScope.find(member, ysyfyjId)
  return select(member, eq(ysyfyjCancel.ysyfyjId, ysyfyjId))
}

/** The write-off, if the member may see its advance. */
export async function findWriteOff(member: Member, cancelId: number) {
  const [found] = await select(member, eq(ysyfyjCancel.cancelId, cancelId))
  if (!found) refuse('该核销记录不存在，请刷新后再试')
  await advanceScope.find(member, found.ysyfyjId)
  return found
}

/** The write-off, if the member may change it. Until the work is done nobody else does. */
async function hold(member: Member, cancelId: number) {
  await takeBooksTurn(member)
  const found = await findWriteOff(member, cancelId)
  await holdAdvance(member, found.ysyfyjId)
  return found
}

interface Choice {
  ywType: Exclude<WrittenOffBy, 'OTHER'>
  ywId: number
}

/** Writes off as much as the chosen record has left. */
export async function writeOffWith(member: Member, ysyfyjId: number, { ywType, ywId, ...agreed }: Choice & Agreed) {
  const advance = await holdAdvance(member, ysyfyjId)
  await writeOff(member, advance, { ywType, ywId }, await writeOffBook.sourceOf(ywType).hold(member, ywId, agreed))
}

/** Writes an advance off from the side of a record that is held. */
export async function writeOff(member: Member, advance: Advance, choice: Choice, { left, ...described }: Picked) {
  const { ysyfyjId, balanceIncPay, ysyfyjYe: je, dmMoneyRateId } = advance
  // The company owes both.
  if (choice.ywType === 'BAOXIAO' && balanceIncPay === 1) refuse('预收款不能用报销单核销')
  const cancelJe = await payableFrom(member.tx, { je, dmMoneyRateId }, left)
  await writeOffBook.make(member, { ysyfyjId }, { ...choice, ...described, cancelJe: cancelJe.toFixed(2), dmMoneyRateId })
  await draw(member, ysyfyjId)
}

/** Writes off by what no other record tells of. */
export async function writeOffOtherwise(member: Member, ysyfyjId: number, fields: WriteOffFields) {
  await holdAdvance(member, ysyfyjId)
  await writeOffBook.make(member, { ysyfyjId }, { ...fields, ywType: 'OTHER', ywId: 0 })
  await draw(member, ysyfyjId)
}

export async function changeWriteOff(member: Member, cancelId: number, seenWith: number, fields: WriteOffFields) {
  const found = await hold(member, cancelId)
  if (found.ysyfyjId !== seenWith) refuse('该核销记录刚刚有变动，请刷新后再试')
  await writeOffBook.change(member, found, fields)
  await draw(member, found.ysyfyjId)
}

export async function removeWriteOff(member: Member, cancelId: number) {
  const found = await hold(member, cancelId)
  needUnchanged(member, found)
  await writeOffBook.remove(member, found)
  await draw(member, found.ysyfyjId)
}
