import { z } from 'zod'
import type { InvoicedType, InvoiceLinkSummary, InvoiceRecord, InvoiceRelate } from '@/api/invoices'
import type { PagedResult } from '@/api/kit'
import type { Member } from '../http/access'
import { addInvoice, changeInvoice, invoicesOf, removeInvoice, setInvoiceNeed, type Invoiced } from '../books/invoices/links'
import { journalInvoices } from '../books/journal/invoices'
import { journalEntry } from '../books/journal/query'
import { holdForChange, lockEntry } from '../books/ledger'
import type { RightCode } from '@/utils/rights'
import { post } from '../http/endpoint'
import { amount, day, flag, id, optionalDay, optionalId, page, text } from '../http/fields'
import { pagedResult } from '../http/paging'
import { refuse } from '../http/refusal'

/** How invoices find the records that they are linked to. */
interface Kind {
  /** Opens the changes, beside the rights of the invoices themselves. */
  rights: RightCode[]
  checkKind: string
  /** Refuses what is not the company's, and keeps it until the work is done. */
  hold(member: Member, ywId: number): Promise<unknown>
  /** The same, and refuses who may not change the record. */
  holdForChange(member: Member, ywId: number): Promise<unknown>
  summary(member: Member, ywId: number): Promise<InvoiceLinkSummary | undefined>
}

const kinds: Partial<Record<InvoicedType, Kind>> = {
  BALANCE: {
    rights: ['3011', '301111', '301112'],
    checkKind: 'balance',
    hold: lockEntry,
    holdForChange,
    summary: async (member, ywId) => (await journalEntry(member, ywId))?.row,
  },
}

const kindOf = (ywType: InvoicedType) => kinds[ywType] ?? refuse('该类记录不能关联发票')

const record = {
  ywType: z.enum(['BALANCE', 'SHOULDINCPAY', 'PROJECT', 'STUFF_ORDER'], '业务类型不正确'),
  ywId: id('业务记录'),
  ywIdCheckCode: text('校验码'),
}
const simple = { rq: day('发票日期'), je: amount('发票金额', 4), bz: text('说明') }
const idx = { idx: id('发票序号') }

type Context = Member & { body: Invoiced & { ywIdCheckCode: string } }

async function held(member: Context, how: 'hold' | 'holdForChange' = 'hold'): Promise<Invoiced> {
  const { ywType, ywId, ywIdCheckCode } = member.body
  const kind = kindOf(ywType)
  if (ywIdCheckCode) member.services.checkCodes.check(kind.checkKind, ywId, ywIdCheckCode)
  await kind[how](member, ywId)
  return { ywType, ywId }
}

/** Changes the record's invoices and answers what they now add up to. Who has no right to invoices must be allowed to change the record. */
async function changing(member: Context, work: (record: Invoiced) => Promise<unknown>): Promise<InvoiceLinkSummary> {
  const { ywType, ywId } = member.body
  const seesToInvoices = member.company.may('8511', '8512')
  if (!seesToInvoices) member.company.need(...kindOf(ywType).rights)
  await work(await held(member, seesToInvoices ? 'hold' : 'holdForChange'))
  const { invoiceCount, invoiceTotalJe, notdbInvoiceYe, invoiceLastRq, invoiceNeedJe, notdbInvoiceNeedJe } = (await kindOf(ywType).summary(
    member,
    ywId,
  ))!
  return { invoiceCount, invoiceTotalJe, notdbInvoiceYe, invoiceLastRq, invoiceNeedJe, notdbInvoiceNeedJe }
}

export const invoices = [
  post(
    '/api/invoice/query',
    {
      rights: ['8511', '8512', '3011', '301111', '301112'],
      transaction: false,
      body: {
        ...page,
        invoiceDateBegin: optionalDay('开始日期'),
        invoiceDateEnd: optionalDay('结束日期'),
        dmPartnerId: optionalId('对方单位'),
      },
    },
    async (member): Promise<PagedResult<InvoiceRecord>> => pagedResult(await journalInvoices(member, member.body), member.body),
  ),

  post('/api/invoice-relate/query-invoice-by-yw', { body: record }, async (member): Promise<InvoiceRelate> => {
    const found = await invoicesOf(member.tx, await held(member))
    return {
      ...(found.length && { invoiceRelate: { invoiceDatas: JSON.stringify({ invoice: found }), notdb_list_datas: found } }),
      invoiceMap: {},
    }
  }),

  post('/api/invoice-relate/query-invoice-ids-by-yw', { body: record }, async (member) =>
    (await invoicesOf(member.tx, await held(member))).map((invoice) => invoice.id).filter(Boolean),
  ),

  post('/api/invoice-relate/create-by-yw', { body: { ...record, ...simple, invoiceId: optionalId('发票') } }, (member) => {
    const { tx, userId, body } = member
    if (body.invoiceId) refuse('没有这张发票')
    return changing(member, (found) => addInvoice(tx, userId, found, { rq: body.rq, je: body.je, bz: body.bz }))
  }),

  post('/api/invoice-relate/update-by-yw', { body: { ...record, ...simple, ...idx } }, (member) => {
    const { rq, je, bz, idx } = member.body
    return changing(member, (found) => changeInvoice(member.tx, found, idx, { rq, je, bz }))
  }),

  post('/api/invoice-relate/remove-by-yw', { body: { ...record, ...idx } }, (member) =>
    changing(member, (found) => removeInvoice(member.tx, found, member.body.idx)),
  ),

  post('/api/invoice-relate/set-need-or-not-invoice-relate', { body: { ...record, isNotNeed: flag() } }, (member) =>
    changing(member, (found) => setInvoiceNeed(member.tx, found, !member.body.isNotNeed)),
  ),

  post('/api/invoice-relate/refresh-by-yw', { body: record }, (member) => changing(member, async () => {})),
]
