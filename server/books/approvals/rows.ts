import { and, desc, eq, exists, gt, not, sql, type SQL } from 'drizzle-orm'
import { alias, type PgColumn } from 'drizzle-orm/pg-core'
import type { ApprovalOfRecord, ApprovedType, ShenpiDetail, ShenpiPendingItem } from '@/api/approvals'
import { shenpi, shenpiLog, shenpiStep } from '../../db/approvals'
import { shownTime, timeOrNull } from '../../db/columns'
import { onDays } from '../../db/filters'
import type { Member } from '../../http/access'
import { pagedResult, pageOf, type Page } from '../../http/paging'
import { timeText } from '../../time'
import { wayBack } from './events'
import { kinds } from './kinds'
import { findApproval, isWithSubmitter, outOfTurn, type Approval } from './held'

const holder = alias(shenpiStep, 'holder')

/** What rows of claims and applications tell of their approval: select `approvalFields`, join both tables by `ofRecord`. */
export const approvalFields = {
  shenpiId: sql<number | null>`${shenpi.shenpiId}`,
  spStatus: sql<ApprovalOfRecord['spStatus']>`${shenpi.spStatus}`,
  spTime: timeOrNull(shenpi.spTime),
  curOperStepid: sql<number>`coalesce(${holder.stepId}, 0)`,
  curOperUserid: sql<number | null>`${holder.operUserid}`,
  preOperUserid: sql<number | null>`${shenpi.preOperUserid}`,
  preOperTime: timeOrNull(shenpi.preOperTime),
  preOperStatus: sql<ApprovalOfRecord['preOperStatus']>`${shenpi.preOperStatus}`,
  preOperSm: sql<string | null>`${shenpi.preOperSm}`,
}

export const ofRecord = (ywType: ApprovedType, id: PgColumn) => ({
  approval: [shenpi, and(eq(shenpi.ywType, ywType), eq(shenpi.ywId, id))] as const,
  holder: [holder, and(eq(holder.shenpiId, shenpi.shenpiId), holder.isHolder)] as const,
})

/** Whether the submitter may change a record that is not with the cashier: nobody has it, and nobody has agreed to it. */
export const isChangeable = sql<boolean>`(${shenpi.shenpiId} is null
  or (${shenpi.spStatus} <= 1 and ${holder.stepId} is null and ${shenpi.preOperStatus} in (-1, 2)))`

/** A record and its approval are read by the submitter, the approvers, and who deals with all such records. */
export function needReader({ userId, company }: Member, ywType: ApprovedType, approval?: Approval) {
  const takesPart = approval && [approval.ywUserid, ...approval.steps.map(({ operUserid }) => operUserid)].includes(userId)
  const { readers } = kinds[ywType]
  if (!takesPart && readers.length) company.need(...readers)
}

export async function approvalDetail(member: Member, shenpiId: number): Promise<ShenpiDetail> {
  const { userId, services } = member
  const approval = (await findApproval(member, shenpiId)) ?? outOfTurn()
  const { steps, holder, ywType, ywId, ywTitle, ywUserid, spStatus, preOperUserid, preOperStatus, preOperSm } = approval
  needReader(member, approval.ywType, approval)
  return {
    record: {
      ...{ shenpiId, ywType, ywId, ywTitle, ywUserid, spStatus, preOperUserid, preOperStatus, preOperSm },
      checkcode: services.checkCodes.of('shenpi', shenpiId),
      spTime: timeText(approval.spTime) || null,
      preOperTime: timeText(approval.preOperTime) || null,
      curOperStepid: holder?.stepId ?? 0,
      curOperUserid: holder?.operUserid ?? null,
    },
    stepList: steps.map(({ stepId, operUserid, operStatus, operSm, operTime, isAutoFinishSp }) => ({
      ...{ stepId, shenpiId, operUserid, operStatus, operSm },
      checkcode: services.checkCodes.of('shenpiStep', stepId),
      operTime: timeText(operTime) || null,
      isAutoFinishSp: isAutoFinishSp ? '1' : '0',
    })),
    allowRollback: Boolean(await wayBack(member, approval)),
    allowAddNextStep: ywUserid === userId && isWithSubmitter(approval),
  }
}

interface Handled extends Page {
  begRq?: string
  endRq?: string
}

async function page({ tx, company, userId }: Member, where: SQL, asked: Handled) {
  const ownOpinion = sql<ShenpiPendingItem['jsonBackOperSm']>`(
    select json_build_object('sj', ${shownTime(shenpiLog.operTime)}, 'sm', ${shenpiLog.operSm}) from ${shenpiLog}
    where ${and(eq(shenpiLog.shenpiId, shenpi.shenpiId), eq(shenpiLog.operUserid, userId))} and ${shenpiLog.operSm} <> ''
    order by ${shenpiLog.logId} desc limit 1)`
  const { offset, limit } = pageOf(asked)
  const found = await tx
    .select({
      shenpiId: shenpi.shenpiId,
      ywType: shenpi.ywType,
      ywId: shenpi.ywId,
      ywTitle: shenpi.ywTitle,
      ywUserid: shenpi.ywUserid,
      preOperTime: timeOrNull(shenpi.preOperTime),
      preOperStatus: shenpi.preOperStatus,
      preOperSm: shenpi.preOperSm,
      jsonBackOperSm: ownOpinion,
    })
    .from(shenpi)
    .where(and(eq(shenpi.companyId, company.companyId), onDays(shenpi.preOperTime, asked.begRq, asked.endRq), where))
    .orderBy(desc(shenpi.preOperTime), desc(shenpi.shenpiId))
    .offset(offset)
    .limit(limit)
  return pagedResult<ShenpiPendingItem>(found, asked)
}

/** What waits for the member. */
export const waiting = (member: Member, asked: Handled) =>
  page(
    member,
    exists(
      member.tx
        .select({ one: sql`1` })
        .from(shenpiStep)
        .where(and(eq(shenpiStep.shenpiId, shenpi.shenpiId), eq(shenpiStep.operUserid, member.userId), shenpiStep.isHolder)),
    ),
    asked,
  )

/** What the member has decided, and not taken back. */
export const decided = (member: Member, asked: Handled) =>
  page(
    member,
    exists(
      member.tx
        .select({ one: sql`1` })
        .from(shenpiLog)
        .where(
          and(
            eq(shenpiLog.shenpiId, shenpi.shenpiId),
            eq(shenpiLog.operUserid, member.userId),
            gt(shenpiLog.operStatus, 1),
            not(shenpiLog.isWithdrawn),
          ),
        ),
    ),
    asked,
  )
