import { and, eq } from 'drizzle-orm'
import type { WrittenOffBy } from '@/api/advances'
import type { ApprovedType } from '@/api/approvals'
import type { SettledBy } from '@/api/debts'
import type { InvoicedType } from '@/api/invoices'
import { ysyfyjCancel } from '../../db/advances'
import { shouldIncPayCancel } from '../../db/debts'
import { invoiceRelate } from '../../db/invoices'
import { balanceLink, type LinkedType } from '../../db/journal'
import type { Db } from '../../db/db'
import { refuse } from '../../http/refusal'

type Kind = Exclude<InvoicedType | ApprovedType | WrittenOffBy | SettledBy, 'OTHER'>

/** What names any record by its kind and id. Columns that name it keep it in place by themselves. */
const links = [invoiceRelate, ysyfyjCancel, shouldIncPayCancel]

/** Whether entries of the journal that are linked to a record hold it, too. */
const heldByEntries: Partial<Record<Kind, boolean>> = {
  STUFF_ORDER: true,
  BAOXIAO: true,
  APPLY_M: true,
  // Those that it was made of go free with it.
  YSYFYJ: false,
  // Such a link has the id of a settlement.
  SHOULDINCPAY: false,
} satisfies Record<Extract<Kind, LinkedType>, boolean>

export interface LinkedRecord {
  ywType: Kind
  ywId: number
}

export async function isLinked(tx: Db, { ywType, ywId }: LinkedRecord) {
  for (const given of [...links, ...(heldByEntries[ywType] ? [balanceLink] : [])]) {
    // All that is asked here is the same for them.
    const table = given as typeof balanceLink
    if (await tx.$count(table, and(eq(table.ywType, ywType as typeof table.$inferSelect.ywType), eq(table.ywId, ywId)))) return true
  }
  return false
}

/** For what changes a record: all that it has written off calls it as it is called now. */
export async function renameLinked(tx: Db, { ywType, ywId }: LinkedRecord, called: { ywTitle: string; cancelRq: string }) {
  for (const given of [ysyfyjCancel, shouldIncPayCancel]) {
    const table = given as typeof ysyfyjCancel
    await tx
      .update(table)
      .set(called)
      .where(and(eq(table.ywType, ywType as WrittenOffBy), eq(table.ywId, ywId)))
  }
}

/** For what removes a record, or uses it whole. */
export async function needUnlinked(tx: Db, record: LinkedRecord) {
  if (await isLinked(tx, record)) refuse('该记录已被关联，请先取消关联。')
}
