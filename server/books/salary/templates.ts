/*
 * Reads, changes and removes the salary templates of a company. The columns of a template are rows
 * of their own: they are joined to it in their order when it is read and replaced as a whole when
 * it is written. Whatever changes or removes an existing template first goes through
 * `holdTemplate`, which locks its row until the transaction ends, and that one lock stands for the
 * columns too. Answers for the app are built by `shownTemplates`, which turns each column into a
 * JSON text under its own key.
 */
import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { ColumnCode, ColumnTexts, ColumnValues, SalaryColumn, SalaryTemplate } from '@/api/salary'
import { isSet, mostColumns } from '@/utils/salaryColumns'
import { formulaFaults, namesIn } from '@/utils/salaryFormula'
import { company as companies } from '../../db/companies'
import { salaryDetail, salaryMain, salaryTemplate, salaryTemplateColumn } from '../../db/salary'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { timeText } from '../../time'
import { defaultTemplates, unchanged } from './defaults'

type Template = typeof salaryTemplate.$inferSelect

/** A template as it is worked with: with its columns in their order. */
export type WithColumns = Template & { columns: SalaryColumn[] }

/**
 * One query fetches the columns of all given templates together; without templates none is made.
 */
async function withColumns(tx: Db, templates: Template[]): Promise<WithColumns[]> {
  const found = templates.length
    ? await tx
        .select()
        .from(salaryTemplateColumn)
        .where(
          inArray(
            salaryTemplateColumn.tplId,
            templates.map(({ tplId }) => tplId),
          ),
        )
        .orderBy(asc(salaryTemplateColumn.orderby))
    : []
  // Filtering keeps the order of the query, so each template gets its columns by `orderby`. The
  // number itself is dropped: from here on the place in the array is the order, and `writeColumns`
  // counts it anew.
  return templates.map((template) => ({
    ...template,
    columns: found
      .filter(({ tplId }) => tplId === template.tplId)
      .map(({ tplId: _, orderby: __, ...column }) => column as unknown as SalaryColumn),
  }))
}

const missing = () => refuse('该工资模板不存在，请刷新后再试')

/**
 * With the company in the condition, the number of another company's template finds nothing and is
 * answered like one that doesn't exist.
 */
const own = (companyId: number, tplId: number) => and(eq(salaryTemplate.tplId, tplId), eq(salaryTemplate.companyId, companyId))

export async function templateOf({ tx, company }: Member, tplId: number) {
  const [found] = await withColumns(tx, await tx.select().from(salaryTemplate).where(own(company.companyId, tplId)))
  return found ?? missing()
}

/** The template, which nobody changes meanwhile; others may make sheets of it. */
export async function keepTemplate(member: Member, tplId: number) {
  // Only the lock matters here, so the rows are thrown away. Several may hold it at once, but the
  // `for update` in `holdTemplate` waits for them. The template is read after it, so that its
  // columns can't change between reading and use.
  await member.tx.select().from(salaryTemplate).where(own(member.company.companyId, tplId)).for('share')
  return templateOf(member, tplId)
}

/**
 * System templates are refused by their number before anything is locked. The columns are read
 * only once the lock is held; a caller that worked with columns read earlier could write back an
 * outdated list.
 */
export async function holdTemplate(member: Member, tplId: number) {
  if (defaultTemplates.some((template) => template.tplId === tplId)) refuse('系统模板不能修改，请另存为自己的模板。')
  await member.tx.select().from(salaryTemplate).where(own(member.company.companyId, tplId)).for('update')
  return templateOf(member, tplId)
}

/** No other key of a template begins so. */
const asTexts = (columns: SalaryColumn[]): ColumnTexts =>
  Object.fromEntries(columns.map((column) => [`config${column.colname.toUpperCase()}`, JSON.stringify(column)]))

