/*
 * Lists invoices by way of the journal entries they were entered with. Each invoice row is joined
 * to its entry, which brings in the partner and lets the member's scope over entries decide what
 * is listed. Rows alike in date, amount, remark and partner are grouped into one, and the page is
 * cut from these groups.
 */
import { and, asc, desc, eq, sql } from 'drizzle-orm'
import type { InvoiceRecord } from '@/api/invoices'
import { between } from '../../db/filters'
import { invoiceRelate } from '../../db/invoices'
import { accountBalance } from '../../db/journal'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { entryScope } from '../ledger'

interface Asked extends Page {
  invoiceDateBegin?: string
  invoiceDateEnd?: string
  /** 0: any. */
  dmPartnerId: number
}

/** The invoices that were entered with the journal's entries, as far as the member may list these. One of several entries is there once. */
export async function journalInvoices(
  member: Member,
  { invoiceDateBegin, invoiceDateEnd, dmPartnerId, ...page }: Asked,
): Promise<Pick<InvoiceRecord, 'invoiceId' | 'invoiceDate' | 'invoiceTotal' | 'remark' | 'dmPartnerId'>[]> {
  // ywId is matched with an entry's id only where ywType is BALANCE.
  const { rq, je, bz, ywType, ywId } = invoiceRelate
  const { offset, limit } = pageOf(page)
  // A condition on the entries, so the query below must keep its join to account_balance.
  const { readable } = await entryScope.of(member)
  return member.tx
    .select({
      invoiceId: sql<number>`0`,
      invoiceDate: rq,
      invoiceTotal: sql<number>`${je}::float8`,
      remark: bz,
      dmPartnerId: sql<number>`coalesce(${accountBalance.dmPartnerId}, 0)`,
    })
    .from(invoiceRelate)
    .innerJoin(accountBalance, and(eq(ywType, 'BALANCE'), eq(ywId, accountBalance.balanceId)))
    .where(
      and(readable, between(rq, invoiceDateBegin, invoiceDateEnd), dmPartnerId ? eq(accountBalance.dmPartnerId, dmPartnerId) : undefined),
    )
    .groupBy(rq, je, bz, accountBalance.dmPartnerId)
    .orderBy(desc(rq), asc(je), asc(bz), asc(accountBalance.dmPartnerId))
    .offset(offset)
    .limit(limit)
}
