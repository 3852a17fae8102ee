import { and, eq } from 'drizzle-orm'
import type { WrittenOffBy } from '@/api/advances'
import type { ApprovedType } from '@/api/approvals'
import type { SettledBy } from '@/api/debts'
import type { InvoicedType } from '@/api/invoices'
import { ysyfyjCancel } from '../../db/advances'
import { shouldIncPayCancel } from '../../db/debts'
import { invoiceRelate } from '../../db/invoices'
import { balanceLink } from '../../db/journal'
import type { Db } from '../../db/db'
import { refuse } from '../../http/refusal'

type Kind = Exclude<InvoicedType | ApprovedType | WrittenOffBy | SettledBy, 'OTHER'>
type LinkTable = typeof balanceLink | typeof invoiceRelate | typeof ysyfyjCancel | typeof shouldIncPayCancel

/** The tables that link a record to others by its kind and id. Columns that name it keep it in place by themselves. */
const tables: Record<Kind, readonly LinkTable[]> = {
  BALANCE: [invoiceRelate],
  SHOULDINCPAY: [invoiceRelate],
  PROJECT: [invoiceRelate],
  STUFF_ORDER: [balanceLink, invoiceRelate],
  BAOXIAO: [balanceLink, ysyfyjCancel],
  APPLY_M: [balanceLink],
  ASSETS: [ysyfyjCancel],
  YSYFYJ: [shouldIncPayCancel],
}

export interface LinkedRecord {
  ywType: Kind
  ywId: number
}

export async function isLinked(tx: Db, { ywType, ywId }: LinkedRecord) {
  const found = tables[ywType].map((given) => {
    // All that is asked here is the same for them.
    const table = given as typeof balanceLink
    return tx.$count(table, and(eq(table.ywType, ywType as typeof table.$inferSelect.ywType), eq(table.ywId, ywId)))
  })
  return (await Promise.all(found)).some(Boolean)
}

/** For what removes a record, or uses it whole. */
export async function needUnlinked(tx: Db, record: LinkedRecord) {
  if (await isLinked(tx, record)) refuse('该记录已被关联，请先取消关联。')
}