async function shownTemplates({ tx, services }: Member, templates: WithColumns[]): Promise<SalaryTemplate[]> {
  const ids = templates.map(({ tplId }) => tplId)
  // A template without sheets has no group in this result, which is why its count falls back to 0
  // below. The cast makes the count a plain integer, as `count(*)` is a bigint.
  const uses = ids.length
    ? await tx
        .select({ tplId: salaryMain.tplId, count: sql<number>`count(*)::int` })
        .from(salaryMain)
        .where(inArray(salaryMain.tplId, ids))
        .groupBy(salaryMain.tplId)
    : []
  // The names taken out here don't reach the app. A column `c01` arrives as the key `configC01`,
  // with the whole column as its JSON.
  return templates.map(({ columns, companyId: _, createUserId: __, createTime: ___, lastupdateUserId, lastupdateTime, ...template }) => ({
    ...template,
    isAvalible: template.isAvalible as 0 | 1,
    salaryUsedCount: uses.find(({ tplId }) => tplId === template.tplId)?.count ?? 0,
    lastupdateUserid: lastupdateUserId,
    lastupdateTime: timeText(lastupdateTime),
    checkcode: services.checkCodes.of('salaryTemplate', template.tplId),
    ...asTexts(columns),
  }))
}

export async function shownTemplate(member: Member, tplId: number) {
  const [shown] = await shownTemplates(member, [await templateOf(member, tplId)])
  return shown
}

/** What can be used comes first, and of that the newest. */
export async function ownTemplates(member: Member) {
  const { tx, company, userId } = member
  // This has to come before the query, so that a company asking for the first time already finds
  // its template in the list.
  await beginPay(tx, company.companyId, userId)
  const found = await tx
    .select()
    .from(salaryTemplate)
    .where(eq(salaryTemplate.companyId, company.companyId))
    .orderBy(sql`${salaryTemplate.isAvalible} desc, ${salaryTemplate.tplId} desc`)
  return shownTemplates(member, await withColumns(tx, found))
}

/**
 * The same shape as `shownTemplates` gives, but without the database, so the use count and the
 * last change are fixed values.
 */
export const shownDefaults = ({ services }: Member): SalaryTemplate[] =>
  defaultTemplates.map(({ columns, ...template }) => ({
    ...template,
    ...unchanged,
    salaryUsedCount: 0,
    lastupdateUserid: 0,
    lastupdateTime: '',
    checkcode: services.checkCodes.of('salaryTemplate', template.tplId),
    ...asTexts(columns),
  }))

/** A company finds a template when it begins with pay. Those that are older than this get it when they first ask. */
export async function beginPay(tx: Db, companyId: number, userId: number) {
  // The condition serves twice. The count is a cheap look for the usual case and locks nothing;
  // the update repeats it, so that of two requests at the same moment only one gets a row back and
  // inserts the template.
  const before = and(eq(companies.companyId, companyId), eq(companies.hasPay, false))
  if (!(await tx.$count(companies, before))) return
  const [begins] = await tx.update(companies).set({ hasPay: true }).where(before).returning()
  if (!begins) return
  // Only the first default is copied. Its `tplId` is left out, so that the copy gets a number of
  // its own.
  const [{ tplId: _, columns, ...template }] = defaultTemplates
  await insertTemplate(tx, companyId, userId, { ...template, ...unchanged }, columns)
}

async function insertTemplate(
  tx: Db,
  companyId: number,
  userId: number,
  fields: Omit<typeof salaryTemplate.$inferInsert, 'companyId' | 'createUserId' | 'lastupdateUserId'>,
  columns: SalaryColumn[],
) {
  const [{ tplId }] = await tx
    .insert(salaryTemplate)
    .values({ ...fields, companyId, createUserId: userId, lastupdateUserId: userId })
    .returning({ tplId: salaryTemplate.tplId })
  await writeColumns(tx, tplId, columns)
  return tplId
}

/**
 * Replaces all columns, so callers must pass the full list: what is missing from it is gone.
 * Places are counted from 0 by the order of the array.
 */
