/*
 * Puts debt records under a common head and takes them out again. A head is a row with
 * hasChildRecord 1 whose parts name it in parentId. There is just one level: a head that is merged
 * itself hands its parts to the new one and is deleted. Both ways take the company's turn before
 * they read or change any record, then move the links, and end with recountDebts, since what a
 * head amounts to depends on its parts.
 */
import { and, eq, inArray, or } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { signOf, total } from '@/utils/decimals'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import type { Member } from '../../http/access'
import { mostPictures, mostText } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { passInvoices, passNeed } from '../invoices/links'
import { listed } from '../masterData/references'
import { picturesOf } from '../records/pictures'
import { searchText } from '../records/searchText'
import { takeBooksTurn } from '../records/turn'
import { recountDebts } from './balance'
import { debtScopes, holdDebt, type Debt } from './held'
import { needUntouched, takeDebtCode } from './records'

/** The pictures of records, each once, as far as one of them can hold them. */
const sharedPictures = (debts: Debt[]) => {
  const pics = [...new Map(debts.flatMap(({ shouldPics }) => picturesOf(shouldPics)).map((picture) => [picture.code, picture])).values()]
  return pics.length ? JSON.stringify({ pics: pics.slice(0, mostPictures) }) : ''
}

/** Notes in one, as far as there is room. */
const sharedNote = (debts: Debt[]) =>
  debts.reduce((all, { shouldZy }) => {
    // A note that already occurs somewhere in the text isn't added again. One that would make it
    // too long is left out whole, while a shorter one after it may still fit.
    const more = all.includes(shouldZy) ? all : listed([all, shouldZy])
    return more.length > mostText ? all : more
  }, '')

/** A merged record is no more: pictures and a note that only it had stay with its parts. */
async function dissolve(member: Member, { shouldIncPayId, shouldPics, shouldZy }: Debt, parts: Debt[]) {
  const { tx, userId } = member
  const known = new Set(parts.flatMap((part) => picturesOf(part.shouldPics)).map(({ code }) => code))
  const lost = picturesOf(shouldPics).filter(({ code }) => !known.has(code))
  const isLost = (note: string) => !parts.some((part) => part.shouldZy.includes(note))
  // Only the pieces that occur in no part's note are lost: with 甲、乙 on the merged record and 甲 on
  // a part, 乙 remains. It goes to the part with the shortest note.
  const note = shouldZy.split('、').filter(isLost).join('、')
  const noted = note && parts.reduce((shortest, part) => (part.shouldZy.length < shortest.shouldZy.length ? part : shortest))
  for (const part of parts) {
    const own = picturesOf(part.shouldPics)
    // This takes the pictures off `lost`, so that each goes to one part only: with three lost and
    // room for two in the first part, the next part with room gets the third.
    const more = lost.splice(0, mostPictures - own.length)
    if (!more.length && part !== noted) continue
    const kept = {
      shouldPics: more.length ? JSON.stringify({ pics: [...own, ...more] }) : part.shouldPics,
      shouldZy: part === noted ? listed([part.shouldZy, note]) : part.shouldZy,
    }
    await tx
      .update(shouldIncPay)
      .set({ ...kept, searchText: searchText(kept.shouldPics, kept.shouldZy), lastupdateUserId: userId, lastupdateTime: new Date() })
      .where(eq(shouldIncPay.shouldIncPayId, part.shouldIncPayId))
  }
  await passNeed(
    member,
    shouldIncPayId,
    parts.map((part) => part.shouldIncPayId),
  )
}

/** Of what is open, that which is due first. */
function firstDue(debts: Debt[]) {
  // The sign of the whole balance decides what counts as open: 100 and -30 make 70, so only the
  // 100 can be due. If no record with a due date qualifies, the first one given stands in.
  const sign = signOf(total(debts.map(({ shouldYe }) => shouldYe)), 0)
  const open = debts.filter(({ shouldYe, shouldRq }) => shouldRq && Number(shouldYe) * sign > 0)
  return open.sort((one, other) => (one.shouldRq! < other.shouldRq! ? -1 : 1)).at(0) ?? debts[0]
}

/**
 * Puts records of one partner under a new one, which is described as the first of them and due as early as any that is open. Merged ones
 * among them dissolve in it.
 */
