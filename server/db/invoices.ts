import { boolean, date, integer, numeric, pgTable, primaryKey, text } from 'drizzle-orm/pg-core'
import type { InvoicedType } from '@/api/invoices'
import { now } from './columns'
import { company } from './companies'

/** Whether a business record needs invoices. Without a row the rule of its kind holds. */
export const invoiceNeed = pgTable(
  'invoice_need',
  {
    companyId: integer().references(() => company.companyId),
    ywType: text().$type<InvoicedType>().notNull(),
    ywId: integer().notNull(),
    isNeeded: boolean().notNull(),
    /** The highest number that an invoice of the record was ever given. */
    lastIdx: integer().notNull().default(0),
  },
  (t) => [primaryKey({ columns: [t.ywType, t.ywId] })],
)

/** The invoices of a business record. */
export const invoiceRelate = pgTable(
  'invoice_relate',
  {
    companyId: integer().references(() => company.companyId),
    ywType: text().$type<InvoicedType>().notNull(),
    ywId: integer().notNull(),
    idx: integer().notNull(),
    je: numeric({ precision: 18, scale: 4 }).notNull(),
    rq: date().notNull(),
    bz: text().notNull().default(''),
    createUserId: integer().notNull(),
    createTime: now(),
  },
  (t) => [primaryKey({ columns: [t.ywType, t.ywId, t.idx] })],
)
