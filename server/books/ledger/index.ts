/*
 * Makes, changes, removes and transfers account entries, and keeps their parts, the months'
 * figures and the links to what they pay in step with them. New entries all pass through bookAll:
 * it checks what they name, works out the rows with stored, inserts heads and then parts, counts
 * them into the months and finally asks whether the accounts still cover them. change and remove
 * hold the stored entry first, refuse what reconciliation or links forbid, and give its old
 * figures to countIn as gone. Each takes the books' turn before it reads anything.
 */
import { and, eq, inArray } from 'drizzle-orm'
import type { IncPay } from '@/api/journal'
import { converted } from '@/utils/decimals'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { account, moneyRate, yuanId } from '../../db/masterData'
import type { Db } from '../../db/db'
import { isNamed } from '../../db/tables'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { needAccountRight } from '../masterData/accountManagers'
import { needReferences } from '../masterData/references'
import { fixedSubjects, needSubjectsOf } from '../masterData/subjects'
import { takeCode } from '../records/codes'
import { needUnlinked } from '../records/linked'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { needCovered } from './accountBalances'
import { amountOf, fitUses } from './corrected'
import { convertedParts } from './currencies'
import { needFittingShares, projectPartsOf, stored, withParts, writeParts, type Entry } from './entry'
import { holdForChange } from './held'
import { tellLinked } from './links'
import { countIn } from './months'
import { afterChecks, isCovered } from './reconciled'
import { needUnused } from './uses'

export type { Entry } from './entry'
export { anyEntryScope, entryScope, holdForChange, isPay, seesPay } from './held'
export { followEntries, link, linkAll, passLinks, unlink, unlinkAll, type Follow, type Followers } from './links'
export type { Linked } from './taken'
export { holdToUse, type Agreed, type PickedEntry } from './uses'

/**
 * The one place that changes money. Every area books through it, in the transaction of its own work:
 *
 *     const balanceId = await book(member, { accountId, balanceIncPay: -1, balanceRq, balanceJe: '99.50', dmBalanceKmId })
 *     await link(member, balanceId, { ywType: 'APPLY_M', ywId: applyId })
 */

interface In {
  /** The currency of the amounts, where it isn't the account's: they are booked by the two rates. */
  dmMoneyRateId?: number
}

/** Makes an entry and answers its id. */
export async function book(member: Member, entry: Entry, currency?: In) {
  const [balanceId] = await bookAll(member, [entry], currency)
  return balanceId
}

/** Makes entries and answers their ids. Those on several accounts belong into one call: it takes the accounts in one order. */
export async function bookAll(member: Member, entries: Entry[], { dmMoneyRateId }: In = {}) {
  const { tx, userId } = member
  const { companyId } = member.company
  await takeBooksTurn(member)
  await needAccounts(member, ...entries.map(({ accountId }) => accountId))
  await needParts(tx, companyId, entries, dmMoneyRateId)
  // No earlier entry is passed, so shares above the amount are refused here in any case. They are
  // compared in the currency they were given in, before rounding can shift them.
  for (const entry of entries) needFittingShares(entry)
  // Conversion comes first because stored compares the sum of the lines with the amount and rounds
  // nothing itself.
  const come = (dmMoneyRateId ? await inCurrencyOfAccounts(tx, entries, dmMoneyRateId) : entries).map((entry) => stored(entry, companyId))
  const codes = await codesFor(member, entries)
  // What follows the spread head wins: the code worked out by codesFor replaces the one in the
  // entry, which may be empty.
  const heads = come.map(({ head }, index) => ({
    ...head,
    ...afterChecks(head),
    companyId,
    balanceCode: codes[index],
    createUserId: userId,
    lastupdateUserId: userId,
  }))
  const balanceIds: number[] = []
  // 1200 heads go in as 500, 500 and 200; none at all skip the loop. The ids are gathered in the
  // order of the heads, since parts and callers find theirs by position.
  for (let start = 0; start < heads.length; start += mostAtOnce) {
    const made = await tx
      .insert(accountBalance)
      .values(heads.slice(start, start + mostAtOnce))
      .returning({ balanceId: accountBalance.balanceId })
    balanceIds.push(...made.map(({ balanceId }) => balanceId))
  }
  await writeParts(
    tx,
    come.map((entry, index) => ({ balanceId: balanceIds[index], ...entry })),
  )
  await countIn(tx, companyId, { come })
  // Asked only now because it sums up the months, which must already have the new entries in them.
  // A refusal therefore relies on the caller's transaction to undo the inserts.
  await needCovered(
    tx,
    companyId,
    come.map(({ head }) => head),
  )
  return balanceIds
}

