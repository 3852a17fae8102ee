import { and, eq, inArray, notInArray, or } from 'drizzle-orm'
import { toReadPay } from '@/utils/rightNames'
import type { Db } from '../../db/db'
import { salaryMain } from '../../db/salary'
import type { CompanyAccess, Member } from '../../http/access'
import { forbid, refuse } from '../../http/refusal'
import { isOn, readConfig } from '../config/documents'
import { dataScope } from '../records/dataScope'

const seesAll = (company: CompanyAccess) => company.may(...toReadPay)

const naming = (userId: number) =>
  or(eq(salaryMain.checkUserId, userId), eq(salaryMain.user1CheckId, userId), eq(salaryMain.user2CheckId, userId))

/** Pay is private: who only checks is shown the sheets that name him, and no others. Every read of sheets goes through it. */
export const sheetScope = dataScope(salaryMain, {
  id: salaryMain.salaryMainId,
  label: '工资表',
  switches: () => Promise.resolve({}),
  shown: ({ company, userId }) => Promise.resolve(seesAll(company) ? undefined : naming(userId)),
})

/** Refuses who neither works on pay nor is named on any sheet. */
export async function needReader(member: Member) {
  if (seesAll(member.company)) return
  const { readable } = await sheetScope.of(member)
  const [named] = await member.tx.select({ id: salaryMain.salaryMainId }).from(salaryMain).where(readable).limit(1)
  if (!named) forbid()
}

export type Sheet = typeof salaryMain.$inferSelect

/** The sheet, which nobody else works on meanwhile, if it may be changed. */
export async function holdForChange(member: Member, salaryMainId: number): Promise<Sheet> {
  const sheet = await sheetScope.hold(member, salaryMainId)
  if (sheet.sdgzbUserid) refuse('工资表已锁定，请先解锁再修改。')
  return sheet
}

/** Whoever has changed sheets or their rows says so: what was checked, or waits for it, must be submitted again. */
export async function noteChange({ tx, userId }: Member, sheets: Sheet[]) {
  const idsOf = (found: Sheet[]) =>
    inArray(
      salaryMain.salaryMainId,
      found.map(({ salaryMainId }) => salaryMainId),
    )
  if (sheets.length === 0) return
  await tx.update(salaryMain).set({ lastupdateUserId: userId, lastupdateTime: new Date() }).where(idsOf(sheets))
  const submitted = sheets.filter(({ checkStatus }) => checkStatus !== null)
  if (submitted.length) await tx.update(salaryMain).set({ checkStatus: 3 }).where(idsOf(submitted))
}

/** Refuses a sheet that nothing is paid by before it has passed its checks, where the company wants them. */
export async function needPassed({ tx, company }: Member, { checkStatus }: Sheet) {
  const { need_check } = await readConfig(tx, company.companyId, 'ccc_salary_jsons')
  if (isOn(need_check) && checkStatus !== 1) refuse('工资表还没有审核通过，不能记账和发工资条。')
}

/** What waits for somebody else than these, or would wait for him next, can be submitted anew. */
export const releaseSheets = (tx: Db, companyId: number, checkers: number[]) =>
  tx
    .update(salaryMain)
    .set({ checkStatus: 3 })
    .where(
      and(
        eq(salaryMain.companyId, companyId),
        eq(salaryMain.checkStatus, 0),
        or(notInArray(salaryMain.checkUserId, checkers), notInArray(salaryMain.user2CheckId, checkers)),
      ),
    )
