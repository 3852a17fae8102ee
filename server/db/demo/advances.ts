/*
 * Gives the demonstration its advances in two passes. `advanceEvents` turns the list into journal
 * entries, and once those are in the journal, `plantAdvances` finds them again by mark and
 * summary, makes advances of them and plays out what became of each. The summary is the only tie
 * between the passes, so it must stay the same in both. Marked entries that the list doesn't name
 * get the story of goods paid ahead. Times are written back at the end, when all records exist.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { and, asc, desc, eq, gt, isNull, sql } from 'drizzle-orm'
import { readEntries } from '../../books/advances/entries'
import { mergeAdvances } from '../../books/advances/merging'
import { createOpeningAdvance, deduct } from '../../books/advances/records'
import { writeOffOtherwise, writeOffWith } from '../../books/advances/writeOffs'
import { readConfig, saveDocument } from '../../books/config/documents'
import { holdDebt } from '../../books/debts/held'
import { settleWith } from '../../books/debts/settlements'
import { fixedSubjects } from '../../books/masterData/subjects'
import { demoUserId } from '../../books/people/users'
import { CompanyAccess, type Member } from '../../http/access'
import { timeZone } from '../../time'
import { ysyfyj, ysyfyjCancel } from '../advances'
import { shouldIncPay } from '../debts'
import { accountBalance, balanceLink } from '../journal'
import { dmCommon } from '../masterData'
import type { Db } from '../db'
import type { Event } from './event'

/** Money that came or went before the business that it was for: deposits of customers, a traveller's loan, goods paid ahead. */

const [bank, alipay, dollars] = [1, 3, 5]
const [lent, givenBack] = [1200003, 3200003]
const [sales, store] = [3, 5]

/**
 * What becomes of an advance after its entry. The parts are independent of each other and are
 * played in the order used, returned, settles, with; an unread entry gets none of them.
 */
interface Story {
  type?: '货款' | '差旅费' | '备用金' | '押金'
  /** Nobody has made an advance of the entry yet. */
  isUnread?: boolean
  /** What was used of it, and for what. */
  used?: [je: string, title: string]
  /** What was given back, and after how many days. */
  returned?: [je: number, days: number, summary: string]
  /** Settles what the partner owes, or is owed. */
  settles?: boolean
  /** Merged with that of this summary. */
  with?: string
}

/**
 * A story together with the facts of its journal entry. `zy` serves as a key: stories, and `with`,
 * are looked up by it, so two advances can't share one.
 */
interface Advance extends Story, Pick<Event, 'dmPartnerId' | 'employeeId' | 'dmProjectId' | 'dmDeptId'> {
  zy: string
  daysAgo: number
  /** What was paid is negative. */
  je: number
  accountId?: number
}

const advances: Advance[] = [
  {
    zy: '出差借款',
    daysAgo: 25,
    je: -2000,
    employeeId: 6,
    dmProjectId: 1,
    dmDeptId: sales,
    type: '差旅费',
    returned: [320, 7, '退回出差余款'],
  },
  { zy: '开学文具包定金', daysAgo: 16, je: 4000, dmPartnerId: 11, dmProjectId: 4, dmDeptId: sales, type: '货款', settles: true },
  { zy: '伴手礼定金', daysAgo: 12, je: 1500, dmPartnerId: 4, type: '货款' },
  {
    zy: '外贸订单定金',
    daysAgo: 9,
    je: 1200,
    accountId: dollars,
    dmPartnerId: 16,
    dmProjectId: 1,
    dmDeptId: sales,
    type: '货款',
    used: ['450', '样品费抵扣'],
  },
  { zy: '伴手礼追加定金', daysAgo: 5, je: 900, dmPartnerId: 4, with: '伴手礼定金' },
  { zy: '门店备用金', daysAgo: 3, je: -1000, employeeId: 10, dmDeptId: store, accountId: alipay, type: '备用金' },
  { zy: '展位押金', daysAgo: 1, je: -1200, dmPartnerId: 23, isUnread: true },
  { zy: '客房用品定金', daysAgo: 0, je: 5000, dmPartnerId: 13, dmDeptId: sales, type: '货款' },
  { zy: '花束包装定金', daysAgo: 0, je: 800, dmPartnerId: 6, isUnread: true },
]

