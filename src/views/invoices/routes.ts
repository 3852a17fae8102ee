import type { Screens } from '@/app/areaTable'

const form = () => import('./entry/InvoiceForm.vue')
/** The screens of a record's invoices, each under the names that its openers know. */
const linked = () => import('./links/RelatedInvoiceIndex.vue')
const choice = () => import('./links/InvoiceSelect.vue')

export const invoiceScreens = {
  InvoiceIndex: () => import('./InvoiceIndex.vue'),
  InvoiceAdd: form,
  InvoiceEdit: form,
  InvoiceDetail: () => import('./InvoiceDetail.vue'),
  InvoiceQuery: () => import('./InvoiceQuery.vue'),
  RelatedInvoiceIndex: linked,
  ShouldInvoiceIndex: linked,
  StuffInvoiceIndex: linked,
  RelatedInvoiceSelect: choice,
  ShouldInvoiceSelect: choice,
  StuffInvoiceSelect: choice,
} satisfies Screens
