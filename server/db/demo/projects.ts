/*
 * Fills in what the planted projects are about: kind, amount, period and partner. plantProjects
 * updates the rows by id, has billTraded gather invoices for the projects with a partner, and then
 * changes the company's project settings. Projects and project types must exist before, and so
 * must the invoices of journal entries and debts, because billTraded copies the links it finds at
 * that moment.
 */
import dayjs from 'dayjs'
import { and, eq, sql } from 'drizzle-orm'
import { readConfig, saveDocument } from '../../books/config/documents'
import { demoUserId } from '../../books/people/users'
import { shouldIncPay } from '../debts'
import { invoiceNeed, invoiceRelate } from '../invoices'
import { accountBalance } from '../journal'
import { dmCommon, project } from '../masterData'
import type { Db } from '../db'

/** What the projects are about. Journal, receivables and payables name them already. */

const [sale, purchase, own] = [1, 2, 3]
/** Where the figures come from: its own amount and the journal, or receivables and payables. */
const [byAmount, byDebts] = [0, 1]

/**
 * Apart from type, from and until, the fields are written to the project as they are, so their
 * names must be columns. type is the name of a project type and is looked up.
 */
interface About {
  saleBuySelf: number
  type: string
  projectJe: string
  projectShouldType: number
  /** Days ago, and days to come. */
  from: number
  /**
   * Negative for a project that is over: -36 ended 36 days ago.
   */
  until: number
  dmPartnerId?: number
  jeType?: string
  isFinished?: boolean
}

/**
 * The keys are project ids, by their place in masterData.ts. A dmPartnerId does more than name the
 * partner: it also decides that the project needs invoices, which is so for 2, 4 and 6.
 */
const about: Record<number, About> = {
  1: { saleBuySelf: own, type: '其他类', projectJe: '12000', projectShouldType: byAmount, from: 300, until: 60 },
  2: {
    saleBuySelf: purchase,
    type: '工程类',
    projectJe: '16800',
    projectShouldType: byDebts,
    from: 130,
    until: -36,
    isFinished: true,
    dmPartnerId: 24,
    jeType: '验收后60天内付清',
  },
  3: { saleBuySelf: sale, type: '研发类', projectJe: '24000', projectShouldType: byAmount, from: 365, until: 120 },
  4: {
    saleBuySelf: sale,
    type: '贸易类',
    projectJe: '180000',
    projectShouldType: byDebts,
    from: 320,
    until: 180,
    dmPartnerId: 11,
    jeType: '按学期结算',
  },
  5: { saleBuySelf: sale, type: '贸易类', projectJe: '98000', projectShouldType: byAmount, from: 365, until: 45, jeType: '先付定金' },
  6: {
    saleBuySelf: purchase,
    type: '工程类',
    projectJe: '15800',
    projectShouldType: byAmount,
    from: 340,
    until: 30,
    dmPartnerId: 26,
    jeType: '按次付款',
  },
  7: { saleBuySelf: own, type: '其他类', projectJe: '9600', projectShouldType: byAmount, from: 350, until: 15 },
  8: { saleBuySelf: own, type: '服务类', projectJe: '3000', projectShouldType: byAmount, from: 260, until: -170, isFinished: true },
}

/**
 * Takes both directions: -130 is 130 days ago, 60 is 60 days ahead.
 */
const inDays = (days: number) => dayjs().add(days, 'day').format('YYYY-MM-DD')

export async function plantProjects(tx: Db, companyId: number) {
  // Read once for the whole loop, and only the types of this company.
  const types = await tx
    .select()
    .from(dmCommon)
    .where(and(eq(dmCommon.companyId, companyId), eq(dmCommon.dmType, 'PROJECTTYPE')))
  for (const [id, { type, from, until, ...fields }] of Object.entries(about)) {
    // A name that no type bears gives undefined, and drizzle leaves such a column out of the
    // update.
    const projectTypeId = types.find(({ dmName }) => dmName === type)?.dmId
    await tx
      .update(project)
      .set({ ...fields, projectTypeId, beginRq: inDays(-from), endRq: inDays(until) })
      .where(eq(project.dmProjectId, Number(id)))
  }
  await billTraded(tx, companyId)

  // What an own project brings in is of no interest, nor what is open of a sale's costs.
  const config = await readConfig(tx, companyId, 'ccc_project_jsons')
  // The spread comes first, so the other settings stay and just these three are replaced.
  const changed = { ...config, show_inc: '0', show_pay: '1', project_invoice_relate: '1' }
  await saveDocument(tx, companyId, demoUserId, 'ccc_project_jsons', JSON.stringify(changed))
}

/** Projects with a partner have the invoices of their entries and debts; the others need none. */
async function billTraded(tx: Db, companyId: number) {
  const { balanceId } = accountBalance
  const { shouldIncPayId } = shouldIncPay
  // A link belongs to an entry or to a debt, so at most one of the two joins finds a row and
  // coalesce takes the project from that one. Links of other kinds get null and match no project
  // below. An invoice that hangs on several entries of a project with the same date, amount and
  // remark comes out once.
  const found = await tx
    .selectDistinct({
      ywId: sql<number>`coalesce(${accountBalance.dmProjectId}, ${shouldIncPay.dmProjectId})`.as('project'),
      invoiceId: invoiceRelate.invoiceId,
      rq: invoiceRelate.rq,
      je: invoiceRelate.je,
      bz: invoiceRelate.bz,
    })
    .from(invoiceRelate)
    .leftJoin(accountBalance, and(eq(invoiceRelate.ywType, 'BALANCE'), eq(balanceId, invoiceRelate.ywId)))
    .leftJoin(shouldIncPay, and(eq(invoiceRelate.ywType, 'SHOULDINCPAY'), eq(shouldIncPayId, invoiceRelate.ywId)))
    .where(and(eq(invoiceRelate.companyId, companyId), sql`${invoiceRelate.invoiceId} is not null`))
  // idx counts from 1 within each project: three invoices get 1, 2 and 3.
  const links = Object.entries(about).flatMap(([id, { dmPartnerId }]) =>
    dmPartnerId ? found.filter(({ ywId }) => ywId === Number(id)).map((link, index) => ({ ...link, idx: index + 1 })) : [],
  )
  // Every project gets a row, also one that needs no invoice. lastIdx is the number of its links
  // and so equals the highest idx given above, or 0 without any.
  await tx.insert(invoiceNeed).values(
    Object.entries(about).map(([id, { dmPartnerId }]) => ({
      companyId,
      ywType: 'PROJECT' as const,
      ywId: Number(id),
      isNeeded: Boolean(dmPartnerId),
      lastIdx: links.filter(({ ywId }) => ywId === Number(id)).length,
    })),
  )
  // An insert without rows would throw.
  if (links.length)
    await tx
      .insert(invoiceRelate)
      .values(links.map((link) => ({ ...link, companyId, ywType: 'PROJECT' as const, createUserId: demoUserId })))
}
