/*
 * Gives lists of claims and applications the SQL for their approval, checks who may read or change
 * a record, and pages through the approvals themselves. A list selects `submittedFields` and joins
 * `shenpi` and its holder step with `ofRecord`, plus `employee`; the fields name those tables, so
 * the query fails if a join is left out. The sums join only the approval. `waiting`, `decided` and
 * `countOlderWaiting` start from `shenpi` instead and narrow it with `exists` conditions on its
 * steps or log.
 */
import { and, desc, eq, exists, gt, isNotNull, isNull, not, sql, type SQL } from 'drizzle-orm'
import { alias, type PgColumn, type PgTable } from 'drizzle-orm/pg-core'
import type { ApprovalOfRecord, ApprovedType, ShenpiDetail, ShenpiPendingItem } from '@/api/approvals'
import { shenpi, shenpiLog, shenpiStep } from '../../db/approvals'
import type { apply } from '../../db/applications'
import type { baoxiao } from '../../db/claims'
import { orNone, shownTime, timeOrNull } from '../../db/columns'
import { onDays, openSums, outside } from '../../db/filters'
import { employee } from '../../db/masterData'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { pageOf, type Page } from '../../http/paging'
import { timeText } from '../../time'
import { filersFor } from '../people/filers'
import { objections } from './chain'
import { wayBack } from './events'
import { kinds } from './kinds'
import { payerOf } from './paid'
import { findApproval, isDecision, isOwn, isWithSubmitter, outOfTurn, standingLog, type Approval } from './held'

/**
 * The step whose turn it is, under a name of its own, so that it can stand in a query beside plain
 * `shenpiStep`. `approvalFields`, `isChangeable` and `ofRecord` must share this one alias, as
 * their SQL refers to it by name.
 */
const holder = alias(shenpiStep, 'holder')

/** What rows of claims and applications tell of their approval: select `submittedFields`, join both tables by `ofRecord`. */
const approvalFields = {
  shenpiId: sql<number | null>`${shenpi.shenpiId}`,
  spStatus: sql<ApprovalOfRecord['spStatus']>`${shenpi.spStatus}`,
  spTime: timeOrNull(shenpi.spTime),
  curOperStepid: sql<number>`coalesce(${holder.stepId}, 0)`,
  curOperUserid: sql<number | null>`${holder.operUserid}`,
  preOperSm: sql<string | null>`${shenpi.preOperSm}`,
  releasedSm: sql<string | null>`${shenpi.releasedSm}`,
}

/**
 * Pairs of table and condition, to be spread into `leftJoin`, approval first because the holder's
 * condition refers to it. A left join keeps records that were never submitted; their nulls are
 * what `isChangeable` and the 0 of `curOperStepid` rest on. The type belongs in the condition
 * since ids are counted per table: claim 7 and application 7 are different records. A second
 * holder step in one approval would show its record twice.
 */
export const ofRecord = (ywType: ApprovedType, id: PgColumn) => ({
  approval: [shenpi, and(eq(shenpi.ywType, ywType), eq(shenpi.ywId, id))] as const,
  holder: [holder, and(eq(holder.shenpiId, shenpi.shenpiId), holder.isHolder)] as const,
})

/** Whether the submitter may change a record that is not with the cashier: nobody has it, and nobody has agreed to it. */
const isChangeable = sql<boolean>`(${shenpi.shenpiId} is null
  or (${shenpi.spStatus} <= 1 and ${holder.stepId} is null and ${shenpi.preOperStatus} in (-1, 2)))`

/** The last decision. A record without an approval can have been returned by the cashier. */
const lastDecision = ({ returnedUserid, returnedTime }: typeof baoxiao | typeof apply) => ({
  preOperUserid: sql<number | null>`case when ${shenpi.shenpiId} is null then ${returnedUserid} else ${shenpi.preOperUserid} end`,
  preOperTime: sql<
    string | null
  >`case when ${shenpi.shenpiId} is null then ${timeOrNull(returnedTime)} else ${timeOrNull(shenpi.preOperTime)} end`,
  preOperStatus: sql<
    ApprovalOfRecord['preOperStatus']
  >`coalesce(${shenpi.preOperStatus}, case when ${returnedTime} is not null then 2 end)`,
})

