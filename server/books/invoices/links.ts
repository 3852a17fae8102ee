import { and, asc, eq, getTableColumns, inArray, sql, type SQL } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { InvoicedType, InvoiceLinkSummary, RelatedInvoiceEntry } from '@/api/invoices'
import { Exact, rounded, signOf, total } from '@/utils/decimals'
import { shouldIncPay } from '../../db/debts'
import { invoice, invoiceNeed, invoiceRelate } from '../../db/invoices'
import { accountBalance } from '../../db/journal'
import { account, moneyRate, yuanId } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { holdInvoice } from './register'

/** A business record that has invoices or needs some. */
export interface Invoiced {
  ywType: InvoicedType
  ywId: number
}

const ofRecord = (table: typeof invoiceRelate | typeof invoiceNeed, { ywType, ywId }: Invoiced) =>
  and(eq(table.ywType, ywType), eq(table.ywId, ywId))

/** Until somebody says otherwise, journal entries need no invoice and other records do. */
export const neededAtFirst = (ywType: InvoicedType) => ywType !== 'BALANCE'

/** What an invoice counts for the record that it is linked to, and its day. One of the register is asked each time, for it can change. */
export const counted = sql`coalesce(nullif(${invoiceRelate.je}, 0), ${invoice.invoiceTotal}, 0)`
const dated = sql`coalesce(${invoice.invoiceDate}, ${invoiceRelate.rq})`

/** The currency that a record with invoices is in. */
const currencyNow = sql`case ${invoiceRelate.ywType}
  when 'SHOULDINCPAY' then (select ${shouldIncPay.dmMoneyRateId} from ${shouldIncPay} where ${eq(shouldIncPay.shouldIncPayId, invoiceRelate.ywId)})
  when 'BALANCE' then (select ${account.dmMoneyRateId} from ${accountBalance} join ${account} on ${eq(account.accountId, accountBalance.accountId)}
    where ${eq(accountBalance.balanceId, invoiceRelate.ywId)}) end`

/**
 * What is covered of a record that isn't in yuan stays covered when its currency is worth more or less than when the invoice was linked.
 * Nothing for one that is in another currency since.
 */
export const sinceLinked = sql`(select ${moneyRate.lastMoneyRate} from ${moneyRate}
  where ${and(eq(moneyRate.dmMoneyRateId, invoiceRelate.dmMoneyRateId), eq(moneyRate.dmMoneyRateId, currencyNow))}) / ${invoiceRelate.rate}`

const part = alias(shouldIncPay, 'part')

/** A merged receivable or payable has the invoices of its parts, too. */
const withParts = (ywType: InvoicedType, ywId: SQL | AnyPgColumn) =>
  ywType === 'SHOULDINCPAY'
    ? sql`array(select ${ywId} union all select ${part.shouldIncPayId} from ${shouldIncPay} as ${part} where ${eq(part.parentId, ywId)})`
    : sql`array[${ywId}]`

/**
 * The invoices of a record, each once: several parts of it can have one together, which then counts no more than it comes to. Red ones
 * are below 0.
 */
export const invoicesOnce = (ywType: InvoicedType, ywId: SQL | AnyPgColumn) => sql`
  select ${invoiceRelate.invoiceId} as id, max(${dated}) as rq, string_agg(nullif(${invoiceRelate.bz}, ''), '，') as bz,
    min(${invoiceRelate.idx}) filter (where ${eq(invoiceRelate.ywId, ywId)}) as idx,
    case when count(*) = 1 then max(${invoiceRelate.je}) end as own_je, max(${sinceLinked}) as since,
    case when sum(${counted}) < 0 then greatest(sum(${counted}), least(min(${counted}), max(${invoice.invoiceTotal})))
      else least(sum(${counted}), greatest(max(${counted}), max(${invoice.invoiceTotal}))) end as je
  from ${invoiceRelate} left join ${invoice} on ${eq(invoice.invoiceId, invoiceRelate.invoiceId)}
  where ${eq(invoiceRelate.ywType, ywType)} and ${invoiceRelate.ywId} = any(${withParts(ywType, ywId)})
  group by ${invoiceRelate.invoiceId}, case when ${invoiceRelate.invoiceId} is null then array[${invoiceRelate.ywId}, ${invoiceRelate.idx}] end`

