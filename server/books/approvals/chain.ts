/*
 * Builds and changes the list of approvers, kept as `shenpiStep` rows whose ascending `stepId` is
 * the order of asking. What the submitter does here first takes the books turn, then checks that
 * the approval is his and in his hands, then checks a new approver through `objections`, and
 * writes last. Releasing approvals from people who may no longer approve works without a member,
 * on a transaction and a company id.
 */
import { and, eq, notInArray } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { shenpi, shenpiStep } from '../../db/approvals'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { membersOf, people } from '../people/companyUsers'
import { filersFor } from '../people/filers'
import { takeBooksTurn } from '../records/turn'
import { approvalOf, backToSubmitter, holdAsSubmitter, isOwn, isWithSubmitter, outOfTurn, type Approval } from './held'
import { findRecord, kinds, type Submitted } from './kinds'

/** The chain of approvers, which the submitter builds while he holds the approval. */

/** What speaks against asking somebody to approve what the submitter has filed: he is gone, may not, or was asked already. */
export async function objections({ tx, company }: Pick<Member, 'tx'> & { company: { companyId: number } }, submitter: number) {
  // People and rights are read once, so that the function returned can check many users without
  // another query. It tells a former member first, whatever else speaks against him. Without
  // `asked` the last check is skipped, which suits a user who is already in the chain.
  const person = await people(tx, company.companyId)
  const able = new Set((await membersOf(tx, company.companyId, right.approve)).map(({ userId }) => userId))
  return (userId: number, asked?: Set<number>) => {
    const { userName: name, isFormer } = person(userId)
    if (isFormer) return `${name}已不是公司成员`
    if (userId === submitter) return `${name}是提交人，不能审批自己提交的单据`
    if (!able.has(userId)) return `${name}没有审批权限`
    return asked?.has(userId) ? `${name}已是审批人` : undefined
  }
}

async function needApprovers(member: Member, { ywUserid, steps }: Pick<Approval, 'ywUserid' | 'steps'>, userIds: number[]) {
  const objectionTo = await objections(member, ywUserid)
  // The set grows with each accepted id, so a repetition within `userIds` is refused, too: of [5,
  // 5] the first passes and the second does not.
  const asked = new Set(steps.map(({ operUserid }) => operUserid))
  for (const id of userIds) {
    const objection = objectionTo(id, asked)
    if (objection) refuse(objection)
    asked.add(id)
  }
}

async function open(member: Member, { ywType, ywId }: Submitted, isFromTpl: boolean) {
  const { tx, company } = member
  const { label, title } = kinds[ywType]
  const { filer, handedTime, payer } = await findRecord(member, { ywType, ywId })
  if (!(await filersFor(member)).includes(filer)) forbid(`只能提交自己的${label}`)
  if (handedTime || payer) outOfTurn()
  const ywTitle = await title(tx, ywId, isFromTpl)
  // The approval belongs to whoever filed the record, even if a colleague who may act for him
  // opens it.
  const [opened] = await tx
    .insert(shenpi)
    .values({ companyId: company.companyId, ywType, ywId, ywTitle, isFromTpl, ywUserid: filer })
    .returning()
  // A new approval has no steps yet; the empty list lets `needApprovers` take it like one that was
  // read.
  return { ...opened, steps: [] }
}

/** `shenpiId` is the approval that the submitter has before him: none when this approver is the first. */
export async function addApprover(member: Member, record: Submitted, shenpiId: number, operUserid: number) {
  await takeBooksTurn(member)
  const approval = await approvalOf(member, record.ywType, record.ywId)
  // 0 stands for no approval. A caller who sends 0 while approval 7 exists is out of turn, and so
  // is one who sends 7 after it has gone.
  if ((approval?.shenpiId ?? 0) !== shenpiId) outOfTurn()
  if (approval && !((await isOwn(member, approval)) && isWithSubmitter(approval))) outOfTurn()
  const ofRecord = approval ?? (await open(member, record, false))
  // A refusal here comes after `open` has inserted its row, so the caller's transaction must roll
  // back as a whole.
  await needApprovers(member, ofRecord, [operUserid])
  await member.tx.insert(shenpiStep).values({ shenpiId: ofRecord.shenpiId, operUserid })
}

