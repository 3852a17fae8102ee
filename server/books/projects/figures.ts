import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import type { PmProject, ShownFigures } from '@/api/projects'
import { Exact, rounded } from '@/utils/decimals'
import { shouldIncPay } from '../../db/debts'
import { moneyRate } from '../../db/masterData'
import { rows } from '../../db/db'
import type { Member } from '../../http/access'
import type { Config } from '../config/documents'
import { fixedSubjects } from '../masterData/subjects'
import { entryParts, noTransfer } from '../reports/postings'

/** What one side of a project adds up to, in yuan. */
interface Sums {
  /** In the journal; of that, on the subjects of sales or purchases; and when money last came or went. */
  booked: string
  traded: string
  lastRq: string
  /** In receivables or payables: their amounts, what is settled of them and what is open. */
  owed: string
  settled: string
  open: string
}

type SumsOf = (dmProjectId: number, side: IncPay) => Sums

const nothing: Sums = { booked: '0', traded: '0', lastRq: '', owed: '0', settled: '0', open: '0' }

/** By one query for all of these projects. Merged receivables and payables count through what they were merged from. */
export async function projectSums({ tx, company: { companyId } }: Pick<Member, 'tx' | 'company'>, ids: number[]): Promise<SumsOf> {
  if (ids.length === 0) return () => nothing
  const { sales, services, purchase } = fixedSubjects
  const { dmProjectId, shouldIncPay: side, shouldJe, shouldYe, settledJe, settledByParentJe, dmMoneyRateId, hasChildRecord } = shouldIncPay
  const inYuan = (amount: SQL) => sql`sum(${amount} * ${moneyRate.lastMoneyRate})`
  const told = (...sums: (keyof Sums)[]) => sql.raw(sums.map((sum) => `coalesce(${sum}, 0)::text as ${sum}`).join(', '))
  const found = await rows<Sums & { id: number; side: IncPay } & Record<string, unknown>>(
    tx,
    sql`select id, side, coalesce(last_rq::text, '') as "lastRq", ${told('booked', 'traded', 'owed', 'settled', 'open')}
        from (
          select id, side, max(day) as last_rq, sum(je * last_money_rate) as booked, sum(je * last_money_rate) filter (where is_trade) as traded
          from (
            select dm_project_id as id, inc_pay as side, account_id, dm_balance_km_id in (${sales}::int, ${services}::int, ${purchase}::int) as is_trade,
              max(day) as day, sum(je) as je
            from (${entryParts(companyId)}) as part where ${and(inArray(sql`dm_project_id`, ids), noTransfer)} group by 1, 2, 3, 4
          ) as part join account using (account_id) join money_rate using (dm_money_rate_id) group by id, side
        ) as journal full join (
          select ${dmProjectId} as id, ${side} as side, ${inYuan(sql`${shouldJe}`)} as owed, ${inYuan(sql`${shouldYe}`)} as open,
            ${inYuan(sql`(${settledJe} + ${settledByParentJe})`)} as settled
          from ${shouldIncPay} join ${moneyRate} on ${eq(moneyRate.dmMoneyRateId, dmMoneyRateId)}
          where ${and(inArray(dmProjectId, ids), eq(hasChildRecord, 0))} group by 1, 2
        ) as debts using (id, side)`,
  )
  const sums = new Map(found.map((row) => [`${row.id} ${row.side}`, row]))
  return (id, side) => sums.get(`${id} ${side}`) ?? nothing
}

type Counted = Pick<PmProject, 'dmProjectId' | 'projectShouldType' | 'saleBuySelf' | 'projectJe'>
type ProjectConfig = Config<'ccc_project_jsons'>

/** Of the modes in which receivables and payables give the total, those in which the journal tells what was received or paid. */
const bookedModes = { 1: [3], [-1]: [2] }

function sideOf(
  { dmProjectId, projectShouldType: mode, saleBuySelf, projectJe }: Counted,
  side: IncPay,
  config: ProjectConfig,
  sums: SumsOf,
) {
  const { booked, traded, owed, settled, open } = sums(dmProjectId, side)
  const tradeOnly = side === 1 ? saleBuySelf === 1 && config.sum_inc : saleBuySelf === 2 && config.sum_pay
  const moved = new Exact(String(tradeOnly) === '0' ? traded : booked)
  if (mode === 0) return { total: new Exact(projectJe), settled: moved, left: new Exact(projectJe).minus(moved) }
  // The journal has more than what settles them: wages, for one.
  return { total: new Exact(owed), settled: bookedModes[side].includes(mode) ? moved : new Exact(settled), left: new Exact(open) }
}

type Figure = 'total' | 'settled' | 'left'

/** The least setting with which a company sees a figure of the side that a project isn't about. */
const shownFrom: Record<Figure, number> = { total: 2, settled: 1, left: 2 }

const profitKinds: Record<string, number[]> = { SALE: [1], SELF: [3], SALE_AND_SELF: [1, 3] }

/** What profit is made of: a figure of the receiving side less one of the paying side. */
const profitTypes: Record<string, [Figure, Figure]> = {
  0: ['settled', 'settled'],
  1: ['total', 'total'],
  2: ['total', 'settled'],
  3: ['settled', 'total'],
}

/** The figures of a project, by its mode and the company's configuration. Null is what the company doesn't want to see. */
export function projectFigures(project: Counted, config: ProjectConfig, sums: SumsOf): ShownFigures {
  const [inc, pay] = [sideOf(project, 1, config, sums), sideOf(project, -1, config, sums)]
  const isSale = project.saleBuySelf === 1
  const received = (figure: Figure) => (isSale || Number(config.show_inc ?? 2) >= shownFrom[figure] ? rounded(inc[figure]) : null)
  const paid = (figure: Figure) => (!isSale || Number(config.show_pay ?? 2) >= shownFrom[figure] ? rounded(pay[figure]) : null)
  const [gain, cost] = profitTypes[config.profit_type ?? 0] ?? profitTypes[0]
  const hasProfit = profitKinds[config.profit_show ?? 'SALE']?.includes(project.saleBuySelf)
  return {
    sumIncShouldJe4show: received('total'),
    sumIncShouldedJe4show: received('settled'),
    sumIncShouldYe4show: received('left'),
    sumPayShouldJe4show: paid('total'),
    sumPayShouldedJe4show: paid('settled'),
    sumPayShouldYe4show: paid('left'),
    profitJe4show: hasProfit ? rounded(inc[gain].minus(pay[cost])) : null,
  }
}
