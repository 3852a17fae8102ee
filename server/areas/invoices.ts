/*
 * Serves the invoices that are noted on business records: a list of those entered with the
 * journal, and the addresses that read, add, change and remove the invoices of one record. The
 * body names the record by `ywType` and `ywId`, and `kinds` says for its type how to find it, hold
 * it and sum it up. Reads of one record go through `invoicesOfRecord`. Changes go through
 * `changing`, which holds the record first, then does the work and last reads the new sums.
 */
import { z } from 'zod'
import type { InvoicedType, InvoiceLinkSummary, InvoiceRelate } from '@/api/invoices'
import type { RightCode } from '@/utils/rights'
import { addInvoice, changeInvoice, invoicesOf, removeInvoice, setInvoiceNeed, type Invoiced } from '../books/invoices/links'
import { journalInvoices } from '../books/journal/invoices'
import { journalEntry } from '../books/journal/query'
import { entryScope, holdForChange } from '../books/ledger'
import type { Member } from '../http/access'
import { checkCode } from '../http/checkCode'
import { post } from '../http/endpoint'
import { amount, day, flag, id, optionalDay, optionalId, page, text } from '../http/fields'
import { pagedResult } from '../http/paging'
import { refuse } from '../http/refusal'
import type { CodeKind } from '../http/secrets'

/** How invoices find the records that they are linked to. */
interface Kind {
  /** Opens the changes, beside the rights of the invoices themselves. */
  rights: RightCode[]
  /**
   * Tells which kind of check code `ywIdCheckCode` has to be, as that depends on the type of the
   * record.
   */
  codeKind: CodeKind
  /** Refuses what the member may not see. */
  find(member: Member, ywId: number): Promise<unknown>
  /** The same, and keeps the record until the work is done. */
  hold(member: Member, ywId: number): Promise<unknown>
  /** The same, and refuses who may not change the record. */
  holdForChange(member: Member, ywId: number): Promise<unknown>
  /**
   * Called after the work in `changing`, so it has to give the sums as they are by then.
   */
  summary(member: Member, ywId: number): Promise<InvoiceLinkSummary>
}

/**
 * A type that is absent here still passes the enum in `record`, but `kindOf` refuses it: PROJECT,
 * for one, ends in 该类记录不能关联发票.
 */
const kinds: Partial<Record<InvoicedType, Kind>> = {
  BALANCE: {
    ...entryScope,
    rights: ['3011', '301111', '301112'],
    codeKind: 'balance',
    holdForChange,
    summary: async (member, ywId) => (await journalEntry(member, ywId)).row,
  },
}

/**
 * Ends in a refusal for a type without a kind, so callers use the result without checking for
 * undefined.
 */
const kindOf = ({ ywType }: Pick<Invoiced, 'ywType'>) => kinds[ywType] ?? refuse('该类记录不能关联发票')

const record = {
  ywType: z.enum(['BALANCE', 'SHOULDINCPAY', 'PROJECT', 'STUFF_ORDER'], '业务类型不正确'),
  ywId: id('业务记录'),
  ywIdCheckCode: checkCode((body: Invoiced) => kindOf(body).codeKind, 'ywId'),
}
const simple = { rq: day('发票日期'), je: amount('发票金额', 4), bz: text('说明') }
const idx = { idx: id('发票序号') }

const ofInvoices: RightCode[] = ['8511', '8512']
/**
 * Worked out from the body, because the type of the record adds rights of its own. For BALANCE the
 * list is 8511 and 8512, followed by 3011, 301111 and 301112.
 */
const toChange = (body: Invoiced) => [...ofInvoices, ...kindOf(body).rights]

type Context = Member & { body: Invoiced }

async function invoicesOfRecord(member: Context) {
  const { ywType, ywId } = member.body
  // Called only for its refusal. Without it the invoices of a record would be answered to a member
  // who may not see that record.
  await kindOf(member.body).find(member, ywId)
  return invoicesOf(member.tx, { ywType, ywId })
}

/** Changes the record's invoices and answers what they now add up to. Who has no right to invoices must be allowed to change the record. */
async function changing(member: Context, work: (record: Invoiced) => Promise<unknown>): Promise<InvoiceLinkSummary> {
  const { ywType, ywId } = member.body
  const kind = kindOf(member.body)
  // `toChange` also lets in a member who has 3011 and no right to invoices, and it knows nothing
  // of the single record; that is checked here. The record is held before the work begins and
  // stays so until it is done.
  await (member.company.may(...ofInvoices) ? kind.hold(member, ywId) : kind.holdForChange(member, ywId))
  await work({ ywType, ywId })
  const { invoiceCount, invoiceTotalJe, notdbInvoiceYe, invoiceLastRq, invoiceNeedJe, notdbInvoiceNeedJe } = await kind.summary(
    member,
    ywId,
  )
  // For BALANCE the summary is the whole journal row. Picking the six fields keeps the rest of
  // that row out of the answer.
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
    async (member) => pagedResult(await journalInvoices(member, member.body), member.body),
  ),

  post('/api/invoice-relate/query-invoice-by-yw', { body: record }, async (member): Promise<InvoiceRelate> => {
    const found = await invoicesOfRecord(member)
    // With no invoices `found.length` is 0, and spreading 0 adds nothing, so `invoiceRelate` is
    // then absent and doesn't hold an empty list.
    return {
      ...(found.length && { invoiceRelate: { invoiceDatas: JSON.stringify({ invoice: found }), notdb_list_datas: found } }),
      invoiceMap: {},
    }
  }),

  post('/api/invoice-relate/query-invoice-ids-by-yw', { body: record }, async (member) =>
    (await invoicesOfRecord(member)).map((invoice) => invoice.id).filter(Boolean),
  ),

  post(
    '/api/invoice-relate/create-by-yw',
    { rights: toChange, body: { ...record, ...simple, invoiceId: optionalId('发票') } },
    (member) => {
      const { body } = member
      // An id other than 0 stops here. What goes on is an invoice that consists of its date,
      // amount and note.
      if (body.invoiceId) refuse('没有这张发票')
      return changing(member, (record) => addInvoice(member, record, { rq: body.rq, je: body.je, bz: body.bz }))
    },
  ),

  post('/api/invoice-relate/update-by-yw', { rights: toChange, body: { ...record, ...simple, ...idx } }, (member) => {
    const { rq, je, bz, idx } = member.body
    return changing(member, (record) => changeInvoice(member.tx, record, idx, { rq, je, bz }))
  }),

  post('/api/invoice-relate/remove-by-yw', { rights: toChange, body: { ...record, ...idx } }, (member) =>
    changing(member, (record) => removeInvoice(member.tx, record, member.body.idx)),
  ),

  post('/api/invoice-relate/set-need-or-not-invoice-relate', { rights: toChange, body: { ...record, isNotNeed: flag() } }, (member) =>
    changing(member, (record) => setInvoiceNeed(member, record, !member.body.isNotNeed)),
  ),

  post('/api/invoice-relate/refresh-by-yw', { rights: toChange, body: record }, (member) => changing(member, async () => {})),
]