/** Boxes are paid ahead several times a year. What came is used up, but for the last time. */
const paidAhead = (isLast: boolean): Story => ({ type: '货款', used: [isLast ? '2400' : '6000', '到货冲抵'] })

/**
 * Money that came in is for sales whoever sent it. Money that went out is for purchases if a
 * partner got it, otherwise it was lent: -1200 to partner 23 is a purchase, -2000 to employee 6 a
 * loan.
 */
function subjectOf({ je, dmPartnerId }: Advance) {
  if (je > 0) return fixedSubjects.sales
  return dmPartnerId ? fixedSubjects.purchase : lent
}

/** What the journal has of them. */
export const advanceEvents = (today: Dayjs): Event[] =>
  advances.flatMap((advance) => {
    const { zy, daysAgo, je, accountId = bank, dmPartnerId, employeeId, dmProjectId, dmDeptId, returned } = advance
    const day = today.subtract(daysAgo, 'day')
    const common = { accountId, dmPartnerId, employeeId, dmProjectId, dmDeptId }
    // `ysyfBj` is the mark by which `plantAdvances` finds the entry. What is given back goes
    // without it, or it would be taken for an advance of its own.
    const event = { ...common, day, je, balanceZy: zy, dmBalanceKmId: subjectOf(advance), ysyfBj: 1 }
    if (!returned) return [event]
    // Counted forward from the advance: lent 25 days ago and returned after 7, the 320 are dated
    // 18 days ago. More days than `daysAgo` would put the entry in the future.
    const [back, days, balanceZy] = returned
    return [event, { ...common, day: day.add(days, 'day'), je: back, balanceZy, dmBalanceKmId: givenBack }]
  })

/**
 * Needs the journal entries of `advanceEvents` in place. A summary that is looked for and not
 * found ends in an error, so nothing is left out silently.
 */
