import { and, eq, sql } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { shenpi, shenpiLog, shenpiStep } from '../../db/approvals'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { readConfig } from '../config/documents'
import { allAgreed, objections } from './chain'
import {
  approvalOf,
  backToSubmitter,
  endEvent,
  holdApproval,
  holdAsSubmitter,
  isDecision,
  isOwn,
  outOfTurn,
  standingLog,
  undoSince,
  type Approval,
  type Step,
} from './held'
import { kinds, type Submitted } from './kinds'

/** How an approval goes from one hand to the next. Every event is here, and each ends in `endEvent`. */

type Logged = Pick<typeof shenpiLog.$inferInsert, 'operStatus' | 'operSm' | 'stepId'>

const note = ({ tx, userId }: Member, { shenpiId }: Approval, entry: Logged) =>
  tx.insert(shenpiLog).values({ shenpiId, operUserid: userId, ...entry })

const nextOf = ({ steps }: Approval) => steps.find(({ operStatus }) => operStatus !== 4)

export const passToCashier = ({ tx }: Member, { ywType, ywId }: Submitted) =>
  tx.update(kinds[ywType].table).set({ handedTime: new Date(), lastupdateTime: new Date() }).where(eq(kinds[ywType].id, ywId))

async function complete(member: Member, approval: Approval) {
  await endEvent(member, approval, 4)
  await passToCashier(member, approval)
}

/** "yes": the submitter hands it to an approver, or the approver who holds it agrees. */
export async function sayYes(member: Member, shenpiId: number) {
  const approval = await holdApproval(member, shenpiId)
  const { holder, steps, kind, ywUserid } = approval
  // Since the chain was built, an approver may have left or lost the right.
  const objectionTo = await objections(member, ywUserid)
  if (!holder) {
    if (!approval.isOpen || !(await isOwn(member, approval))) outOfTurn()
    const next = nextOf(approval) ?? refuse('所有审批人都已同意，请点击审批完成')
    const objection = objectionTo(next.operUserid)
    if (objection) refuse(objection)
    await note(member, approval, { operStatus: 1 })
    return endEvent(member, approval, 1, next)
  }
  await decide(member, approval, 4)
  holder.operStatus = 4
  if (holder.isAutoFinishSp && holder === steps.at(-1) && allAgreed(approval)) return complete(member, approval)
  const next = kind.passesOn ? nextOf(approval) : undefined
  return next && !objectionTo(next.operUserid) ? endEvent(member, approval, 1, next) : endEvent(member, approval, 0)
}

async function decide(member: Member, approval: Approval, operStatus: 2 | 4 | 8, operSm = '') {
  const { holder, ywUserid } = approval
  // Accounts that became one can have submitter and approver in one person.
  if (holder?.operUserid !== member.userId || ywUserid === member.userId) return outOfTurn()
  await note(member, approval, { operStatus, operSm, stepId: holder.stepId })
  // What was returned will be put to the same approver again.
  if (operStatus === 2) return
  await member.tx.update(shenpiStep).set({ operStatus, operSm, operTime: new Date() }).where(eq(shenpiStep.stepId, holder.stepId))
}

export async function sayNo(member: Member, shenpiId: number, opinion: string) {
  const approval = await holdApproval(member, shenpiId)
  await decide(member, approval, 8, opinion || refuse('不同意时，审批意见必须填写！'))
  await endEvent(member, approval, 8)
}

export async function giveBack(member: Member, shenpiId: number, opinion: string) {
  const approval = await holdApproval(member, shenpiId)
  await decide(member, approval, 2, opinion || refuse('退回时，审批意见必须填写！'))
  await endEvent(member, approval, 0)
}

export async function finish(member: Member, shenpiId: number) {
  const approval = await holdAsSubmitter(member, shenpiId)
  if (!allAgreed(approval)) refuse('还有审批人没有同意')
  await complete(member, approval)
}

export async function cancel(member: Member, shenpiId: number) {
  await endEvent(member, await holdAsSubmitter(member, shenpiId), 9)
}

/** What of the caller's the approval can be taken back to: the submitter's hands, the step that he decided last, or nothing. */
export async function wayBack(member: Member, approval: Approval): Promise<'submitter' | { step: Step; logId: number } | undefined> {
  const { tx, company, userId } = member
  const { holder, spStatus, steps, preOperTime } = approval
  if (holder && (await isOwn(member, approval))) return 'submitter'
  if (approval.preOperUserid !== userId || !company.may(right.approve) || spStatus === 4 || spStatus === 9) return
  const { date_allow_rollback: days } = await readConfig(tx, company.companyId, 'ccc_shenpi_jsons')
  const isRecent = preOperTime && preOperTime.getTime() > Date.now() - Number(days || 0) * 86_400_000
  const decision = (await standingLog(member, approval.shenpiId)).find(isDecision)
  const step = steps.find(({ stepId, operUserid }) => stepId === decision?.stepId && operUserid === userId)
  return isRecent && decision && step ? { step, logId: decision.logId } : undefined
}

/** Takes back what the caller did last. */
export async function withdraw(member: Member, shenpiId: number) {
  const { tx, userId } = member
  const approval = await holdApproval(member, shenpiId)
  if (approval.holder?.operUserid === userId && approval.ywUserid !== userId) return
  const back = (await wayBack(member, approval)) ?? outOfTurn()
  if (back === 'submitter') return backToSubmitter(member, shenpiId)
  await undoSince(member, shenpiId, back.logId)
  await tx.update(shenpiStep).set({ operStatus: -1, operSm: '', operTime: null }).where(eq(shenpiStep.stepId, back.step.stepId))
  return endEvent(member, approval, 1, back.step)
}

/** Nobody has agreed to what the record says now. With the new id, what was decided on the old content is refused. */
export async function recordChanged(member: Member, { ywType, ywId }: Submitted) {
  const { tx } = member
  const approval = await approvalOf(member, ywType, ywId)
  if (!approval) return
  const { shenpiId, kind, isFromTpl } = approval
  await tx.update(shenpiLog).set({ stepId: null }).where(eq(shenpiLog.shenpiId, shenpiId))
  await tx.update(shenpiStep).set({ operStatus: -1, operSm: '', operTime: null }).where(eq(shenpiStep.shenpiId, shenpiId))
  await tx
    .update(shenpi)
    .set({ shenpiId: sql`default`, ywTitle: await kind.title(tx, ywId, isFromTpl) })
    .where(eq(shenpi.shenpiId, shenpiId))
}

export const recordRemoved = ({ tx }: Member, { ywType, ywId }: Submitted) =>
  tx.delete(shenpi).where(and(eq(shenpi.ywType, ywType), eq(shenpi.ywId, ywId)))

/** The cashier no longer has the record: the submitter has taken it back, or the cashier has returned it. */
export async function backFromCashier(member: Member, { ywType, ywId }: Submitted, isReturned: boolean) {
  const approval = await approvalOf(member, ywType, ywId)
  if (!approval) return
  if (isReturned) await note(member, approval, { operStatus: 2 })
  await endEvent(member, approval, 0)
}