/** What parts of a merged receivable or payable that need no invoices come to, in yuan. */
export const needless = (ywId: SQL | AnyPgColumn) => sql`(
  select coalesce(round(sum(${part.shouldJe} * ${moneyRate.lastMoneyRate}), 2), 0) from ${shouldIncPay} as ${part}
  join ${moneyRate} on ${eq(moneyRate.dmMoneyRateId, part.dmMoneyRateId)}
  join ${invoiceNeed} on ${and(eq(invoiceNeed.ywType, 'SHOULDINCPAY'), eq(invoiceNeed.ywId, part.shouldIncPayId))}
  where ${eq(part.parentId, ywId)} and not ${invoiceNeed.isNeeded})`

/** `isNeeded`: what somebody has said of the record itself. */
type Summary = {
  ywId: number
  isNeeded: boolean | null
  needless: string
  count: number
  total: string
  worth: string
  isRated: boolean
  lastRq: string
}

/** What rounding leaves between an amount that isn't in yuan and its invoices. */
export const oddCent = 0.01

/** What the records know of their invoices, given the amount in yuan that each needs them for. */
export async function invoiceSummaries(tx: Db, ywType: InvoicedType, ywIds: number[]) {
  const found = ywIds.length
    ? await rows<Summary>(
        tx,
        sql`select record.id as "ywId", ${invoiceNeed.isNeeded} as "isNeeded",
              ${ywType === 'SHOULDINCPAY' ? needless(sql`record.id`) : sql`0`}::text as needless,
              count(once.je)::int as count, coalesce(sum(once.je), 0)::text as total, coalesce(sum(once.je * coalesce(once.since, 1)), 0)::text as worth,
              coalesce(bool_or(once.since is not null), false) as "isRated", coalesce(max(once.rq)::text, '') as "lastRq"
            from unnest(${`{${ywIds.join()}}`}::int[]) as record (id)
            left join ${invoiceNeed} on ${and(eq(invoiceNeed.ywType, ywType), eq(invoiceNeed.ywId, sql`record.id`))}
            left join lateral (${invoicesOnce(ywType, sql`record.id`)}) as once on true
            group by 1, 2, 3`,
      )
    : []
  const summaryOf = new Map(found.map((summary) => [summary.ywId, summary]))
  const untouched = { isNeeded: null, needless: '0', count: 0, total: '0', worth: '0', isRated: false, lastRq: '' }
  return (ywId: number, whole: string): InvoiceLinkSummary => {
    const { needless, count, total, worth, isRated, lastRq, ...said } = summaryOf.get(ywId) ?? untouched
    const isNeedless = Number(needless) !== 0 && Number(needless) === Number(whole)
    const isNeeded = said.isNeeded ?? (neededAtFirst(ywType) && !isNeedless)
    const amount = isNeedless ? new Exact(whole) : new Exact(whole).minus(needless)
    const needed = isNeeded ? amount.toNumber() : -1
    const open = amount.minus(worth)
    const isComplete = isRated && open.abs().lte(oddCent)
    return {
      invoiceCount: count,
      invoiceTotalJe: Number(total),
      notdbInvoiceYe: isNeeded && !isComplete ? rounded(open) : 0,
      invoiceLastRq: lastRq,
      invoiceNeedJe: needed,
      notdbInvoiceNeedJe: needed,
    }
  }
}