export async function writeColumns(tx: Db, tplId: number, columns: SalaryColumn[]) {
  await tx.delete(salaryTemplateColumn).where(eq(salaryTemplateColumn.tplId, tplId))
  const flagsOf = ({ y, v, r, n, inline }: SalaryColumn) => ({
    y: Number(y),
    v: Number(v),
    r: Number(r),
    n: Number(n),
    inline: Number(inline),
  })
  // The flags as numbers, the template and the place come after the column's own fields and win
  // over them. An empty list stops after the delete, as there would be no rows to insert.
  if (columns.length)
    await tx.insert(salaryTemplateColumn).values(columns.map((column, index) => ({ ...column, ...flagsOf(column), tplId, orderby: index })))
}

export interface TemplateGiven extends Pick<Template, 'tplMc' | 'tplBzu' | 'yvDept' | 'isAvalible'> {
  yfgzColname: string
  sfgzColname: string
  columns: SalaryColumn[]
}

/** Forms that save under another name send them as they stand. */
function needPayColumn(columns: SalaryColumn[], code: string, label: string) {
  // The code must belong to a column of the same list that is switched on by `y`; one that exists
  // but is switched off is refused too.
  if (!code) refuse(`${label}不能为空`)
  const named = columns.find(({ colname, y }) => colname === code && isSet(y))
  return named?.colname ?? refuse('请使用列表中存在且己启用的列名')
}

/** As it is stored. What its formulas can't give would be paid as it was before, or as somebody else is. */
export function fieldsOf({ columns, ...given }: TemplateGiven) {
  // Only the first fault is told, even if several formulas have one.
  const [fault] = formulaFaults(columns).values()
  if (fault) refuse(fault)
  return {
    ...given,
    yfgzColname: needPayColumn(columns, given.yfgzColname, '应发工资编号'),
    sfgzColname: needPayColumn(columns, given.sfgzColname, '实发工资编号'),
  }
}

/**
 * `fieldsOf` runs before the insert, so a faulty formula or pay column is refused before anything
 * is written.
 */
export const createTemplate = ({ tx, company, userId }: Member, given: TemplateGiven) =>
  insertTemplate(tx, company.companyId, userId, fieldsOf(given), given.columns)

export const touched = (userId: number) => ({ lastupdateUserId: userId, lastupdateTime: new Date() })

/**
 * Plain decimals only: `-12.5` fits, while an empty text, `1,200`, `.5` and `1e3` don't.
 */
const numeric = /^-?\d+(\.\d+)?$/

/** What a row pays, by the columns that its template names for it. */
export function payOf({ yfgzColname, sfgzColname }: Pick<Template, 'yfgzColname' | 'sfgzColname'>, values: ColumnValues) {
  // A value that isn't a plain decimal pays `0`. Others stay the text they are, so `3500.50` keeps
  // its digits and isn't rounded as a floating point number.
  const amountIn = (code: ColumnCode) => (numeric.test(values[code] ?? '') ? values[code]! : '0')
  return { yfgzJe: amountIn(yfgzColname), sfgzJe: amountIn(sfgzColname) }
}

export async function allowTemplate(member: Member, tplId: number, isAvalible: number) {
  await holdTemplate(member, tplId)
  await member.tx
    .update(salaryTemplate)
    .set({ isAvalible, ...touched(member.userId) })
    .where(eq(salaryTemplate.tplId, tplId))
}

export async function removeTemplate(member: Member, tplId: number) {
  // The lock comes before the look for sheets: whoever holds the template through `keepTemplate`
  // finishes first, and a sheet made meanwhile is then found below.
  await holdTemplate(member, tplId)
  const [used] = await member.tx.select({ id: salaryMain.salaryMainId }).from(salaryMain).where(eq(salaryMain.tplId, tplId)).limit(1)
  if (used) refuse('已有工资表正在使用这个工资模板，不能删除！')
  await member.tx.delete(salaryTemplate).where(eq(salaryTemplate.tplId, tplId))
}

export const tooMany = '最多只能添加40项'
/**
 * 7 gives `c07` and 12 gives `c12`.
 */
const codeAt = (number: number) => `c${String(number).padStart(2, '0')}` as ColumnCode

