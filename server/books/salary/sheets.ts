import { setImmediate } from 'node:timers/promises'
import { and, desc, eq, getTableColumns, sql, type SQL } from 'drizzle-orm'
import type { SalaryMain, SalarySheet } from '@/api/salary'
import { withoutStopped } from '@/utils/salaryFormula'
import { between } from '../../db/filters'
import { salaryMain } from '../../db/salary'
import type { Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { pageOf, type Page } from '../../http/paging'
import { timeText } from '../../time'
import { unlinkAll } from '../ledger'
import { holdForChange, noteChange, sheetScope, type Sheet } from './held'
import { matchingRows, type RowsAsked } from './filter'
import { begun, insertRows, rowsOfSheets, shownRows, withPay, workedOut, type Row } from './rows'
import { keepTemplate, shownTemplate, type WithColumns } from './templates'

/** Counted whenever a sheet is read, so that nothing can go out of step with its rows. */
const sums = sql<Pick<SalaryMain, 'gztSl' | 'sfgzJe' | 'balanceSl'>>`(
  select json_build_object('gztSl', count(*), 'sfgzJe', coalesce(sum(sfgz_je), 0), 'balanceSl', count(balance_id))
  from salary_detail left join balance_link on yw_type = 'SALARY' and yw_id = salary_detail_id
  where salary_detail.salary_main_id = salary_main.salary_main_id)`

const timeOrNull = (time: Date | null) => (time ? timeText(time) : null)

/** The newest months first. */
const select = ({ tx }: Member, where?: SQL, first: SQL[] = []) =>
  tx
    .select({ ...getTableColumns(salaryMain), sums })
    .from(salaryMain)
    .where(where)
    .orderBy(...first, desc(salaryMain.salaryYyyyMm), desc(salaryMain.salaryMainId))

const shown = (found: Awaited<ReturnType<typeof select>>) =>
  found.map(({ sums, createUserId, createTime: _, lastupdateUserId, ...sheet }): SalaryMain => ({
    ...sheet,
    ...sums,
    isAvalible: sheet.isAvalible as 0 | 1,
    checkTime: timeOrNull(sheet.checkTime),
    checkCreateTime: timeText(sheet.checkCreateTime),
    user1CheckStatus: sheet.user1CheckStatus as 0 | 1 | 2,
    user1CheckTime: timeText(sheet.user1CheckTime),
    user2CheckStatus: sheet.user2CheckStatus as 0 | 1 | 2,
    user2CheckTime: timeText(sheet.user2CheckTime),
    checkDataBak: sheet.checkDataBak && JSON.stringify(sheet.checkDataBak),
    sdgzbUserid: sheet.sdgzbUserid ?? 0,
    createUserid: createUserId,
    lastupdateUserid: lastupdateUserId,
    lastupdateTime: timeText(sheet.lastupdateTime),
  }))

async function sheets(member: Member, where: SQL | undefined) {
  const { readable } = await sheetScope.of(member)
  return shown(await select(member, and(readable, where)))
}

export async function sheetShown(member: Member, salaryMainId: number) {
  const [sheet] = await sheets(member, eq(salaryMain.salaryMainId, salaryMainId))
  return sheet ?? sheetScope.refuseUnknown()
}

interface Asked {
  /** "1" or "0"; empty for both. */
  isAvailable: string
  tplId: number
  /** Months, both included. */
  beginRq: string
  endRq: string
}

export async function sheetPage(member: Member, { isAvailable, tplId, beginRq, endRq }: Asked, page: Page) {
  const { readable } = await sheetScope.of(member)
  const where = and(
    readable,
    isAvailable ? eq(salaryMain.isAvalible, Number(isAvailable === '1')) : undefined,
    tplId ? eq(salaryMain.tplId, tplId) : undefined,
    between(salaryMain.salaryYyyyMm, beginRq, endRq),
  )
  const { data, ...more } = await pageOf(select(member, where), page)
  return { data: shown(data), ...more }
}

export const sheetsOfTemplate = (member: Member, tplId: number) =>
  sheets(member, and(eq(salaryMain.tplId, tplId), eq(salaryMain.isAvalible, 1)))

/** A sheet with all its rows that are asked for. */
export async function wholeSheet(member: Member, salaryMainId: number, asked: RowsAsked): Promise<SalarySheet> {
  const sheet = await sheetShown(member, salaryMainId)
  const salaryTemplate = await shownTemplate(member, sheet.tplId)
  const found = matchingRows(await shownRows(member, await rowsOfSheets(member.tx, [salaryMainId])), asked, salaryTemplate)
  return { salaryMain: sheet, salaryTemplate, salaryDetailList: found, hasMore: false }
}

interface SheetGiven {
  salaryYyyyMm: string
  salaryMc: string
  salaryBzu: string
}

/** What of an earlier sheet a new one begins with: nothing, the people of the last one, the same with their values, or those of the last one of this template. */
type CopyLast = '0' | '1' | '2' | '3'

export async function createSheet(member: Member, tplId: number, copyLast: CopyLast, given: SheetGiven) {
  const { tx, company, userId } = member
  const template = await keepTemplate(member, tplId)
  if (!template.isAvalible) refuse('该工资模板已停用，请选择其他模板')
  const copied = await copiedRows(member, template, copyLast, given.salaryMc)
  const { yfgzColname, sfgzColname } = template
  const [sheet] = await tx
    .insert(salaryMain)
    .values({ ...given, tplId, yfgzColname, sfgzColname, companyId: company.companyId, createUserId: userId, lastupdateUserId: userId })
    .returning()
  await insertRows(member, sheet, copied)
  return { salaryMainId: sheet.salaryMainId }
}

/** The last sheet that is called so; where there is none, the last of all. After the year's bonus, a month is no bonus. */
export async function sheetToCopy(member: Member, tplId: number, copyLast: CopyLast, name: string) {
  const [last] = await select(
    member,
    and(
      eq(salaryMain.companyId, member.company.companyId),
      eq(salaryMain.isAvalible, 1),
      copyLast === '3' ? eq(salaryMain.tplId, tplId) : undefined,
    ),
    [sql`${salaryMain.salaryMc} = ${name} desc`],
  ).limit(1)
  return copyLast === '0' || !last ? undefined : shown([last])[0]
}

async function copiedRows(member: Member, template: WithColumns, copyLast: CopyLast, name: string) {
  const last = await sheetToCopy(member, template.tplId, copyLast, name)
  if (!last) return []
  // In another template the same columns mean something else.
  const withValues = copyLast !== '1' && last.tplId === template.tplId
  const found = await rowsOfSheets(member.tx, [last.salaryMainId])
  const first = begun(template)
  const withoutOld = withoutStopped(template.columns, template)
  const workOut = withValues && workedOut(template, found.length)
  const valuesOf = (row: Row) => (workOut ? withPay(template, workOut(withoutOld(row.columns)), row) : first)
  const copied = []
  for (const row of found) {
    const { deptName, employeeName, smsMobile } = row
    copied.push({ deptName, employeeName, smsMobile, columns: valuesOf(row) })
    // Long formulas take a while: what others ask for comes in between.
    await setImmediate()
  }
  return copied
}

export async function updateSheet(member: Member, salaryMainId: number, given: Partial<SheetGiven & { isAvalible: number }>) {
  const sheet = await holdForChange(member, salaryMainId)
  const isSame = Object.entries(given).every(([key, value]) => value === undefined || sheet[key as keyof Sheet] === value)
  if (!isSame) {
    await member.tx.update(salaryMain).set(given).where(eq(salaryMain.salaryMainId, salaryMainId))
    await noteChange(member, [sheet])
  }
  return sheetShown(member, salaryMainId)
}

/** What the messages to employees end with. It goes with them: the sheet itself stays as it was checked. */
export async function updateNote(member: Member, salaryMainId: number, ffgztBzu: string) {
  await sheetScope.hold(member, salaryMainId)
  await member.tx.update(salaryMain).set({ ffgztBzu }).where(eq(salaryMain.salaryMainId, salaryMainId))
}

/** The entries that have paid its rows stay in the journal. */
export async function removeSheet(member: Member, salaryMainId: number) {
  await holdForChange(member, salaryMainId)
  const found = await rowsOfSheets(member.tx, [salaryMainId])
  if (found.length) await unlinkAll(member, { ywType: 'SALARY', ywId: found.map(({ salaryDetailId }) => salaryDetailId) })
  await member.tx.delete(salaryMain).where(eq(salaryMain.salaryMainId, salaryMainId))
}

/** Only who has locked it, or an administrator, opens it again. */
export async function lockSheet(member: Member, salaryMainId: number, isLocked: boolean) {
  const { tx, company, userId } = member
  const { sdgzbUserid } = await sheetScope.hold(member, salaryMainId)
  if (isLocked && sdgzbUserid) return sdgzbUserid === userId ? undefined : refuse('该工资表已被其他人锁定')
  if (!isLocked && sdgzbUserid && sdgzbUserid !== userId && !company.isAdmin) forbid('只有锁定人或管理员可以解锁')
  await tx
    .update(salaryMain)
    .set({ sdgzbUserid: isLocked ? userId : null })
    .where(eq(salaryMain.salaryMainId, salaryMainId))
}
