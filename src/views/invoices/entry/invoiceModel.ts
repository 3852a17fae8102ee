import type { InvoiceFields, InvoiceRecord } from '@/api/invoices'
import type { Typed } from '@/api/kit'
import type { AttachmentItem } from '@/components/files/attachments'
import { filled } from '@/components/forms/filled'
import { readPics } from '@/utils/picsPreview'

/** Texts that an invoice may do without. */
export const newDetails = () => ({
  sellerName: '',
  sellerNumber: '',
  sellerAddress: '',
  sellerBank: '',
  buyerName: '',
  buyerNumber: '',
  buyerAddress: '',
  buyerBank: '',
  receiver: '',
  reviewer: '',
  issuer: '',
  invoiceCheckCode: '',
  qrCode: '',
  remark: '',
})

export const detailNames = Object.keys(newDetails()) as (keyof ReturnType<typeof newDetails>)[]

export const newInvoice = () => ({
  pics: [] as AttachmentItem[],
  /** 1: amounts, tax and total follow from each other. */
  autoCalc: 1,
  direction: '' as '' | 'output' | 'input',
  invoiceType: '',
  invoiceDate: '',
  dmPartnerId: '' as Typed,
  invoiceCode: '',
  invoiceNumber: '',
  invoiceRate: 0 as Typed,
  invoiceTotal: '' as Typed,
  invoiceAmounts: '' as Typed,
  invoiceRateAmounts: '' as Typed,
  isChecked: '',
  lastupdateTime: '',
  ...newDetails(),
})

export type InvoiceModel = ReturnType<typeof newInvoice>

export const modelOf = (invoice: InvoiceRecord, companyId: number): InvoiceModel => ({
  ...filled(newInvoice(), invoice),
  pics: readPics(invoice.invoicePics, companyId),
  direction: invoice.isOutput ? 'output' : 'input',
  // As a text it is one that somebody has chosen.
  invoiceRate: String(invoice.invoiceRate),
})

/** `isNew`: its tax is open. That of a stored invoice is no matter of its form. */
export function fieldsOf(model: InvoiceModel, pics: string, isNew: boolean): Omit<InvoiceFields, 'companyId'> {
  const { pics: _, autoCalc: __, direction, ...fields } = model
  const isOutput = direction === 'output'
  return {
    ...fields,
    isOutput: Number(isOutput),
    isDeducted: isNew && !isOutput ? 0 : '',
    isDutyPaid: isNew && isOutput ? 0 : '',
    qrType: '1',
    invoicePics: pics,
  }
}
