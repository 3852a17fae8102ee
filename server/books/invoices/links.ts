import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { InvoicedType, InvoiceLinkSummary, RelatedInvoiceEntry } from '@/api/invoices'
import { invoiceNeed, invoiceRelate } from '../../db/invoices'
import type { Db } from '../../db/open'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { Exact } from '../ledger/currencies'

/** A business record that has invoices or needs some. */
export interface Invoiced {
  ywType: InvoicedType
  ywId: number
}

const ofRecord = (table: typeof invoiceRelate | typeof invoiceNeed, { ywType, ywId }: Invoiced) =>
  and(eq(table.ywType, ywType), eq(table.ywId, ywId))

/** Until somebody says otherwise, journal entries need no invoice and other records do. */
const neededAtFirst = (ywType: InvoicedType) => ywType !== 'BALANCE'

/** What the records know of their invoices, given the amount in yuan that each needs them for. */
export async function invoiceSummaries(tx: Db, ywType: InvoicedType, ywIds: number[]) {
  const found = ywIds.length
    ? await tx
        .select({
          ywId: invoiceNeed.ywId,
          isNeeded: invoiceNeed.isNeeded,
          count: sql<number>`count(${invoiceRelate.idx})::int`,
          total: sql<string>`coalesce(sum(${invoiceRelate.je}), 0)::text`,
          lastRq: sql<string>`coalesce(max(${invoiceRelate.rq})::text, '')`,
        })
        .from(invoiceNeed)
        .leftJoin(invoiceRelate, and(eq(invoiceRelate.ywType, invoiceNeed.ywType), eq(invoiceRelate.ywId, invoiceNeed.ywId)))
        .where(and(eq(invoiceNeed.ywType, ywType), inArray(invoiceNeed.ywId, ywIds)))
        .groupBy(invoiceNeed.ywId, invoiceNeed.isNeeded)
    : []
  const untouched = { isNeeded: neededAtFirst(ywType), count: 0, total: '0', lastRq: '' }
  return (ywId: number, amount: string): InvoiceLinkSummary => {
    const { isNeeded, count, total, lastRq } = found.find((record) => record.ywId === ywId) ?? untouched
    const needed = isNeeded ? Number(amount) : -1
    return {
      invoiceCount: count,
      invoiceTotalJe: Number(total),
      notdbInvoiceYe: isNeeded ? new Exact(amount).minus(total).toNumber() : 0,
      invoiceLastRq: lastRq,
      invoiceNeedJe: needed,
      notdbInvoiceNeedJe: needed,
    }
  }
}

export const invoicesOf = (tx: Db, record: Invoiced): Promise<RelatedInvoiceEntry[]> =>
  tx
    .select({
      idx: invoiceRelate.idx,
      id: sql<number>`0`,
      je: sql<number>`${invoiceRelate.je}::float8`,
      rq: invoiceRelate.rq,
      bz: invoiceRelate.bz,
    })
    .from(invoiceRelate)
    .where(ofRecord(invoiceRelate, record))
    .orderBy(asc(invoiceRelate.idx))

export async function hasInvoices(tx: Db, record: Invoiced) {
  const [found] = await tx.select({ idx: invoiceRelate.idx }).from(invoiceRelate).where(ofRecord(invoiceRelate, record)).limit(1)
  return Boolean(found)
}

type SimpleInvoice = Pick<typeof invoiceRelate.$inferInsert, 'rq' | 'je' | 'bz'>

/** A record that gets an invoice needs some. */
export async function addInvoice({ tx, userId, company: { companyId } }: Member, record: Invoiced, invoice: SimpleInvoice) {
  const [{ idx }] = await tx
    .insert(invoiceNeed)
    .values({ ...record, companyId, isNeeded: true, lastIdx: 1 })
    .onConflictDoUpdate({
      target: [invoiceNeed.ywType, invoiceNeed.ywId],
      set: { isNeeded: true, lastIdx: sql`${invoiceNeed.lastIdx} + 1` },
    })
    .returning({ idx: invoiceNeed.lastIdx })
  await tx.insert(invoiceRelate).values({ ...record, ...invoice, companyId, idx, createUserId: userId })
}

const one = (record: Invoiced, idx: number) => and(ofRecord(invoiceRelate, record), eq(invoiceRelate.idx, idx))

export async function changeInvoice(tx: Db, record: Invoiced, idx: number, invoice: SimpleInvoice) {
  const changed = await tx.update(invoiceRelate).set(invoice).where(one(record, idx)).returning({ idx: invoiceRelate.idx })
  if (changed.length === 0) refuse('该发票已不在关联列表中，请刷新后再试')
}

export const removeInvoice = (tx: Db, record: Invoiced, idx: number) => tx.delete(invoiceRelate).where(one(record, idx))

/** What needs no invoice loses those it has. */
export async function setInvoiceNeed({ tx, company: { companyId } }: Member, record: Invoiced, isNeeded: boolean) {
  await tx
    .insert(invoiceNeed)
    .values({ ...record, companyId, isNeeded })
    .onConflictDoUpdate({ target: [invoiceNeed.ywType, invoiceNeed.ywId], set: { isNeeded } })
  if (!isNeeded) await tx.delete(invoiceRelate).where(ofRecord(invoiceRelate, record))
}
