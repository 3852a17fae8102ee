import { defineApi, post, type Page, type PagedResult } from './kit'

/** What a business record knows of its invoices, in yuan. */
export interface InvoiceLinkSummary {
  invoiceCount: number
  invoiceTotalJe: number
  /** What still needs an invoice. */
  notdbInvoiceYe: number
  /** Empty without invoices. */
  invoiceLastRq: string
  /** The record's amount, or -1 when it needs no invoice. */
  invoiceNeedJe: number
  notdbInvoiceNeedJe: number
}

/** Kinds of records that invoices are linked to. */
export type InvoicedType = 'BALANCE' | 'SHOULDINCPAY' | 'PROJECT' | 'STUFF_ORDER'

export interface InvoicedRecord {
  companyId: number
  ywType: InvoicedType
  ywId: number | string
  ywIdCheckCode?: string
}

/** One entry of a record's invoices: a linked invoice, or (`id` 0) a simple one that only this record knows. */
export interface RelatedInvoiceEntry {
  idx: number
  id: number
  /** What counts for the record; 0 with a linked invoice: its total. */
  je: number
  rq: string
  bz: string
}

export interface InvoiceRelate {
  /** Missing while the record has no invoice. `invoiceDatas` is the JSON text of `{ invoice: entries }`. */
  invoiceRelate?: { invoiceDatas: string; notdb_list_datas: RelatedInvoiceEntry[] }
  invoiceMap: Record<string, never>
}

interface SimpleInvoice {
  rq: string
  je: number | string
  bz?: string
}

/** An invoice of the company. `invoiceId` 0: it was entered with a record, and nowhere else. */
export interface InvoiceRecord {
  invoiceId: number
  invoiceDate: string
  invoiceTotal: number
  remark: string
  dmPartnerId: number
}

export interface InvoiceQuery {
  companyId: number
  invoiceDateBegin?: string
  invoiceDateEnd?: string
  dmPartnerId?: number
}

export const {
  queryInvoice,
  queryRelateInvoiceByYw,
  queryRelateInvoiceIdsByYw,
  relateOrCreateRelateInvoice,
  updateRelateInvoice,
  setNotNeedInvoice,
  removeRelateInvoice,
  refreshRelateInvoice,
} = defineApi({
  QueryInvoice: post<InvoiceQuery & Page, PagedResult<InvoiceRecord>>('/api/invoice/query'),
  QueryRelateInvoiceByYw: post<InvoicedRecord, InvoiceRelate>('/api/invoice-relate/query-invoice-by-yw'),
  QueryRelateInvoiceIdsByYw: post<InvoicedRecord, number[]>('/api/invoice-relate/query-invoice-ids-by-yw'),
  RelateOrCreateRelateInvoice: post<InvoicedRecord & SimpleInvoice & { requestKey?: string }, InvoiceLinkSummary>(
    '/api/invoice-relate/create-by-yw',
  ),
  UpdateRelateInvoice: post<InvoicedRecord & SimpleInvoice & { idx: number }, InvoiceLinkSummary>('/api/invoice-relate/update-by-yw'),
  /** 1 drops the record's invoices, too. */
  SetNotNeedInvoice: post<InvoicedRecord & { isNotNeed: 0 | 1 }, InvoiceLinkSummary>('/api/invoice-relate/set-need-or-not-invoice-relate'),
  RemoveRelateInvoice: post<InvoicedRecord & { idx: number }, InvoiceLinkSummary>('/api/invoice-relate/remove-by-yw'),
  RefreshRelateInvoice: post<InvoicedRecord, InvoiceLinkSummary>('/api/invoice-relate/refresh-by-yw'),
})
