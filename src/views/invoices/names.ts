/*
 * Turns an invoice's stored type and direction into the Chinese words shown for them. Both type
 * names go through one lookup in the table below and become an empty string for a type that it
 * lacks, while the title is built from the direction and the partner's name.
 */
import type { InvoiceRecord } from '@/api/invoices'
import type { OptionItem } from '@/utils/optionTables'

/** In the order in which they are offered. */
export const invoiceTypes: (OptionItem & { short: string })[] = [
  { _key: '2', _label: '增值税普通发票', short: '普票' },
  { _key: '1', _label: '增值税专用发票', short: '专票' },
  { _key: '10', _label: '其他', short: '其他' },
]

/**
 * Keys of the table are strings, so a stored 1 has to become '1' before it can match.
 */
const typeOf = ({ invoiceType }: Pick<InvoiceRecord, 'invoiceType'>) => invoiceTypes.find(({ _key }) => _key === String(invoiceType))

export const typeName = (invoice: Pick<InvoiceRecord, 'invoiceType'>) => typeOf(invoice)?._label ?? ''
export const shortTypeName = (invoice: Pick<InvoiceRecord, 'invoiceType'>) => typeOf(invoice)?.short ?? ''
export const directionName = ({ isOutput }: Pick<InvoiceRecord, 'isOutput'>) => (isOutput ? '销项' : '进项')

/** Whose invoice it is, and which way it goes. */
export function titleOf(invoice: Pick<InvoiceRecord, 'isOutput'> & { dmPartnerName: string }) {
  const kind = `${directionName(invoice)}发票`
  return invoice.dmPartnerName ? `${invoice.dmPartnerName} (${kind})` : kind
}
