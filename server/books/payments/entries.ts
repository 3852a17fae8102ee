import { and, eq } from 'drizzle-orm'
import { converted, Exact } from '@/utils/decimals'
import { balanceLink } from '../../db/journal'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { holdWithCashier } from '../approvals/cashier'
import type { Submitted } from '../approvals/kinds'
import { book, holdToUse, link, unlink, type Entry, type PickedEntry } from '../ledger'
import { rateOf } from '../writeOffs/amounts'
import { openOfClaim } from './openClaim'
import { recountBooked, recountPayment } from './recount'

/** Money that the cashier pays, or that the claimant had borrowed before, as the journal has it. */

const paidOut = '实付'

interface Choice extends PickedEntry {
  /** What the entry is to a claim. */
  purpose?: string
}

/** A claim takes what is open of it. Money that came back counts the other way, as a whole; an application takes all that was paid. */
export async function payWith(member: Member, record: Submitted, { purpose = paidOut, ...picked }: Choice) {
  await holdWithCashier(member, record)
  const { entry, left } = await holdToUse(member, picked, record)
  const open = record.ywType === 'BAOXIAO' && entry.balanceIncPay === -1 ? await openOfClaim(member, record.ywId, purpose) : left
  if (Exact.min(open, left).lte(0)) refuse('没有可核销的金额')
  await link(member, picked.balanceId, { ...record, purpose, ...(record.ywType === 'BAOXIAO' && { je: Exact.min(left, open) }) })
  await recountPayment[record.ywType](member, record.ywId)
}

/** The entry stays in the journal. */
export async function letGo(member: Member, record: Submitted, balanceId: number) {
  await holdWithCashier(member, record)
  if (!(await unlink(member, balanceId, record))) refuse('该日记账已移出，请刷新后再试')
  await recountPayment[record.ywType](member, record.ywId)
}

/** Books an expense that pays the record, which the caller holds. Its amount is in the given currency: yuan for a claim. */
export async function bookPayment(member: Member, record: Submitted, entry: Omit<Entry, 'balanceIncPay'>, dmMoneyRateId: number) {
  const balanceId = await book(member, { ...entry, balanceIncPay: -1 }, { dmMoneyRateId })
  const je = converted(entry.balanceJe, await rateOf(member.tx, dmMoneyRateId), 1)
  await link(member, balanceId, { ...record, purpose: paidOut, je, ...(record.ywType === 'APPLY_M' && { recordJe: entry.balanceJe }) })
  await recountBooked[record.ywType](member, record.ywId)
}

/** What each entry of a record is to it. */
export async function purposesOf({ tx }: Member, { ywType, ywId }: Submitted) {
  const links = await tx
    .select()
    .from(balanceLink)
    .where(and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId)))
  return Object.fromEntries(links.map(({ balanceId, purpose }) => [balanceId, purpose]))
}