/** Those of its parts come last. */
export async function invoicesOf(tx: Db, { ywType, ywId }: Invoiced): Promise<RelatedInvoiceEntry[]> {
  const found = await rows<Omit<RelatedInvoiceEntry, 'idx'> & { idx: number | null }>(
    tx,
    sql`select idx, coalesce(id, 0) as id, coalesce(own_je, je)::float8 as je, rq::text, coalesce(bz, '') as bz
        from (${invoicesOnce(ywType, sql`${ywId}::int`)}) as once order by idx nulls last, once.rq, id`,
  )
  let last = Math.max(0, ...found.map(({ idx }) => idx ?? 0))
  return found.map(({ idx, ...invoice }) => (idx ? { idx, ...invoice } : { idx: ++last, ...invoice, isOfPart: true }))
}

type Link = Pick<typeof invoiceRelate.$inferInsert, 'rq' | 'je' | 'bz' | 'invoiceId'>

/** What is typed of an invoice that only this record knows. */
interface SimpleInvoice {
  rq?: string
  je?: string
  bz: string
}

function complete({ rq, je, bz }: SimpleInvoice) {
  if (!rq) refuse('发票日期不能为空')
  if (!je || !Number(je)) refuse('发票金额不能为空')
  return { rq, je, bz }
}

/** The currency of a record that isn't in yuan, and what it is worth now. */
async function ratedNow(tx: Db, { ywType, ywId }: Invoiced) {
  const { dmMoneyRateId, lastMoneyRate } = moneyRate
  const query = tx
    .select({ dmMoneyRateId, rate: sql<string>`${lastMoneyRate}::text` })
    .from(moneyRate)
    .$dynamic()
  const [rated] =
    ywType === 'SHOULDINCPAY'
      ? await query.innerJoin(shouldIncPay, eq(shouldIncPay.dmMoneyRateId, dmMoneyRateId)).where(eq(shouldIncPay.shouldIncPayId, ywId))
      : ywType === 'BALANCE'
        ? await query
            .innerJoin(account, eq(account.dmMoneyRateId, dmMoneyRateId))
            .innerJoin(accountBalance, eq(accountBalance.accountId, account.accountId))
            .where(eq(accountBalance.balanceId, ywId))
        : []
  return rated && rated.dmMoneyRateId !== yuanId ? rated : { dmMoneyRateId: null, rate: null }
}

/** A record that gets an invoice needs some. */
async function add({ tx, userId, company: { companyId } }: Member, record: Invoiced, link: Link) {
  const [{ idx }] = await tx
    .insert(invoiceNeed)
    .values({ ...record, companyId, isNeeded: true, lastIdx: 1 })
    .onConflictDoUpdate({
      target: [invoiceNeed.ywType, invoiceNeed.ywId],
      set: { isNeeded: true, lastIdx: sql`${invoiceNeed.lastIdx} + 1` },
    })
    .returning({ idx: invoiceNeed.lastIdx })
  await tx.insert(invoiceRelate).values({ ...record, ...link, ...(await ratedNow(tx, record)), companyId, idx, createUserId: userId })
}

export const addSimpleInvoice = (member: Member, record: Invoiced, simple: SimpleInvoice) => add(member, record, complete(simple))

/** Links an invoice of the register, which counts with its total. The record must be held, so that of two at once the second finds it linked. */
export async function linkInvoice(member: Member, record: Invoiced, invoiceId: number) {
  const { invoiceDate } = await holdInvoice(member, invoiceId, 'key share')
  const [linked] = await member.tx.select({ idx: invoiceRelate.idx }).from(invoiceRelate).where(one(record, { invoiceId }))
  if (linked) refuse('已关联当前记录')
  await add(member, record, { invoiceId, rq: invoiceDate, je: '0' })
}

/** One of a record's invoices, by its number there, by its id in the register, or both. */
interface Named {
  idx?: number
  invoiceId?: number
}

const one = (record: Invoiced, { idx, invoiceId }: Named) =>
  and(
    ofRecord(invoiceRelate, record),
    idx ? eq(invoiceRelate.idx, idx) : undefined,
    invoiceId ? eq(invoiceRelate.invoiceId, invoiceId) : undefined,
    idx || invoiceId ? undefined : sql`false`,
  )

const refuseUnlinked = () => refuse('该发票已不在关联列表中，请刷新后再试')

