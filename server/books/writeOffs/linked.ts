/*
 * Describes six types of record in one shape and finds which of them are tied together. `kinds`
 * maps the shared field names to the columns of each table, and `read` uses that map to fetch
 * records of one type within the member's company. `links` holds a select for each kind of link
 * that names another end, all with the same eight columns; `all` unites them, and `linksOf`
 * searches that union from both ends. The other ends it finds carry a type and an id, which is
 * what `read` takes.
 */
import { and, eq, getTableColumns, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import type { WrittenOffBy } from '@/api/advances'
import type { SettledBy } from '@/api/debts'
import type { AlongType, Said } from '@/api/journal'
import { ysyfyj } from '../../db/advances'
import { apply } from '../../db/applications'
import { baoxiao } from '../../db/claims'
import { number } from '../../db/columns'
import { rows } from '../../db/db'
import { shouldIncPay } from '../../db/debts'
import { accountBalance, type LinkedType } from '../../db/journal'
import { account, moneyRate, yuanId } from '../../db/masterData'
import { stuffOrder } from '../../db/orders'
import type { Member } from '../../http/access'
import { reconciledBy } from '../ledger/reconciled'

/** Which records tell of the same money, and what each of them says of it. */

export type Saying = Partial<Record<Said, number | string | null>>

/**
 * `id`, `code`, `day`, `je` and the values in `says` are property names of the Drizzle table, not
 * SQL names. They are plain strings looked up in `getTableColumns`, so the compiler doesn't notice
 * when a column is renamed.
 */
interface Kind {
  table: PgTable
  id: string
  /**
   * SQL rather than text, because it can depend on the row: a SHOULDINCPAY record is titled 应收 or
   * 应付 by its direction.
   */
  title: SQL
  code: string
  day: string
  je: string
  /**
   * `read` joins the currency table on this with an inner join, so a record for which it gives
   * null is left out of the answer.
   */
  currency: PgColumn | SQL
  /** The columns that say it. */
  says: Partial<Record<Said, string>>
}

/**
 * The four names that all six types have under the same column names.
 */
const named = { dmPartnerId: 'dmPartnerId', employeeId: 'employeeId', dmProjectId: 'dmProjectId', dmDeptId: 'dmDeptId' }

/**
 * A field absent from `says` is one that the type doesn't tell, and it is then not compared. `day`
 * and `says.rq` may differ: a claim is listed by `baoxiaoRq` but says `cnShifuRq` as its day. An
 * entry has no currency column in use here; it is looked up through its account.
 */
export const kinds: Record<AlongType, Kind> = {
  BALANCE: {
    table: accountBalance,
    id: 'balanceId',
    title: sql`'日记账'`,
    code: 'balanceCode',
    day: 'balanceRq',
    je: 'balanceJe',
    currency: sql`(select ${account.dmMoneyRateId} from ${account} where ${eq(account.accountId, accountBalance.accountId)})`,
    says: { ...named, dmBalanceKmId: 'dmBalanceKmId', dmSalermanId: 'dmSalermanId', rq: 'balanceRq', zy: 'balanceZy' },
  },
  SHOULDINCPAY: {
    table: shouldIncPay,
    id: 'shouldIncPayId',
    title: sql`case ${shouldIncPay.shouldIncPay} when 1 then '应收' else '应付' end`,
    code: 'shouldCode',
    day: 'ywjyRq',
    je: 'shouldJe',
    currency: shouldIncPay.dmMoneyRateId,
    // It has a day and a summary of its own.
    says: { ...named, dmBalanceKmId: 'dmBalanceKmId', dmSalermanId: 'dmSalermanId' },
  },
  YSYFYJ: {
    table: ysyfyj,
    id: 'ysyfyjId',
    title: sql`case ${ysyfyj.balanceIncPay} when 1 then '预收' else '预付' end`,
    code: 'ysyfyjCode',
    day: 'ywjyRq',
    je: 'ysyfyjJe',
    currency: ysyfyj.dmMoneyRateId,
    says: { ...named, rq: 'ywjyRq', zy: 'ysyfyjZy' },
  },
  BAOXIAO: {
    table: baoxiao,
    id: 'baoxiaoId',
    title: sql`'报销单'`,
    code: 'baoxiaoCode',
    day: 'baoxiaoRq',
    je: 'baoxiaoJe',
    currency: sql`${yuanId}`,
    says: { ...named, rq: 'cnShifuRq' },
  },
  APPLY_M: {
    table: apply,
    id: 'applyId',
    title: sql`'用款申请单'`,
    code: 'applyCode',
    day: 'applyRq',
    je: 'applyJe',
    currency: apply.dmMoneyRateId,
    says: named,
  },
  STUFF_ORDER: {
    table: stuffOrder,
    id: 'stuffOrderId',
    title: sql`'订单'`,
    code: 'code',
    day: 'rq',
    je: 'je',
    currency: sql`${yuanId}`,
    says: { ...named, dmSalermanId: 'dmSalesmanId' },
  },
}

export interface Telling {
  ywType: AlongType
  ywId: number
  title: string
  code: string
  rq: string
  je: number
  moneyJldw: string
  says: Saying
  /**
   * Whether `reconciledBy` finds something for the entry; false for the other types.
   */
  isCovered: boolean
  /** By the condition that was asked. */
  isOpen: boolean
}

/**
 * What `single` blanks on an entry with lines. It sets `undefined`, not null, so that "not told
 * here" stays apart from "nobody": { dmProjectId: 7, rq: '2026-03-10' } keeps its day and loses
 * its project.
 */
const ofLines = ['dmBalanceKmId', 'dmProjectId', 'dmDeptId', 'dmSalermanId'] as const

/** The lines of an entry have a subject, a project and a department each, and several projects can have a part of one. */
export const single = (says: Saying, { hasLines, hasShares }: { hasLines: boolean; hasShares: boolean }): Saying => ({
  ...says,
  ...(hasShares && { dmProjectId: undefined }),
  ...(hasLines && Object.fromEntries(ofLines.map((name) => [name, undefined]))),
})

/** What records say now. `mayChange`: whether the member may change one. */
export async function read({ tx, company }: Member, ywType: AlongType, ids: number[], mayChange: SQL = sql`true`): Promise<Telling[]> {
  const { table, id, title, code, day, je, currency, says } = kinds[ywType]
  const columns = getTableColumns(table)
  // The flags for lines, shares and reconciling exist on `account_balance` alone. For other tables
  // that one isn't in the query, so constants take their place.
  const isEntry = ywType === 'BALANCE'
  // The table is known only at run time, so the columns borrow their types from `accountBalance`.
  // Ids that aren't found in the company are missing from the answer without an error, and rows
  // come by day and id, not in the order asked. `is true` turns a condition that gives null into
  // false.
  const found = await tx
    .select({
      ywId: columns[id] as typeof accountBalance.balanceId,
      title: sql<string>`${title}`,
      code: columns[code] as typeof accountBalance.balanceCode,
      rq: columns[day] as typeof accountBalance.balanceRq,
      je: number(columns[je]),
      moneyJldw: moneyRate.moneyJldw,
      says: Object.fromEntries(Object.entries(says).map(([name, column]) => [name, columns[column]])) as Record<Said, PgColumn>,
      hasLines: isEntry ? sql<boolean>`${accountBalance.isMultiDetail} = 1` : sql<boolean>`false`,
      hasShares: isEntry ? sql<boolean>`${accountBalance.isMultiProject} = 1` : sql<boolean>`false`,
      isCovered: isEntry ? sql<boolean>`${sql.raw(reconciledBy('account_balance'))} is not null` : sql<boolean>`false`,
      isOpen: sql<boolean>`(${mayChange}) is true`,
    })
    .from(table)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, currency))
    .where(and(eq(columns.companyId, company.companyId), inArray(columns[id], ids)))
    .orderBy(columns[day], columns[id])
  // The two flags serve `single` and are not passed on.
  return found.map(({ hasLines, hasShares, says, ...telling }) => ({
    ...telling,
    ywType,
    says: single(says as Saying, { hasLines, hasShares }),
  }))
}

