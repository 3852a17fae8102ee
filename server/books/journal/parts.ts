/*
 * Reads what entries are split into, project shares and detail lines, with at most one query for
 * each kind however many entries are asked for. The flags on the entries decide which ids go into
 * which query. Rows of different entries come back mixed in one list, and balanceId tells whose
 * they are.
 */
import { asc, eq, inArray } from 'drizzle-orm'
import type { AccountBalance, BalanceDetail, ProjectShare } from '@/api/journal'
import { number, orNone, orNull } from '../../db/columns'
import { accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { balanceKm } from '../../db/masterData'
import type { Db } from '../../db/db'

type Of<Row> = Row & { balanceId: number }

const share = accountBalanceProject
/**
 * Leaves out the project's name, which the caller has to add.
 */
const sharesOf = (tx: Db, balanceIds: number[]): Promise<Of<Omit<ProjectShare, 'projectName'>>[]> =>
  tx
    .select({
      balanceId: share.balanceId,
      dmProjectId: share.dmProjectId,
      balanceProjectJe: number(share.balanceProjectJe),
      orderby: share.orderby,
    })
    .from(share)
    .where(inArray(share.balanceId, balanceIds))
    .orderBy(asc(share.orderby))

const line = accountBalanceDetail
/**
 * The left join keeps a line without a subject. Sorting by orderby alone is enough: picking out
 * one entry's rows later leaves them in order.
 */
const linesOf = (tx: Db, balanceIds: number[]): Promise<Of<BalanceDetail>[]> =>
  tx
    .select({
      balanceId: line.balanceId,
      mxh: line.mxh,
      reportYearMonth: line.reportYearMonth,
      dmBalanceKmId: orNone(line.dmBalanceKmId),
      parentDmBalanceKmId: orNone(balanceKm.parentDmBalanceKmId),
      balanceJe: number(line.balanceJe),
      balanceSl: orNull(line.balanceSl),
      balanceDj: orNull(line.balanceDj),
      balanceZy: line.balanceZy,
      dmProjectId: orNone(line.dmProjectId),
      dmDeptId: orNone(line.dmDeptId),
      dmSalermanId: orNone(line.dmSalermanId),
      balanceHwId: orNone(line.balanceHwId),
    })
    .from(line)
    .leftJoin(balanceKm, eq(balanceKm.dmBalanceKmId, line.dmBalanceKmId))
    .where(inArray(line.balanceId, balanceIds))
    .orderBy(asc(line.orderby))

type Entry = Pick<AccountBalance, 'balanceId' | 'isMultiProject' | 'isMultiDetail'>

/** The project shares and the lines of these entries, in their order. Most entries have neither and cost nothing. */
export async function partsOfEntries(tx: Db, entries: Entry[]) {
  const idsWhere = (has: 'isMultiProject' | 'isMultiDetail') => entries.filter((entry) => entry[has]).map(({ balanceId }) => balanceId)
  const [split, detailed] = [idsWhere('isMultiProject'), idsWhere('isMultiDetail')]
  // An empty list of ids skips its query. The shares are awaited before the lines are asked for,
  // so the two never run at once on tx.
  return { shares: split.length ? await sharesOf(tx, split) : [], lines: detailed.length ? await linesOf(tx, detailed) : [] }
}
