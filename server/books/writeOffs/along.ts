import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import type { AlongWith } from '@/api/journal'
import { toChangeAdvances, toChangeEntries } from '@/utils/rightNames'
import { ysyfyj } from '../../db/advances'
import { number } from '../../db/columns'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { accountBalance, balanceLink } from '../../db/journal'
import { moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { advanceScope, nameAdvance } from '../advances/held'
import { findDebt } from '../debts/held'
import { readJournalConfig } from '../journal/config'
import { change, entryScope } from '../ledger'
import { accountRight } from '../masterData/accountManagers'
import { takeBooksTurn } from '../records/turn'

/**
 * A receivable, payable or advance and the entries that were made for it name one customer, subject, project and department. When one
 * of them gets another, those that tell of the same money go along if the user wants it.
 */

const names = ['dmPartnerId', 'dmBalanceKmId', 'dmProjectId', 'dmDeptId'] as const

/** Advances have no subject. */
type Named = Partial<Record<(typeof names)[number], number | null>>

const find = { SHOULDINCPAY: findDebt, YSYFYJ: advanceScope.find }

/** The lines of an entry have a subject, a project and a department each, and several projects can have a part of one. */
const namedBy = ({ isMultiDetail, isMultiProject, ...entry }: typeof accountBalance.$inferSelect): Named =>
  isMultiDetail ? { dmPartnerId: entry.dmPartnerId } : { ...entry, dmProjectId: isMultiProject ? undefined : entry.dmProjectId }

/** What a record takes over that still names the same as another one until that is changed. */
function changesOf(own: Named, before: Named, after: Named): Named | undefined {
  const changed = names.filter((name) => after[name] && after[name] !== before[name] && own[name] === before[name])
  return changed.length ? Object.fromEntries(changed.map((name) => [name, after[name]])) : undefined
}

interface Whole {
  ywType: keyof typeof find
  ywId: number
  /** What is named until now, and what instead. */
  before: Named
  changes: Named
}

/**
 * An advance is made of its entries. One that was made for a debt, or for a part of a merged one, is as old as their link; one that
 * was picked for it is older.
 */
const ofRecord = ({ ywType, ywId }: Whole) =>
  ywType === 'YSYFYJ'
    ? eq(balanceLink.ywId, ywId)
    : and(
        eq(balanceLink.createTime, accountBalance.createTime),
        sql`${balanceLink.ywId} in (
          select ${shouldIncPayCancel.cancelId} from ${shouldIncPayCancel}
          join ${shouldIncPay} on ${eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId)}
          where ${or(eq(shouldIncPay.shouldIncPayId, ywId), eq(shouldIncPay.parentId, ywId))}
        )`,
      )

async function entriesOf(member: Member, whole: Whole) {
  const { tx, company, userId } = member
  const { mayChange } = await entryScope.of(member)
  const found = await tx
    .select({ entry: accountBalance })
    .from(accountBalance)
    .innerJoin(balanceLink, and(eq(balanceLink.balanceId, accountBalance.balanceId), eq(balanceLink.ywType, whole.ywType)))
    .where(and(eq(accountBalance.companyId, company.companyId), ofRecord(whole)))
    .orderBy(asc(accountBalance.balanceRq), asc(accountBalance.balanceId))
  const mayBook = await accountRight(tx, company, userId)
  const { update_def_days: days } = await readJournalConfig(member)
  const since = days ? Date.now() - Number(days) * 86_400_000 : 0
  return found.flatMap(({ entry }) => {
    const changes = changesOf(namedBy(entry), whole.before, whole.changes)
    const isOpen =
      company.may(...toChangeEntries) &&
      mayChange(entry.createUserId) &&
      mayBook(entry.accountId) &&
      entry.lastupdateTime.getTime() >= since
    return changes ? { ...entry, isOpen, changes } : []
  })
}

/** The advances that entries make up, and that the member may change. */
async function advancesOf(member: Member, balanceIds: number[], after: Named) {
  if (!member.company.may(...toChangeAdvances)) return []
  const { changeable } = await advanceScope.of(member)
  const found = await member.tx
    .select({ advance: ysyfyj, entry: accountBalance, moneyJldw: moneyRate.moneyJldw })
    .from(ysyfyj)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, ysyfyj.dmMoneyRateId))
    .innerJoin(balanceLink, and(eq(balanceLink.ywId, ysyfyj.ysyfyjId), eq(balanceLink.ywType, 'YSYFYJ')))
    .innerJoin(accountBalance, eq(accountBalance.balanceId, balanceLink.balanceId))
    .where(and(changeable, inArray(accountBalance.balanceId, balanceIds)))
    .orderBy(asc(ysyfyj.ysyfyjId), asc(accountBalance.balanceId))
  const along = found.flatMap(({ advance, entry, moneyJldw }) => {
    const before = namedBy(entry)
    const changes = changesOf(advance, before, after)
    return changes ? { ...advance, moneyJldw, before, changes } : []
  })
  return [...new Map(along.map((advance) => [advance.ysyfyjId, advance])).values()]
}

