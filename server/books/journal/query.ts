/*
 * Reads a page of journal entries and completes each for display. journalPage joins the caller's
 * condition with what the scope lets the member read, then fetches the page, its count and the
 * balance after each entry in one statement. The rows go on to shown, which looks up parts, names
 * and invoices for the whole page and builds the result entry by entry. journalEntry takes the
 * same way with a page of one, so a single entry has the same shape as one in a list. The SQL
 * fragments refer to page and running by name and only work inside that statement.
 */
import { and, eq, sql, type SQL } from 'drizzle-orm'
import type { AccountBalance } from '@/api/journal'
import { converted } from '@/utils/decimals'
import { toReadJournal } from '@/utils/rightNames'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { rows } from '../../db/db'
import type { CompanyAccess, Member } from '../../http/access'
import { fitting, paged, type Page } from '../../http/paging'
import { timeZone } from '../../time'
import { invoiceSummaries } from '../invoices/links'
import { anyEntryScope, classOf, entryScope } from '../ledger'
import { maySeeBalances } from '../ledger/accountBalances'
import { reconciledBy } from '../ledger/reconciled'
import { listed, referencedNames } from '../masterData/references'
import { partsOfEntries } from './parts'

/**
 * Gives SQL text, not a value. The column goes in unescaped, so it has to be a name written in the
 * code.
 */
const time = (column: string) => `to_char(${column} at time zone '${timeZone}', 'YYYY-MM-DD HH24:MI:SS')`

/** What is read of each entry of the page. */
const fields = {
  balanceId: 'page.balance_id',
  accountId: 'page.account_id',
  accountName: 'running.account_name',
  notdbMoneyRate: 'running.last_money_rate',
  notdbMoneyJldw: 'running.money_jldw',
  balanceYe: 'running.balance',
  companyId: 'page.company_id',
  balanceIncPay: 'balance_inc_pay',
  balanceJe: 'balance_je',
  balanceRq: 'balance_rq',
  createTime: time('page.create_time'),
  lastupdateTime: time('page.lastupdate_time'),
  createUserid: 'page.create_user_id',
  lastupdate_userId: 'page.lastupdate_user_id',
  reportYearMonth: 'report_year_month',
  reportYearMonthShow: 'report_year_month_show',
  balanceCode: 'balance_code',
  balanceZy: 'balance_zy',
  dmBalanceKmId: 'coalesce(page.dm_balance_km_id, 0)',
  parentDmBalanceKmId: 'coalesce((select parent_dm_balance_km_id from balance_km where dm_balance_km_id = page.dm_balance_km_id), 0)',
  dmPartnerId: 'coalesce(dm_partner_id, 0)',
  dmProjectId: 'coalesce(dm_project_id, 0)',
  dmDeptId: 'coalesce(dm_dept_id, 0)',
  employeeId: 'coalesce(employee_id, 0)',
  dmSalermanId: 'coalesce(dm_salerman_id, 0)',
  balanceHwId: 'coalesce(balance_hw_id, 0)',
  balanceSl: 'balance_sl',
  balanceDj: 'balance_dj',
  ysyfBj: 'ysyf_bj',
  checkBankId: `coalesce(${reconciledBy('page')}, 0)`,
  isMultiDetail: 'is_multi_detail',
  isMultiProject: 'is_multi_project',
  balancePics: 'balance_pics',
  userField1: 'user_field1',
  userField2: 'user_field2',
  userField3: 'user_field3',
  userField4: 'user_field4',
  userField5: 'user_field5',
} satisfies Partial<Record<keyof AccountBalance, string>>

/** Whether anybody has dealt with its invoices. Most entries need none, and cost nothing more. */
const isInvoiced = `exists (select 1 from invoice_need where yw_type = 'BALANCE' and yw_id = page.balance_id)`

/**
 * Follows the keys of fields, so a column added there is typed here too. isInvoiced is only for
 * shown, which drops it again.
 */
type Selected = Pick<AccountBalance, keyof typeof fields> & { isInvoiced: boolean }