/**
 * How a record is linked to the money that it was settled or paid with. `whole`: the entry makes up the advance; `made`: it was booked
 * for the record, so that it is as old as their link; `picked`: it was there before.
 */
const entryLinks = (paid: SQL, paidId: SQL, more = sql``, settled = sql`link.je as je, ${yuanId}::int as currency`) => sql`
  select 'BALANCE' as money, link.balance_id as money_id, ${paid} as paid, ${paidId} as paid_id, ${settled},
    case when link.yw_type = 'YSYFYJ' then 'whole' when link.create_time = entry.create_time then 'made' else 'picked' end as how,
    link.yw_type = 'YSYFYJ' or link.purpose = '实付' as has_day
  from balance_link as link join account_balance as entry on entry.balance_id = link.balance_id ${more}`

/**
 * For links whose row holds the type and id of the record itself. No further join is needed, and
 * the amount is the link's own, in yuan.
 */
const directly = (ywType: LinkedType) => sql`${entryLinks(sql`link.yw_type`, sql`link.yw_id`)} where link.yw_type = ${ywType}`

/**
 * Takes the place of the default amount in `entryLinks` where a write-off row lies between: amount
 * and currency are then those of the write-off. It needs that row joined under the alias `cancel`.
 */
const writtenOff = sql`cancel.cancel_je as je, cancel.dm_money_rate_id as currency`

