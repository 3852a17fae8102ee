import { and, desc, eq, sql } from 'drizzle-orm'
import type { SalaryCheckItem } from '@/api/approvals'
import type { SalaryCheckBefore } from '@/api/salary'
import { right } from '@/utils/rightNames'
import { onDays, outside } from '../../db/filters'
import { salaryMain } from '../../db/salary'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { pageOf, type Page } from '../../http/paging'
import { timeText } from '../../time'
import { readConfig } from '../config/documents'
import { membersOf } from '../people/companyUsers'
import { forgetChanges } from './comparing'
import { sheetScope, type Sheet } from './held'

/** What is kept of an audit when the next one begins. */
const auditOf = (sheet: Sheet) =>
  ({
    createUserId: sheet.checkCreateUserId,
    createTime: timeText(sheet.checkCreateTime),
    user1CheckId: sheet.user1CheckId,
    user1CheckStatus: sheet.user1CheckStatus,
    user1CheckTime: timeText(sheet.user1CheckTime),
    user1CheckSm: sheet.user1CheckSm,
    user2CheckId: sheet.user2CheckId,
    user2CheckStatus: sheet.user2CheckStatus,
    user2CheckTime: timeText(sheet.user2CheckTime),
    user2CheckSm: sheet.user2CheckSm,
  }) as SalaryCheckBefore

const undecided = {
  checkTime: null,
  checkSm: '',
  user1CheckStatus: 0,
  user1CheckTime: null,
  user1CheckSm: '',
  user2CheckStatus: 0,
  user2CheckTime: null,
  user2CheckSm: '',
}

/** Hands a new or changed sheet to the first of the company's checkers. */
export async function submit(member: Member, salaryMainId: number) {
  const { tx, company, userId } = member
  const sheet = await sheetScope.hold(member, salaryMainId)
  if (sheet.checkStatus !== null && sheet.checkStatus !== 3) refuse('该工资表已经提交过审核，修改后才能再次提交。')
  const { check_user_1, check_user_2 } = await readConfig(tx, company.companyId, 'ccc_salary_jsons')
  const checkers = (await membersOf(tx, company.companyId, right.approve)).map(({ userId }) => userId)
  const [first, second] = [Number(check_user_1) || 0, Number(check_user_2) || 0]
  if (!first || !checkers.includes(first)) refuse('请先在工资管理配置中选择审核人。')
  if (second && !checkers.includes(second)) refuse('二级审核人已不能审核，请先在工资管理配置中重新选择。')
  if (!sheet.checkCreateTime) await forgetChanges(tx, salaryMainId)
  await tx
    .update(salaryMain)
    .set({
      ...undecided,
      checkStatus: 0,
      checkUserId: first,
      checkCreateUserId: userId,
      checkCreateTime: new Date(),
      user1CheckId: first,
      user2CheckId: second || null,
      ...(sheet.checkStatus === 3 && { checkDataBak: auditOf(sheet) }),
    })
    .where(eq(salaryMain.salaryMainId, salaryMainId))
}

const waitingFor = ({ company, userId }: Member) =>
  and(eq(salaryMain.companyId, company.companyId), eq(salaryMain.checkStatus, 0), eq(salaryMain.checkUserId, userId))

/**
 * Only whom the sheet waits for decides. With his yes it goes on to the second checker, if there is one left.
 * `submitted`: when what he has seen was submitted, if he says so. Nobody passes what was changed behind his back.
 */
export async function decide(member: Member, salaryMainId: number, isPassed: boolean, sm: string, submitted = '') {
  const [sheet] = await member.tx
    .select()
    .from(salaryMain)
    .where(and(eq(salaryMain.salaryMainId, salaryMainId), waitingFor(member)))
    .for('update')
  if (!sheet) refuse('该工资表当前不需要您审核。')
  if (submitted && submitted !== timeText(sheet.checkCreateTime)) refuse('工资表修改后重新提交了，请刷新后再审核。')
  if (!isPassed && !sm) refuse('审核不通过需要填写原因说明')
  const [now, status] = [new Date(), isPassed ? 1 : 2] as const
  const isFirst = sheet.user1CheckStatus === 0
  const next = isPassed && isFirst ? sheet.user2CheckId : null
  if (isPassed && !next) await forgetChanges(member.tx, salaryMainId)
  await member.tx
    .update(salaryMain)
    .set({
      ...(isFirst
        ? { user1CheckStatus: status, user1CheckTime: now, user1CheckSm: sm }
        : { user2CheckStatus: status, user2CheckTime: now, user2CheckSm: sm }),
      checkTime: now,
      checkSm: sm,
      ...(next ? { checkUserId: next } : { checkStatus: status }),
    })
    .where(eq(salaryMain.salaryMainId, salaryMainId))
}

/** Since when a sheet has been with its checker. */
const arrived = sql`coalesce(${salaryMain.user1CheckTime}, ${salaryMain.checkCreateTime})`

/** How many the member has had to check since before this day. */
export const countOlderSheets = (member: Member, begRq?: string) =>
  member.tx.$count(salaryMain, and(waitingFor(member), outside(onDays(arrived, begRq))))

/** The sheets that the member has to check, on whichever days they came to him. */
export async function sheetsToCheck(member: Member, { begRq, endRq, ...page }: Page & { begRq?: string; endRq?: string }) {
  const query = member.tx
    .select()
    .from(salaryMain)
    .where(and(waitingFor(member), onDays(arrived, begRq, endRq)))
    .orderBy(desc(arrived), desc(salaryMain.salaryMainId))
  const { data, ...more } = await pageOf(query, page)
  const items = data.map(
    ({ salaryMainId, salaryYyyyMm, salaryMc, checkCreateUserId, checkCreateTime, user1CheckTime }): SalaryCheckItem => ({
      salaryMainId,
      checkTitle: `${salaryYyyyMm} ${salaryMc}`,
      createUserId: checkCreateUserId ?? 0,
      preOperTime: timeText(user1CheckTime ?? checkCreateTime),
    }),
  )
  return { data: items, ...more }
}