/**
 * The quotes around each key keep its capitals, which Postgres would otherwise fold to lower case,
 * and the JSON would then have other keys than Selected.
 */
const selected = sql.raw(
  Object.entries({ ...fields, isInvoiced })
    .map(([key, value]) => `${value} as "${key}"`)
    .join(', '),
)

/**
 * What is on an account after each entry of the page: all months up to the entry's own, less that month's later entries.
 * So it costs the same however long the books are, and an entry of last year is right at once.
 */
const running = sql.raw(`
  select entry.balance_id, closed.balance - entry.later as balance, closed.account_name, closed.last_money_rate, closed.money_jldw
  from (
    select touched.*, account_name, last_money_rate, money_jldw, (
      select sum(incomes - expenses) from account_month
      where account_month.account_id = touched.account_id and account_month.month <= touched.month
    ) as balance
    from (select account_id, date_trunc('month', balance_rq::timestamp)::date as month, min(balance_rq) as first_day from page group by 1, 2) as touched
    join account on account.account_id = touched.account_id
    join money_rate on money_rate.dm_money_rate_id = account.dm_money_rate_id
    offset 0
  ) as closed
  cross join lateral (
    select balance_id, sum(balance_inc_pay * balance_je) over (order by balance_rq desc, balance_id desc) - balance_inc_pay * balance_je as later
    from account_balance
    where account_balance.account_id = closed.account_id and balance_rq >= closed.first_day and balance_rq < closed.month + interval '1 month'
  ) as entry`)

/**
 * The scope decides which entries can be found at all. Without one, entryScope applies.
 */
interface Asked extends Page {
  newestFirst?: boolean
  scope?: typeof entryScope
}

/**
 * The entries that the member may see, with all that is known of them, by date, then id: `journalPage(member, matching(member, filter), page)`.
 * Made for short pages: ten thousand entries at once can hold up the built-in database for minutes.
 */
export async function journalPage(member: Member, where: SQL | undefined, { newestFirst = true, scope = entryScope, ...asked }: Asked) {
  // Joined to the caller's condition by "and", so even an undefined where finds no more than the
  // scope allows.
  const { readable } = await scope.of(member)
  // Used twice, for cutting the page and for the rows in the JSON, as the join with running keeps
  // no order. The id decides between entries of one day: without it, two pages could repeat or
  // miss an entry.
  const inOrder = sql.raw(newestFirst ? 'balance_rq desc, balance_id desc' : 'balance_rq, balance_id')
  // Asks for one entry more than is shown, as a sign that more follow. With countLimit 20, up to
  // 21 are read.
  const found = sql`select * from ${accountBalance} where ${and(readable, where)} order by ${inOrder}
    offset ${asked.startLimit} limit ${asked.countLimit + 1}`
  // The page is materialized because running, the join and the count all read it and must see the
  // same rows. For the balance, say an account stands at 500 after a month with +100 on the 5th
  // and -30 on the 20th. Later than the 5th is -30, so that entry shows 500 - (-30) = 530, and the
  // one of the 20th shows 500. Running also yields entries of the month that aren't on the page,
  // and the join drops them. An empty page still gives one row, with [] instead of null.
  const [{ entries, count }] = await rows<{ entries: Selected[]; count: number }>(
    member.tx,
    sql`with page as materialized (${fitting(found, [accountBalanceDetail.balanceId, accountBalanceProject.balanceId])})
        select coalesce(json_agg(entry), '[]') as entries, (select count(*)::int from page) as count from (
          select ${selected} from (${running}) as running join page using (balance_id) order by ${inOrder}
        ) as entry`,
  )
  // Takes off the extra entry before any lookups are made for it. The count goes to paged with
  // that entry still in it.
  const { data, ...more } = paged(entries.slice(0, asked.countLimit), count, asked)
  return { data: await shown(member, data), ...more }
}

