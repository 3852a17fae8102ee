import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { InvoicedType, InvoiceLinkSummary, RelatedInvoiceEntry } from '@/api/invoices'
import { Exact } from '@/utils/decimals'
import { invoice, invoiceNeed, invoiceRelate } from '../../db/invoices'
import type { Db } from '../../db/db'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { holdInvoice } from './register'

/** A business record that has invoices or needs some. */
export interface Invoiced {
  ywType: InvoicedType
  ywId: number
}

const ofRecord = (table: typeof invoiceRelate | typeof invoiceNeed, { ywType, ywId }: Invoiced) =>
  and(eq(table.ywType, ywType), eq(table.ywId, ywId))

/** Until somebody says otherwise, journal entries need no invoice and other records do. */
export const neededAtFirst = (ywType: InvoicedType) => ywType !== 'BALANCE'

/** What an invoice counts for the record, and its day. One of the register is asked each time, for it can change. */
export const counted = sql`coalesce(nullif(${invoiceRelate.je}, 0), ${invoice.invoiceTotal}, 0)`
const dated = sql`coalesce(${invoice.invoiceDate}, ${invoiceRelate.rq})`

/** What the records know of their invoices, given the amount in yuan that each needs them for. */
export async function invoiceSummaries(tx: Db, ywType: InvoicedType, ywIds: number[]) {
  const found = ywIds.length
    ? await tx
        .select({
          ywId: invoiceNeed.ywId,
          isNeeded: invoiceNeed.isNeeded,
          count: sql<number>`count(${invoiceRelate.idx})::int`,
          total: sql<string>`coalesce(sum(${counted}), 0)::text`,
          lastRq: sql<string>`coalesce(max(${dated})::text, '')`,
        })
        .from(invoiceNeed)
        .leftJoin(invoiceRelate, and(eq(invoiceRelate.ywType, invoiceNeed.ywType), eq(invoiceRelate.ywId, invoiceNeed.ywId)))
        .leftJoin(invoice, eq(invoice.invoiceId, invoiceRelate.invoiceId))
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
      id: sql<number>`coalesce(${invoiceRelate.invoiceId}, 0)`,
      je: sql<number>`${invoiceRelate.je}::float8`,
      rq: sql<string>`${dated}::text`,
      bz: invoiceRelate.bz,
    })
    .from(invoiceRelate)
    .leftJoin(invoice, eq(invoice.invoiceId, invoiceRelate.invoiceId))
    .where(ofRecord(invoiceRelate, record))
    .orderBy(asc(invoiceRelate.idx))

type Link = Pick<typeof invoiceRelate.$inferInsert, 'rq' | 'je' | 'bz' | 'invoiceId'>

/** What is typed of an invoice that only this record knows. */
interface SimpleInvoice {
  rq?: string
  je?: string
  bz: string
}

function complete({ rq, je, bz }: SimpleInvoice) {
  if (!rq) refuse('发票日期不能为空')
  if (!je || !Number(je)) refuse('发票金额不能为空')
  return { rq, je, bz }
}

/** A record that gets an invoice needs some. */
async function add({ tx, userId, company: { companyId } }: Member, record: Invoiced, link: Link) {
  const [{ idx }] = await tx
    .insert(invoiceNeed)
    .values({ ...record, companyId, isNeeded: true, lastIdx: 1 })
    .onConflictDoUpdate({
      target: [invoiceNeed.ywType, invoiceNeed.ywId],
      set: { isNeeded: true, lastIdx: sql`${invoiceNeed.lastIdx} + 1` },
    })
    .returning({ idx: invoiceNeed.lastIdx })
  await tx.insert(invoiceRelate).values({ ...record, ...link, companyId, idx, createUserId: userId })
}

export const addSimpleInvoice = (member: Member, record: Invoiced, simple: SimpleInvoice) => add(member, record, complete(simple))

/** Links an invoice of the register, which counts with its total. The record must be held, so that of two at once the second finds it linked. */
export async function linkInvoice(member: Member, record: Invoiced, invoiceId: number) {
  const { invoiceDate } = await holdInvoice(member, invoiceId, 'key share')
  const [linked] = await member.tx.select({ idx: invoiceRelate.idx }).from(invoiceRelate).where(one(record, { invoiceId }))
  if (linked) refuse('已关联当前记录')
  await add(member, record, { invoiceId, rq: invoiceDate, je: '0' })
}

/** One of a record's invoices, by its number there, by its id in the register, or both. */
interface Named {
  idx?: number
  invoiceId?: number
}

const one = (record: Invoiced, { idx, invoiceId }: Named) =>
  and(
    ofRecord(invoiceRelate, record),
    idx ? eq(invoiceRelate.idx, idx) : undefined,
    invoiceId ? eq(invoiceRelate.invoiceId, invoiceId) : undefined,
    idx || invoiceId ? undefined : sql`false`,
  )

const refuseUnlinked = () => refuse('该发票已不在关联列表中，请刷新后再试')

/** One of the register keeps its day; without an amount it counts with its total. */
export async function changeLink(tx: Db, record: Invoiced, named: Named, changes: SimpleInvoice) {
  const [link] = await tx.select().from(invoiceRelate).where(one(record, named))
  if (!link) refuseUnlinked()
  await tx
    .update(invoiceRelate)
    .set(link.invoiceId ? { je: changes.je ?? '0', bz: changes.bz } : complete(changes))
    .where(one(record, { idx: link.idx }))
}

export async function removeLink(tx: Db, record: Invoiced, named: Named) {
  const removed = await tx.delete(invoiceRelate).where(one(record, named)).returning({ idx: invoiceRelate.idx })
  if (removed.length === 0) refuseUnlinked()
}

/** What needs no invoice loses those it has. */
export async function setInvoiceNeed({ tx, company: { companyId } }: Member, record: Invoiced, isNeeded: boolean) {
  await tx
    .insert(invoiceNeed)
    .values({ ...record, companyId, isNeeded })
    .onConflictDoUpdate({ target: [invoiceNeed.ywType, invoiceNeed.ywId], set: { isNeeded } })
  if (!isNeeded) await tx.delete(invoiceRelate).where(ofRecord(invoiceRelate, record))
}

/** A record that takes the place of others gets their invoices, each of the register once. Whoever calls removes the others. */
export async function passInvoices({ tx, company: { companyId } }: Member, record: Invoiced, before: number[]) {
  const taken = and(eq(invoiceRelate.ywType, record.ywType), inArray(invoiceRelate.ywId, before))
  const links = await tx.select().from(invoiceRelate).where(taken).orderBy(asc(invoiceRelate.ywId), asc(invoiceRelate.idx))
  if (links.length === 0) return
  const passed = links.filter(({ invoiceId }, index) => !invoiceId || links.findIndex((link) => link.invoiceId === invoiceId) === index)
  await tx.delete(invoiceRelate).where(taken)
  await tx.insert(invoiceNeed).values({ ...record, companyId, isNeeded: true, lastIdx: passed.length })
  await tx.insert(invoiceRelate).values(passed.map((link, index) => ({ ...link, ...record, idx: index + 1 })))
}