export async function beginWith(member: Member, record: Submitted, operUserids: number[], hasLast: boolean) {
  await takeBooksTurn(member)
  if (await approvalOf(member, record.ywType, record.ywId)) outOfTurn()
  const opened = await open(member, record, true)
  await needApprovers(member, opened, operUserids)
  // The order of `operUserids` becomes the order of asking. With three approvers and `hasLast`,
  // only index 2 gets the mark.
  await member.tx.insert(shenpiStep).values(
    operUserids.map((operUserid, index) => ({
      shenpiId: opened.shenpiId,
      operUserid,
      isAutoFinishSp: hasLast && index === operUserids.length - 1,
    })),
  )
}

async function holdStep(member: Member, stepId: number) {
  // This read only leads from the step to its approval. It happens before the turn is taken and
  // does not look at the company, so the step is looked up again in the approval that is then
  // held.
  const [step] = await member.tx.select().from(shenpiStep).where(eq(shenpiStep.stepId, stepId))
  const approval = await holdAsSubmitter(member, step?.shenpiId ?? 0)
  return { approval, step: approval.steps.find((one) => one.stepId === stepId) ?? outOfTurn() }
}

export async function replaceApprover(member: Member, stepId: number, operUserid: number) {
  const { approval, step } = await holdStep(member, stepId)
  if (step.operStatus !== -1 && !approval.kind.replacesDecided) refuse('该审批人已审批，不能修改')
  await needApprovers(member, approval, [operUserid])
  // The row keeps its `stepId`, and with it the place in the chain and the mark for the last step;
  // the old decision is cleared.
  await member.tx.update(shenpiStep).set({ operUserid, operStatus: -1, operTime: null, operSm: '' }).where(eq(shenpiStep.stepId, stepId))
}

/** With the last approver the approval goes, too: the record stands as if it had never been submitted. */
export async function removeApprover(member: Member, stepId: number) {
  const { approval, step } = await holdStep(member, stepId)
  if (step.operStatus !== -1) refuse('该审批人已审批，不能删除')
  await member.tx.delete(shenpiStep).where(eq(shenpiStep.stepId, stepId))
  // `steps` was read before the deletion, so a length of 1 means that none is left.
  if (approval.steps.length === 1) await member.tx.delete(shenpi).where(eq(shenpi.shenpiId, approval.shenpiId))
}

/** Whether the last approver's agreement completes the approval. */
export async function markLast(member: Member, shenpiId: number, isMarked: boolean) {
  const { steps } = await holdAsSubmitter(member, shenpiId)
  // Clearing all marks first leaves at most one, on the step that is last now. A step added later
  // makes it ineffective, because `sayYes` also asks whether the holder is the last step.
  await member.tx.update(shenpiStep).set({ isAutoFinishSp: false }).where(eq(shenpiStep.shenpiId, shenpiId))
  const last = steps.at(-1)
  if (last && isMarked) await member.tx.update(shenpiStep).set({ isAutoFinishSp: true }).where(eq(shenpiStep.stepId, last.stepId))
}

/**
 * The length counts because `every` is true for an empty list: a chain without steps has not
 * agreed.
 */
export const allAgreed = ({ steps }: Pick<Approval, 'steps'>) => steps.length > 0 && steps.every(({ operStatus }) => operStatus === 4)

/** What waits for somebody else than these would wait for ever. */
export async function releaseApprovals(tx: Db, companyId: number, approvers: number[]) {
  const held = await tx
    .select({ shenpiId: shenpi.shenpiId, ywUserid: shenpi.ywUserid, operUserid: shenpiStep.operUserid })
    .from(shenpi)
    .innerJoin(shenpiStep, eq(shenpiStep.shenpiId, shenpi.shenpiId))
    .where(and(eq(shenpi.companyId, companyId), shenpiStep.isHolder, notInArray(shenpiStep.operUserid, approvers)))
  for (const { shenpiId, ywUserid, operUserid } of held) {
    const objectionTo = await objections({ tx, company: { companyId } }, ywUserid)
    await backToSubmitter({ tx }, shenpiId)
    // `endEvent`, which `backToSubmitter` calls, empties `releasedSm`, so the reason has to be
    // written after it.
    await tx
      .update(shenpi)
      .set({ releasedSm: objectionTo(operUserid) })
      .where(eq(shenpi.shenpiId, shenpiId))
  }
}
