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

/** Money that is lent, borrowed or put in makes no profit either: what stands below these, unless the company lets it count. */
const capital = [1200000, 3200000]
const isCapital = (parentId: number) => capital.includes(parentId)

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
const kinds = [-1, 0] as const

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

/** The subjects that don't count: those that the company has chosen, and for the profit also capital that it doesn't let count. */
export async function leftOut(tx: Db, companyId: number, detailType: ExcludedFrom, all?: Subject[]) {
  const known = all ?? (await subjects(tx, companyId))
  const { dmBalanceKmId: id, counts } = reportConfigKm
  const marks = (await readReportConfig(tx, companyId)).configId
    ? await tx.select({ id, counts }).from(reportConfigKm).where(ofType(companyId, detailType))
    : neither.map((id) => ({ id, counts: false }))
  const countsById = new Map(marks.map(({ id, counts }) => [id, counts]))
  return known.filter(({ dmBalanceKmId, parentDmBalanceKmId }) => {
    const byItself = detailType !== 0 || !isCapital(parentDmBalanceKmId)
    return !(countsById.get(dmBalanceKmId) ?? byItself)
  })
}

/** Until it saves something of its own, a company has no row: the first save keeps all that it had without one. */
async function changeConfig({ tx, company: { companyId }, userId }: Member, changes: Partial<typeof reportConfig.$inferInsert>) {
  const by = { lastupdateUserId: userId, lastupdateTime: new Date() }
  const [isNew] = await tx
    .insert(reportConfig)
    .values({ companyId, createUserId: userId, isShowSl: start.isShowSl, ...by })
    .onConflictDoNothing()
    .returning()
  if (isNew)
    await tx
      .insert(reportConfigKm)
      .values(kinds.flatMap((detailType) => neither.map((dmBalanceKmId) => ({ companyId, detailType, dmBalanceKmId }))))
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

/** What the company doesn't count from now on. Who says what he began with changes only what differs from that. */
export async function saveLeftOut(member: Member, detailType: ExcludedFrom, given: number[], before?: number[]) {
  const {
    tx,
    company: { companyId },
  } = member
  await needRecords(tx, companyId, { subject: given })
  await changeConfig(member, {})
  const all = await subjects(tx, companyId)
  const now = before ? (await leftOut(tx, companyId, detailType, all)).map(({ dmBalanceKmId }) => dmBalanceKmId) : []
  const out = new Set([...given, ...now.filter((id) => !before?.includes(id))])
  const marks = all.flatMap(({ dmBalanceKmId, parentDmBalanceKmId }) => {
    const isOut = out.has(dmBalanceKmId)
    const byItself = detailType === 0 && isCapital(parentDmBalanceKmId)
    // One that isn't counted stands for those below it, too.
    return isOut === byItself || (out.has(parentDmBalanceKmId) && !isOut) ? [] : [{ companyId, detailType, dmBalanceKmId, counts: !isOut }]
  })
  await tx.delete(reportConfigKm).where(ofType(companyId, detailType))
  if (marks.length) await tx.insert(reportConfigKm).values(marks)
  await outdateAll(tx, companyId)
}

/** A subject that was moved below capital, or away from there, counts as its new place says. */
export async function moveSubject({ tx, company: { companyId } }: Member, dmBalanceKmId: number, from: number, to: number) {
  if (isCapital(from) !== isCapital(to))
    await tx.delete(reportConfigKm).where(and(ofType(companyId, 0), eq(reportConfigKm.dmBalanceKmId, dmBalanceKmId)))
}
