import { setImmediate } from 'node:timers/promises'
import { and, asc, eq, inArray, isNull, or, sql } from 'drizzle-orm'
import type { SalaryPayChange } from '@/api/salary'
import { total } from '@/utils/decimals'
import { mostColumns } from '@/utils/salaryColumns'
import type { Db } from '../../db/db'
import { salaryMain, salaryTemplate } from '../../db/salary'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { needUnchanged } from '../records/unchanged'
import { noteChange, type Sheet } from './held'
import { hasSameValues, rowsOfSheets, withPay, workedOut, writeRows, type Row } from './rows'
import {
  fieldsOf,
  holdTemplate,
  payOf,
  templateOf,
  tooMany,
  touched,
  writeColumns,
  type TemplateGiven,
  type WithColumns,
} from './templates'

/** The template as it will be. */
function changed(before: WithColumns, sent: TemplateGiven): WithColumns {
  // Somebody else may have added some meanwhile, and rows have values in them.
  const untold = before.columns.filter(({ colname }) => !sent.columns.some((column) => column.colname === colname))
  const columns = [...sent.columns, ...untold]
  if (columns.length > mostColumns) refuse(tooMany)
  return { ...before, ...fieldsOf({ ...sent, columns }), columns }
}

const hasSamePay = (one: Pick<Row, 'yfgzJe' | 'sfgzJe'>, other: Pick<Row, 'yfgzJe' | 'sfgzJe'>) =>
  Number(one.yfgzJe) === Number(other.yfgzJe) && Number(one.sfgzJe) === Number(other.sfgzJe)

/** What rows are once other columns hold the pay. Where nothing stands there, their formulas say it; else the row pays what it did. */
function repaid(rows: Row[], { columns, yfgzColname, sfgzColname }: WithColumns) {
  // Of the formulas only those that the pay follows from.
  const steps = columns.map((column) => ({ ...column, y: 0 as const }))
  const workOut = workedOut({ columns: steps, yfgzColname, sfgzColname }, rows.length)
  return rows.map((before) => {
    const found = { ...before.columns, ...workOut(before.columns, (code) => Boolean(before.columns[code])) }
    const values = withPay({ yfgzColname, sfgzColname }, found, before)
    const { deptName, employeeName, smsMobile } = before
    return { before, deptName, employeeName, smsMobile, columns: values, ...payOf({ yfgzColname, sfgzColname }, values) }
  })
}

/** Sheets that pay by the columns which the template names now, one after the other: none that is locked, passed, waiting or paid. */
async function* followers(tx: Db, template: WithColumns) {
  const isOpen = and(
    sql`coalesce(${salaryMain.sdgzbUserid}, 0) = 0`,
    or(isNull(salaryMain.checkStatus), inArray(salaryMain.checkStatus, [2, 3])),
  )
  const found = await tx
    .select()
    .from(salaryMain)
    .where(and(eq(salaryMain.tplId, template.tplId), isOpen))
    .orderBy(asc(salaryMain.salaryMainId))
    .for('update')
  for (const sheet of found) {
    const rows = await rowsOfSheets(tx, [sheet.salaryMainId])
    // One that has nothing in the column that it pays by has no pay to keep.
    const isPaid = rows.some(({ balanceId }) => balanceId) && rows.some(({ columns }) => columns[sheet.sfgzColname])
    if (!isPaid) yield { sheet, rows: repaid(rows, template) }
    // Long formulas take a while: what others ask for comes in between.
    await setImmediate()
  }
}

const namesOthers = (one: WithColumns, other: WithColumns) => one.yfgzColname !== other.yfgzColname || one.sfgzColname !== other.sfgzColname

/** Which sheets would pay something else. */
export async function payChanges(member: Member, tplId: number, sent: TemplateGiven) {
  const before = await templateOf(member, tplId)
  const template = changed(before, sent)
  const changes: SalaryPayChange[] = []
  if (!namesOthers(before, template)) return changes
  for await (const { sheet, rows } of followers(member.tx, template)) {
    if (rows.every((row) => hasSamePay(row, row.before))) continue
    const sums = (key: 'yfgzJe' | 'sfgzJe') =>
      [rows.map(({ before }) => before[key]), rows.map((row) => row[key])].map((amounts) => total(amounts).toNumber())
    changes.push({ salaryYyyyMm: sheet.salaryYyyyMm, salaryMc: sheet.salaryMc, yfgzJe: sums('yfgzJe'), sfgzJe: sums('sfgzJe') })
  }
  return changes
}

export async function updateTemplate(member: Member, tplId: number, sent: TemplateGiven) {
  const { tx, userId } = member
  const before = await holdTemplate(member, tplId)
  needUnchanged(member, before)
  const template = changed(before, sent)
  const { columns, tplMc, tplBzu, yvDept, isAvalible, yfgzColname, sfgzColname } = template
  await tx
    .update(salaryTemplate)
    .set({ tplMc, tplBzu, yvDept, isAvalible, yfgzColname, sfgzColname, ...touched(userId) })
    .where(eq(salaryTemplate.tplId, tplId))
  await writeColumns(tx, tplId, columns)
  if (!namesOthers(before, template)) return

  const repaidSheets: Sheet[] = []
  for await (const { sheet, rows } of followers(tx, template)) {
    await tx.update(salaryMain).set({ yfgzColname, sfgzColname }).where(eq(salaryMain.salaryMainId, sheet.salaryMainId))
    const isSame = (row: (typeof rows)[number]) => hasSamePay(row, row.before) && hasSameValues(row, row.before)
    await writeRows(
      member,
      { ...sheet, yfgzColname, sfgzColname },
      rows.filter((row) => !isSame(row)),
    )
    if (!rows.every((row) => hasSamePay(row, row.before))) repaidSheets.push(sheet)
  }
  await noteChange(member, repaidSheets)
}
