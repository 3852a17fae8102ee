/*
 * Turns journal entries that are marked as advances into advance records, and moves single entries
 * into or out of such a record. What belongs to an advance is kept as links between entry and
 * record, and its amounts are counted from these, so a change of links is followed by a recount.
 * Functions that write first take the turn or hold the advance, then check, then change links,
 * then recount; a recount that leaves too little refuses the whole step.
 */
import { and, eq, inArray } from 'drizzle-orm'
import type { ExternalBalance } from '@/api/journal'
import { ysyfyj } from '../../db/advances'
import { accountBalance, balanceLink } from '../../db/journal'
import { account } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { asExternal, entriesLinkedTo } from '../journal/external'
import { journalPage } from '../journal/query'
import { entryScope, holdToUse, link, linkAll, unlink, type PickedEntry } from '../ledger'
import { freeForMore, hasLeft, mostOf, resize, worths } from '../ledger/taken'
import { searchText } from '../records/searchText'
import { takeBooksTurn } from '../records/turn'
import { outdateSettling } from '../reports/outdated'
import { recountAdvances, takeFrom } from './balance'
import { advanceScope, holdAdvance } from './held'
import { nextAdvanceCode } from './records'

/** Entries marked as advances of which something is in none yet, and pays nothing. */
export const unread = and(eq(accountBalance.ysyfBj, 1), hasLeft)

export async function countUnread(member: Member) {
  const { readable } = await entryScope.of(member)
  return member.tx.$count(accountBalance, and(readable, unread))
}

/** As many as can be read at once; when they have been, the next ones come. */
const most = 500

export async function unreadEntries(member: Member): Promise<ExternalBalance[]> {
  const { data } = await journalPage(member, unread, { startLimit: 0, countLimit: most })
  return asExternal(member, data)
}

/**
 * Looks the advance up in the member's scope before its entries are listed; the result itself
 * isn't needed.
 */
export async function entriesOf(member: Member, ysyfyjId: number): Promise<ExternalBalance[]> {
  await advanceScope.find(member, ysyfyjId)
  return entriesLinkedTo(member, { ywType: 'YSYFYJ', ywId: ysyfyjId })
}

/** What of an entry is in an advance already gets the rest of it. Answers which advances have more now. */
async function enlarge({ tx }: Member, balanceIds: number[]) {
  const parts = await tx
    .select()
    .from(balanceLink)
    .where(and(inArray(balanceLink.balanceId, balanceIds), eq(balanceLink.ywType, 'YSYFYJ')))
  // One after the other on purpose: if an entry is in two advances, mostOf for the second has to
  // see what the first has just been given.
  for (const { balanceId, ywId } of parts) {
    const record = { ywType: 'YSYFYJ', ywId } as const
    await resize(tx, balanceId, record, await mostOf(tx, balanceId, record))
  }
  return parts
}

