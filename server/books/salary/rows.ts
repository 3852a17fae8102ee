import { and, asc, eq, getTableColumns, gte, inArray, ne, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { ColumnCode, ColumnValues, SalaryColumn, SalaryDetail } from '@/api/salary'
import { isSet, mostColumns } from '@/utils/salaryColumns'
import { firstValues, withFormulas, type Paying } from '@/utils/salaryFormula'
import { accountBalance, balanceLink } from '../../db/journal'
import { account, yuanId } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import { salaryDetail, salaryDetailPrevious, salaryMain } from '../../db/salary'
import type { Member } from '../../http/access'
import { refuse, Refusal } from '../../http/refusal'
import { timeText } from '../../time'
import { readConfig } from '../config/documents'
import { unlinkAll } from '../ledger'
import { oddCents } from '../ledger/taken'
import { needUnchanged } from '../records/unchanged'
import { holdForChange, noteChange, type Sheet } from './held'
import { payOf, templateOf, type WithColumns } from './templates'

export const columnCodes = Array.from({ length: mostColumns }, (_, index) => `c${String(index + 1).padStart(2, '0')}` as ColumnCode)

/** What the form of a row says. */
interface RowGiven {
  deptName: string
  employeeName: string
  smsMobile: string
  columns: ColumnValues
}

export type Row = typeof salaryDetail.$inferSelect & { balanceId: number; month: string }

const rowLink = and(eq(balanceLink.ywType, 'SALARY'), eq(balanceLink.ywId, salaryDetail.salaryDetailId))

/** Rows, each with the entry that pays it, by sheet and in their order there. */
export const rowsWhere = (tx: Db, where: SQL, bySheet: SQL[] = [asc(salaryDetail.salaryMainId)]) =>
  tx
    .select({
      ...getTableColumns(salaryDetail),
      balanceId: sql<number>`coalesce(${balanceLink.balanceId}, 0)`,
      month: salaryMain.salaryYyyyMm,
    })
    .from(salaryDetail)
    .innerJoin(salaryMain, eq(salaryMain.salaryMainId, salaryDetail.salaryMainId))
    .leftJoin(balanceLink, rowLink)
    .where(where)
    .orderBy(...bySheet, asc(salaryDetail.orderby), asc(salaryDetail.salaryDetailId))

export const rowsOfSheets = (tx: Db, sheetIds: number[]) => rowsWhere(tx, inArray(salaryDetail.salaryMainId, sheetIds))

/** The named rows. None may be of another sheet, whatever list they were ticked in. */
export async function rowsNamed(tx: Db, { salaryMainId }: Sheet, rowIds: number[]) {
  const found = (await rowsOfSheets(tx, [salaryMainId])).filter(({ salaryDetailId }) => rowIds.includes(salaryDetailId))
  if (rowIds.length === 0) refuse('请先勾选工资明细')
  if (found.length < new Set(rowIds).size) refuse('所选的行不在该工资表中，请刷新后再试')
  return found
}

/** Rows name all columns there can be. */
export const noValues = Object.fromEntries(columnCodes.map((code) => [code, ''])) as Record<ColumnCode, string>

const besides = alias(balanceLink, 'besides')
/** What an entry pays that isn't pay. */
const usedBesides = sql`coalesce((select sum(${besides.taken}) from ${balanceLink} as ${besides}
  where ${and(eq(besides.balanceId, accountBalance.balanceId), ne(besides.ywType, 'SALARY'))}), 0)`

const [booked, pay] = [sql`sum(${balanceLink.je})`, sql`sum(${salaryDetail.sfgzJe})`]

/**
 * By how much an entry is more than the pay of its rows, in whatever sheets they are. In another currency it is what was booked
 * that counts: a new rate changes nothing about it.
 */
const gaps = (tx: Db, balanceIds: number[]) =>
  rows<{ balanceId: number; gap: number }>(
    tx,
    sql`select ${balanceLink.balanceId} as "balanceId", (case when ${account.dmMoneyRateId} = ${yuanId}
          then - ${accountBalance.balanceIncPay} * greatest(${accountBalance.balanceJe} - ${usedBesides}, sum(${balanceLink.taken})) - ${pay}
          when abs(${booked} - ${pay}) > ${oddCents} then ${booked} - ${pay} else 0 end)::float8 as gap
        from ${salaryDetail} join ${balanceLink} on ${rowLink}
        join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
        join ${account} on ${eq(account.accountId, accountBalance.accountId)}
        where ${inArray(balanceLink.balanceId, balanceIds)}
        group by ${balanceLink.balanceId}, ${accountBalance.balanceId}, ${account.accountId}`,
  )

/** As the app is told of rows. A statement that was sent counts as confirmed when the company's hours are over. */
export async function shownRows({ tx, company, services }: Member, found: Row[]): Promise<SalaryDetail[]> {
  const config = await readConfig(tx, company.companyId, 'ccc_salary_jsons')
  const hours = Number(config.employee_auto_check_hours) || 2
  const booked = [...new Set(found.map(({ balanceId }) => balanceId).filter(Boolean))]
  const gapOf = new Map((booked.length ? await gaps(tx, booked) : []).map(({ balanceId, gap }) => [balanceId, gap]))
  return found.map(({ columns, yfgzJe, sfgzJe, smsTime, lastupdateUserId, month, ...row }) => {
    const confirmed = smsTime && new Date(smsTime.getTime() + hours * 3_600_000)
    const isConfirmed = confirmed !== null && confirmed <= new Date()
    return {
      salaryDetailId: row.salaryDetailId,
      salaryMainId: row.salaryMainId,
      employeeId: 0,
      deptName: row.deptName,
      employeeName: row.employeeName,
      smsMobile: row.smsMobile,
      ...noValues,
      ...columns,
      yfgzJe: Number(yfgzJe),
      sfgzJe: Number(sfgzJe),
      smsTime: timeText(smsTime),
      viewCheckTime: isConfirmed ? timeText(confirmed) : '',
      viewCheckType: isConfirmed ? 1 : 0,
      balanceId: row.balanceId,
      isAdded: row.isAdded,
      balanceGap: gapOf.get(row.balanceId) ?? 0,
      salaryYyyyMm_forshow: month,
      lastupdateUserid: lastupdateUserId,
      lastupdateTime: timeText(row.lastupdateTime),
      checkcode: services.checkCodes.of('salaryDetail', row.salaryDetailId),
    }
  })
}

/** In all columns together. Lists are read whole, and copied each month. */
const mostText = 2000

const amount = /^(-?\d{1,13}(\.\d{1,2})?)?$/

/** What a row holds of the template's columns: what isn't sent stays. */
function valuesFor({ columns }: WithColumns, sent: ColumnValues, before: ColumnValues = {}) {
  const values = { ...before }
  for (const { colname, t, n } of columns) {
    const value = sent[colname]
    if (value === undefined) continue
    if (isSet(n) && !amount.test(value)) refuse(`${t || colname}必须是数值，最多2位小数`)
    values[colname] = value
  }
  if (Object.values(values).join('').length > mostText) refuse(`一行的内容合计不能超过${mostText}个字`)
  return values
}

/** Nobody is paid what a division by nothing gives: there stays what stood before. */
const withoutUnfit = (columns: SalaryColumn[], computed: ColumnValues, before: ColumnValues = {}): ColumnValues =>
  Object.fromEntries(
    columns.map(({ colname, n }) => [colname, (isSet(n) && !amount.test(computed[colname] ?? '') ? before : computed)[colname] ?? '']),
  )

/** Today's columns, and by which of them a sheet pays. */
type Calculated = Paying & { columns: SalaryColumn[] }

/** What a row begins with that nobody has filled in. */
export const begun = ({ columns, ...paying }: Calculated) =>
  withoutUnfit(
    columns,
    firstValues(
      columns.map((column) => (amount.test(column.def) ? column : { ...column, def: '' })),
      paying,
    ),
  )

/** In characters of formulas, each worked out for one row: a second or two, while others wait. A division takes as long as ten. */
const mostWork = 10_000_000

/** Rows, so many, as the formulas of today have them; `keeps` names columns that stay. */
export function workedOut({ columns, ...paying }: Calculated, count: number) {
  const work = columns.reduce((sum, { f }) => sum + f.length + 10 * f.split('/').length, 0)
  if (work * count > mostWork) refuse(`工资模板的公式太长，不能用于${count}人的工资表，请先简化公式`)
  const workOut = withFormulas(columns, paying)
  return (before: ColumnValues, keeps?: (code: ColumnCode) => boolean) =>
    withoutUnfit(columns, workOut({ ...noValues, ...before }, keeps), before)
}

/** Values, where other columns hold the pay than in the row that they come from: what these don't say is as it was paid. */
export function withPay({ yfgzColname, sfgzColname }: Pick<Sheet, 'yfgzColname' | 'sfgzColname'>, values: ColumnValues, paid: Row) {
  const of = (code: ColumnCode, amount: string) => (values[code] || !Number(amount) ? {} : { [code]: amount })
  return { ...values, ...of(yfgzColname, paid.yfgzJe), ...of(sfgzColname, paid.sfgzJe) }
}

/** Lists are read as a whole, and copied in one query. */
const mostRows = 5000

/** Rows go to the end, or to a place from which the others have moved away. */
export async function insertRows(member: Member, sheet: Sheet, given: RowGiven[], first?: number) {
  const { tx, userId } = member
  if (given.length === 0) return
  const [{ next, count }] = await tx
    .select({ next: sql<number>`coalesce(max(${salaryDetail.orderby}), 0) + 1`, count: sql<number>`count(*)::int` })
    .from(salaryDetail)
    .where(eq(salaryDetail.salaryMainId, sheet.salaryMainId))
  if (count + given.length > mostRows) refuse(`一张工资表最多${mostRows}行，请分成几张`)
  const isAdded = sheet.checkCreateTime !== null
  const own = { salaryMainId: sheet.salaryMainId, isAdded, createUserId: userId, lastupdateUserId: userId }
  await tx
    .insert(salaryDetail)
    .values(given.map((row, index) => ({ ...own, ...row, ...payOf(sheet, row.columns), orderby: (first ?? next) + index })))
}

/** Rows are worked out on the phone, which may have read the formulas before somebody changed them. */
function needCurrent({ lastupdateTime }: WithColumns, seen: string) {
  if (seen && seen !== timeText(lastupdateTime)) throw new Refusal('工资模板已有新的修改，请核对按新公式算出的金额后再保存', 409)
}

/** `templateTime`: the last change of the template that the row was worked out with. */
export async function createRow(member: Member, salaryMainId: number, { columns, ...given }: RowGiven, templateTime: string) {
  const sheet = await holdForChange(member, salaryMainId)
  const template = await templateOf(member, sheet.tplId)
  needCurrent(template, templateTime)
  const values = valuesFor(template, columns, Object.fromEntries(template.columns.map(({ colname }) => [colname, ''])))
  await insertRows(member, sheet, [{ ...given, columns: values }])
  await noteChange(member, [sheet])
}

export const hasSameValues = (one: Pick<RowGiven, 'columns'>, other: Pick<RowGiven, 'columns'>) =>
  columnCodes.every((code) => (one.columns[code] ?? '') === (other.columns[code] ?? ''))

const isSame = (one: RowGiven, other: RowGiven) =>
  one.deptName === other.deptName &&
  one.employeeName === other.employeeName &&
  one.smsMobile === other.smsMobile &&
  hasSameValues(one, other)

/** Keeps rows as they are, for whoever checks the sheet next. */
async function keepPrevious(tx: Db, { checkCreateTime }: Sheet, rows: Row[]) {
  const kept = rows.map(({ salaryDetailId, deptName, employeeName, smsMobile, columns, yfgzJe, sfgzJe }) => ({
    ...{ salaryDetailId, deptName, employeeName, smsMobile },
    ...{ columns, yfgzJe, sfgzJe },
  }))
  // What they were when it last passed stays, however often they change.
  if (!checkCreateTime) await tx.delete(salaryDetailPrevious).where(inArray(salaryDetailPrevious.salaryDetailId, idsOf(rows)))
  await tx.insert(salaryDetailPrevious).values(kept).onConflictDoNothing()
}

const idsOf = (rows: Row[]) => rows.map(({ salaryDetailId }) => salaryDetailId)

/** Rows, each with what is in it now. Whoever was sent another amount than he gets has been sent nothing. */
export async function writeRows({ tx, userId }: Member, sheet: Sheet, changes: (RowGiven & { before: Row })[]) {
  if (changes.length === 0) return
  await keepPrevious(
    tx,
    sheet,
    changes.map(({ before }) => before),
  )
  const written = changes.map(({ before, ...row }) => ({ id: before.salaryDetailId, ...row, ...payOf(sheet, row.columns) }))
  const { yfgzJe, sfgzJe, smsTime } = salaryDetail
  await tx
    .update(salaryDetail)
    .set({
      deptName: sql`written."deptName"`,
      employeeName: sql`written."employeeName"`,
      smsMobile: sql`written."smsMobile"`,
      columns: sql`written.columns`,
      yfgzJe: sql`written."yfgzJe"`,
      sfgzJe: sql`written."sfgzJe"`,
      smsTime: sql`case when (${yfgzJe}, ${sfgzJe}) = (written."yfgzJe", written."sfgzJe") then ${smsTime} end`,
      lastupdateUserId: userId,
      lastupdateTime: new Date(),
    })
    .from(
      sql`jsonb_to_recordset(${JSON.stringify(written)}::jsonb) as written
        (id int, "deptName" text, "employeeName" text, "smsMobile" text, columns jsonb, "yfgzJe" numeric, "sfgzJe" numeric)`,
    )
    .where(sql`${salaryDetail.salaryDetailId} = written.id`)
}

/** `templateTime`: as for a new row. Whoever corrects a name alone leaves the pay as it is. */
export async function updateRow(
  member: Member,
  salaryMainId: number,
  rowId: number,
  { columns, ...given }: RowGiven,
  templateTime: string,
) {
  const { tx } = member
  const sheet = await holdForChange(member, salaryMainId)
  const [before] = await rowsNamed(tx, sheet, [rowId])
  const template = await templateOf(member, sheet.tplId)
  const after = { ...given, columns: valuesFor(template, columns, before.columns) }
  if (!isSame(before, after)) {
    needUnchanged(member, before)
    if (!hasSameValues(before, after)) needCurrent(template, templateTime)
    await writeRows(member, sheet, [{ ...after, before }])
    await noteChange(member, [sheet])
  }
  const [row] = await shownRows(member, await rowsNamed(tx, sheet, [rowId]))
  return row
}

const placeRow = (tx: Db, { salaryDetailId }: Row, orderby: number) =>
  tx.update(salaryDetail).set({ orderby }).where(eq(salaryDetail.salaryDetailId, salaryDetailId))

/** Changes places with its neighbour, if there is one on that side. */
export async function moveRow(member: Member, salaryMainId: number, rowId: number, upDown: 'up' | 'down') {
  const { tx } = member
  const sheet = await holdForChange(member, salaryMainId)
  const all = await rowsOfSheets(tx, [salaryMainId])
  const place = all.findIndex(({ salaryDetailId }) => salaryDetailId === rowId)
  if (place < 0) refuse('所选的行不在该工资表中，请刷新后再试')
  const neighbour = all[place + (upDown === 'up' ? -1 : 1)]
  if (!neighbour) return
  await placeRow(tx, all[place], neighbour.orderby)
  await placeRow(tx, neighbour, all[place].orderby)
  await noteChange(member, [sheet])
}

/** A row with nobody's name in it, to be filled in. */
export async function insertRowAbove(member: Member, salaryMainId: number, rowId: number) {
  const { tx } = member
  const sheet = await holdForChange(member, salaryMainId)
  const [{ orderby }] = await rowsNamed(tx, sheet, [rowId])
  await tx
    .update(salaryDetail)
    .set({ orderby: sql`${salaryDetail.orderby} + 1` })
    .where(and(eq(salaryDetail.salaryMainId, salaryMainId), gte(salaryDetail.orderby, orderby)))
  const template = await templateOf(member, sheet.tplId)
  const empty = { deptName: '', employeeName: '', smsMobile: '', columns: begun({ ...sheet, columns: template.columns }) }
  await insertRows(member, sheet, [empty], orderby)
  await noteChange(member, [sheet])
}

/** The entries that have paid them stay in the journal. */
export async function removeRows(member: Member, salaryMainId: number, rowIds: number[]) {
  const sheet = await holdForChange(member, salaryMainId)
  const found = (await rowsNamed(member.tx, sheet, rowIds)).map(({ salaryDetailId }) => salaryDetailId)
  await unlinkAll(member, { ywType: 'SALARY', ywId: found })
  await member.tx.delete(salaryDetail).where(inArray(salaryDetail.salaryDetailId, found))
  await noteChange(member, [sheet])
}
