import type { Screens } from '@/app/screens'

/** The screens of a record's invoices, each under the names that its openers know. */
const linked = () => import('./links/RelatedInvoiceIndex.vue')
const choice = () => import('./links/InvoiceSelect.vue')

export const invoiceScreens = {
  RelatedInvoiceIndex: linked,
  ShouldInvoiceIndex: linked,
  StuffInvoiceIndex: linked,
  RelatedInvoiceSelect: choice,
  ShouldInvoiceSelect: choice,
  StuffInvoiceSelect: choice,
} satisfies Screens
