/*
 * Reads work logs a page at a time, or one by its id, and refuses a single log that the member may
 * not see. Both ways go through select, which joins readable to the caller's condition, so the
 * rights hold whatever is asked for. A page gets its comments by a second query, gathered under
 * the id of their log.
 */
import { and, asc, desc, eq, gte, inArray, lte, or, sql, type SQL } from 'drizzle-orm'
import type { WorkLog, WorkLogComment } from '@/api/workLogs'
import { shownTime } from '../../db/columns'
import { allRead, mentioning } from '../../db/filters'
import { workLog, workLogComment, workLogRight } from '../../db/workLogs'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { refuse } from '../../http/refusal'

/** Whose logs the member may read, whatever else is public. */
const ofOwnPeople = ({ company, userId }: Member) =>
  or(
    eq(workLog.createUserId, userId),
    sql`${workLog.createUserId} in (select ${workLogRight.rightUserId} from ${workLogRight}
      where ${and(eq(workLogRight.companyId, company.companyId), eq(workLogRight.userId, userId))})`,
  )

/**
 * The company has to match in any case. Within it a log can be read if it is open, the member's
 * own, or by someone whom workLogRight grants to the member.
 */
const readable = (member: Member) => and(eq(workLog.companyId, member.company.companyId), or(eq(workLog.isOpen, 1), ofOwnPeople(member)))

interface Asked {
  /** Those that touch these days. */
  beginRq?: string
  endRq?: string
  workPlanKey: string
  workLogKey: string
  /** Without what is public of others. */
  ownPeopleOnly: boolean
  /**
   * 0 asks for the logs of any author.
   */
  userId: number
}

/**
 * The days need to overlap, not to lie within: a log of 2 to 8 March is found by 8 to 10 March, as
 * it ends no earlier than the 8th and begins no later than the 10th. Empty filters become
 * undefined, which and() leaves out.
 */
const matching = (member: Member, { beginRq, endRq, workPlanKey, workLogKey, ownPeopleOnly, userId, ...rest }: Asked) =>
  and(
    beginRq ? gte(workLog.endRq, beginRq) : undefined,
    endRq ? lte(workLog.beginRq, endRq) : undefined,
    mentioning(workLog.workPlan, workPlanKey),
    mentioning(workLog.workLog, workLogKey),
    ownPeopleOnly ? ofOwnPeople(member) : undefined,
    userId ? eq(workLog.createUserId, userId) : undefined,
    allRead(rest),
  )

async function select(member: Member, where: SQL | undefined, asked: Page) {
  const query = member.tx
    .select({
      worklogId: workLog.workLogId,
      companyId: workLog.companyId,
      userId: workLog.createUserId,
      beginDateStr: workLog.beginRq,
      endDateStr: workLog.endRq,
      workPlan: workLog.workPlan,
      workLog: workLog.workLog,
      isOpen: sql<0 | 1>`${workLog.isOpen}`,
      workPics: workLog.workPics,
      createUserid: workLog.createUserId,
      lastupdateUserid: workLog.lastupdateUserId,
      lastupdateTime: shownTime(workLog.lastupdateTime),
    })
    .from(workLog)
    .where(and(readable(member), where))
    .orderBy(desc(workLog.beginRq), desc(workLog.workLogId))
  return pageOf<WorkLog>(query, asked, [workLogComment.workLogId])
}

/** Those of the newest weeks first, with what was said to them, the oldest first. */
export async function workLogPage(member: Member, asked: Asked & Page) {
  const workLogData = await select(member, matching(member, asked), asked)
  const said = await member.tx
    .select()
    .from(workLogComment)
    .where(
      inArray(
        workLogComment.workLogId,
        workLogData.data.map(({ worklogId }) => worklogId),
      ),
    )
    .orderBy(asc(workLogComment.commentId))
  // A log without comments has no key here.
  const WorkLogCommentMap: Record<string, WorkLogComment[]> = {}
  for (const { workLogId, userId, commentText, isPraise } of said)
    (WorkLogCommentMap[workLogId] ??= []).push({ userId, commentText, isPraise: isPraise as 0 | 1 })
  return { workLogData, WorkLogCommentMap }
}

export async function workLogOf(member: Member, workLogId: number) {
  const { data } = await select(member, eq(workLog.workLogId, workLogId), { startLimit: 0, countLimit: 1 })
  // A log that doesn't exist and one that may not be read get the same answer, so it doesn't tell
  // which ids are taken.
  return data[0] ?? refuse('该工作周记不存在，或者您不能查看')
}