/** What rows of claims and applications tell alike. */
export const submittedFields = (table: typeof baoxiao | typeof apply) => ({
  ...approvalFields,
  ...lastDecision(table),
  companyId: table.companyId,
  employeeId: orNone(table.employeeId),
  employeeName: sql<string>`coalesce(${employee.employeeName}, ${table.employeeName})`,
  dmProjectId: orNone(table.dmProjectId),
  dmDeptId: orNone(table.dmDeptId),
  dmPartnerId: orNone(table.dmPartnerId),
  isChangeable: sql<boolean>`${table.handedTime} is null and ${isChangeable}`,
  handedStatus: sql<0 | 4>`case when ${table.handedTime} is null then 0 else 4 end`,
  handedTime: timeOrNull(table.handedTime),
  cnShifuUserid: payerOf(table),
  cnShifuJe: sql<number | null>`${table.cnShifuJe}::float8`,
  cnShifuSm: sql<string>`${table.cnShifuSm}`,
  cnShifuBalanceId: orNone(table.cnShifuBalanceId),
  createUserid: sql<number>`${table.createUserId}`,
  createTime: shownTime(table.createTime),
  lastupdate_userId: sql<number>`${table.lastupdateUserId}`,
  lastupdateTime: shownTime(table.lastupdateTime),
})

/** What "paid" and its contrary mean in lists; 9: cancelled. */
export const paidOrNot = (table: typeof baoxiao | typeof apply, status: number) =>
  ({ 1: isNotNull(payerOf(table)), [-1]: isNull(payerOf(table)), 9: eq(shenpi.spStatus, 9) })[status]

/** How many of these records the cashier has, and what they come to. */
export const sumsAtCashier = (member: Member, ywType: ApprovedType, where: SQL | undefined, yuan: PgColumn | SQL) =>
  sumsOfFiled(member, ywType, and(isNotNull(kinds[ywType].table.handedTime), where), yuan)

/** The same of all that are filed and not cancelled. */
export function sumsOfFiled({ tx, company }: Member, ywType: ApprovedType, where: SQL | undefined, yuan: PgColumn | SQL) {
  // `where` and `yuan` can refer to the record's table and to `shenpi`, but not directly to
  // `holder` or `employee`, which are not joined here.
  const { table, id } = kinds[ywType]
  // A record without an approval has a null status. `is distinct from 9` counts it, whereas `<> 9`
  // would yield null and drop it. Sums without a `group by` give one row even when nothing
  // matches; the `having` turns that row into an empty result.
  return tx
    .select(openSums(yuan))
    .from(table as PgTable)
    .leftJoin(...ofRecord(ywType, id).approval)
    .where(and(eq(table.companyId, company.companyId), sql`${shenpi.spStatus} is distinct from 9`, where))
    .having(sql`count(*) > 0`)
}

/** Refuses to change what is somebody else's, or has been handed on. */
export async function needChangeable(member: Member, ywType: ApprovedType, row: { createUserid: number; is_allow_edit: 0 | 1 | null }) {
  const { label } = kinds[ywType]
  // Whose records count as the member's own is settled by `filersFor`, so this is a lookup in a
  // list and not a comparison with his id.
  if (!(await filersFor(member)).includes(row.createUserid)) forbid(`只能修改自己的${label}`)
  // Null counts as no, just like 0.
  if (!row.is_allow_edit) refuse(`该${label}已提交，不能再修改或删除`)
}

/** A record and its approval are read by the submitter, the approvers, former ones too, and who deals with all such records. */
export async function needReader(member: Member, ywType: ApprovedType, approval?: Approval) {
  const { readers } = kinds[ywType]
  // Kinds that name no readers, such as `APPLY_M`, are open to every member, so the log need not
  // be read for them.
  if (!readers.length) return
  // The steps give the present chain. The log adds those who have decided but no longer have a
  // step, and `isDecision` keeps out entries that are something else. Without an approval the list
  // below holds only undefined, which matches no member, and the rights alone decide.
  const asked = approval ? [...approval.steps, ...(await standingLog(member, approval.shenpiId)).filter(isDecision)] : []
  const takesPart = [approval?.ywUserid, ...asked.map(({ operUserid }) => operUserid)].includes(member.userId)
  if (!takesPart) member.company.need(...readers)
}

