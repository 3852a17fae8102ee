/*
 * Serves the links between business records and invoices. An invoice is either a registered one,
 * linked by its id, or a simple one that is just a date, an amount and a note. Every change passes
 * through `changing`, which holds the record, runs the handler's work and answers the new sums.
 * The two reading addresses pass through `invoicesOfRecord`, which first makes sure that the
 * member may see the record. What differs from one type of record to another comes from
 * `invoicedKinds`.
 */
import { z } from 'zod'
import type { InvoiceLinkSummary, InvoiceRelate } from '@/api/invoices'
import { right } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { invoicedKinds } from '../../books/invoices/kinds'
import {
  addSimpleInvoice,
  changeLink,
  invoicesOf,
  linkInvoice,
  removeLink,
  setInvoiceNeed,
  type Invoiced,
} from '../../books/invoices/links'
import { invoicesById } from '../../books/invoices/register'
import type { Member } from '../../http/access'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { flag, id, optionalAmount, optionalDay, optionalId, text } from '../../http/fields'
import { refuse } from '../../http/refusal'

/**
 * A type without a kind ends in a refusal here, so the callers never get undefined.
 */
const kindOf = ({ ywType }: Pick<Invoiced, 'ywType'>) => invoicedKinds[ywType] ?? refuse('该类记录不能关联发票')

const record = {
  ywType: z.enum(['BALANCE', 'SHOULDINCPAY', 'PROJECT', 'STUFF_ORDER'], '业务类型不正确'),
  ywId: id('业务记录'),
  ywIdCheckCode: checkCode((body: Invoiced) => kindOf(body).codeKind, 'ywId'),
}
/**
 * Date and amount may be empty, because a request that links a registered invoice doesn't need
 * them.
 */
const simple = { rq: optionalDay('发票日期'), je: optionalAmount('发票金额', 4), bz: text('说明') }
const registered = { invoiceId: optionalId('发票'), invoiceIdCheckCode: checkCode('invoice', 'invoiceId') }
/**
 * An entry is named by its number or by its invoice. A request with neither passes these fields
 * and is refused only when the entry is looked for.
 */
const named = { ...registered, idx: optionalId('发票序号') }

const ofInvoices: RightCode[] = [right.invoices, right.linkInvoices]
const toChange = (body: Invoiced) => {
  const { rights } = kindOf(body)
  // An empty list asks for no particular right. With `ofInvoices` in it, members without those
  // rights would be shut out of a kind that is open to all.
  return rights === 'every member' ? [] : [...ofInvoices, ...rights]
}

type Context = Member & { body: Invoiced }

async function invoicesOfRecord(member: Context) {
  const { ywType, ywId } = member.body
  await kindOf(member.body).find(member, ywId)
  return invoicesOf(member.tx, { ywType, ywId })
}

/**
 * Simple invoices have the id 0, which the filter drops.
 */
const linkedIds = (entries: { id: number }[]) => entries.map(({ id }) => id).filter(Boolean)

/** Changes the record's invoices and answers what they now add up to. Who has no right to invoices must be allowed to change the record. */
async function changing(member: Context, work: (record: Invoiced) => Promise<unknown>): Promise<InvoiceLinkSummary> {
  const { ywType, ywId } = member.body
  const kind = kindOf(member.body)
  // The record is held before the work: of two requests that link the same invoice at once, the
  // later one then finds the link and is refused.
  await (member.company.may(...ofInvoices) ? kind.hold(member, ywId) : kind.holdForChange(member, ywId))
  await work({ ywType, ywId })
  // Read after the work, so that it includes the change: an entry of 500 to which 1130 was just
  // linked answers -630 as open.
  const { invoiceCount, invoiceTotalJe, notdbInvoiceYe, invoiceLastRq, invoiceNeedJe, notdbInvoiceNeedJe } = await kind.summary(
    member,
    ywId,
  )
  return { invoiceCount, invoiceTotalJe, notdbInvoiceYe, invoiceLastRq, invoiceNeedJe, notdbInvoiceNeedJe }
}

export const links = [
  post('/api/invoice-relate/query-invoice-by-yw', { body: record }, async (member): Promise<InvoiceRelate> => {
    const found = await invoicesOfRecord(member)
    const invoices = await invoicesById(member, linkedIds(found))
    // If nothing is linked, spreading the length 0 adds no `invoiceRelate`, and `invoiceMap` is
    // empty.
    return {
      ...(found.length && { invoiceRelate: { invoiceDatas: JSON.stringify({ invoice: found }), notdb_list_datas: found } }),
      invoiceMap: Object.fromEntries(invoices.map((invoice) => [invoice.invoiceId, invoice])),
    }
  }),

  post('/api/invoice-relate/query-invoice-ids-by-yw', { body: record }, async (member) => linkedIds(await invoicesOfRecord(member))),

  post('/api/invoice-relate/create-by-yw', { rights: toChange, body: { ...record, ...simple, ...registered } }, (member) => {
    // An id of 0 leads to a simple invoice. With another id the date, amount and note are not
    // passed on, so the link starts out with the whole total of the invoice.
    const { invoiceId, rq, je, bz } = member.body
    return changing(member, (record) =>
      invoiceId ? linkInvoice(member, record, invoiceId) : addSimpleInvoice(member, record, { rq, je, bz }),
    )
  }),

  post('/api/invoice-relate/update-by-yw', { rights: toChange, body: { ...record, ...simple, ...named } }, (member) => {
    // The whole body goes along as well, as its `idx` and `invoiceId` tell which entry is meant.
    const { rq, je, bz } = member.body
    return changing(member, (record) => changeLink(member.tx, record, member.body, { rq, je, bz }))
  }),

  post('/api/invoice-relate/remove-by-yw', { rights: toChange, body: { ...record, ...named } }, (member) =>
    changing(member, (record) => removeLink(member.tx, record, member.body)),
  ),

  post('/api/invoice-relate/set-need-or-not-invoice-relate', { rights: toChange, body: { ...record, isNotNeed: flag() } }, (member) =>
    changing(member, (record) => setInvoiceNeed(member, record, !member.body.isNotNeed)),
  ),

  post('/api/invoice-relate/refresh-by-yw', { rights: toChange, body: record }, (member) => changing(member, async () => {})),
]
