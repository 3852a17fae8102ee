import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { InvoicedType } from '@/api/invoices'
import { invoice, invoiceNeed, invoiceRelate } from '../../db/invoices'
import { whole } from '../../http/fields'
import { counted, invoicesOnce, needless, neededAtFirst, oddCent, sinceLinked } from './links'

/** What lists are filtered by: -1 needs no invoice, -2 that or all are there, -3 all are there, 1 some are missing, 2 some of several are missing. */
export const invoicesWanted = () => whole('发票余额', { min: -3, max: 2, fallback: 0 })

interface Records {
  ywType: InvoicedType
  ywId: AnyPgColumn
  /** The amount that each needs invoices for, and the same in yuan where it has a currency. */
  je: AnyPgColumn
  yuan?: SQL
  /** 1 for what was merged from others, whose invoices are its own, too. */
  isMerged?: AnyPgColumn
}

export function withInvoices({ ywType, ywId, je, yuan: yuanOf, isMerged }: Records, kind = 0) {
  if (kind === 0) return undefined
  const whole = yuanOf ?? sql`${je}`
  // Where all parts of a merged one need none, neither does the whole, unless somebody has said so.
  const [yuan, isNeededAtFirst] = isMerged
    ? [
        sql`case ${isMerged} when 1 then coalesce(nullif(${whole} - ${needless(ywId)}, 0), ${whole}) else ${whole} end`,
        sql`case ${isMerged} when 1 then nullif(${needless(ywId)}, 0) is distinct from ${whole} else ${neededAtFirst(ywType)} end`,
      ]
    : [whole, sql`${neededAtFirst(ywType)}`]
  const isNeeded = sql`coalesce((select ${invoiceNeed.isNeeded} from ${invoiceNeed}
    where ${and(eq(invoiceNeed.ywType, ywType), eq(invoiceNeed.ywId, ywId))}), ${isNeededAtFirst})`
  const own = sql`(select coalesce(sum(${counted} * coalesce(${sinceLinked}, 1)), 0) from ${invoiceRelate} left join ${invoice} on ${eq(invoice.invoiceId, invoiceRelate.invoiceId)}
    where ${and(eq(invoiceRelate.ywType, ywType), eq(invoiceRelate.ywId, ywId))})`
  // Most have no parts, and are counted in a fraction of the time.
  const total = isMerged
    ? sql`case ${isMerged} when 1 then (select coalesce(sum(once.je * coalesce(once.since, 1)), 0) from (${invoicesOnce(ywType, ywId)}) as once) else ${own} end`
    : own
  const odd = yuanOf ? sql`case when ${je} = ${whole} then 0 else ${oddCent}::numeric end` : sql`0`
  const isOpen = sql`${yuan} - ${total} > ${odd}`
  if (kind === 1) return sql`${isNeeded} and ${isOpen}`
  // All others have invoices or need none, or are about nothing: only they are looked at more closely.
  const known = inArray(ywId, sql`(select ${invoiceNeed.ywId} from ${invoiceNeed} where ${eq(invoiceNeed.ywType, ywType)})`)
  const touched = isMerged ? sql`(${isMerged} = 1 or ${known})` : known
  if (kind === -1) return sql`${touched} and not ${isNeeded}`
  if (kind === 2) return sql`${touched} and ${isNeeded} and ${total} > 0 and ${isOpen}`
  // In a case, as it is written: a plain condition might begin with what takes longest.
  const isComplete = sql`case when ${je} = 0 or ${touched} then abs(${yuan} - ${total}) <= ${odd} else false end`
  return kind === -3
    ? sql`case when ${isComplete} then ${isNeeded} else false end`
    : sql`((${touched} and not ${isNeeded}) or ${isComplete})`
}