export async function approvalDetail(member: Member, shenpiId: number): Promise<ShenpiDetail> {
  const { services } = member
  const approval = (await findApproval(member, shenpiId)) ?? outOfTurn()
  const { steps, holder, ywType, ywId, ywTitle, ywUserid, spStatus, preOperUserid, preOperStatus, preOperSm, releasedSm } = approval
  // Has to come before the answer is put together: until here only the id has been used to find
  // the approval, not the member's part in it.
  await needReader(member, approval.ywType, approval)
  // Prepared once for the submitter, then asked for each approver in the step list.
  const objectionTo = await objections(member, ywUserid)
  // An approval that nobody holds shows step 0 and user null. Times that come out as empty text
  // become null. An objection is worked out only while the approval is open and only for steps
  // whose status is -1; the other steps leave it undefined. Record and steps carry check codes of
  // different kinds, so one can't stand in for the other.
  return {
    record: {
      shenpiId,
      ywType,
      ywId,
      ywTitle,
      ywUserid,
      spStatus,
      preOperUserid,
      preOperStatus,
      preOperSm,
      releasedSm,
      checkcode: services.checkCodes.of('shenpi', shenpiId),
      spTime: timeText(approval.spTime) || null,
      preOperTime: timeText(approval.preOperTime) || null,
      curOperStepid: holder?.stepId ?? 0,
      curOperUserid: holder?.operUserid ?? null,
    },
    stepList: steps.map(({ stepId, operUserid, operStatus, operSm, operTime, isAutoFinishSp }) => ({
      stepId,
      shenpiId,
      operUserid,
      operStatus,
      operSm,
      checkcode: services.checkCodes.of('shenpiStep', stepId),
      operTime: timeText(operTime) || null,
      isAutoFinishSp: isAutoFinishSp ? '1' : '0',
      objection: approval.isOpen && operStatus === -1 ? objectionTo(operUserid) : undefined,
    })),
    allowRollback: Boolean(await wayBack(member, approval)),
    allowAddNextStep: isWithSubmitter(approval) && (await isOwn(member, approval)),
  }
}

/**
 * The days are compared with the approval's `preOperTime`. In `decided` that is the time of the
 * last decision by anybody, which can be later than the member's own.
 */
interface Handled extends Page {
  begRq?: string
  endRq?: string
}

/**
 * `where` has to be a condition on `shenpi`. Both callers pass an `exists`, so an approval is
 * listed once even if several log entries of the member match; a join would repeat it.
 */
async function page({ tx, company, userId }: Member, where: SQL, asked: Handled) {
  // The member's newest remark on this approval, passing over empty ones: if his entry 5 says "同意"
  // and his entry 8 says nothing, entry 5 is shown. Null if he never wrote any.
  const ownOpinion = sql<ShenpiPendingItem['jsonBackOperSm']>`(
    select json_build_object('sj', ${shownTime(shenpiLog.operTime)}, 'sm', ${shenpiLog.operSm}) from ${shenpiLog}
    where ${and(eq(shenpiLog.shenpiId, shenpi.shenpiId), eq(shenpiLog.operUserid, userId))} and ${shenpiLog.operSm} <> ''
    order by ${shenpiLog.logId} desc limit 1)`
  // The id settles the order of approvals with equal times; without it a row could turn up on two
  // pages or on none.
  const query = tx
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
  return pageOf<ShenpiPendingItem>(query, asked)
}

/**
 * Refers to `shenpi` of the surrounding query, so it works only where that table is selected from.
 * `isHolder` leaves out approvers further down the chain, whose turn has not come.
 */
const waitsFor = ({ tx, userId }: Member) =>
  exists(
    tx
      .select({ one: sql`1` })
      .from(shenpiStep)
      .where(and(eq(shenpiStep.shenpiId, shenpi.shenpiId), eq(shenpiStep.operUserid, userId), shenpiStep.isHolder)),
  )

/** What waits for the member. */
export const waiting = (member: Member, asked: Handled) => page(member, waitsFor(member), asked)

/** How much has waited for the member since before this day. */
export const countOlderWaiting = (member: Member, begRq?: string) =>
  member.tx.$count(
    shenpi,
    and(eq(shenpi.companyId, member.company.companyId), outside(onDays(shenpi.preOperTime, begRq)), waitsFor(member)),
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
