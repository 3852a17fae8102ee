/*
 * Creates, changes and deletes single receivables and payables from what the forms give. The
 * form's fields are a subset of the row; side, company, links to merged records and balances are
 * set here or elsewhere and can't come in with them. Changing and deleting begin with holdDebt,
 * which takes the turn, locks the record and checks the right, so that all later checks see a
 * state nobody else alters. Creating and changing end with recountDebts, as the balance follows
 * from the amount and the settlements.
 */
import { eq } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { yuanId } from '../../db/masterData'
import type { Db } from '../../db/db'
import type { deductionColumns } from '../../db/writeOffs'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { needUnlinked } from '../records/linked'
import { classOf } from '../ledger'
import { needReferences } from '../masterData/references'
import { needSubjectsOf } from '../masterData/subjects'
import { people } from '../people/companyUsers'
import { creatorOf } from '../records/creator'
import { nextCode, takeCode } from '../records/codes'
import { searchText } from '../records/searchText'
import { needUnchanged } from '../records/unchanged'
import { outdateDebts } from '../reports/outdated'
import { needSeen } from '../writeOffs/amounts'
import { takeAlong } from '../writeOffs/along'
import { recountDebts } from './balance'
import { holdDebt, type Debt } from './held'

type Row = typeof shouldIncPay.$inferInsert

/** What follows from other things than the form. */
type Kept =
  | 'shouldIncPayId'
  | 'companyId'
  | 'shouldIncPay'
  | 'parentId'
  | 'hasChildRecord'
  | 'settledJe'
  | 'settledByParentJe'
  | 'shouldYe'
  | keyof ReturnType<typeof deductionColumns>
  | 'remindedRq'
  | 'searchText'
  | 'lastupdateUserId'
  | 'lastupdateTime'
  | 'createTime'

/** A record as the forms give it. */
export type DebtFields = Partial<Pick<Row, 'createUserId' | 'dmMoneyRateId'>> & Omit<Row, Kept | 'createUserId' | 'dmMoneyRateId'>

const ofSide = (side: IncPay) => eq(shouldIncPay.shouldIncPay, side)

/** The number that the next record of a side gets. */
export const nextDebtCode = (member: Member, side: IncPay) => nextCode(member, shouldIncPay, ofSide(side))
export const takeDebtCode = (member: Member, side: IncPay) => takeCode(member, shouldIncPay, ofSide(side))

/**
 * Checks what the fields refer to within the company, and their subjects against the class that
 * belongs to the side.
 */
async function needParts({ tx, company }: Member, side: IncPay, fields: DebtFields) {
  await needReferences(tx, company.companyId, [fields])
  await needSubjectsOf(tx, classOf(side), [fields])
}

const searched = ({ shouldZy, shouldPics }: DebtFields) => searchText(shouldPics, shouldZy)

export async function createDebt(member: Member, side: IncPay, fields: DebtFields) {
  const { tx, userId, company } = member
  await needParts(member, side, fields)
  // Nothing is settled yet, so the whole amount is open. A code is only taken when the form leaves
  // it empty, and the currency falls back to yuan.
  const [{ shouldIncPayId }] = await tx
    .insert(shouldIncPay)
    .values({
      ...fields,
      shouldIncPay: side,
      companyId: company.companyId,
      shouldCode: fields.shouldCode || (await takeDebtCode(member, side)),
      dmMoneyRateId: fields.dmMoneyRateId || yuanId,
      shouldYe: fields.shouldJe,
      searchText: searched(fields),
      createUserId: await creatorOf(member, fields.createUserId, userId),
      lastupdateUserId: userId,
    })
    .returning({ shouldIncPayId: shouldIncPay.shouldIncPayId })
  await recountDebts(tx, shouldIncPayId)
  return shouldIncPayId
}

/**
 * Changes a record to what `fieldsOf` makes of it. `along`: what goes along with a new customer or subject. `seen`: its balance
 * when the user looked at it, which counts for another amount.
 */
