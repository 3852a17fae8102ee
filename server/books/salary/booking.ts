import { and, eq, inArray, sql } from 'drizzle-orm'
import { Exact } from '@/utils/decimals'
import { accountBalance, balanceLink } from '../../db/journal'
import { yuanId } from '../../db/masterData'
import { salaryDetail } from '../../db/salary'
import type { Member } from '../../http/access'
import { complete } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { journalPage } from '../journal/query'
import { anyEntryScope, bookAll, holdToUse, linkAll, unlinkAll, type Entry, type PickedEntry } from '../ledger'
import { takeBooksTurn } from '../records/turn'
import { needPassed, sheetScope, type Sheet } from './held'
import { rowsNamed, rowsOfSheets, type Row } from './rows'

/** What is the same in all entries of a booking. */
type BookingGiven = Omit<Entry, 'balanceIncPay' | 'balanceJe' | 'balanceZy'>

/** Rows that are to be paid, held with their sheet: what somebody else has booked meanwhile is seen here. */
async function holdToBook(member: Member, salaryMainId: number, rowIds: number[]) {
  await takeBooksTurn(member)
  const sheet = await sheetScope.hold(member, salaryMainId)
  await needPassed(member, sheet)
  return { sheet, rows: await rowsNamed(member.tx, sheet, rowIds) }
}

function needUnbooked(rows: Row[]) {
  const booked = rows.find(({ balanceId }) => balanceId)
  if (booked) refuse(`${booked.employeeName}的工资已经记账，请刷新后再试。`)
}

const linkRows = (member: Member, rows: Row[], entryOf: (index: number) => number) =>
  linkAll(
    member,
    rows.map(({ salaryDetailId, sfgzJe }, index) => ({
      balanceId: entryOf(index),
      ywType: 'SALARY',
      ywId: salaryDetailId,
      je: Exact.max(sfgzJe, 0),
    })),
  )

const summaryOf = ({ salaryYyyyMm, salaryMc }: Sheet, { employeeName }: Row) => `工资: ${employeeName} ${salaryYyyyMm}, ${salaryMc}`

/**
 * An expense for each row, of what it pays. Pay is in yuan, whatever account it comes from. `seen` has the amounts that the list showed,
 * row by row. Who gets nothing is left out.
 */
export async function bookEach(member: Member, salaryMainId: number, rowIds: number[], given: BookingGiven, seen?: string[]) {
  const { sheet, rows: named } = await holdToBook(member, salaryMainId, rowIds)
  needUnbooked(named)
  const changed = named.filter(({ salaryDetailId, sfgzJe }) => seen && Number(seen[rowIds.indexOf(salaryDetailId)]) !== Number(sfgzJe))
  const news = changed.map(({ employeeName, sfgzJe }) => `${employeeName}的实发工资已改为${sfgzJe}元`)
  if (news.length) refuse(`${news.join('，')}，请核对后再记账。`)
  const negative = named.find(({ sfgzJe }) => Number(sfgzJe) < 0)
  if (negative) refuse(`${negative.employeeName}的实发工资是负数，不能记账。`)
  const rows = named.filter(({ sfgzJe }) => Number(sfgzJe))
  if (rows.length === 0) refuse('所选人员的实发工资都是0，不需要记账。')
  const entries = rows.map((row) => ({ ...given, balanceIncPay: -1 as const, balanceJe: row.sfgzJe, balanceZy: summaryOf(sheet, row) }))
  const balanceIds = await bookAll(member, entries, { dmMoneyRateId: yuanId })
  await linkRows(member, rows, (index) => balanceIds[index])
}

/** One expense for all of them. */
export async function bookTogether(
  member: Member,
  salaryMainId: number,
  rowIds: number[],
  given: BookingGiven & Pick<Entry, 'balanceJe' | 'balanceZy'>,
) {
  const { rows } = await holdToBook(member, salaryMainId, rowIds)
  needUnbooked(rows)
  const [balanceId] = await bookAll(member, [{ ...given, balanceIncPay: -1 }], { dmMoneyRateId: yuanId })
  await linkRows(member, rows, () => balanceId)
}

/** With an entry that is there. Asked again, it finds its work done. */
export async function linkEntry(member: Member, salaryMainId: number, rowIds: number[], picked: PickedEntry) {
  const { balanceId } = picked
  const { rows } = await holdToBook(member, salaryMainId, rowIds)
  const others = rows.filter((row) => row.balanceId !== balanceId)
  needUnbooked(others)
  if (others.length === 0) return
  await holdToUse(member, picked, { ywType: 'SALARY' })
  await linkRows(member, others, () => balanceId)
}

/** The entry stays in the journal. */
export async function unlinkEntry(member: Member, salaryMainId: number, balanceId: number) {
  await sheetScope.hold(member, salaryMainId)
  const paid = (await rowsOfSheets(member.tx, [salaryMainId])).filter((row) => row.balanceId === balanceId)
  if (paid.length === 0) refuse('该日记账已不在工资表中，请刷新后再试')
  await unlinkAll(member, { ywType: 'SALARY', ywId: paid.map(({ salaryDetailId }) => salaryDetailId), balanceId })
}

/** Of these entries those that pay rows of the sheet, in the order in which they were named. */
export async function entriesOfSheet(member: Member, salaryMainId: number, balanceIds: number[]) {
  if (balanceIds.length === 0) return []
  await sheetScope.find(member, salaryMainId)
  const paying = sql`${accountBalance.balanceId} in (
    select ${balanceLink.balanceId} from ${balanceLink} join ${salaryDetail} on ${eq(salaryDetail.salaryDetailId, balanceLink.ywId)}
    where ${and(eq(balanceLink.ywType, 'SALARY'), eq(salaryDetail.salaryMainId, salaryMainId), inArray(balanceLink.balanceId, balanceIds))})`
  const found = await journalPage(member, paying, { scope: anyEntryScope, startLimit: 0, countLimit: balanceIds.length })
  const entries = complete(found, '请少选一些工资明细')
  return entries.map(({ row }) => row).sort((one, other) => balanceIds.indexOf(one.balanceId) - balanceIds.indexOf(other.balanceId))
}