/** One of the register keeps its day; without an amount it counts with its total. */
export async function changeLink(tx: Db, record: Invoiced, named: Named, changes: SimpleInvoice) {
  const [link] = await tx.select().from(invoiceRelate).where(one(record, named))
  if (!link) refuseUnlinked()
  await tx
    .update(invoiceRelate)
    .set({ ...(link.invoiceId ? { je: changes.je ?? '0', bz: changes.bz } : complete(changes)), ...(await ratedNow(tx, record)) })
    .where(one(record, { idx: link.idx }))
}

export async function removeLink(tx: Db, record: Invoiced, named: Named) {
  const removed = await tx.delete(invoiceRelate).where(one(record, named)).returning({ idx: invoiceRelate.idx })
  if (removed.length === 0) refuseUnlinked()
}

/** What needs no invoice loses those it has. */
export async function setInvoiceNeed({ tx, company: { companyId } }: Member, record: Invoiced, isNeeded: boolean) {
  await tx
    .insert(invoiceNeed)
    .values({ ...record, companyId, isNeeded })
    .onConflictDoUpdate({ target: [invoiceNeed.ywType, invoiceNeed.ywId], set: { isNeeded } })
  if (!isNeeded) await tx.delete(invoiceRelate).where(ofRecord(invoiceRelate, record))
}

/** When a merged record is no more, its parts need no invoices either, if it needed none; those that have some do. */
export const passNeed = ({ tx }: Member, ywId: number, parts: number[]) =>
  tx.execute(sql`
    insert into ${invoiceNeed} (company_id, yw_type, yw_id, is_needed)
    select whole.company_id, whole.yw_type, part, false from ${invoiceNeed} as whole, unnest(${`{${parts.join()}}`}::int[]) as part
    where whole.yw_type = 'SHOULDINCPAY' and whole.yw_id = ${ywId} and not whole.is_needed
      and not exists (select 1 from ${invoiceRelate} where ${and(eq(invoiceRelate.ywType, 'SHOULDINCPAY'), eq(invoiceRelate.ywId, sql`part`))})
    on conflict (yw_type, yw_id) do update set is_needed = false`)

/** What they count of one invoice: 0 stands for all of it, and together they count no more than that. */
function together(links: { je: string; invoiceTotal: string | null }[]) {
  if (links.some(({ je }) => !Number(je))) return '0'
  const sum = total(links.map(({ je }) => je))
  const sign = signOf(sum, 0)
  const most = Exact.max(...links.flatMap(({ je, invoiceTotal }) => [je, invoiceTotal ?? 0]).map((je) => new Exact(je).times(sign)))
  return Exact.min(sum.times(sign), most).times(sign).toFixed(4)
}

/** A record that takes the place of others gets their invoices, each of the register once. Whoever calls removes the others. */
export async function passInvoices({ tx, company: { companyId } }: Member, record: Invoiced, before: number[]) {
  const taken = and(eq(invoiceRelate.ywType, record.ywType), inArray(invoiceRelate.ywId, before))
  const links = await tx
    .select({ ...getTableColumns(invoiceRelate), invoiceTotal: invoice.invoiceTotal })
    .from(invoiceRelate)
    .leftJoin(invoice, eq(invoice.invoiceId, invoiceRelate.invoiceId))
    .where(taken)
    .orderBy(asc(invoiceRelate.ywId), asc(invoiceRelate.idx))
  if (links.length === 0) return
  const passed = links
    .filter(({ invoiceId }, index) => !invoiceId || links.findIndex((link) => link.invoiceId === invoiceId) === index)
    .map((link) => ({ ...link, je: link.invoiceId ? together(links.filter(({ invoiceId }) => invoiceId === link.invoiceId)) : link.je }))
  await tx.delete(invoiceRelate).where(taken)
  await tx.insert(invoiceNeed).values({ ...record, companyId, isNeeded: true, lastIdx: passed.length })
  await tx.insert(invoiceRelate).values(passed.map(({ invoiceTotal: _, ...link }, index) => ({ ...link, ...record, idx: index + 1 })))
}