export async function mergeDebts(member: Member, side: IncPay, ids: number[]) {
  const { tx, userId } = member
  if (new Set(ids).size < 2) refuse('请至少选择两条记录')
  await takeBooksTurn(member)
  const found = await debtScopes[side].holdAllForChange(member, ids)
  const first = found.find(({ shouldIncPayId }) => shouldIncPayId === ids[0])!
  const differ = (key: keyof Debt) => found.some((debt) => debt[key] !== first[key])
  if (found.some(({ parentId }) => parentId)) refuse('所选记录中有已合并到其他记录的，请先移出')
  if (differ('dmPartnerId')) refuse('只能合并同一对方单位的记录')
  if (differ('dmMoneyRateId')) refuse('只能合并同一货币单位的记录')

  const merged = found.filter(({ hasChildRecord }) => hasChildRecord)
  const dissolved = merged.map(({ shouldIncPayId }) => shouldIncPayId)
  const parts = dissolved.length ? await tx.select().from(shouldIncPay).where(inArray(shouldIncPay.parentId, dissolved)) : []
  for (const whole of merged)
    await dissolve(
      member,
      whole,
      parts.filter(({ parentId }) => parentId === whole.shouldIncPayId),
    )

  // The new row must not take over the id and times of the first. All else starts as a copy of it,
  // amounts included, until the recount at the end.
  const { shouldIncPayId: _, createTime: __, lastupdateTime: ___, ...described } = first
  // Both dates come from the same record: a due date that was already announced for it isn't taken
  // for a new one by the reminders, which compare the two.
  const { shouldRq, remindedRq } = firstDue(found)
  const shouldPics = sharedPictures([...merged, ...found, ...parts])
  const shouldZy = sharedNote([first, ...merged])
  const [head] = await tx
    .insert(shouldIncPay)
    .values({
      ...described,
      hasChildRecord: 1,
      shouldCode: await takeDebtCode(member, side),
      shouldRq,
      remindedRq,
      shouldPics,
      shouldZy,
      searchText: searchText(shouldPics, shouldZy),
      subendQtsm: listed(found.map(({ subendQtsm }) => subendQtsm)),
      createUserId: userId,
      lastupdateUserId: userId,
    })
    .returning({ shouldIncPayId: shouldIncPay.shouldIncPayId })

  const single = found.filter(({ hasChildRecord }) => !hasChildRecord).map(({ shouldIncPayId }) => shouldIncPayId)
  // With 7 on its own and 9 made of 3 and 4, the new record gets 7, 3 and 4 as its parts.
  await tx
    .update(shouldIncPay)
    .set({ parentId: head.shouldIncPayId })
    .where(or(inArray(shouldIncPay.shouldIncPayId, single), inArray(shouldIncPay.parentId, dissolved)))
  // Settlements and invoices of the dissolved records pass to the new one before the rows are
  // deleted, or they would belong to a record that is gone.
  if (dissolved.length) {
    await tx
      .update(shouldIncPayCancel)
      .set({ shouldIncPayId: head.shouldIncPayId })
      .where(inArray(shouldIncPayCancel.shouldIncPayId, dissolved))
    await passInvoices(member, { ywType: 'SHOULDINCPAY', ywId: head.shouldIncPayId }, dissolved)
    await tx.delete(shouldIncPay).where(inArray(shouldIncPay.shouldIncPayId, dissolved))
  }
  await recountDebts(tx, head.shouldIncPayId)
  return head.shouldIncPayId
}

/** Moves records out of the one that they were merged into; all of them, when none are named. Without any it is no more. */
export async function takeOut(member: Member, mergedId: number, ids?: number[]) {
  const { tx } = member
  const merged = await holdDebt(member, mergedId, 'change')
  if (!merged.hasChildRecord) refuse('该记录不是合并记录')
  await needUntouched(tx, mergedId)
  const out = await tx
    .update(shouldIncPay)
    .set({ parentId: null })
    .where(and(eq(shouldIncPay.parentId, mergedId), ids && inArray(shouldIncPay.shouldIncPayId, ids)))
    .returning()
  // Each id counts once, so [3, 4, 4] asks for two rows. An empty list matches no row and is
  // refused, unlike no list at all, which takes out every part.
  if (out.length === 0 || (ids && out.length < new Set(ids).size)) refuse('所选记录已不在该合并记录中，请刷新后再试')
  const [left] = await tx.select({ id: shouldIncPay.shouldIncPayId }).from(shouldIncPay).where(eq(shouldIncPay.parentId, mergedId)).limit(1)
  // A single part is enough to keep the merged record; only when the last one leaves do its
  // pictures and note go back.
  if (!left) {
    await dissolve(member, merged, out)
    await tx.delete(shouldIncPay).where(eq(shouldIncPay.shouldIncPayId, mergedId))
  }
  await recountDebts(tx, mergedId, ...out.map(({ shouldIncPayId }) => shouldIncPayId))
}
