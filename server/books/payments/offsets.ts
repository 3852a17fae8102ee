/*
 * Sets advances off against an expense claim, takes them back, and lists what is set off. Both
 * changes hold the claim before the advance and look up the existing write-offs only under those
 * holds, so the checks and the change see the same state. The write-off rows are the shared
 * record: adding and removing change them, and the list sums them up.
 */
import { inArray, sql } from 'drizzle-orm'
import type { CnfkAdvances } from '@/api/claims'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { draw } from '../advances/balance'
import { advanceScope } from '../advances/held'
import { advancePage } from '../advances/rows'
import { writeOffBook } from '../advances/sources'
import { writeOff } from '../advances/writeOffs'
import { needUnsettled } from '../debts/uses'
import type { Agreed } from '../ledger'
import { holdClaimToOffset, offsetsOf } from './openClaim'

/** Advances that are set off against a claim. */

interface PickedAdvance extends Agreed {
  ysyfyjId: number
}

export async function offsetAdvance(member: Member, baoxiaoId: number, { ysyfyjId, ...agreed }: PickedAdvance) {
  const claim = await holdClaimToOffset(member, baoxiaoId)
  const advance = await advanceScope.hold(member, ysyfyjId)
  if ((await offsetsOf(member, baoxiaoId, ysyfyjId)).length) refuse('已关联当前记录')
  await needUnsettled(member, advance, agreed)
  // The held claim goes along with its title, its day and the part that nothing covers yet.
  await writeOff(member, advance, { ywType: 'BAOXIAO', ywId: baoxiaoId }, claim)
}

export async function returnAdvance(member: Member, baoxiaoId: number, ysyfyjId: number) {
  await holdClaimToOffset(member, baoxiaoId)
  await advanceScope.hold(member, ysyfyjId)
  const offsets = await offsetsOf(member, baoxiaoId, ysyfyjId)
  if (offsets.length === 0) refuse('该预付已移出，请刷新后再试')
  for (const offset of offsets) await writeOffBook.remove(member, offset)
  // Once is enough, after the loop, when none of the removed write-offs is left to be counted.
  await draw(member, ysyfyjId)
}

/** Those that the member may see, and what of each was set off, in its own currency. */
export async function offsetAdvances(member: Member, baoxiaoId: number): Promise<CnfkAdvances> {
  const offsets = await offsetsOf(member, baoxiaoId)
  // One advance can have several write-offs with the claim, but is to be listed once.
  const ids = [...new Set(offsets.map(({ ysyfyjId }) => ysyfyjId))]
  if (ids.length === 0) return { ysyfyjList: [], ysyfyjCancelMap: {} }
  const { data } = await advancePage(member, inArray(ysyfyj.ysyfyjId, ids), { startLimit: 0, countLimit: 500 })
  const shown = data.map(({ ysyfyjId }) => ysyfyjId)
  // Sums only write-offs of advances on the page, so the map tells nothing of hidden ones. Rows of
  // 30 and 20.5 for advance 7 give { 7: { cancelJe: 50.5 } }; the cast yields a number where the
  // driver would return a numeric sum as text.
  const sums = await member.tx
    .select({ ysyfyjId: ysyfyjCancel.ysyfyjId, cancelJe: sql<number>`sum(${ysyfyjCancel.countedJe})::float8` })
    .from(ysyfyjCancel)
    .where(
      inArray(
        ysyfyjCancel.cancelId,
        offsets.filter(({ ysyfyjId }) => shown.includes(ysyfyjId)).map(({ cancelId }) => cancelId),
      ),
    )
    .groupBy(ysyfyjCancel.ysyfyjId)
  return { ysyfyjList: data, ysyfyjCancelMap: Object.fromEntries(sums.map(({ ysyfyjId, cancelJe }) => [ysyfyjId, { cancelJe }])) }
}
