import { h } from 'vue'
import { numberFormat } from '@/utils/formatUtil'

/** What claims and applications tell of their payment. */
export interface Payable {
  /** Who has paid it, if anybody. */
  cnShifuUserid: number | null
  cnShifuJe: number | null
  cnShifuBalanceId: number
  cnShifuBalanceNotneed: '0' | '1' | 0 | 1
}

export const isPaid = ({ cnShifuUserid }: Pick<Payable, 'cnShifuUserid'>) => Boolean(cnShifuUserid)

/** What borrowed money has covered whole leaves nothing to enter in the journal. */
const needsEntry = ({ cnShifuJe, cnShifuBalanceNotneed }: Payable) => Boolean(cnShifuJe) && Number(cnShifuBalanceNotneed) !== 1

/** Paid, but the journal doesn't say so yet. */
export const isUnbooked = (record: Payable) => isPaid(record) && needsEntry(record) && !record.cnShifuBalanceId

/** What the journal knows of a payment: one of these, with what the entries are called. */
function entryState(record: Payable, entries: string) {
  const state = isUnbooked(record) ? '未登' : needsEntry(record) ? '已登' : '无需登记'
  // On a line of its own the bracket stands below the first sign, in spite of the room that it brings along, also after another one.
  const style = 'white-space: nowrap; margin-left: -0.5em; text-spacing-trim: space-all'
  return h('span', { class: isUnbooked(record) ? 'color-red' : undefined, style }, `（${state}${entries}）`)
}

export const paymentState = (record: Payable, paid: string, entries: string) => h('span', [paid, entryState(record, entries)])

export const yuan = (amount: number | null) => `${numberFormat(amount ?? 0)}元`
