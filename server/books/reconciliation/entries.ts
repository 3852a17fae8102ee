/*
 * Collects the journal entries of an account for comparison with the bank, with the balance after
 * each. It first picks ids and months under a limit, then works out balances for whole months, and
 * only then narrows these down to the picked entries. That order matters: a running sum over the
 * picked entries alone would miss the others of the month. Names are added last, and the result is
 * split at `begin` into current and late entries.
 */
import { and, asc, desc, eq, getTableColumns, gte, inArray, lt, sql, type SQL } from 'drizzle-orm'
import type { CheckBankEntries, CheckBankEntry } from '@/api/reconciliation'
import { number, orNone, shownTime } from '../../db/columns'
import { accountBalance, accountMonth } from '../../db/journal'
import { account, moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { partsOfEntries } from '../journal/parts'
import { reconciledBy, isLate } from '../ledger/reconciled'
import { listed, referencedNames } from '../masterData/references'

const flag = (column: unknown) => sql<0 | 1>`${column}`

/** Years of them can wait for the first reconciliation: a phone shows the newest ones, and nobody else has to wait for the others. */
const most = 3000

/**
 * An account's entries from a day on, and those of earlier days that nothing covers yet, oldest first, each with what was on the
 * account then: the months before, and its own month up to it.
 */
export async function entriesToCheck({ tx, company }: Member, accountId: number, begin = ''): Promise<CheckBankEntries> {
  const { balanceIncPay, balanceJe, balanceRq, balanceId } = accountBalance
  const own = and(eq(accountBalance.companyId, company.companyId), eq(accountBalance.accountId, accountId))
  const monthOf = sql`date_trunc('month', ${balanceRq}::timestamp)::date`
  // Asks for one more than the limit, 3001 rows, so that a further entry shows up without a
  // separate count.
  const newest = (where?: SQL) =>
    tx
      .select({ balanceId, month: sql<string>`${monthOf}::text` })
      .from(accountBalance)
      .where(and(own, where))
      .orderBy(desc(balanceRq), desc(balanceId))
      .limit(most + 1)
  const recent = await newest(begin ? gte(balanceRq, begin) : undefined)
  // Without a first day the query above already covers all days, so there is nothing earlier to
  // look for.
  const late = begin ? await newest(and(lt(balanceRq, begin), sql.raw(isLate('account_balance')))) : []
  // The limit holds for each list by itself, so up to 6000 entries can go on. The extra row of
  // each is cut off here but still counts for `hasMore`.
  const shown = [recent, late].flatMap((found) => found.slice(0, most))
  if (!shown.length) return { data: [], late: [], hasMore: false }

  // The balance before each month. The window sum includes the month itself, so its own movement
  // is taken off again: after January with 100 in and 30 out, February with 50 in and 20 out has
  // the sum 100, and 100 - 50 + 20 gives 70.
  const opening = tx
    .select({
      month: accountMonth.month,
      ye: sql`sum(${accountMonth.incomes} - ${accountMonth.expenses}) over (order by ${accountMonth.month}) - ${accountMonth.incomes} + ${accountMonth.expenses}`.as(
        'ye',
      ),
    })
    .from(accountMonth)
    .where(eq(accountMonth.accountId, accountId))
    .as('opening')
  // Adds the month's entries up to this one, by day and then by id. From an opening 70, an entry
  // of 50 with balanceIncPay 1 leads to 120, and one of 20 with -1 after it to 100.
  const entry = tx
    .select({
      ...getTableColumns(accountBalance),
      balanceYe: sql`${opening.ye} + sum(${balanceIncPay} * ${balanceJe}) over (order by ${balanceRq}, ${balanceId})`.as('balance_ye'),
    })
    .from(accountBalance)
    .where(and(own, gte(balanceRq, opening.month), sql`${balanceRq} < ${opening.month} + interval '1 month'`))
    .as('entry')
  // The ids are compared outside the lateral subquery, after its window sums are done. The months
  // keep it from running for months that have nothing to show. As the joins are inner, an entry
  // needs an accountMonth row for its month to appear.
  const found = await tx
    .select({
      balanceId: entry.balanceId,
      balanceRq: entry.balanceRq,
      balanceCode: entry.balanceCode,
      balanceIncPay: entry.balanceIncPay,
      balanceJe: number(entry.balanceJe),
      balanceYe: number(entry.balanceYe),
      notdbMoneyJldw: moneyRate.moneyJldw,
      balanceZy: entry.balanceZy,
      checkBankId: sql<number>`coalesce(${sql.raw(reconciledBy('entry'))}, 0)`,
      createUserid: entry.createUserId,
      createTime: shownTime(sql`${entry.createTime}`),
      lastupdate_userId: entry.lastupdateUserId,
      lastupdateTime: shownTime(sql`${entry.lastupdateTime}`),
      dmBalanceKmId: orNone(entry.dmBalanceKmId),
      dmPartnerId: orNone(entry.dmPartnerId),
      dmProjectId: orNone(entry.dmProjectId),
      dmDeptId: orNone(entry.dmDeptId),
      employeeId: orNone(entry.employeeId),
      isMultiDetail: flag(entry.isMultiDetail),
      isMultiProject: flag(entry.isMultiProject),
    })
    .from(opening)
    .crossJoinLateral(entry)
    .innerJoin(account, eq(account.accountId, entry.accountId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(
      and(
        inArray(opening.month, [...new Set(shown.map(({ month }) => month))]),
        inArray(
          entry.balanceId,
          shown.map(({ balanceId }) => balanceId),
        ),
      ),
    )
    .orderBy(asc(entry.balanceRq), asc(entry.balanceId))

  const { shares, lines } = await partsOfEntries(tx, found)
  const nameOf = await referencedNames(tx, [...found, ...shares, ...lines])
  const entries = found.map((entry): CheckBankEntry => {
    const isPart = ({ balanceId }: { balanceId: number }) => balanceId === entry.balanceId
    // A split entry takes its departments from its lines, any other from itself. Projects come
    // from the shares if the entry is split by project, else from the same source as the
    // departments.
    const bearers = entry.isMultiDetail ? lines.filter(isPart) : [entry]
    const projects = entry.isMultiProject ? shares.filter(isPart) : bearers
    return {
      ...entry,
      balanceJf: entry.balanceIncPay === 1 ? entry.balanceJe : 0,
      balanceDf: entry.balanceIncPay === 1 ? 0 : entry.balanceJe,
      partnerName: nameOf('dmPartnerId', entry.dmPartnerId),
      projectName: listed(projects.map(({ dmProjectId }) => nameOf('dmProjectId', dmProjectId))),
      employeeName: nameOf('employeeId', entry.employeeId),
      deptName: listed(bearers.map(({ dmDeptId }) => nameOf('dmDeptId', dmDeptId))),
    }
  })
  // Days are compared as text, which works for year-month-day. An empty `begin` is below any day,
  // so `late` stays empty then.
  const isSince = ({ balanceRq }: CheckBankEntry) => balanceRq >= begin
  return {
    data: entries.filter(isSince),
    late: entries.filter((entry) => !isSince(entry)),
    hasMore: recent.length > most || late.length > most,
  }
}
