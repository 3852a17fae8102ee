import { and, eq, ne } from 'drizzle-orm'
import { balanceLink, type LinkedType } from '../../db/journal'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { holdWithCashier } from '../approvals/cashier'
import type { Submitted } from '../approvals/kinds'
import { needUnused } from '../debts/settlements'
import { book, link, unlink, type Entry } from '../ledger'
import { holdEntry } from '../writeOffs/entries'
import { recountPayment } from './recount'

/** Money that the cashier pays, or that the claimant had borrowed before, as the journal has it. */

const paidOut = '实付'

interface Choice {
  balanceId: number
  /** What the entry is to a claim. */
  purpose?: string
  /** Although it has settled receivables or payables. */
  isForce: boolean
}

/** An advance pays a claim by its balance, so its entry doesn't. Money applied for may well be an advance. */
const alone: Record<Submitted['ywType'], LinkedType[]> = { BAOXIAO: ['YSYFYJ'], APPLY_M: [] }

/** A transfer may pay several claims, but what was borrowed covers one. */
async function needUnlent({ tx }: Member, { ywId }: Submitted, balanceId: number, purpose: string) {
  const others = and(eq(balanceLink.balanceId, balanceId), eq(balanceLink.ywType, 'BAOXIAO'), ne(balanceLink.ywId, ywId))
  const lent = purpose === '预借' ? undefined : eq(balanceLink.purpose, '预借')
  if (await tx.$count(balanceLink, and(others, lent))) refuse('该日记账已用于其他报销单，请先从中移出')
}

export async function payWith(member: Member, record: Submitted, { balanceId, purpose = paidOut, isForce }: Choice) {
  await holdWithCashier(member, record)
  const { rate } = await holdEntry(member, balanceId)
  if (record.ywType === 'BAOXIAO') await needUnlent(member, record, balanceId, purpose)
  await link(member, balanceId, { ...record, purpose }, { alone: alone[record.ywType] })
  await needUnused(member, { ywType: 'BALANCE', ywId: balanceId, isForce }, rate)
  await recountPayment[record.ywType](member, record.ywId)
}

/** The entry stays in the journal. */
export async function letGo(member: Member, record: Submitted, balanceId: number) {
  await holdWithCashier(member, record)
  if (!(await unlink(member, balanceId, record))) refuse('该日记账已移出，请刷新后再试')
  await recountPayment[record.ywType](member, record.ywId)
}

/** Books an expense that pays the record, which the caller holds. Its amount is in the given currency. */
export async function bookPayment(member: Member, record: Submitted, entry: Omit<Entry, 'balanceIncPay'>, dmMoneyRateId: number) {
  const balanceId = await book(member, { ...entry, balanceIncPay: -1 }, { dmMoneyRateId })
  await link(member, balanceId, { ...record, purpose: paidOut })
  await recountPayment[record.ywType](member, record.ywId)
}

/** What each entry of a record is to it. */
export async function purposesOf({ tx }: Member, { ywType, ywId }: Submitted) {
  const links = await tx
    .select()
    .from(balanceLink)
    .where(and(eq(balanceLink.ywType, ywType), eq(balanceLink.ywId, ywId)))
  return Object.fromEntries(links.map(({ balanceId, purpose }) => [balanceId, purpose]))
}
