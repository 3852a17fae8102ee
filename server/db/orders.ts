import { sql } from 'drizzle-orm'
import { date, index, integer, pgTable, smallint, text, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { StuffKind, StuffSymbol } from '@/api/orders'
import { assistCombineId, jldwId, stuffId } from './catalogue'
import { at, authorship, money, ownId, quantity, words } from './columns'
import { companyId, dmDeptId, dmPartnerId, dmProjectId, employeeId, whereSet } from './references'

/**
 * Orders. Stock documents are papers of the same form. They are written by `books/orders` alone; the entries that settle one are
 * in `balance_link`.
 */

const amount = () => money().notNull().default('0')

export const paperColumns = () => ({
  companyId: companyId(),
  type: text().$type<StuffKind>().notNull(),
  symbol: smallint().$type<StuffSymbol>().notNull(),
  /** "GH20260131001": its kind, the day on which it was made, and its number of that day. */
  code: text().notNull(),
  rq: date().notNull(),
  /** What its lines add up to. */
  sl: quantity().notNull(),
  yhrate: quantity().notNull().default('0'),
  yhje: amount(),
  /** What it comes to in the end: it may be typed. */
  je: amount(),
  zy: words(),
  pics: words(),
  dmPartnerId: dmPartnerId(),
  dmProjectId: dmProjectId(),
  dmDeptId: dmDeptId(),
  employeeId: employeeId(),
  dmSalesmanId: employeeId(),
  sendstuffStatus: smallint().notNull().default(0),
  sendstuffLinkmanName: words(),
  sendstuffLinkmanTel: words(),
  sendstuffLinkmanAddress: words(),
  /** 1: audited. */
  spStatus: smallint().notNull().default(0),
  spUserId: integer(),
  spTime: at(),
  /** In small letters, what a keyword is looked for in: number, remark and names of the commodities. */
  searchText: words(),
  ...authorship(),
})

type Columns = Record<keyof ReturnType<typeof paperColumns>, AnyPgColumn>

export const paperIndexes = (table: string, t: Columns, id: AnyPgColumn) => [
  index().on(t.companyId, t.symbol, t.rq, id),
  index(`${table}_code_index`).on(t.companyId, sql`${t.code} text_pattern_ops`),
  ...[t.dmPartnerId, t.dmProjectId, t.dmDeptId, t.employeeId, t.dmSalesmanId].map(whereSet),
]

export const lineColumns = () => ({
  companyId: companyId(),
  orderby: integer().notNull(),
  stuffId: stuffId(),
  /** As it was called when it was picked. */
  stuffName: words(),
  assistCombineId: assistCombineId(),
  stuffJldw: jldwId().notNull(),
  stuffDj: quantity().notNull(),
  stuffSl: quantity().notNull(),
  stuffJe: money().notNull(),
  stuffYhrate: quantity().notNull().default('0'),
  stuffYhje: amount(),
  bzu: words(),
})

export const lineIndexes = (t: Record<'stuffId' | 'stuffJldw' | 'assistCombineId', AnyPgColumn>) => [
  index().on(t.stuffId),
  index().on(t.stuffJldw),
  whereSet(t.assistCombineId),
]

/** Purchase, sales and return orders. */
export const stuffOrder = pgTable(
  'stuff_order',
  {
    stuffOrderId: ownId(),
    ...paperColumns(),
    receiveRq: date().notNull(),
    /** How much of it has come in or gone out, at most what was ordered of each line. */
    inoutTotalSl: quantity().notNull().default('0'),
  },
  (t) => paperIndexes('stuff_order', t, t.stuffOrderId),
)

export const stuffOrderDetail = pgTable(
  'stuff_order_detail',
  {
    stuffOrderDetailId: ownId(),
    stuffOrderId: integer()
      .notNull()
      .references(() => stuffOrder.stuffOrderId, { onDelete: 'cascade' }),
    ...lineColumns(),
    /** How much of it documents have moved, audited or not. */
    stuffSlInout: quantity().notNull().default('0'),
  },
  (t) => [index().on(t.stuffOrderId), ...lineIndexes(t)],
)
