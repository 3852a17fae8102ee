import { boolean, date, index, integer, numeric, pgTable, primaryKey, smallint, text, unique } from 'drizzle-orm/pg-core'
import type { InvoicedType, InvoiceType } from '@/api/invoices'
import { authorship, money, now, ownId, words } from './columns'
import { moneyRate } from './masterData'
import { companyId, dmPartnerId, whereSet } from './references'

/** The company's register. */
export const invoice = pgTable(
  'invoice',
  {
    invoiceId: ownId(),
    companyId: companyId(),
    isOutput: boolean().notNull(),
    invoiceType: smallint().$type<InvoiceType>().notNull(),
    invoiceDate: date().notNull(),
    dmPartnerId: dmPartnerId(),
    invoiceCode: words(),
    invoiceNumber: words(),
    invoiceAmounts: money().notNull(),
    invoiceRate: numeric({ precision: 9, scale: 6 }).notNull(),
    invoiceRateAmounts: money().notNull(),
    invoiceTotal: money().notNull(),
    sellerName: words(),
    sellerNumber: words(),
    sellerAddress: words(),
    sellerBank: words(),
    buyerName: words(),
    buyerNumber: words(),
    buyerAddress: words(),
    buyerBank: words(),
    receiver: words(),
    reviewer: words(),
    issuer: words(),
    invoiceCheckCode: words(),
    qrCode: words(),
    qrType: words(),
    remark: words(),
    isChecked: words(),
    invoicePics: words(),
    isDeducted: boolean().notNull().default(false),
    /** The first day of the month. */
    deductDate: date(),
    isDutyPaid: boolean().notNull().default(false),
    ...authorship(),
  },
  (t) => [index().on(t.companyId, t.invoiceDate, t.invoiceId), whereSet(t.dmPartnerId)],
)

/** Whether a business record needs invoices. Without a row the rule of its kind holds. */
export const invoiceNeed = pgTable(
  'invoice_need',
  {
    companyId: companyId(),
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
    companyId: companyId(),
    ywType: text().$type<InvoicedType>().notNull(),
    ywId: integer().notNull(),
    idx: integer().notNull(),
    /** None: a simple one, which only this record knows. */
    invoiceId: integer().references(() => invoice.invoiceId),
    /** 0 with an invoice of the register: its total. */
    je: numeric({ precision: 18, scale: 4 }).notNull(),
    rq: date().notNull(),
    bz: text().notNull().default(''),
    /** Of a record that isn't in yuan: its currency, and what that was worth when the invoice was linked. */
    dmMoneyRateId: integer().references(() => moneyRate.dmMoneyRateId),
    rate: numeric({ precision: 14, scale: 4 }),
    createUserId: integer().notNull(),
    createTime: now(),
  },
  (t) => [primaryKey({ columns: [t.ywType, t.ywId, t.idx] }), unique().on(t.ywType, t.ywId, t.invoiceId), whereSet(t.invoiceId)],
)