export async function plantAdvances(tx: Db, companyId: number) {
  // What is done here neither shows records nor sends anything.
  const member = { tx, userId: demoUserId, company: new CompanyAccess(companyId, true, []) } as Member
  // The order by id matters: it decides which of the entries paid ahead counts as the last, and
  // which entry is taken if a summary occurs twice.
  const entriesWhere = (column: typeof accountBalance.ysyfBj | typeof accountBalance.balanceZy, value: number | string) =>
    tx
      .select()
      .from(accountBalance)
      .where(and(eq(accountBalance.companyId, companyId), eq(column, value)))
      .orderBy(asc(accountBalance.balanceId))
  const types = await tx
    .select()
    .from(dmCommon)
    .where(and(eq(dmCommon.companyId, companyId), eq(dmCommon.dmType, 'YSYFYJTYPE')))
  // Types are found by their name in the company's own list. Without a type, or with a name that
  // the list lacks, the advance gets null.
  const typed = (type?: string) => ({ ysyfyjTypeId: types.find(({ dmName }) => dmName === type)?.dmId ?? null })

  // The last day before the month that began twelve months ago: on 2026-03-15 this is 2025-02-28.
  const before = dayjs().subtract(12, 'month').date(1).subtract(1, 'day').format('YYYY-MM-DD')
  const opening = { ywjyRq: before }
  await createOpeningAdvance(member, -1, { ...opening, ...typed('押金'), ysyfyjZy: '房租押金', ysyfyjJe: '9000', dmPartnerId: 28 })
  const deposit = { ...opening, ...typed('货款'), ysyfyjZy: '年度采购预存款', ysyfyjJe: '3600.6', dmPartnerId: 1 }
  const depositId = await createOpeningAdvance(member, 1, deposit)
  // The 0.6 taken off here brings the 3600.6 to an even 3600.
  await deduct(member, depositId, { subendJeMdlt: '0.6', subendJeKsxf: '0', subendJeQtfy: '0', subendQtsm: '' })

  const marked = await entriesWhere(accountBalance.ysyfBj, 1)
  // Other parts of the journal mark entries too. Those that the list doesn't name are the goods
  // paid ahead; the one with the highest id has 2400 used, the others 6000.
  const ahead = marked.filter(({ balanceZy }) => !advances.some(({ zy }) => zy === balanceZy))
  const stories = marked.map((entry) => ({
    entry,
    story: advances.find(({ zy }) => zy === entry.balanceZy) ?? paidAhead(entry === ahead.at(-1)),
  }))
  // Unread entries stay in the journal with their mark but without an advance, so there is
  // something left to read in.
  const read = stories.filter(({ story }) => !story.isUnread)
  await readEntries(
    member,
    read.map(({ entry }) => entry.balanceId),
  )
  // Has to follow `readEntries`: the loop below learns the id of each advance from the link to its
  // entry.
  const links = await tx.select().from(balanceLink).where(eq(balanceLink.ywType, 'YSYFYJ'))
  const advanceOf = (balanceId?: number) => links.find((link) => link.balanceId === balanceId)!.ywId

  for (const { entry, story } of read) {
    const ysyfyjId = advanceOf(entry.balanceId)
    // The row is returned before anything is written off, so its amounts are soon out of date.
    // What follows takes only its id, currency, partner and side. A story without a type sets the
    // type to null.
    const [advance] = await tx.update(ysyfyj).set(typed(story.type)).where(eq(ysyfyj.ysyfyjId, ysyfyjId)).returning()
    if (story.used) {
      const [cancelJe, ywTitle] = story.used
      // Five days after the entry: the dollars that came 9 days ago are used 4 days ago.
      const cancelRq = dayjs(entry.balanceRq).add(5, 'day').format('YYYY-MM-DD')
      await writeOffOtherwise(member, ysyfyjId, { cancelJe, ywTitle, cancelRq, dmMoneyRateId: advance.dmMoneyRateId })
    }
    if (story.returned) {
      // The entry of the money given back is found by its own summary, since it has neither a mark
      // nor an advance.
      const [{ balanceId }] = await entriesWhere(accountBalance.balanceZy, story.returned[2])
      await writeOffWith(member, ysyfyjId, { ywType: 'BALANCE', ywId: balanceId })
    }
    if (story.settles) await settleLargest(member, advance)
    // Both advances exist by now, whichever comes first in the loop, because all entries were read
    // in before it. The one named by `with` must not be unread, or it has no link to be found by.
    if (story.with)
      await mergeAdvances(member, [advanceOf(read.find((other) => other.entry.balanceZy === story.with)?.entry.balanceId), ysyfyjId])
  }
  // Comes after all write-offs and merging, so that their records are dated back too.
  await dateBack(tx, companyId)

  // There are too few for a list of this month alone.
  const config = await readConfig(tx, companyId, 'ccc_ysyfyj_jsons')
  // The other settings are kept; only the months that the list shows by default are replaced.
  await saveDocument(tx, companyId, demoUserId, 'ccc_ysyfyj_jsons', JSON.stringify({ ...config, list_def_months: '24' }))
}

/**
 * Picks the partner's record on the same side with the most still open. Records merged into
 * another are passed over, as they have a parent. If nothing is open, the advance simply stays
 * unused. The advance must have a partner.
 */
async function settleLargest(member: Member, { ysyfyjId, dmPartnerId, balanceIncPay }: typeof ysyfyj.$inferSelect) {
  const [debt] = await member.tx
    .select()
    .from(shouldIncPay)
    .where(
      and(
        eq(shouldIncPay.companyId, member.company.companyId),
        eq(shouldIncPay.shouldIncPay, balanceIncPay),
        eq(shouldIncPay.dmPartnerId, dmPartnerId!),
        isNull(shouldIncPay.parentId),
        gt(shouldIncPay.shouldYe, '0'),
      ),
    )
    .orderBy(desc(shouldIncPay.shouldYe))
    .limit(1)
  if (debt) await settleWith(member, await holdDebt(member, debt.shouldIncPayId, 'settle'), { ywType: 'YSYFYJ', ywId: ysyfyjId })
}

/** Everything was noted on its own day. */
async function dateBack(tx: Db, companyId: number) {
  for (const [table, day] of [
    [ysyfyj, ysyfyj.ywjyRq],
    [ysyfyjCancel, ysyfyjCancel.cancelRq],
  ] as const) {
    // Eleven in the morning of the record's day, in the time zone of the books, but not later than
    // now: made at nine, today's advance gets nine o'clock and yesterday's eleven.
    const noted = sql`least(now(), (${day} + interval '11 hours') at time zone ${timeZone})`
    await tx.update(table).set({ createTime: noted, lastupdateTime: noted }).where(eq(table.companyId, companyId))
  }
}
