import { and, eq } from 'drizzle-orm'
import type { ExcludedFrom, ReportBalanceConfig } from '@/api/reports'
import { shownTime } from '../../db/columns'
import type { Db } from '../../db/db'
import { reportConfig, reportConfigKm } from '../../db/reports'
import type { Member } from '../../http/access'
import { needRecords } from '../masterData/records'
import { fixedSubjects, subjects, type Subject } from '../masterData/subjects'
import { outdateAll } from './outdated'

/** What moves between the company's own accounts, or was there before its books, is neither earned nor spent. */
const neither = [fixedSubjects.opening, fixedSubjects.transferOut, fixedSubjects.transferIn]

/** Money that is lent, borrowed or put in makes no profit either. */
const capital = [1200000, 3200000]

type Document = Omit<ReportBalanceConfig, `notdb${string}`>

/** As a company has it that never saved its own. */
const start: Document = {
  configId: '',
  configTitle: '',
  incomeCaculateType: 'BALANCE',
  paymentCaculateType: 'BALANCE',
  startMonth: 1,
  showAllKm: 0,
  isShowSl: '1',
  slCaculateType: '',
  lastupdateUserid: 0,
  lastupdateTime: '',
}
const leftOutAtStart = (all: Subject[], detailType: ExcludedFrom) =>
  all.filter(
    ({ dmBalanceKmId, parentDmBalanceKmId }) =>
      neither.includes(dmBalanceKmId) || (detailType === 0 && capital.includes(parentDmBalanceKmId)),
  )

export async function readReportConfig(tx: Db, companyId: number): Promise<Document> {
  const { configId, configTitle, incomeCaculateType, paymentCaculateType, startMonth, showAllKm, isShowSl, slCaculateType } = reportConfig
  const [saved] = await tx
    .select({
      configId,
      configTitle,
      incomeCaculateType,
      paymentCaculateType,
      startMonth,
      showAllKm,
      isShowSl,
      slCaculateType,
      lastupdateUserid: reportConfig.lastupdateUserId,
      lastupdateTime: shownTime(reportConfig.lastupdateTime),
    })
    .from(reportConfig)
    .where(eq(reportConfig.companyId, companyId))
  return saved ?? start
}

const ofType = (companyId: number, detailType: ExcludedFrom) =>
  and(eq(reportConfigKm.companyId, companyId), eq(reportConfigKm.detailType, detailType))

/** The subjects that the company has chosen not to count. */
export async function leftOut(tx: Db, companyId: number, detailType: ExcludedFrom, all?: Subject[]) {
  const known = all ?? (await subjects(tx, companyId))
  if (!(await readReportConfig(tx, companyId)).configId) return leftOutAtStart(known, detailType)
  const chosen = await tx.select({ id: reportConfigKm.dmBalanceKmId }).from(reportConfigKm).where(ofType(companyId, detailType))
  const ids = new Set(chosen.map(({ id }) => id))
  return known.filter(({ dmBalanceKmId }) => ids.has(dmBalanceKmId))
}

/** Until it saves something of its own, a company has no row: the first save keeps all that it had without one. */
async function changeConfig({ tx, company: { companyId }, userId }: Member, changes: Partial<typeof reportConfig.$inferInsert>) {
  const by = { lastupdateUserId: userId, lastupdateTime: new Date() }
  const lists = await Promise.all(
    ([-1, 0] as const).map(async (detailType) => ({ detailType, subjects: await leftOut(tx, companyId, detailType) })),
  )
  const [isNew] = await tx
    .insert(reportConfig)
    .values({ companyId, createUserId: userId, isShowSl: start.isShowSl, ...by })
    .onConflictDoNothing()
    .returning()
  if (isNew)
    await tx
      .insert(reportConfigKm)
      .values(lists.flatMap(({ detailType, subjects }) => subjects.map(({ dmBalanceKmId }) => ({ companyId, detailType, dmBalanceKmId }))))
  const [before] = await tx.select().from(reportConfig).where(eq(reportConfig.companyId, companyId)).for('update')
  await tx
    .update(reportConfig)
    .set({ ...changes, ...by })
    .where(eq(reportConfig.companyId, companyId))
  return before
}

type Settings = Pick<
  typeof reportConfig.$inferInsert,
  'configTitle' | 'incomeCaculateType' | 'paymentCaculateType' | 'startMonth' | 'showAllKm' | 'isShowSl' | 'slCaculateType'
>

export async function saveSettings(member: Member, settings: Settings) {
  const before = await changeConfig(member, settings)
  const reckonedBy = ['incomeCaculateType', 'paymentCaculateType', 'startMonth'] as const
  if (reckonedBy.some((key) => before[key] !== settings[key])) await outdateAll(member.tx, member.company.companyId)
}

export async function saveLeftOut(member: Member, detailType: ExcludedFrom, given: number[]) {
  const { tx, company } = member
  const ids = [...new Set(given)]
  await needRecords(tx, company.companyId, { subject: ids })
  await changeConfig(member, {})
  await tx.delete(reportConfigKm).where(ofType(company.companyId, detailType))
  if (ids.length)
    await tx.insert(reportConfigKm).values(ids.map((dmBalanceKmId) => ({ companyId: company.companyId, detailType, dmBalanceKmId })))
  await outdateAll(tx, company.companyId)
}
