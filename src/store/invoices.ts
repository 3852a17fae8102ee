import { defineStore } from 'pinia'
import { getInvoiceById, queryInvoice, queryOlderInvoices, removeInvoice, type InvoiceRecord } from '@/api/invoices'
import type { Page } from '@/api/kit'
import { last3MonthsRange } from '@/utils/dateUtil'
import { decimalAdd } from '@/utils/decimals'
import { currentRecord } from './kit/currentRecord'
import { withOlder } from './kit/older'
import { pagedList } from './kit/pagedList'
import { useCompanyStore } from './masterData/company'
import { companyId } from './session/user'

type Id = string | number

/** What the list of invoices can be asked for, under the keys that are sent. What is empty asks for nothing. */
const invoiceQuery = () => ({
  invoiceDateBegin: '',
  invoiceDateEnd: '',
  /** "1" output, "0" input. */
  isOutput: '',
  dmPartnerId: '' as Id,
  invoiceType: '' as Id,
  /** More than this, tax included. */
  invoiceTotal: '' as Id,
  balanceZy: '',
  remark: '',
  invoiceNumber: '',
  invoiceCode: '',
  sellerName: '',
  buyerName: '',
  receiver: '',
  issuer: '',
  /** "1": those of which tax can still be deducted. */
  toDeduct: '',
})

export type InvoiceAsked = ReturnType<typeof invoiceQuery>

/** Whom an invoice names is read while it is on its way. */
async function withLookups<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, useCompanyStore().need('dmPartners', 'dmUsers')])
  return result
}

export function withNames<Invoice extends InvoiceRecord>(invoice: Invoice) {
  const { getDmPartnerName, getUserNameShow } = useCompanyStore()
  return {
    ...invoice,
    dmPartnerName: getDmPartnerName(invoice.dmPartnerId),
    createUserName: getUserNameShow(invoice.createUserId),
    updateUserName: getUserNameShow(invoice.updateUserId),
  }
}

export type NamedInvoice = ReturnType<typeof withNames<InvoiceRecord>>

/** Which tax of an invoice is still open. */
function openTax({ isOutput, invoiceType, isDeducted, isDutyPaid }: InvoiceRecord) {
  if (isDeducted || isDutyPaid) return
  if (isOutput) return 'duty'
  return invoiceType === 1 ? 'deduction' : undefined
}

/** `open` is as it was when the row was read: the totals stand until the list is read anew. */
const listed = (invoice: InvoiceRecord) => ({ ...withNames(invoice), open: openTax(invoice) })

export type ListedInvoice = ReturnType<typeof listed>

/** Without tax. */
const totalOf = (rows: readonly ListedInvoice[], tax: ListedInvoice['open']) =>
  decimalAdd(...rows.filter(({ open }) => open === tax).map(({ invoiceAmounts }) => invoiceAmounts))

/**
 * The register of invoices. Its list is begun anew with `queryData.clear()` and `queryDataLoad()`, which brings the next
 * page after that; another query begins it anew by itself.
 */
export const useInvoiceStore = defineStore('invoice', {
  state: () => ({
    queryParams: invoiceQuery(),
    queryData: pagedList(
      (page: Page, query: InvoiceAsked) => {
        const asked = { ...query, companyId: companyId() }
        return withLookups(withOlder(queryInvoice({ ...asked, ...page }), page, query.invoiceDateBegin, () => queryOlderInvoices(asked)))
      },
      (rows) => rows.map(listed),
    ),
    detailData: currentRecord(async (invoiceId: number) =>
      withNames((await withLookups(getInvoiceById({ companyId: companyId(), invoiceId }))).data),
    ),
  }),

  getters: {
    finished: ({ queryData }) => !queryData.hasMore,

    /** Over the rows that are there. */
    totalUnDeducted: ({ queryData }) => totalOf(queryData.data, 'deduction'),
    totalUnDutyPaid: ({ queryData }) => totalOf(queryData.data, 'duty'),
  },

  actions: {
    queryDataLoad() {
      return this.queryData.load(this.queryParams)
    },

    currentMonthDataLoad() {
      const { startDate, endDate } = last3MonthsRange()
      this.queryParams = { ...invoiceQuery(), invoiceDateBegin: startDate, invoiceDateEnd: endDate }
      return this.queryData.load(this.queryParams, 100)
    },

    /** `detailData` shows nothing until this invoice is there. */
    detailDataLoad(invoiceId: number) {
      return this.detailData.open(invoiceId)
    },

    async doDeleteRecord({ invoiceId, lastupdateTime }: Pick<InvoiceRecord, 'invoiceId' | 'lastupdateTime'>) {
      return (await removeInvoice({ companyId: companyId(), invoiceId, lastupdateTime })).data
    },
  },
})