/** The counted code, or the lowest free one: rows and formulas know a column by its code, so that two never share one. */
function newColumn(columns: SalaryColumn[]): SalaryColumn {
  // Below the limit at least one of the codes is free, so the search further down can't come back
  // empty.
  if (columns.length >= mostColumns) refuse(tooMany)
  const isFree = (code: ColumnCode) => columns.every(({ colname }) => colname !== code)
  const codes = Array.from({ length: mostColumns }, (_, index) => codeAt(index + 1))
  // With `c01`, `c02` and `c04` there are three columns, so `c04` is tried first; it is taken, and
  // the lowest free one, `c03`, is used. With `c01` to `c03` it is `c04` at once.
  const colname = [codes[columns.length], ...codes].find(isFree)!
  return { colname, t: colname, y: 1, v: 1, r: 0, n: 1, inline: 0, f: '', m: 0, def: '' }
}

/** Puts a new column before another one; no column gets another code by it. */
export async function insertColumn(member: Member, tplId: number, colName: string) {
  const { columns } = await holdTemplate(member, tplId)
  const place = columns.findIndex(({ colname }) => colname === colName)
  if (place < 0) refuse('该项不存在，请刷新后再试')
  // The new column takes the index of the named one, and that one and all after it move on by one
  // when the places are written.
  await saveColumns(member, tplId, columns.toSpliced(place, 0, newColumn(columns)))
  return shownTemplate(member, tplId)
}

export async function deleteColumn(member: Member, tplId: number, colName: string) {
  const { columns, yfgzColname, sfgzColname } = await holdTemplate(member, tplId)
  const others = columns.filter(({ colname }) => colname !== colName)
  if (others.length === columns.length) refuse('该项不存在，请刷新后再试')
  // A column stays if the template pays by it or the formula of another column names it. Its own
  // formula doesn't count, as it goes along with it.
  const isNamed = [yfgzColname, sfgzColname].some((code) => code === colName) || others.some(({ f }) => namesIn(f).has(colName))
  // `hasValues` locks every sheet of the template, so it is asked last and only if the template
  // itself doesn't need the column.
  if (isNamed || (await hasValues(member, tplId, colName))) refuse('该项已被使用，不能删除，可以取消启用。')
  await saveColumns(member, tplId, others)
  return shownTemplate(member, tplId)
}

/**
 * Sheets are locked by rising number, as `followers` does it too, so that two transactions don't
 * each wait for a sheet that the other holds.
 */
async function hasValues({ tx }: Member, tplId: number, colName: string) {
  // Whoever is writing a row of such a sheet has it first.
  const sheets = await tx.select().from(salaryMain).where(eq(salaryMain.tplId, tplId)).orderBy(asc(salaryMain.salaryMainId)).for('update')
  if (sheets.length === 0) return false
  // A sheet has pay columns of its own. They can differ from those of the template, because locked
  // or paid sheets don't follow when it names others.
  if (sheets.some(({ yfgzColname, sfgzColname }) => [yfgzColname, sfgzColname].some((code) => code === colName))) return true
  // A missing key and an empty text both count as no value, but `0` is one. A single row is enough
  // to keep the column.
  const [found] = await tx
    .select({ id: salaryDetail.salaryDetailId })
    .from(salaryDetail)
    .where(
      and(
        inArray(
          salaryDetail.salaryMainId,
          sheets.map(({ salaryMainId }) => salaryMainId),
        ),
        sql`coalesce(${salaryDetail.columns} ->> ${colName}, '') <> ''`,
      ),
    )
    .limit(1)
  return Boolean(found)
}

/**
 * Checks nothing itself: the caller must hold the template and have made sure that its pay columns
 * are still in the list.
 */
async function saveColumns({ tx, userId }: Member, tplId: number, columns: SalaryColumn[]) {
  await writeColumns(tx, tplId, columns)
  await tx.update(salaryTemplate).set(touched(userId)).where(eq(salaryTemplate.tplId, tplId))
}