export async function changeDebt(
  member: Member,
  shouldIncPayId: number,
  fieldsOf: (before: Debt) => Promise<DebtFields>,
  along: readonly string[],
  seen: string | undefined,
) {
  const { tx, userId } = member
  const before = await holdDebt(member, shouldIncPayId, 'change')
  // The new fields are made from the record as it is held, not from an earlier reading that may be
  // out of date.
  const fields = await fieldsOf(before)
  await needParts(member, before.shouldIncPay, fields)
  const dmMoneyRateId = fields.dmMoneyRateId || before.dmMoneyRateId
  const isMerged = before.parentId || before.hasChildRecord
  const hasOtherCurrency = dmMoneyRateId !== before.dmMoneyRateId
  // The parts and their head share one currency, as mergeDebts demands; a change on one of them
  // would make their sum meaningless.
  if (isMerged && hasOtherCurrency) refuse('已合并的记录不能修改货币单位')
  // That of a merged record is the sum of its children's.
  const shouldJe = before.hasChildRecord ? before.shouldJe : fields.shouldJe
  // Amounts are compared as numbers, so '100' over '100.00' is no change and needs no look at the
  // balance. A merged record keeps its own amount and currency and so never gets here.
  if (hasOtherCurrency || Number(shouldJe) !== Number(before.shouldJe)) needSeen(seen, before.shouldYe)
  needUnchanged(member, before)
  await takeAlong(member, { ywType: 'SHOULDINCPAY', ywId: shouldIncPayId }, along, fields)
  await tx
    .update(shouldIncPay)
    .set({
      ...fields,
      shouldJe,
      dmMoneyRateId,
      shouldCode: fields.shouldCode || before.shouldCode,
      searchText: searched(fields),
      createUserId: await creatorOf(member, fields.createUserId, before.createUserId),
      lastupdateUserId: userId,
      lastupdateTime: new Date(),
    })
    .where(eq(shouldIncPay.shouldIncPayId, shouldIncPayId))
  // What each settlement counted for was in the old currency, so it is cleared before the recount,
  // which would otherwise mix the two.
  if (hasOtherCurrency)
    await tx.update(shouldIncPayCancel).set({ countedJe: null }).where(eq(shouldIncPayCancel.shouldIncPayId, shouldIncPayId))
  await recountDebts(tx, shouldIncPayId)
  await outdateDebts(tx, before.companyId, [before])
}

/** Refuses a record with settlements or invoices of its own. */
export async function needUntouched(tx: Db, shouldIncPayId: number) {
  const [settled] = await tx
    .select({ cancelId: shouldIncPayCancel.cancelId })
    .from(shouldIncPayCancel)
    .where(eq(shouldIncPayCancel.shouldIncPayId, shouldIncPayId))
    .limit(1)
  if (settled) refuse('该记录已有核销，请先移除核销记录')
  await needUnlinked(tx, { ywType: 'SHOULDINCPAY', ywId: shouldIncPayId })
}

export async function removeDebt(member: Member, shouldIncPayId: number) {
  const { tx } = member
  const debt = await holdDebt(member, shouldIncPayId, 'change')
  needUnchanged(member, debt)
  const { parentId, hasChildRecord } = debt
  // A part has to leave its merged record before it can be deleted. The refusal names who made
  // that record, so that the user knows whom to turn to.
  if (parentId) {
    // Who sees but his own records doesn't see the merged one, and has to ask.
    const [merged] = await tx.select().from(shouldIncPay).where(eq(shouldIncPay.shouldIncPayId, parentId))
    const { userName } = (await people(tx, debt.companyId))(merged.createUserId)
    refuse(`该记录已由${userName}合并到其他记录中，请先移出`)
  }
  if (hasChildRecord) refuse('该记录由多条记录合并而成，请先取消合并')
  await needUntouched(tx, shouldIncPayId)
  await tx.delete(shouldIncPay).where(eq(shouldIncPay.shouldIncPayId, shouldIncPayId))
  // The row is gone by now, so the reports are told with the copy that was read when it was held.
  await outdateDebts(tx, debt.companyId, [debt])
}
