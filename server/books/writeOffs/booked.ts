import { and, eq } from 'drizzle-orm'
import type { BookedEntry } from '@/api/debts'
import { converted, Exact } from '@/utils/decimals'
import { accountBalance, balanceLink } from '../../db/journal'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { change } from '../ledger'
import { amountOf } from '../ledger/corrected'
import { convertedParts } from '../ledger/currencies'
import type { WriteOffFields } from '.'
import { changeable } from './along'
import { rateOf } from './amounts'
import { read } from './linked'

/** The entry that was booked for a settlement and pays nothing else: its amount was typed there. */
async function find(member: Member, cancelId: number) {
  const { tx } = member
  const [link] = await tx
    .select({ balanceId: balanceLink.balanceId })
    .from(balanceLink)
    .innerJoin(accountBalance, eq(accountBalance.balanceId, balanceLink.balanceId))
    .where(
      and(eq(balanceLink.ywType, 'SHOULDINCPAY'), eq(balanceLink.ywId, cancelId), eq(balanceLink.createTime, accountBalance.createTime)),
    )
  if (!link || (await tx.$count(balanceLink, eq(balanceLink.balanceId, link.balanceId))) > 1) return undefined
  const [entry] = await read(member, 'BALANCE', [link.balanceId], await changeable.BALANCE(member))
  // The amounts of lines are changed in the journal.
  const hasLines = entry.says.dmBalanceKmId === undefined
  return { ...entry, mayFollow: entry.isOpen && !entry.isCovered && !hasLines }
}

/** As the form asks about it. Who may not change it reads no amount. */
export async function bookedFor(member: Member, cancelId: number): Promise<BookedEntry | undefined> {
  const entry = await find(member, cancelId)
  if (!entry) return undefined
  const { isOpen, isCovered, mayFollow, je, moneyJldw } = entry
  return { mayFollow, isReconciled: isCovered, ...(isOpen && { je }), moneyJldw }
}

/** It gets the amount that its settlement is corrected to. */
export async function correctBooked(member: Member, cancelId: number, { cancelJe, dmMoneyRateId }: WriteOffFields) {
  const entry = await find(member, cancelId)
  if (!entry?.mayFollow) return refuse('这笔日记账现在不能一并修改，请刷新后再试')
  const { rate } = await amountOf(member.tx, entry.ywId)
  const balanceJe = converted(new Exact(cancelJe).abs(), await rateOf(member.tx, dmMoneyRateId), rate)
  await change(member, entry.ywId, ({ balanceJe: before, shares = [] }) => {
    const parts = shares.map(({ balanceProjectJe }) => balanceProjectJe)
    const fitting = Number(before) ? convertedParts(before, parts, Number(balanceJe), Number(before)) : parts
    return { balanceJe, shares: shares.map((share, index) => ({ ...share, balanceProjectJe: fitting[index] })) }
  })
}
