import { h } from 'vue'
import { unpaidText } from '@/components/filing/standing'
import { tickQuestion } from '@/components/forms/tickQuestion'
import { dateMinFormat } from '@/utils/dateUtil'
import { decimalAdd } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'

/** What claims and applications tell of their payment. */
export interface Payable {
  /** Who has paid it, if anybody. */
  cnShifuUserid: number | null
  cnShifuJe: number | null
  openJe: number
  moneyJldw?: string
  cnShifuBalanceId: number
  cnShifuBalanceNotneed: '0' | '1' | 0 | 1
}

export const isPaid = ({ cnShifuUserid }: Pick<Payable, 'cnShifuUserid'>) => Boolean(cnShifuUserid)

/** What borrowed money has covered whole leaves nothing to enter in the journal. */
const needsEntry = ({ cnShifuJe, cnShifuBalanceNotneed }: Payable) => Boolean(cnShifuJe) && Number(cnShifuBalanceNotneed) !== 1

/** What of a claim was paid, and the journal doesn't say yet. Odd cents of another currency are nothing. */
export function unbookedPart(cnShifuJe: number | null, linkedShifuJe = 0) {
  const left = decimalAdd(cnShifuJe ?? 0, -linkedShifuJe)
  return left > 0.05 ? left : 0
}

/** Paid, but the journal doesn't say so yet. */
export const isUnbooked = (record: Payable) => isPaid(record) && needsEntry(record) && !record.cnShifuBalanceId

/** What the journal knows of a payment: one of these, with what the entries are called. */
function entryState(record: Payable, entries: string) {
  const state = isUnbooked(record) ? '未登' : needsEntry(record) ? '已登' : '无需登记'
  // On a line of its own the bracket stands below the first sign, in spite of the room that it brings along, also after another one.
  const style = 'white-space: nowrap; margin-left: -0.5em; text-spacing-trim: space-all'
  return h('span', { class: isUnbooked(record) ? 'color-red' : undefined, style }, `（${state}${entries}）`)
}

/** `paid`: how and when it was. Of what was paid in part, only the amounts count; `handed`: until then. */
export function paymentState(record: Payable, paid: string, entries: string, handed: string | null) {
  if (isPaid(record)) return h('span', [paid, unpaidText(record), entryState(record, entries)])
  return record.cnShifuJe ? `已付${yuan(record.cnShifuJe)}${unpaidText(record)}` : `交来时间 ${dateMinFormat(handed)}`
}

export const yuan = (amount: number | null) => `${numberFormat(amount ?? 0)}元`

/** Whether the rest of an application is still to be paid. */
export const restQuestion = (left: number, unit: string) => tickQuestion(`付款后还有${numberFormat(left)}${unit}未付。`, '余款仍需支付')