/** A statement has room for so many values. */
const mostAtOnce = 500

/** An entry without a number gets the one after the highest before it. */
async function codesFor(member: Member, entries: Entry[]) {
  if (entries.every(({ balanceCode }) => balanceCode)) return entries.map(({ balanceCode }) => balanceCode!)
  let next = BigInt(await takeCode(member, accountBalance))
  return entries.map(({ balanceCode }) => {
    if (!balanceCode) return String(next++)
    // A given number moves the count on. With 8 as the next one, the codes none, 12, none become
    // 8, 12, 13. Lower numbers and codes with other characters leave it alone. BigInt keeps long
    // numbers exact.
    if (/^\d+$/.test(balanceCode) && BigInt(balanceCode) >= next) next = BigInt(balanceCode) + 1n
    return balanceCode
  })
}

/** Changes what is given of an entry; the rest stays. */
export async function change(
  member: Member,
  balanceId: number,
  changes: Partial<Entry> | ((before: Entry, row: typeof accountBalance.$inferSelect) => Partial<Entry>),
) {
  const { tx, userId } = member
  const { companyId } = member.company
  await takeBooksTurn(member)
  const row = await holdForChange(member, balanceId)
  const before = await withParts(tx, row)
  // Shares and lines are replaced as a whole, not merged. Whoever changes only the amount of an
  // entry with lines keeps the old lines, and stored refuses them if they no longer add up.
  const after = { ...before, ...(typeof changes === 'function' ? changes(before, row) : changes) }
  // Only a new account is checked for being stopped, so an entry already on a stopped one can
  // still be corrected there.
  if (after.accountId !== row.accountId) await needAccounts(member, after.accountId)
  await needParts(tx, companyId, [after])
  needFittingShares(after, before)
  // Must be read before the update: fitUses reads the amount again afterwards and compares the
  // two.
  const worth = await amountOf(tx, balanceId)
  const entry = stored(after, companyId)
  const isMoved = movesMoney(row, entry.head)
  if (isMoved && (await isCovered(tx, balanceId))) refuse('该记录已对账，不能修改日期、金额、收支方向和账户')

  await tx
    .update(accountBalance)
    .set({ ...entry.head, ...(isMoved && afterChecks(entry.head)), lastupdateUserId: userId, lastupdateTime: new Date() })
    .where(eq(accountBalance.balanceId, balanceId))
  // Parts are not matched up but deleted and written anew. The old row's flags say what there is
  // to delete; the new entry may have parts of another kind. Lines that bring their mxh keep it.
  if (row.isMultiProject) await tx.delete(accountBalanceProject).where(eq(accountBalanceProject.balanceId, balanceId))
  if (row.isMultiDetail) await tx.delete(accountBalanceDetail).where(eq(accountBalanceDetail.balanceId, balanceId))
  await writeParts(tx, [{ balanceId, ...entry }])
  await countIn(tx, companyId, { gone: [{ head: row, lines: before.lines }], come: [entry] })
  // The project parts tell fitUses whether the division changed even where the amount didn't: 100
  // split into 60 for project 7 and 40 for project 8 gives “7,60,8,40”, while one project with all
  // 100 gives an empty text.
  await tellLinked(member, balanceId, await fitUses(tx, balanceId, worth, [projectPartsOf(before), projectPartsOf(after)]))
}

export async function remove(member: Member, balanceId: number) {
  await takeBooksTurn(member)
  const row = await holdForChange(member, balanceId)
  needUnchanged(member, row)
  if (await isCovered(member.tx, balanceId)) refuse('该记录已对账，不能删除')
  await needUnused(member.tx, balanceId)
  if (await isNamed(member.tx, accountBalance, balanceId)) refuse('该记录已被关联，请先取消关联。')
  await needUnlinked(member.tx, { ywType: 'BALANCE', ywId: balanceId })
  // Read before the entry is deleted, as countIn needs the lines to take them out again.
  const { lines } = await withParts(member.tx, row)
  await member.tx.delete(accountBalance).where(eq(accountBalance.balanceId, balanceId))
  await countIn(member.tx, row.companyId, { gone: [{ head: row, lines }] })
}

/**
 * Account, direction and subject are left out because transfer sets them for each side.
 */
interface Transfer extends Omit<Entry, 'accountId' | 'balanceIncPay' | 'dmBalanceKmId'> {
  fromAccountId: number
  toAccountId: number
}

