/*
 * Reads one company's applications and shapes them as `ApplyRecord`. One query joins rate,
 * employee, approval and holder, `pageOf` cuts it to the page asked for, and a mapping adds check
 * codes and whether the caller may edit. A single application goes the same way with one more
 * condition, so both have the same fields.
 */
import { and, desc, eq, sql, type SQL } from 'drizzle-orm'
import type { ApplyRecord } from '@/api/applications'
import { apply } from '../../db/applications'
import { timeOrNull } from '../../db/columns'
import { employee, moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { pageOf, type Page } from '../../http/paging'
import { ofRecord, submittedFields } from '../approvals/rows'
import { openOfApplication } from '../payments/recount'
import { filersFor } from '../people/filers'

/**
 * The casts to float8 make amounts arrive as JavaScript numbers; the Postgres driver would give a
 * `numeric` as a string.
 */
const fields = {
  ...submittedFields(apply),
  applyId: apply.applyId,
  applyCode: apply.applyCode,
  applyRq: apply.applyRq,
  applyJe: sql<number>`${apply.applyJe}::float8`,
  applySl: sql<number>`${apply.applySl}::float8`,
  applySljldw: apply.applySljldw,
  dmMoneyRateId: apply.dmMoneyRateId,
  notdbMoneyRate: moneyRate.lastMoneyRate,
  notdbMoneyJldw: moneyRate.moneyJldw,
  applySm: apply.applySm,
  applyBz: apply.applyBz,
  applyPics: apply.applyPics,
  cnShifuTime: timeOrNull(apply.cnShifuTime),
  openJe: sql<number>`${openOfApplication}::float8`,
  cnShifuBalanceNotneed: sql<0 | 1>`${apply.cnShifuBalanceNotneed}`,
}

const { approval, holder } = ofRecord('APPLY_M', apply.applyId)

/** Applications, the newest first. */
export async function applicationPage(member: Member, where: SQL | undefined, asked: Page) {
  const {
    tx,
    company,
    services: { checkCodes },
  } = member
  // An application without its rate row drops out through the inner join; one without employee,
  // approval or holder stays. `applyId` settles the order within one `applyRq`, so that pages do
  // not overlap.
  const query = tx
    .select(fields)
    .from(apply)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, apply.dmMoneyRateId))
    .leftJoin(employee, eq(employee.employeeId, apply.employeeId))
    .leftJoin(...approval)
    .leftJoin(...holder)
    .where(and(eq(apply.companyId, company.companyId), where))
    .orderBy(desc(apply.applyRq), desc(apply.applyId))
  const { data, ...more } = await pageOf(query, asked)
  const filers = await filersFor(member)
  // `is_allow_edit` is null, not 0, when the caller does not act for whoever filed the row.
  const shown = data.map(({ isChangeable, handedStatus, handedTime, cnShifuTime, ...row }): ApplyRecord => ({
    ...row,
    applyMenu: 'M',
    checkcode: checkCodes.of('apply', row.applyId),
    shenpiCheckcode: row.shenpiId ? checkCodes.of('shenpi', row.shenpiId) : null,
    applyUserid: row.createUserid,
    applyUserCheckcode: checkCodes.of('user', row.createUserid),
    applySpStatus: handedStatus,
    applySpTime: handedTime,
    is_allow_edit: filers.includes(row.createUserid) ? (Number(isChangeable) as 0 | 1) : null,
    // To the minute.
    cnShifuRq: (row.cnShifuUserid && cnShifuTime?.slice(0, 16)) || 0,
  }))
  return { data: shown, ...more }
}

export async function applicationRow(member: Member, applyId: number) {
  // The company condition still applies: another company's id is refused like an unknown one.
  const { data } = await applicationPage(member, eq(apply.applyId, applyId), { startLimit: 0, countLimit: 1 })
  return data[0] ?? refuse('该用款申请单不存在，请刷新后再试')
}
