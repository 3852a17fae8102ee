/*
 * Joins the entries a record keeps of its invoices with the invoices themselves, and describes how
 * the result is shown. `linkedInvoices` makes the list; the title, the card lines and the sheet
 * lines then read from its items. An `id` of 0 marks a simple invoice, which has only the entry's
 * own date, amount and note, so the title and the sheet branch on it.
 */
import type { InvoiceRelate, RelatedInvoiceEntry } from '@/api/invoices'
import type { DetailField, Entries, ItemField } from '@/components/lists/listConfig'
import { withNames, type NamedInvoice } from '@/store/invoices'
import { numberFormat } from '@/utils/formatUtil'
import { history, invoiceLines } from '../detailLines'
import { directionName } from '../names'

/** An invoice as one record has it. Of a simple one (`id` 0) there is nothing else to know. */
export type LinkedInvoice = RelatedInvoiceEntry & Partial<NamedInvoice>

/**
 * Keeps the order of the entries; a record without any gives an empty list.
 */
export const linkedInvoices = ({ invoiceRelate, invoiceMap }: InvoiceRelate): LinkedInvoice[] =>
  (invoiceRelate?.notdb_list_datas ?? []).map((entry) => {
    const invoice = invoiceMap[entry.id]
    // The entry is spread last, so where both have a field, the record's own value wins over the
    // invoice's.
    return invoice ? { ...withNames(invoice), ...entry } : entry
  })

/** What counts for the record. */
export const countedOf = ({ je, invoiceTotal = 0 }: LinkedInvoice) => je || invoiceTotal

/**
 * A registered invoice is dated by `invoiceDate`, a simple one by the entry's `rq`:
 * "1、销项（2026-05-02）" beside "3、简易（2026-05-04）".
 */
export const titleOf = ({ idx, id, rq, isOutput = false, invoiceDate }: LinkedInvoice) =>
  `${idx}、${id ? `${directionName({ isOutput })}（${invoiceDate}）` : `简易（${rq}）`}`

export const cardLines: Entries<ItemField<LinkedInvoice>> = [
  { label: '对方单位', value: 'dmPartnerName', show: ({ dmPartnerName }) => dmPartnerName },
  {
    label: '发票金额',
    value: (invoice) => numberFormat(countedOf(invoice)),
    valueClass: 'amount',
    // The whole total stands in brackets only beside a share of its own: `je` 500 of 1130 shows
    // both. With `je` 0 the total is already the main figure and would be there twice.
    extra: ({ je, invoiceTotal }) => (je && invoiceTotal ? `（${numberFormat(invoiceTotal)}）` : ''),
    extraClass: 'whole',
  },
  { label: '发票号码', value: 'invoiceNumber', show: ({ invoiceNumber }) => invoiceNumber },
  {
    label: '发票备注',
    // The record's note comes before the invoice's remark, and an empty one leaves no stray comma.
    value: ({ bz, remark }) => [bz, remark].filter(Boolean).join('，'),
    show: ({ bz, remark }) => bz || remark,
  },
  { label: '关联于', value: () => '合并前的明细，按“仅查明细”查询后可修改', show: ({ isOfPart }) => isOfPart },
]

const simpleLines: DetailField<LinkedInvoice>[] = [
  { label: '发票日期', value: 'rq' },
  { label: '发票金额', value: 'je' },
  { label: '说明', value: 'bz', notSure: true },
]

const registeredLines = invoiceLines(['direction', 'date', 'amounts', 'total', 'rate', 'tax', 'remark', 'pictures', ...history], {
  amounts: { label: '发票金额' },
  total: { label: '含税总金额' },
  rate: { value: ({ invoiceRate }) => numberFormat(invoiceRate) },
  tax: { value: ({ invoiceRateAmounts }) => numberFormat(invoiceRateAmounts) },
  remark: { label: '摘要' },
}) as DetailField<LinkedInvoice>[]

/**
 * Without an invoice, too, the simple lines are returned.
 */
export const sheetLines = (invoice?: LinkedInvoice) => (invoice?.id ? registeredLines : simpleLines)
