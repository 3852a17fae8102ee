import { and, asc, eq, inArray, ne, sql } from 'drizzle-orm'
import type { DmBalanceKm } from '@/api/masterData'
import { transferSubjects } from '@/utils/subjects'
import { shownTime } from '../../db/columns'
import { balanceKm, companyKmState } from '../../db/masterData'
import type { Db } from '../../db/db'
import { refuse } from '../../http/refusal'

/** Shared subjects on which the system books by itself, so no company does without them. */
export const fixedSubjects = {
  opening: 3100000,
  purchase: 1100000,
  services: 5100001,
  sales: 5100003,
  wages: 5400001,
  transferOut: transferSubjects.out,
  transferIn: transferSubjects.in,
}

/** Refuses what stands on a subject of the other direction. */
export async function needSubjectsOf(tx: Db, kind: '收入' | '支出', records: { dmBalanceKmId?: number | null }[]) {
  const named = records.flatMap(({ dmBalanceKmId }) => dmBalanceKmId || [])
  const [wrong] = named.length
    ? await tx
        .select({ name: balanceKm.balanceKmName })
        .from(balanceKm)
        .where(and(inArray(balanceKm.dmBalanceKmId, named), ne(balanceKm.kmLb, kind)))
        .limit(1)
    : []
  if (wrong) refuse(`“${wrong.name}”不是${kind}科目`)
}

/** A subject as one company sees it: what it has stopped, pinned or taken out is its own affair. */
export type Subject = DmBalanceKm & { isTop: boolean }

/** All subjects of the company, the shared ones included, in the order of their ids. */
export async function subjects(tx: Db, companyId: number): Promise<Subject[]> {
  const found = await tx
    .select({
      dmBalanceKmId: balanceKm.dmBalanceKmId,
      parentDmBalanceKmId: sql<number>`coalesce(${balanceKm.parentDmBalanceKmId}, 0)`,
      balanceKmName: balanceKm.balanceKmName,
      kmLb: balanceKm.kmLb,
      orderby: balanceKm.orderby,
      firstSpell: balanceKm.firstSpell,
      companyId: balanceKm.companyId,
      isAllowAddChild: balanceKm.isAllowAddChild,
      nodbIsAllowStop: balanceKm.nodbIsAllowStop,
      lastupdateTime: shownTime(balanceKm.lastupdateTime),
      isAvalible: sql<number>`case when ${companyKmState.isStopped} then 0 else 1 end`,
      isTop: sql<boolean>`coalesce(${companyKmState.isTop}, false)`,
    })
    .from(balanceKm)
    .leftJoin(companyKmState, and(eq(companyKmState.dmBalanceKmId, balanceKm.dmBalanceKmId), eq(companyKmState.companyId, companyId)))
    .where(and(inArray(balanceKm.companyId, [0, companyId]), sql`${companyKmState.isRemoved} is not true`))
    .orderBy(asc(balanceKm.dmBalanceKmId))
  const names = new Map(found.map((row) => [row.dmBalanceKmId, row.balanceKmName]))
  const parents = new Set(found.map((row) => row.parentDmBalanceKmId))
  return found.map((row) => ({
    ...row,
    hasChild: parents.has(row.dmBalanceKmId),
    fullKmName4show: [names.get(row.parentDmBalanceKmId), row.balanceKmName].filter(Boolean).join('/'),
    companyKmType: row.companyId === 0 ? 'common' : '',
  }))
}
