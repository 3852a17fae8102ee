/*
 * Writes work logs, the comments and likes on them, and the rights to read those of others. A
 * comment or like needs a log that the member can read, a change or removal one of the member's
 * own; workLogOf from reading.ts serves as the check for both and has to run before the write. The
 * rights set here are what reading.ts consults for logs that aren't open.
 */
import { and, eq } from 'drizzle-orm'
import { companyMember } from '../../db/companies'
import { workLog, workLogComment, workLogRight } from '../../db/workLogs'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { needMembers } from '../people/companyUsers'
import { lockCompany } from '../people/members'
import { workLogOf } from './reading'

type WorkLogFields = Pick<typeof workLog.$inferSelect, 'beginRq' | 'endRq' | 'workPlan' | 'workLog' | 'isOpen' | 'workPics'>

function check({ beginRq, endRq, workPlan, workLog }: WorkLogFields) {
  if (!workPlan && !workLog) refuse('工作计划与工作日志不能都为空！')
  // A log of a single day passes, as equal dates aren't refused.
  if (endRq < beginRq) refuse('结束日期不能早于开始日期')
}

export async function createWorkLog({ tx, company, userId }: Member, fields: WorkLogFields) {
  check(fields)
  const [made] = await tx
    .insert(workLog)
    .values({ ...fields, companyId: company.companyId, createUserId: userId, lastupdateUserId: userId })
    .returning({ worklogId: workLog.workLogId })
  return made
}

/** Nobody changes what a colleague has written. */
async function holdOwn(member: Member, workLogId: number) {
  // workLogOf itself refuses a log that can't be read, so the comparison below is reached just for
  // readable ones.
  const { userId } = await workLogOf(member, workLogId)
  if (userId !== member.userId) forbid('只能修改自己的工作周记')
}

export async function changeWorkLog(member: Member, workLogId: number, fields: WorkLogFields) {
  await holdOwn(member, workLogId)
  check(fields)
  // The condition holds the id alone: that the log is the member's own rests on holdOwn having run
  // first.
  await member.tx
    .update(workLog)
    .set({ ...fields, lastupdateUserId: member.userId, lastupdateTime: new Date() })
    .where(eq(workLog.workLogId, workLogId))
}

export async function removeWorkLog(member: Member, workLogId: number) {
  await holdOwn(member, workLogId)
  await member.tx.delete(workLog).where(eq(workLog.workLogId, workLogId))
}

export async function comment(member: Member, workLogId: number, commentText: string) {
  await workLogOf(member, workLogId)
  await member.tx.insert(workLogComment).values({ workLogId, userId: member.userId, commentText })
}

/** Once, however often it is tapped. */
export async function like(member: Member, workLogId: number) {
  const { tx, userId } = member
  await workLogOf(member, workLogId)
  // The lock on the log makes a second tap wait until the first one's transaction ends. It then
  // counts the like already there and adds none; without the lock both could count 0 and insert.
  await tx.select({ id: workLog.workLogId }).from(workLog).where(eq(workLog.workLogId, workLogId)).for('update')
  const mine = and(eq(workLogComment.workLogId, workLogId), eq(workLogComment.userId, userId), eq(workLogComment.isPraise, 1))
  if (!(await tx.$count(workLogComment, mine))) await tx.insert(workLogComment).values({ workLogId, userId, isPraise: 1 })
}

const peopleOf = ({ company }: Member, managerId: number) =>
  and(eq(workLogRight.companyId, company.companyId), eq(workLogRight.userId, managerId))

/** Without those who have left: nobody could choose them again. */
export const rightsOf = (member: Member, managerId: number) =>
  member.tx
    .select({ rightUserId: workLogRight.rightUserId })
    .from(workLogRight)
    .innerJoin(companyMember, and(eq(companyMember.companyId, workLogRight.companyId), eq(companyMember.userId, workLogRight.rightUserId)))
    .where(and(peopleOf(member, managerId), eq(companyMember.state, 'active')))
    .orderBy(workLogRight.rightUserId)

/** From now on the manager reads the logs of these members, and of nobody else. */
export async function setRights(member: Member, managerId: number, rightUserIds: number[]) {
  const { tx, company } = member
  // An id sent twice would otherwise be inserted as two rows.
  const chosen = [...new Set(rightUserIds)]
  // Of two who decide at once the second one's choice stands, not what both have chosen together.
  await lockCompany(tx, company.companyId)
  // The manager is checked along with those chosen, before the old rows go.
  await needMembers(member, managerId, ...chosen)
  await tx.delete(workLogRight).where(peopleOf(member, managerId))
  // With nobody chosen the delete is the whole change; drizzle throws on an insert without rows.
  if (chosen.length)
    await tx.insert(workLogRight).values(chosen.map((rightUserId) => ({ companyId: company.companyId, userId: managerId, rightUserId })))
}
