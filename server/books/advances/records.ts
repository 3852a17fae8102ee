/*
 * Creates opening advances, changes advances and sets their deductions. The balance isn't worked
 * out here: each of these writes ends with `recountAdvances`. Changes start with `holdAdvance`,
 * whose result serves as the state before, for telling what is different and whether the user has
 * seen the current balance.
 */
import { eq } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import { yuanId } from '../../db/masterData'
import type { Member } from '../../http/access'
import { today } from '../../time'
import { passSettlements } from '../debts/settlements'
import { takenAnew } from '../debts/uses'
import { needReferences } from '../masterData/references'
import { nextCode, takeCode } from '../records/codes'
import { searchText } from '../records/searchText'
import { needUnchanged } from '../records/unchanged'
import { deducted, deductions, needSeen, type Deducted } from '../writeOffs/amounts'
import { takeAlong } from '../writeOffs/along'
import { asSettling, recountAdvances } from './balance'
import { holdAdvance, type Advance } from './held'

type Row = typeof ysyfyj.$inferInsert

/** An advance as the forms give it. */
type AdvanceFields = Pick<
  Row,
  'ywjyRq' | 'ysyfyjTypeId' | 'dmPartnerId' | 'employeeId' | 'dmProjectId' | 'dmDeptId' | 'ysyfyjZy' | 'ysyfyjPics'
> & {
  /** Left out: that which it has, or the next one. */
  ysyfyjCode?: string
  /** These two count for opening records: of others the entries say them. */
  ysyfyjJe?: string
  dmMoneyRateId?: number
}

/**
 * Narrows the numbering to one side. The number shown beforehand and the one really taken both go
 * by it, so they have to keep sharing it.
 */
const ofSide = (side: IncPay) => eq(ysyfyj.balanceIncPay, side)

/** The number that the next advance of a side gets. */
export const nextAdvanceCode = (member: Member, side: IncPay) => nextCode(member, ysyfyj, ofSide(side))
const takeAdvanceCode = (member: Member, side: IncPay) => takeCode(member, ysyfyj, ofSide(side))

const searched = ({ ysyfyjZy, ysyfyjPics }: Pick<Row, 'ysyfyjZy' | 'ysyfyjPics'>) => searchText(ysyfyjPics, ysyfyjZy)

/** The day on which something was deducted last. */
function daysOf(now: Deducted, before: Advance) {
  // Compared as numbers, because '5' and '5.00' are the same amount but different texts.
  const isSame = deductions.every((key) => Number(now[key]) === Number(before[key]))
  if (isSame) return {}
  // Going from 0 to 3.00 sets today, and going back to 0 clears the day. If only the note changes,
  // the empty object above leaves the day alone.
  return { subendRq: deducted(now).isZero() ? null : today() }
}

/** What was there before the books, without entries. */
export async function createOpeningAdvance(member: Member, balanceIncPay: IncPay, { ysyfyjCode, ...fields }: AdvanceFields) {
  const { tx, userId, company } = member
  await needReferences(tx, company.companyId, [fields])
  // An empty code takes the next number of the side, and a currency that is missing or 0 becomes
  // yuan. The balance of '0' only fills the column until the recount below.
  const [{ ysyfyjId }] = await tx
    .insert(ysyfyj)
    .values({
      ...fields,
      balanceIncPay,
      initYsyfyj: 1,
      companyId: company.companyId,
      ysyfyjCode: ysyfyjCode || (await takeAdvanceCode(member, balanceIncPay)),
      dmMoneyRateId: fields.dmMoneyRateId || yuanId,
      ysyfyjJe: fields.ysyfyjJe ?? '0',
      ysyfyjYe: '0',
      searchText: searched(fields),
      createUserId: userId,
      lastupdateUserId: userId,
    })
    .returning({ ysyfyjId: ysyfyj.ysyfyjId })
  await recountAdvances(member, ysyfyjId)
  return ysyfyjId
}

/**
 * `along`: what goes along with another customer. `seen`: its balance when the user looked at it, which counts for another amount.
 */
export async function changeAdvance(
  member: Member,
  ysyfyjId: number,
  { ysyfyjJe, dmMoneyRateId, ysyfyjCode, ...fields }: AdvanceFields,
  along: readonly string[],
  seen: string | undefined,
) {
  const { tx, userId, company } = member
  const before = await holdAdvance(member, ysyfyjId)
  // For an advance that isn't an opening record this stays empty, so an amount or currency that
  // was sent along is dropped. A currency of 0 means yuan, while one left out stays undefined and
  // changes nothing.
  const typed = before.initYsyfyj ? { ysyfyjJe, dmMoneyRateId: dmMoneyRateId === 0 ? yuanId : dmMoneyRateId } : {}
  // An amount left out is compared with itself and so is no change, nor is '100' in place of
  // '100.00'.
  const isRevalued = Number(typed.ysyfyjJe ?? before.ysyfyjJe) !== Number(before.ysyfyjJe)
  const hasOtherCurrency = (typed.dmMoneyRateId ?? before.dmMoneyRateId) !== before.dmMoneyRateId
  // Only another amount or currency depends on the balance that the user saw; a new text or
  // project goes through without it.
  if (isRevalued || hasOtherCurrency) needSeen(seen, before.ysyfyjYe)
  needUnchanged(member, before)
  await needReferences(tx, company.companyId, [fields, { dmMoneyRateId }])
  // Comes before the update, while the row still has its former references.
  await takeAlong(member, { ywType: 'YSYFYJ', ywId: ysyfyjId }, along, fields)
  await tx
    .update(ysyfyj)
    .set({
      ...fields,
      ...typed,
      ysyfyjCode: ysyfyjCode || before.ysyfyjCode,
      searchText: searched(fields),
      lastupdateUserId: userId,
      lastupdateTime: new Date(),
    })
    .where(eq(ysyfyj.ysyfyjId, ysyfyjId))
  // What was counted under the former currency is cleared before the recount at the end.
  if (hasOtherCurrency) await tx.update(ysyfyjCancel).set({ countedJe: null }).where(eq(ysyfyjCancel.ysyfyjId, ysyfyjId))
  // The advance is given here as both the old and the new one: nothing moves, but its settlements
  // are passed its present code and fields. `advanceJe` is added only with another currency.
  await passSettlements(member, 'YSYFYJ', [ysyfyjId], {
    ...asSettling({ ysyfyjId, ysyfyjCode: ysyfyjCode || before.ysyfyjCode, ...fields }),
    ...(hasOtherCurrency && { advanceJe: takenAnew }),
  })
  await recountAdvances(member, ysyfyjId)
}

/**
 * Replaces the deductions and doesn't add to them: 5.00 after 3.00 leaves 5.00. The parameter
 * hides the imported list of the same name, which `daysOf` still uses.
 */
export async function deduct(member: Member, ysyfyjId: number, deductions: Deducted & { subendQtsm: string }, seen?: string) {
  const before = await holdAdvance(member, ysyfyjId)
  needSeen(seen, before.ysyfyjYe)
  await member.tx
    .update(ysyfyj)
    .set({ ...deductions, ...daysOf(deductions, before), lastupdateUserId: member.userId, lastupdateTime: new Date() })
    .where(eq(ysyfyj.ysyfyjId, ysyfyjId))
  await recountAdvances(member, ysyfyjId)
}