/**
 * 'BALANCE' is taken out because links to entries are already covered by the first half of
 * `LinkKind`.
 */
type ByAdvances = Exclude<SettledBy | WrittenOffBy, 'BALANCE' | 'OTHER'>

/**
 * The key of `links`, so a new type of link or write-off doesn't compile there until it has a
 * select or an explicit `undefined`.
 */
export type LinkKind = `BALANCE ${LinkedType}` | `YSYFYJ ${ByAdvances}` | 'merged'

/** `undefined`: the other end names nobody. */
export const links: Record<LinkKind, SQL | undefined> = {
  'BALANCE YSYFYJ': directly('YSYFYJ'),
  'BALANCE BAOXIAO': directly('BAOXIAO'),
  'BALANCE APPLY_M': directly('APPLY_M'),
  'BALANCE STUFF_ORDER': directly('STUFF_ORDER'),
  'BALANCE SALARY': undefined,
  'BALANCE SHOULDINCPAY': sql`${entryLinks(
    sql`'SHOULDINCPAY'`,
    sql`cancel.should_inc_pay_id`,
    sql`join should_inc_pay_cancel as cancel on cancel.cancel_id = link.yw_id`,
    writtenOff,
  )} where link.yw_type = 'SHOULDINCPAY'`,
  'BALANCE YSYFYJ_CANCEL': sql`${entryLinks(
    sql`'YSYFYJ'`,
    sql`cancel.ysyfyj_id`,
    sql`join ysyfyj_cancel as cancel on cancel.cancel_id = link.yw_id`,
    writtenOff,
  )} where link.yw_type = 'YSYFYJ_CANCEL'`,
  'YSYFYJ YSYFYJ': sql`select 'YSYFYJ', cancel.yw_id, 'SHOULDINCPAY', cancel.should_inc_pay_id, ${writtenOff}, 'picked', false
    from should_inc_pay_cancel as cancel where cancel.yw_type = 'YSYFYJ'`,
  'YSYFYJ BAOXIAO': sql`select 'YSYFYJ', cancel.ysyfyj_id, 'BAOXIAO', cancel.yw_id, ${writtenOff}, 'picked', false
    from ysyfyj_cancel as cancel where cancel.yw_type = 'BAOXIAO'`,
  'YSYFYJ ASSETS': undefined,
  merged: sql`select 'SHOULDINCPAY', part.should_inc_pay_id, 'SHOULDINCPAY', part.parent_id, part.should_je, part.dm_money_rate_id, 'merged', false
    from should_inc_pay as part where part.parent_id is not null`,
}

/**
 * A union takes its column names from its first select and matches the others by position. The
 * first in `links` must therefore stay one built by `entryLinks`, and the rest must keep its
 * order: money, money_id, paid, paid_id, je, currency, how, has_day. Kinds without a select are
 * dropped, as they would leave an empty branch.
 */
const all = sql.join(
  Object.values(links).filter((link) => link !== undefined),
  sql` union all `,
)

/**
 * One link as seen from a record that was asked about. If entry 5 makes up advance 9, asking for
 * entry 5 gives `fromId` 5, YSYFYJ 9 and `isMoney` false; asking for advance 9 gives `fromId` 9,
 * BALANCE 5 and `isMoney` true.
 */
export type Link = {
  fromId: number
  ywType: AlongType
  ywId: number
  /** The other end is the money, or the part of a merged record. */
  isMoney: boolean
  /**
   * For the same other end, rows that aren't 'picked' are sorted first.
   */
  how: 'whole' | 'made' | 'picked' | 'merged'
  /** Both tell when the money came or went. */
  hasDay: boolean
  /** What was settled or paid. */
  je: number
  /**
   * The unit of `je`, which is the currency of the link or write-off and need not be that of
   * either record.
   */
  moneyJldw: string
}

/** All that records are linked to, each link read in both directions. */
export const linksOf = ({ tx }: Member, ywType: AlongType, ids: number[]) =>
  rows<Link>(
    tx,
    sql`select "fromId", "ywType", "ywId", "isMoney", how, "hasDay", je::float8 as je, money_jldw as "moneyJldw" from (
      select money_id as "fromId", paid as "ywType", paid_id as "ywId", false as "isMoney", how, has_day as "hasDay", je, currency
        from (${all}) as link where money = ${ywType} and money_id in ${ids}
      union all
      select paid_id, money, money_id, true, how, has_day, je, currency
        from (${all}) as link where paid = ${ywType} and paid_id in ${ids}
    ) as link join ${moneyRate} on ${moneyRate.dmMoneyRateId} = currency
    order by "ywType", "ywId", how = 'picked'`,
  )
