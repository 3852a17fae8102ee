/*
 * Reads advances in the form the app gets them. `advancePage` selects `fields`, keeps to what the
 * member may read and adds names and check codes to the rows; `advanceRow` asks it for a single
 * one, so lists and single records look alike. `olderAdvances` goes its own way to the same table,
 * since it returns sums per side and no rows.
 */
import { and, desc, eq, sql, type SQL } from 'drizzle-orm'
import type { YsyfyjRecord } from '@/api/advances'
import { ysyfyj } from '../../db/advances'
import { number, orNone, shownTime } from '../../db/columns'
import { inYuan, openSums } from '../../db/filters'
import { moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { referencedNames } from '../masterData/references'
import { settled } from './balance'
import { olderThan, type AdvanceFilter } from './filter'
import { advanceScope } from './held'

/**
 * The keys are the names the app reads, so renaming one changes the answer. The user of the last
 * change is given under two spellings from one column, and a missing `subendRq` comes as an empty
 * text. The type in `sql<0 | 1>` is only for the compiler and converts nothing.
 */
const fields = {
  ysyfyjId: ysyfyj.ysyfyjId,
  companyId: ysyfyj.companyId,
  ysyfyjCode: ysyfyj.ysyfyjCode,
  balanceIncPay: ysyfyj.balanceIncPay,
  initYsyfyj: sql<0 | 1>`${ysyfyj.initYsyfyj}`,
  ywjyRq: ysyfyj.ywjyRq,
  ysyfyjJe: number(ysyfyj.ysyfyjJe),
  ysyfyjYe: number(ysyfyj.ysyfyjYe),
  settledJe: number(settled),
  subendJeMdlt: number(ysyfyj.subendJeMdlt),
  subendJeKsxf: number(ysyfyj.subendJeKsxf),
  subendJeQtfy: number(ysyfyj.subendJeQtfy),
  subendQtsm: ysyfyj.subendQtsm,
  subendBj: ysyfyj.subendBj,
  subendRq: sql<string>`coalesce(${ysyfyj.subendRq}::text, '')`,
  ysyfyjTypeId: orNone(ysyfyj.ysyfyjTypeId),
  dmPartnerId: orNone(ysyfyj.dmPartnerId),
  employeeId: orNone(ysyfyj.employeeId),
  dmProjectId: orNone(ysyfyj.dmProjectId),
  dmDeptId: orNone(ysyfyj.dmDeptId),
  ysyfyjZy: ysyfyj.ysyfyjZy,
  ysyfyjPics: ysyfyj.ysyfyjPics,
  dmMoneyRateId: ysyfyj.dmMoneyRateId,
  notdbMoneyRate: moneyRate.lastMoneyRate,
  notdbMoneyJldw: moneyRate.moneyJldw,
  createUserid: ysyfyj.createUserId,
  createTime: shownTime(ysyfyj.createTime),
  lastupdate_userId: ysyfyj.lastupdateUserId,
  lastupdateUserid: ysyfyj.lastupdateUserId,
  lastupdateTime: shownTime(ysyfyj.lastupdateTime),
}

/** The advances that the member may see, as the app gets them, the newest first. */
export async function advancePage(member: Member, where: SQL | undefined, asked: Page) {
  const { readable } = await advanceScope.of(member)
  // `readable` is joined with `and`, so `where` can narrow what the member sees but not widen it.
  // The inner join drops an advance whose currency has no row. The id settles the order within a
  // day; without it, rows could repeat or be missing between pages.
  const query = member.tx
    .select(fields)
    .from(ysyfyj)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, ysyfyj.dmMoneyRateId))
    .where(and(readable, where))
    .orderBy(desc(ysyfyj.ywjyRq), desc(ysyfyj.ysyfyjId))
  const { data, ...more } = await pageOf(query, asked)
  // Gets the names for the whole page at once, so the rows below need no queries of their own.
  const nameOf = await referencedNames(member.tx, data)
  const shown = data.map((row): YsyfyjRecord => ({
    ...row,
    checkcode: member.services.checkCodes.of('ysyfyj', row.ysyfyjId),
    partnerName: nameOf('dmPartnerId', row.dmPartnerId),
    projectName: nameOf('dmProjectId', row.dmProjectId),
    deptName: nameOf('dmDeptId', row.dmDeptId),
    employeeName: nameOf('employeeId', row.employeeId),
  }))
  return { data: shown, ...more }
}

/** What is still open from before the days that a list shows. */
export async function olderAdvances(member: Member, asked: AdvanceFilter) {
  const { readable } = await advanceScope.of(member)
  // Amounts are turned into yuan before they are summed, as a side can have advances in several
  // currencies. A side with nothing older open gives no row, not a zero.
  return member.tx
    .select({ incPay: ysyfyj.balanceIncPay, ...openSums(inYuan(ysyfyj.ysyfyjYe, ysyfyj.dmMoneyRateId)) })
    .from(ysyfyj)
    .where(and(readable, olderThan(asked)))
    .groupBy(ysyfyj.balanceIncPay)
    .orderBy(desc(ysyfyj.balanceIncPay))
}

export async function advanceRow(member: Member, ysyfyjId: number) {
  const { data } = await advancePage(member, eq(ysyfyj.ysyfyjId, ysyfyjId), { startLimit: 0, countLimit: 1 })
  // An advance that exists but isn't readable gives no row either, so the member gets the same
  // refusal as for an unknown id.
  return data[0] ?? advanceScope.refuseUnknown()
}