/** Whoever calls has asked whether the member comes to it. */
export async function journalEntry(member: Member, balanceId: number) {
  // Looks with anyEntryScope instead of the default, which is why the caller has to have checked
  // the member's access first.
  const { data } = await journalPage(member, eq(accountBalance.balanceId, balanceId), {
    scope: anyEntryScope,
    startLimit: 0,
    countLimit: 1,
  })
  // Nothing found ends in a refusal, so callers needn't handle undefined.
  return data[0] ?? entryScope.refuseUnknown()
}

/** Other areas list entries, too, for members who aren't told what is on the accounts. */
const maySeeRunning = (company: CompanyAccess) => company.may(...toReadJournal) || maySeeBalances(company)

/**
 * Makes its lookups once for the whole page, not once per entry, and keeps the order of found. The
 * parts come first, because their subjects, projects and people need names as well.
 */
async function shown({ tx, company, services }: Member, found: Selected[]) {
  const parts = await partsOfEntries(tx, found)
  const nameOf = await referencedNames(tx, [...found, ...parts.lines, ...parts.shares])
  const seesRunning = maySeeRunning(company)
  const invoices = await invoiceSummaries(
    tx,
    'BALANCE',
    found.filter((entry) => entry.isInvoiced).map(({ balanceId }) => balanceId),
  )

  return found.map(({ isInvoiced: _, ...entry }) => {
    // Picks one entry's parts and takes off balanceId, which only served to match them.
    const ofEntry = <Part extends { balanceId: number }>(all: Part[]) =>
      all.filter(({ balanceId }) => balanceId === entry.balanceId).map(({ balanceId: _, ...part }) => part)
    const lines = ofEntry(parts.lines)
    const shares = ofEntry(parts.shares).map((share) => ({ ...share, projectName: nameOf('dmProjectId', share.dmProjectId) }))
    // With lines, the subject, department, salesman, goods and month shown come from these,
    // otherwise from the entry itself. An entry with two lines under two subjects so lists both
    // names.
    const bearers = lines.length ? lines : [entry]
    // The amount goes to one side and the other gets 0: an entry of 80 with balanceIncPay 1 has
    // balanceJf 80 and balanceDf 0.
    const isIncome = entry.balanceIncPay === 1
    // The order of the spreads matters: what follows entry replaces its values, as balanceYe does
    // with 0 for members who may not see running balances, and the invoice fields come last.
    const row: AccountBalance = {
      ...entry,
      balanceYe: seesRunning ? entry.balanceYe : 0,
      checkcode: services.checkCodes.of('balance', entry.balanceId),
      nodbIncPayTitle: classOf(entry.balanceIncPay),
      balanceJf: isIncome ? entry.balanceJe : 0,
      balanceDf: isIncome ? 0 : entry.balanceJe,
      notdbBalanceDj: entry.balanceDj,
      balanceKmNameOnlyShow: listed(bearers.map(({ dmBalanceKmId }) => nameOf('dmBalanceKmId', dmBalanceKmId))),
      partnerNameOnlyShow: nameOf('dmPartnerId', entry.dmPartnerId),
      projectNameOnlyShow: listed([...bearers, ...shares].map(({ dmProjectId }) => nameOf('dmProjectId', dmProjectId))),
      deptNameOnlyShow: listed(bearers.map(({ dmDeptId }) => nameOf('dmDeptId', dmDeptId))),
      employeeNameOnlyShow: nameOf('employeeId', entry.employeeId),
      salermanNameOnlyShow: listed(bearers.map(({ dmSalermanId }) => nameOf('dmSalermanId', dmSalermanId))),
      balanceHwNameOnlyShow: listed(bearers.map(({ balanceHwId }) => nameOf('balanceHwId', balanceHwId))),
      reportYearmonthOnlyShow: listed(bearers.map(({ reportYearMonth }) => reportYearMonth)),
      ...invoices(entry.balanceId, converted(entry.balanceJe, entry.notdbMoneyRate, 1)),
    }
    return { row, shares, lines }
  })
}

/**
 * Taken from what shown returns, so the two can't drift apart.
 */
export type JournalRow = Awaited<ReturnType<typeof shown>>[number]
