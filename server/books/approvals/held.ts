import { and, asc, desc, eq, gte, not, sql, type SQL } from 'drizzle-orm'
import type { ApprovedType, SpStatus } from '@/api/approvals'
import { shenpi, shenpiLog, shenpiStep } from '../../db/approvals'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { filersFor } from '../people/filers'
import { takeBooksTurn } from '../records/turn'
import { kinds } from './kinds'

/** Somebody else was quicker, or it never was the caller's turn. */
export const outOfTurn = () => refuse('审批状态已变化，请重新打开后再试。')

async function findOne({ tx, company }: Member, which: SQL) {
  const [found] = await tx
    .select()
    .from(shenpi)
    .where(and(which, eq(shenpi.companyId, company.companyId)))
  if (!found) return
  const steps = await tx.select().from(shenpiStep).where(eq(shenpiStep.shenpiId, found.shenpiId)).orderBy(asc(shenpiStep.stepId))
  return { ...found, steps, holder: steps.find(({ isHolder }) => isHolder), isOpen: found.spStatus <= 1, kind: kinds[found.ywType] }
}

export type Approval = NonNullable<Awaited<ReturnType<typeof findOne>>>
export type Step = Approval['steps'][number]

export const findApproval = (member: Member, shenpiId: number) => findOne(member, eq(shenpi.shenpiId, shenpiId))
export const approvalOf = (member: Member, ywType: ApprovedType, ywId: number) =>
  findOne(member, and(eq(shenpi.ywType, ywType), eq(shenpi.ywId, ywId))!)

/** The approval as it is now. Nobody else acts on it until the work is done. */
export async function holdApproval(member: Member, shenpiId: number) {
  await takeBooksTurn(member)
  return (await findApproval(member, shenpiId)) ?? outOfTurn()
}

export const isWithSubmitter = ({ isOpen, holder }: Approval) => isOpen && !holder

/** Whether the member acts for the submitter. */
export const isOwn = async (member: Member, { ywUserid }: Pick<Approval, 'ywUserid'>) => (await filersFor(member)).includes(ywUserid)

/** Holds an approval for what only the submitter does, while it is with him. */
export async function holdAsSubmitter(member: Member, shenpiId: number) {
  const approval = await holdApproval(member, shenpiId)
  return (await isOwn(member, approval)) && isWithSubmitter(approval) ? approval : outOfTurn()
}

/** Hand-overs and decisions that stand, the latest first. */
export const standingLog = ({ tx }: Pick<Member, 'tx'>, shenpiId: number) =>
  tx
    .select()
    .from(shenpiLog)
    .where(and(eq(shenpiLog.shenpiId, shenpiId), not(shenpiLog.isWithdrawn)))
    .orderBy(desc(shenpiLog.logId))

export const isDecision = ({ operStatus }: { operStatus: number }) => operStatus !== 1

/** Ends every event: whose turn it is now, and what the log says last. Without a holder it is with the submitter, or closed. */
export async function endEvent({ tx }: Pick<Member, 'tx'>, { shenpiId }: Pick<Approval, 'shenpiId'>, spStatus: SpStatus, holder?: Step) {
  await tx
    .update(shenpiStep)
    .set({ isHolder: sql`${shenpiStep.stepId} = ${holder?.stepId ?? 0}` })
    .where(eq(shenpiStep.shenpiId, shenpiId))
  const log = await standingLog({ tx }, shenpiId)
  const decision = log.find(isDecision)
  await tx
    .update(shenpi)
    .set({
      spStatus,
      spTime: spStatus === 4 || spStatus === 9 ? new Date() : null,
      preOperUserid: decision?.operUserid ?? null,
      preOperStatus: (decision?.operStatus as 2 | 4 | 8 | undefined) ?? -1,
      preOperSm: decision?.operSm ?? '',
      preOperTime: (holder ? log[0] : decision)?.operTime ?? null,
      releasedSm: '',
    })
    .where(eq(shenpi.shenpiId, shenpiId))
}

export const undoSince = ({ tx }: Pick<Member, 'tx'>, shenpiId: number, logId: number) =>
  tx
    .update(shenpiLog)
    .set({ isWithdrawn: true })
    .where(and(eq(shenpiLog.shenpiId, shenpiId), gte(shenpiLog.logId, logId)))

/** As if the approver who holds it had not been asked. */
export async function backToSubmitter(member: Pick<Member, 'tx'>, shenpiId: number) {
  const decision = (await standingLog(member, shenpiId)).find(isDecision)
  await undoSince(member, shenpiId, decision ? decision.logId + 1 : 0)
  await endEvent(member, { shenpiId }, decision ? 0 : -1)
}
