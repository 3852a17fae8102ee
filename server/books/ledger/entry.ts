import type { Decimal } from 'decimal.js'
import { asc, eq } from 'drizzle-orm'
import { total } from '@/utils/decimals'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import type { Db } from '../../db/db'
import { refuse } from '../../http/refusal'
import { searchText } from '../records/searchText'

type Head = typeof accountBalance.$inferInsert

/** A project's part of an entry. */
type Share = Pick<typeof accountBalanceProject.$inferInsert, 'dmProjectId' | 'balanceProjectJe'>

/** A line of an entry. `mxh` names one that is there already. */
type Line = Omit<typeof accountBalanceDetail.$inferInsert, 'balanceId' | 'companyId' | 'orderby' | 'mxh' | 'reportYearMonth'> & {
  mxh?: number
  reportYearMonth?: string
}

const fields = [
  'accountId',
  'balanceIncPay',
  'balanceJe',
  'balanceRq',
  'balanceCode',
  'balanceZy',
  'dmBalanceKmId',
  'dmPartnerId',
  'dmProjectId',
  'dmDeptId',
  'employeeId',
  'dmSalermanId',
  'balanceHwId',
  'balanceSl',
  'balanceDj',
  'reportYearMonth',
  'reportYearMonthShow',
  'ysyfBj',
  'balancePics',
  'userField1',
  'userField2',
  'userField3',
  'userField4',
  'userField5',
] as const satisfies (keyof Head)[]

/** An entry as areas give it. Ids that are left out or null name nothing. */
export interface Entry extends Omit<Pick<Head, (typeof fields)[number]>, 'reportYearMonth'> {
  /** Left out or empty: that of the date. */
  reportYearMonth?: string
  /** Takes the place of the one project. */
  shares?: Share[]
  /** Each with a subject, a project and so on of its own, which the entry as a whole then has not. */
  lines?: Line[]
}

const inLines = { dmProjectId: null, dmDeptId: null, dmSalermanId: null, balanceHwId: null, balanceSl: null, balanceDj: null }

/** What is stored of an entry: everything in it that follows from something else is worked out here. */
export function stored({ shares = [], lines = [], ...entry }: Entry, companyId: number) {
  const amount = total([entry.balanceJe])
  if (amount.lt(0)) refuse('金额不能小于0')
  // Only an amount in a very small currency can get there.
  if (amount.gte(1e13)) refuse('金额太大')
  const sum = total(lines.map(({ balanceJe }) => balanceJe))
  if (lines.length && !sum.eq(entry.balanceJe)) refuse(`明细合计金额 ${sum} 不等于交易金额`)

  // A month that nobody chose is that of the date.
  const monthOf = (chosen?: string) => (entry.reportYearMonthShow && chosen) || entry.balanceRq.slice(0, 7)
  // One project alone can have a part of it, too.
  const isMultiProject = !lines.length && (shares.length > 1 || shares.some(({ balanceProjectJe }) => !amount.eq(balanceProjectJe)))
  let lastMxh = Math.max(0, ...lines.map(({ mxh = 0 }) => mxh))
  return {
    head: {
      ...entry,
      dmProjectId: isMultiProject ? null : (shares[0]?.dmProjectId ?? entry.dmProjectId),
      ...(lines.length && { ...inLines, dmBalanceKmId: lines[0].dmBalanceKmId }),
      reportYearMonth: monthOf(entry.reportYearMonth),
      isMultiDetail: Number(lines.length > 0),
      isMultiProject: Number(isMultiProject),
      searchText: searchText(entry.balancePics, entry.balanceZy, ...lines.map(({ balanceZy }) => balanceZy)),
    },
    shares: isMultiProject ? shares.map((share, index) => ({ ...share, orderby: 101 + index })) : [],
    lines: lines.map((line, index) => ({
      ...line,
      companyId,
      mxh: line.mxh || ++lastMxh,
      orderby: index,
      reportYearMonth: monthOf(line.reportYearMonth),
    })),
  }
}

const splitOf = ({ balanceJe, shares = [] }: Entry) =>
  String([balanceJe, ...shares.flatMap(({ dmProjectId, balanceProjectJe }) => [dmProjectId, balanceProjectJe])].map(Number))

/** What the projects have that don't have all of an entry. */
export function projectPartsOf({ balanceJe, shares = [], lines = [] }: Entry) {
  const parts: Record<number, Decimal> = {}
  for (const { dmProjectId, je } of [
    ...shares.map(({ dmProjectId, balanceProjectJe: je }) => ({ dmProjectId, je })),
    ...lines.map(({ dmProjectId, balanceJe: je }) => ({ dmProjectId, je })),
  ])
    if (dmProjectId) parts[dmProjectId] = total([parts[dmProjectId] ?? 0, je])
  return String(Object.entries(parts).filter(([, je]) => !je.eq(balanceJe)))
}

/** Projects get no more than there is. Older entries that gave them more keep it until amount or projects are changed. */
export function needFittingShares(entry: Entry, before?: Entry) {
  if (before && splitOf(before) === splitOf(entry)) return
  const { balanceJe, shares = [] } = entry
  const sum = total(shares.map(({ balanceProjectJe }) => balanceProjectJe))
  if (shares.length && sum.gt(balanceJe)) refuse(`归属金额合计（${sum}）超过收支金额（${Number(balanceJe)}）了`)
}

type Stored = ReturnType<typeof stored>

export async function writeParts(tx: Db, entries: (Pick<Stored, 'shares' | 'lines'> & { balanceId: number })[]) {
  const shares = entries.flatMap(({ balanceId, shares }) => shares.map((share) => ({ ...share, balanceId })))
  const lines = entries.flatMap(({ balanceId, lines }) => lines.map((line) => ({ ...line, balanceId })))
  if (shares.length) await tx.insert(accountBalanceProject).values(shares)
  if (lines.length) await tx.insert(accountBalanceDetail).values(lines)
}

/** The entry with its parts, as it would be given to the ledger. */
export async function withParts(tx: Db, row: typeof accountBalance.$inferSelect): Promise<Entry> {
  const shares = row.isMultiProject
    ? await tx
        .select()
        .from(accountBalanceProject)
        .where(eq(accountBalanceProject.balanceId, row.balanceId))
        .orderBy(asc(accountBalanceProject.orderby))
    : []
  const lines = row.isMultiDetail
    ? await tx
        .select()
        .from(accountBalanceDetail)
        .where(eq(accountBalanceDetail.balanceId, row.balanceId))
        .orderBy(asc(accountBalanceDetail.orderby))
    : []
  return { ...(Object.fromEntries(fields.map((field) => [field, row[field]])) as Pick<typeof row, (typeof fields)[number]>), shares, lines }
}