/** What an advance has settled of a customer who isn't its customer any more. */
async function settledBefore({ tx }: Member, { ywType, ywId, before, changes }: Whole) {
  if (ywType !== 'YSYFYJ' || !before.dmPartnerId || !changes.dmPartnerId) return []
  const settled = await tx
    .select({
      side: shouldIncPay.shouldIncPay,
      code: shouldIncPay.shouldCode,
      je: number(shouldIncPayCancel.cancelJe),
      moneyJldw: moneyRate.moneyJldw,
    })
    .from(shouldIncPayCancel)
    .innerJoin(shouldIncPay, eq(shouldIncPay.shouldIncPayId, shouldIncPayCancel.shouldIncPayId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, shouldIncPayCancel.dmMoneyRateId))
    .where(and(eq(shouldIncPayCancel.ywType, ywType), eq(shouldIncPayCancel.ywId, ywId), eq(shouldIncPay.dmPartnerId, before.dmPartnerId)))
    .orderBy(asc(shouldIncPayCancel.cancelRq), asc(shouldIncPayCancel.cancelId))
  return settled.map(({ side, ...use }) => ({ ...use, title: side === 1 ? '应收' : '应付' }))
}

/** What still names what the record does until it is changed. Several entries can be changed alike. */
export async function findAlong(member: Member, { ywType, ywId }: AlongWith, after: Named) {
  const ids = [ywId].flat()
  const advances = ywType === 'BALANCE' ? await advancesOf(member, ids, after) : []
  const wholes: Whole[] = advances.map(({ ysyfyjId, before, changes }) => ({ ywType: 'YSYFYJ', ywId: ysyfyjId, before, changes }))
  if (ywType !== 'BALANCE') {
    const before: Named = await find[ywType](member, ids[0])
    const changes = changesOf(before, before, after)
    if (changes) wholes.push({ ywType, ywId: ids[0], before, changes })
  }
  const found = await Promise.all(wholes.map((whole) => entriesOf(member, whole)))
  const settled = await Promise.all(wholes.map((whole) => settledBefore(member, whole)))
  const isOther = ({ balanceId }: { balanceId: number }) => ywType !== 'BALANCE' || !ids.includes(balanceId)
  return { advances, entries: found.flat().filter(isOther), settled: settled.flat() }
}

/** To be called before the record is changed. */
export async function takeAlong(member: Member, record: AlongWith, balanceIds: number[], after: Named, ysyfyjIds: number[] = []) {
  if (!balanceIds.length && !ysyfyjIds.length) return
  await takeBooksTurn(member)
  await advanceScope.holdAllForChange(member, ysyfyjIds)
  await entryScope.holdAll(member, balanceIds)
  const { advances, entries } = await findAlong(member, record, after)
  for (const { ysyfyjId, changes } of advances) if (ysyfyjIds.includes(ysyfyjId)) await nameAdvance(member, ysyfyjId, changes)
  for (const { balanceId, isOpen, changes } of entries)
    if (isOpen && balanceIds.includes(balanceId)) await change(member, balanceId, changes)
}