/** Makes an advance of what is left of each entry, or none at all. */
export async function readEntries(member: Member, balanceIds: number[]) {
  const { tx, company, userId } = member
  await takeBooksTurn(member)
  const marked = await entryScope.holdAll(member, balanceIds)
  const open = await tx
    .select({ balanceId: accountBalance.balanceId, dmMoneyRateId: account.dmMoneyRateId })
    .from(accountBalance)
    .innerJoin(account, eq(account.accountId, accountBalance.accountId))
    .where(and(inArray(accountBalance.balanceId, balanceIds), unread))
  // Serves twice: it gives the currency for a new advance, and an entry that isn't in it is no
  // longer open, which refuses the whole call before anything is written.
  const currencyOf = new Map(open.map(({ balanceId, dmMoneyRateId }) => [balanceId, dmMoneyRateId]))
  const [gone, ...others] = marked.filter(({ balanceId }) => !currencyOf.has(balanceId))
  if (gone) {
    // The message names the first entry and counts it in: with three gone, others holds two and
    // the text says 等3条记录.
    const all = others.length ? `等${others.length + 1}条记录` : ''
    refuse(`${gone.balanceRq}（编号：${gone.balanceCode}）${all}已读取或不再挂账，请刷新后再试`)
  }

  const enlarged = await enlarge(member, balanceIds)
  await recountAdvances(member, ...enlarged.map(({ ywId }) => ywId))
  // Entries that had a part in an advance were enlarged above and must not get a second one. If
  // none remain, there is nothing to insert.
  const entries = marked.filter(({ balanceId }) => !enlarged.some((part) => part.balanceId === balanceId))
  if (entries.length === 0) return
  const used = new Map((await worths(tx, balanceIds)).filter(({ used }) => Number(used)).map((worth) => [worth.balanceId, worth]))
  // Undefined for an entry of which nothing is used, which is then linked as a whole. Otherwise
  // what is free, times the rate: 60 at a rate of 7 gives 420.
  const leftOf = (balanceId: number) => {
    const worth = used.get(balanceId)
    return worth && freeForMore(worth).times(worth.rate)
  }

  // Each direction has its own run of codes. They are asked for once and counted up here, as the
  // rows go in with a single insert: if the next code is 105, two entries of that direction get
  // 105 and 106.
  const next = { 1: BigInt(await nextAdvanceCode(member, 1)), [-1]: BigInt(await nextAdvanceCode(member, -1)) }
  const made = await tx
    .insert(ysyfyj)
    .values(
      entries.map(({ balanceId, balanceIncPay, balanceRq, balanceZy, dmPartnerId, employeeId, dmProjectId, dmDeptId }) => ({
        companyId: company.companyId,
        balanceIncPay,
        ysyfyjCode: String(next[balanceIncPay]++),
        ywjyRq: balanceRq,
        ysyfyjZy: balanceZy,
        searchText: searchText('', balanceZy),
        dmPartnerId,
        employeeId,
        dmProjectId,
        dmDeptId,
        dmMoneyRateId: currencyOf.get(balanceId)!,
        ysyfyjJe: '0',
        ysyfyjYe: '0',
        createUserId: userId,
        lastupdateUserId: userId,
      })),
    )
    .returning({ ysyfyjId: ysyfyj.ysyfyjId })
  // Rows and entries are matched by position, so entries must keep its order between the insert
  // and here.
  await linkAll(
    member,
    made.map(({ ysyfyjId }, index) => {
      const { balanceId } = entries[index]
      return { balanceId, ywType: 'YSYFYJ', ywId: ysyfyjId, je: leftOf(balanceId) }
    }),
  )
  // The advances were inserted with amounts of 0; they get their real ones now that the links
  // exist.
  await recountAdvances(member, ...made.map(({ ysyfyjId }) => ysyfyjId))
}

/** Money that went the other way takes from the advance. */
const take = takeFrom('该预收预付没有这么多余额，请先移除核销记录')

/** All that the entry comes to becomes part of the advance. */
export async function moveIn(member: Member, ysyfyjId: number, picked: PickedEntry) {
  const { initYsyfyj } = await holdAdvance(member, ysyfyjId)
  // An initial advance keeps the amount that was typed in and isn't counted from entries, so a
  // linked one would have no effect on it.
  if (initYsyfyj) refuse('初始记录不能关联日记账')
  const record = { ywType: 'YSYFYJ', ywId: ysyfyjId } as const
  await holdToUse(member, picked, record)
  await link(member, picked.balanceId, record)
  // Recounts and refuses if the balance drops below zero: 100 left and an entry of 150 the other
  // way would make -50.
  await take(member, ysyfyjId)
}

/** Outside its advance the money could settle something else, too. */
const giveBack = takeFrom('这笔款项已用于核销，请先移除核销记录')

/**
 * Answers whether the entry was in the advance at all, and leaves it to the caller whether that
 * matters: moveOut refuses, unmark goes on.
 */
async function takeOut(member: Member, ysyfyjId: number, balanceId: number) {
  const isOut = await unlink(member, balanceId, { ywType: 'YSYFYJ', ywId: ysyfyjId })
  if (isOut) {
    await giveBack(member, ysyfyjId)
    // The recount finds entries through their links, and this one's link is gone, so its reports
    // have to be outdated separately.
    await outdateSettling(member, balanceId)
  }
  return isOut
}

export async function moveOut(member: Member, ysyfyjId: number, balanceId: number) {
  await holdAdvance(member, ysyfyjId)
  if (!(await takeOut(member, ysyfyjId, balanceId))) refuse('该日记账已不在当前预收预付记录中，请刷新后再试')
}

/** To be called before an entry is no longer marked as an advance: it is no part of one then. */
export async function unmark(member: Member, balanceId: number) {
  await takeBooksTurn(member)
  // Looks for entries that still bear the mark, so once the mark is cleared nothing would be found
  // and the link would stay.
  const [found] = await member.tx
    .select({ ysyfyjId: balanceLink.ywId })
    .from(balanceLink)
    .innerJoin(accountBalance, eq(accountBalance.balanceId, balanceLink.balanceId))
    .where(and(eq(balanceLink.balanceId, balanceId), eq(balanceLink.ywType, 'YSYFYJ'), eq(accountBalance.ysyfBj, 1)))
  if (found) await takeOut(member, found.ysyfyjId, balanceId)
}