/** Moves an amount in yuan from one account to another: an entry on each, changed and removed apart from then on. */
export async function transfer(member: Member, { fromAccountId, toAccountId, ...entry }: Transfer) {
  if (fromAccountId === toAccountId) refuse('转出账户与转入账户不能相同！')
  const out = { ...entry, accountId: fromAccountId, balanceIncPay: -1, dmBalanceKmId: fixedSubjects.transferOut } as const
  const into = { ...entry, accountId: toAccountId, balanceIncPay: 1, dmBalanceKmId: fixedSubjects.transferIn } as const
  // Each side is converted by its own account's rate: 700 yuan is 700 on a yuan account and 100 on
  // one whose currency stands at 7. The ids come back in the order given, out before into.
  const [fromBalanceId, toBalanceId] = await bookAll(member, [out, into], { dmMoneyRateId: yuanId })
  return { fromBalanceId, toBalanceId }
}

type Money = Pick<Entry, 'accountId' | 'balanceRq' | 'balanceIncPay' | 'balanceJe'>

/**
 * Amounts are compared as numbers, so that “99.5” and “99.50” count as the same and don't block a
 * reconciled entry.
 */
const movesMoney = (before: Money, after: Money) =>
  before.accountId !== after.accountId ||
  before.balanceRq !== after.balanceRq ||
  before.balanceIncPay !== after.balanceIncPay ||
  Number(before.balanceJe) !== Number(after.balanceJe)

/** Refuses accounts that take no new entries from the member. */
async function needAccounts({ tx, company, userId }: Member, ...accountIds: number[]) {
  await needAccountRight(tx, company, userId, ...accountIds)
  const [stopped] = await tx
    .select({ name: account.accountName })
    .from(account)
    .where(and(inArray(account.accountId, accountIds), eq(account.companyId, company.companyId), eq(account.isAvalible, 0)))
    .limit(1)
  if (stopped) refuse(`账户“${stopped.name}”已停用，不能记账`)
}

/** Everything that an entry names is the company's, and its subjects are of its direction. */
async function needParts(tx: Db, companyId: number, entries: Entry[], dmMoneyRateId?: number) {
  const partsOf = ({ shares = [], lines = [], ...entry }: Entry) => [entry, ...lines, ...shares]
  // The currency goes in as if it were one more entry, so it is checked together with the other
  // ids.
  await needReferences(tx, companyId, [{ dmMoneyRateId }, ...entries.flatMap(partsOf)])
  // Lines have no direction of their own and are checked by that of their entry. Shares are left
  // out, having no subject.
  for (const balanceIncPay of [1, -1] as const) {
    const ofClass = entries.filter((entry) => entry.balanceIncPay === balanceIncPay)
    await needSubjectsOf(
      tx,
      classOf(balanceIncPay),
      ofClass.flatMap(({ lines = [], ...entry }) => [entry, ...lines]),
    )
  }
}

export const classOf = (balanceIncPay: IncPay) => (balanceIncPay === 1 ? '收入' : '支出')

async function inCurrencyOfAccounts(tx: Db, entries: Entry[], dmMoneyRateId: number): Promise<Entry[]> {
  const accountIds = entries.map(({ accountId }) => accountId)
  const owns = await tx
    .select({ accountId: account.accountId, rate: moneyRate.lastMoneyRate, dmMoneyRateId: moneyRate.dmMoneyRateId })
    .from(account)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(inArray(account.accountId, accountIds))
  const [given] = await tx.select({ rate: moneyRate.lastMoneyRate }).from(moneyRate).where(eq(moneyRate.dmMoneyRateId, dmMoneyRateId))
  return entries.map((entry) => {
    const own = owns.find(({ accountId }) => accountId === entry.accountId)!
    // An entry already in the account's currency is passed on untouched, without any rounding.
    return own.dmMoneyRateId === dmMoneyRateId ? entry : convertedEntry(entry, given.rate, own.rate)
  })
}

function convertedEntry(entry: Entry, from: number, to: number): Entry {
  const { balanceJe, shares = [], lines = [] } = entry
  // Parts that make up the whole must still do so. 100 yuan in halves at a rate of 7 is 14.29, but
  // each half is 7.14; the last one becomes 7.15, or stored would refuse the lines.
  const parts = (amounts: string[]) => convertedParts(balanceJe, amounts, from, to)
  const [ofShares, ofLines] = [parts(shares.map((share) => share.balanceProjectJe)), parts(lines.map((line) => line.balanceJe))]
  return {
    ...entry,
    balanceJe: converted(balanceJe, from, to),
    shares: shares.map((share, index) => ({ ...share, balanceProjectJe: ofShares[index] })),
    lines: lines.map((line, index) => ({ ...line, balanceJe: ofLines[index] })),
  }
}
