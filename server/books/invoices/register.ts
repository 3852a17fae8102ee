/*
 * Keeps a company's register of invoices: pages and details to read, and steps to add, change, tax
 * and remove them. Reads for the client go through `select`, which limits them to the company, and
 * `shown`, which adds a check code to each row. Whoever changes or removes an invoice first locks
 * its row with `holdInvoice`, then checks the held row, and writes last, all in the member's
 * transaction. The tax state has its own way in, but a change of the invoice's kind can clear it.
 */
import { and, desc, eq, getTableColumns, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { InvoiceDetail, InvoiceRecord } from '@/api/invoices'
import { shownTime } from '../../db/columns'
import { rows, type Db } from '../../db/db'
import { shouldIncPay } from '../../db/debts'
import { invoice, invoiceRelate } from '../../db/invoices'
import { accountBalance } from '../../db/journal'
import { stuffOrder } from '../../db/orders'
import { project } from '../../db/masterData'
import { isNamed } from '../../db/tables'
import type { Member } from '../../http/access'
import { complete, pageOf, type Page } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { needReferences } from '../masterData/references'
import { needUnchanged } from '../records/unchanged'

type Row = typeof invoice.$inferSelect
/**
 * Set by the database or from the member, so the form can't give them.
 */
type Made = 'invoiceId' | 'companyId' | 'createUserId' | 'createTime' | 'lastupdateUserId' | 'lastupdateTime'
type TaxState = Pick<Row, 'isDeducted' | 'deductDate' | 'isDutyPaid'>

/** What the form of an invoice holds. */
type InvoiceContent = Omit<typeof invoice.$inferInsert, Made | keyof TaxState>

/**
 * Postgres hands numerics to JavaScript as strings; as float8 they arrive as numbers.
 */
const asNumber = (column: PgColumn) => sql<number>`${column}::float8`

/**
 * Taken out of the columns because clients get it as `updateUserId`.
 */
const { lastupdateUserId, ...columns } = getTableColumns(invoice)
const fields = {
  ...columns,
  dmPartnerId: sql<number>`coalesce(${invoice.dmPartnerId}, 0)`,
  invoiceAmounts: asNumber(invoice.invoiceAmounts),
  invoiceRate: asNumber(invoice.invoiceRate),
  invoiceRateAmounts: asNumber(invoice.invoiceRateAmounts),
  invoiceTotal: asNumber(invoice.invoiceTotal),
  deductDate: sql<string>`coalesce(${invoice.deductDate}::text, '')`,
  updateUserId: lastupdateUserId,
  createTime: shownTime(invoice.createTime),
  lastupdateTime: shownTime(invoice.lastupdateTime),
}

/** The company's invoices, the newest first. */
const select = ({ tx, company }: Member, where?: SQL) =>
  tx
    .select(fields)
    .from(invoice)
    .where(and(eq(invoice.companyId, company.companyId), where))
    .orderBy(desc(invoice.invoiceDate), desc(invoice.invoiceId))

const shown = ({ services }: Member, found: Awaited<ReturnType<typeof select>>) =>
  found.map((row): InvoiceRecord => ({ ...row, idCheckCode: services.checkCodes.of('invoice', row.invoiceId) }))

/**
 * Without `where` the page is drawn from all the company's invoices.
 */
export async function invoicePage(member: Member, where: SQL | undefined, asked: Page) {
  const { data, ...more } = await pageOf(select(member, where), asked)
  return { data: shown(member, data), ...more }
}

/**
 * An id matches at most one row, so a page as long as the list has room for every match. Ids of
 * another company match nothing.
 */
export async function invoicesById(member: Member, ids: number[]) {
  if (ids.length === 0) return []
  const found = await invoicePage(member, inArray(invoice.invoiceId, ids), { startLimit: 0, countLimit: ids.length })
  return complete(found, '请在发票管理中查看')
}

/**
 * The same answer for an invoice that doesn't exist and for one of another company.
 */
const refuseUnknown = () => refuse('该发票不存在，请刷新后再试')

/** The records that an invoice is linked to, and what it counts for each; 0 stands for all of it. */
const linkedTo = (tx: Db, invoiceId: number) =>
  rows<InvoiceDetail['linkedTo'][number]>(
    tx,
    sql`select title, ${invoiceRelate.je}::float8 as je from ${invoiceRelate} cross join lateral (
          select '日记账' || ${accountBalance.balanceCode} as title from ${accountBalance}
          where ${and(eq(invoiceRelate.ywType, 'BALANCE'), eq(accountBalance.balanceId, invoiceRelate.ywId))}
          union all select case ${shouldIncPay.shouldIncPay} when 1 then '应收' else '应付' end || ${shouldIncPay.shouldCode} from ${shouldIncPay}
          where ${and(eq(invoiceRelate.ywType, 'SHOULDINCPAY'), eq(shouldIncPay.shouldIncPayId, invoiceRelate.ywId))}
          union all select '订单' || ${stuffOrder.code} from ${stuffOrder}
          where ${and(eq(invoiceRelate.ywType, 'STUFF_ORDER'), eq(stuffOrder.stuffOrderId, invoiceRelate.ywId))}
          union all select '项目' || ${project.projectName} from ${project}
          where ${and(eq(invoiceRelate.ywType, 'PROJECT'), eq(project.dmProjectId, invoiceRelate.ywId))}
        ) as linked where ${eq(invoiceRelate.invoiceId, invoiceId)} order by ${invoiceRelate.ywType}, ${invoiceRelate.ywId}`,
  )

/**
 * The lookup comes first because it checks the company; `linkedTo` goes by the id alone.
 */
export async function findInvoice(member: Member, invoiceId: number): Promise<InvoiceDetail> {
  const [found] = await invoicesById(member, [invoiceId])
  return found ? { ...found, linkedTo: await linkedTo(member.tx, invoiceId) } : refuseUnknown()
}

/** The company's invoice, kept as it is, or at least where it is, until the work is done. Records that are held with it are held first. */
export async function holdInvoice({ tx, company }: Member, invoiceId: number, strength: 'update' | 'key share') {
  // With 'key share' several members can link the same invoice at once, while whoever asks for
  // 'update' waits until they are done. So an invoice can't be changed or removed halfway through
  // being linked.
  const [found] = await tx
    .select()
    .from(invoice)
    .where(and(eq(invoice.invoiceId, invoiceId), eq(invoice.companyId, company.companyId)))
    .for(strength)
  return found ?? refuseUnknown()
}

/**
 * The content has no tax state, so a new invoice starts with the defaults of those columns.
 */
export async function registerInvoice({ tx, company: { companyId }, userId }: Member, content: InvoiceContent) {
  await needReferences(tx, companyId, [content])
  const [created] = await tx
    .insert(invoice)
    .values({ ...content, companyId, createUserId: userId, lastupdateUserId: userId })
    .returning({ invoiceId: invoice.invoiceId })
  return created
}

/**
 * Type 1 is the special VAT invoice that the refusal in `setTaxState` speaks of; only a received
 * one passes.
 */
const mayBeDeducted = ({ isOutput, invoiceType }: Pick<Row, 'isOutput' | 'invoiceType'>) => !isOutput && invoiceType === 1

/**
 * Goes by the id alone, so the caller must hold the invoice already: `holdInvoice` is what checks
 * the company.
 */
const write = ({ tx, userId }: Member, invoiceId: number, changes: Partial<Row>) =>
  tx
    .update(invoice)
    .set({ ...changes, lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(eq(invoice.invoiceId, invoiceId))

/** Changes what is given. The tax state stays, unless the invoice is now of a kind that can't have it. */
export async function changeInvoice(member: Member, invoiceId: number, changes: Partial<InvoiceContent>) {
  await needReferences(member.tx, member.company.companyId, [changes])
  const before = await holdInvoice(member, invoiceId, 'update')
  // Compared only after the lock, so the row can't change between this check and the write.
  needUnchanged(member, before)
  // The kind is judged by the outcome: if only `isOutput` is given, the stored `invoiceType` still
  // counts.
  const after = { ...before, ...changes }
  // The resets come after the changes, so they win. A deducted invoice of type 1 that becomes an
  // output one loses `isDeducted` and `deductDate`; a paid output one that becomes an input one
  // loses `isDutyPaid`.
  await write(member, invoiceId, {
    ...changes,
    ...(!mayBeDeducted(after) && { isDeducted: false, deductDate: null }),
    ...(!after.isOutput && { isDutyPaid: false }),
  })
}

/**
 * Replaces all three values together, so the caller gives the whole state, not just what differs.
 */
export async function setTaxState(member: Member, invoiceId: number, { isDeducted, deductDate, isDutyPaid }: TaxState) {
  const held = await holdInvoice(member, invoiceId, 'update')
  if (isDeducted && !mayBeDeducted(held)) refuse('只有进项的增值税专用发票可以抵扣')
  if (isDutyPaid && !held.isOutput) refuse('只有销项发票可以缴纳')
  if (isDeducted && !deductDate) refuse('请选择抵扣月')
  // Only the month matters: 2024-05-17 is stored as 2024-05-01. Without a deduction a day that was
  // sent is dropped.
  await write(member, invoiceId, { isDeducted, deductDate: isDeducted ? firstOfMonth(deductDate!) : null, isDutyPaid })
}

/**
 * Expects a day that starts with year and month, as in 2024-05-17.
 */
const firstOfMonth = (day: string) => `${day.slice(0, 7)}-01`

export async function removeInvoice(member: Member, invoiceId: number) {
  needUnchanged(member, await holdInvoice(member, invoiceId, 'update'))
  // The lock is held by now, so `linkInvoice` can't add a link between this check and the removal;
  // it waits, and then finds no invoice.
  if (await isNamed(member.tx, invoice, invoiceId)) refuse('该记录已被关联，请先取消关联。')
  await member.tx.delete(invoice).where(eq(invoice.invoiceId, invoiceId))
}
