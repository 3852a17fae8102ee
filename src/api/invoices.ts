import { defineApi, post, type InCompany, type OlderOpen, type Page, type PagedResult, type Typed } from './kit'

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
  /** Only a part of a merged record is linked to it, and can change that. */
  isOfPart?: true
}

export interface InvoiceRelate {
  /** Missing while the record has no invoice. `invoiceDatas` is the JSON text of `{ invoice: entries }`. */
  invoiceRelate?: { invoiceDatas: string; notdb_list_datas: RelatedInvoiceEntry[] }
  /** The linked invoices by id. */
  invoiceMap: Record<string, InvoiceRecord>
}

interface SimpleInvoice {
  rq: string
  je: number | string
  bz?: string
}

/** An invoice of the company's register, as the server answers it. Amounts are in yuan; a red invoice has negative ones. */
export interface InvoiceRecord extends InvoiceDetails {
  invoiceId: number
  idCheckCode: string
  companyId: number
  /** True: issued by the company. */
  isOutput: boolean
  dmPartnerId: number
  invoiceAmounts: number
  /** 0.13 is thirteen per cent. */
  invoiceRate: number
  invoiceRateAmounts: number
  invoiceTotal: number
  isDeducted: boolean
  /** The first day of the month in which the invoice was deducted, or empty. */
  deductDate: string
  isDutyPaid: boolean
  createUserId: number
  updateUserId: number
  createTime: string
  lastupdateTime: string
}

/** With the records that it is linked to. `je`: what it counts for one; 0: its total. */
export interface InvoiceDetail extends InvoiceRecord {
  linkedTo: { title: string; je: number }[]
}

/** 2 ordinary, 1 special, 10 another kind. */
export type InvoiceType = 1 | 2 | 10

/** What is printed on an invoice, beside its amounts. */
interface InvoiceDetails extends Record<InvoiceText, string> {
  invoiceType: InvoiceType
  invoiceDate: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  invoicePics: string
}

type InvoiceParty = `${'seller' | 'buyer'}${'Name' | 'Number' | 'Address' | 'Bank'}`
export type InvoiceText =
  | 'invoiceCode'
  | 'invoiceNumber'
  | InvoiceParty
  | 'receiver'
  | 'reviewer'
  | 'issuer'
  | 'invoiceCheckCode'
  | 'qrCode'
  | 'qrType'
  | 'remark'
  | 'isChecked'

type InvoiceNumbers = 'invoiceAmounts' | 'invoiceRate' | 'invoiceRateAmounts' | 'invoiceTotal'
type InvoiceFlags = 'isOutput' | 'isDeducted' | 'isDutyPaid'

/** What the form sends; the tax actions send a row of the list. */
export interface InvoiceFields
  extends
    Partial<Omit<InvoiceDetails, 'invoiceType'>>,
    Partial<Record<InvoiceNumbers | 'dmPartnerId' | 'invoiceType', Typed>>,
    Partial<Record<InvoiceFlags, Typed | boolean>> {
  companyId: number
  idCheckCode?: string
  deductDate?: string
}

/** What was recognised on a picture; nothing on one that can't be read. */
export type InvoiceReading = Partial<InvoiceDetails & Record<InvoiceNumbers, number> & Record<InvoiceFlags, boolean>>

type Texts = 'balanceZy' | 'invoiceCode' | 'invoiceNumber' | 'sellerName' | 'buyerName' | 'receiver' | 'issuer' | 'remark'

export interface InvoiceQuery extends Partial<Record<Texts, string>> {
  companyId: number
  invoiceDateBegin?: string
  invoiceDateEnd?: string
  dmPartnerId?: Typed
  /** More than this, tax included. */
  invoiceTotal?: Typed
  invoiceType?: Typed
  isOutput?: Typed
  /** "1": those of which tax can still be deducted. */
  toDeduct?: Typed
}

interface OneInvoice extends InCompany {
  invoiceId: number
}

/** An invoice of the register, named in a request about a record's invoices. */
interface NamedInvoice {
  invoiceId?: number
  invoiceIdCheckCode?: string
}

export const {
  createInvoice,
  updateInvoice,
  removeInvoice,
  getInvoiceById,
  queryInvoice,
  queryOlderInvoices,
  readInvoiceImage,
  queryRelateInvoiceByYw,
  queryRelateInvoiceIdsByYw,
  relateOrCreateRelateInvoice,
  updateRelateInvoice,
  setNotNeedInvoice,
  removeRelateInvoice,
  refreshRelateInvoice,
} = defineApi({
  CreateInvoice: post<InvoiceFields & { requestKey?: string }, { invoiceId: number }>()('/api/invoice/create'),
  UpdateInvoice: post<InvoiceFields & { invoiceId: number }, undefined>()('/api/invoice/update'),
  RemoveInvoice: post<OneInvoice, undefined>()('/api/invoice/remove'),
  GetInvoiceById: post<OneInvoice, InvoiceDetail>()('/api/invoice/get-by-id'),
  QueryInvoice: post<InvoiceQuery & Page, PagedResult<InvoiceRecord>>()('/api/invoice/query'),
  QueryOlderInvoices: post<InvoiceQuery, OlderOpen[]>()('/api/invoice/query-older', { catch: true }),
  ReadInvoiceImage: post<{ companyId: number; base64Img: string }, InvoiceReading>()('/api/invoice/read-invoice-image', {
    timeout: 60_000,
  }),
  QueryRelateInvoiceByYw: post<InvoicedRecord, InvoiceRelate>()('/api/invoice-relate/query-invoice-by-yw'),
  QueryRelateInvoiceIdsByYw: post<InvoicedRecord, number[]>()('/api/invoice-relate/query-invoice-ids-by-yw'),
  RelateOrCreateRelateInvoice: post<InvoicedRecord & Partial<SimpleInvoice> & NamedInvoice & { requestKey?: string }, InvoiceLinkSummary>()(
    '/api/invoice-relate/create-by-yw',
  ),
  UpdateRelateInvoice: post<InvoicedRecord & SimpleInvoice & NamedInvoice & { idx: number }, InvoiceLinkSummary>()(
    '/api/invoice-relate/update-by-yw',
  ),
  /** 1 drops the record's invoices, too. */
  SetNotNeedInvoice: post<InvoicedRecord & { isNotNeed: 0 | 1 }, InvoiceLinkSummary>()(
    '/api/invoice-relate/set-need-or-not-invoice-relate',
  ),
  /** By its number, or an invoice of the register by itself. */
  RemoveRelateInvoice: post<InvoicedRecord & NamedInvoice & { idx?: number }, InvoiceLinkSummary>()('/api/invoice-relate/remove-by-yw'),
  RefreshRelateInvoice: post<InvoicedRecord, InvoiceLinkSummary>()('/api/invoice-relate/refresh-by-yw'),
})
