import { eq, inArray, sql } from 'drizzle-orm'
import type { SalaryDetail, SalarySheet } from '@/api/salary'
import { salaryDetail, salaryDetailPrevious } from '../../db/salary'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { matchingRows, type RowsAsked } from './filter'
import { sheetScope } from './held'
import { noValues, rowsOfSheets, shownRows } from './rows'
import { wholeSheet } from './sheets'

const idsOf = (tx: Db, salaryMainId: number) =>
  tx.select({ id: salaryDetail.salaryDetailId }).from(salaryDetail).where(eq(salaryDetail.salaryMainId, salaryMainId))

/** From now on whoever checks the sheet sees what changes after this. */
export async function forgetChanges(tx: Db, salaryMainId: number) {
  await tx.delete(salaryDetailPrevious).where(inArray(salaryDetailPrevious.salaryDetailId, idsOf(tx, salaryMainId)))
  await tx.update(salaryDetail).set({ isAdded: false }).where(eq(salaryDetail.salaryMainId, salaryMainId))
}

/** For an audit: each changed row is followed by what it was when the sheet last passed. The app takes rows of one id together. */
export async function sheetWithChanges(member: Member, salaryMainId: number, asked: RowsAsked): Promise<SalarySheet> {
  const sheet = await wholeSheet(member, salaryMainId, asked)
  const ofSheet = inArray(salaryDetailPrevious.salaryDetailId, idsOf(member.tx, salaryMainId))
  const found = await member.tx.select().from(salaryDetailPrevious).where(ofSheet)
  const before = new Map(found.map((row) => [row.salaryDetailId, row]))
  const withBefore = (row: SalaryDetail) => {
    const previous = before.get(row.salaryDetailId)
    if (!previous || row.isAdded) return [row]
    const { columns, yfgzJe, sfgzJe, deptName, employeeName, smsMobile } = previous
    return [row, { ...row, deptName, employeeName, smsMobile, ...noValues, ...columns, yfgzJe: Number(yfgzJe), sfgzJe: Number(sfgzJe) }]
  }
  return { ...sheet, salaryDetailList: sheet.salaryDetailList.flatMap(withBefore) }
}

/** What is in all columns, and what each row has besides: as much as 2000 people have in two years. */
const mostCompared = 50_000_000

async function needFew(tx: Db, sheetIds: number[]) {
  const [{ size }] = await tx
    .select({ size: sql<number>`coalesce(sum(1000 + octet_length(${salaryDetail.columns}::text)), 0)::float8` })
    .from(salaryDetail)
    .where(inArray(salaryDetail.salaryMainId, sheetIds))
  if (size > mostCompared) refuse('所选的工资表内容太多，请少选几张')
}

/** The sheet beside those of other months: what one employee gets stands together, the sheet's own row first. */
export async function sheetBeside(member: Member, salaryMainId: number, otherIds: number[], asked: RowsAsked): Promise<SalarySheet> {
  const sheet = await wholeSheet(member, salaryMainId, asked)
  const ids = [...new Set(otherIds)].filter((id) => id !== salaryMainId)
  const others = ids.length ? await sheetScope.findAll(member, ids) : []
  if (others.some(({ tplId }) => tplId !== sheet.salaryMain.tplId)) refuse('只能对比使用同一模板的工资表')
  await needFew(member.tx, ids)
  const compared = matchingRows(await shownRows(member, await rowsOfSheets(member.tx, ids)), asked, sheet.salaryTemplate)
  compared.sort((one, other) => other.salaryYyyyMm_forshow.localeCompare(one.salaryYyyyMm_forshow))

  const byEmployee = new Map<string, SalaryDetail[]>()
  for (const row of [...sheet.salaryDetailList, ...compared]) {
    const rows = byEmployee.get(row.employeeName)
    if (rows) rows.push(row)
    else byEmployee.set(row.employeeName, [row])
  }
  return { ...sheet, salaryDetailList: [...byEmployee.values()].flat() }
}
