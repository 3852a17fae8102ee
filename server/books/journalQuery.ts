/*
 * Reads journal entries page by page, together with the balance of the account after each.
 * journalPage puts the caller's condition, the order and the limits into one statement, where the
 * page is cut first and running is worked out only for the accounts and months found on it. The
 * rows come back as JSON under the keys of fields, and shown turns them into display rows with
 * names and invoice data. journalEntry is the same with a page of one. Nothing in journalPage
 * limits the rows to a company, so the condition passed in has to.
 */
import { asc, desc, eq, sql, type SQL } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { AccountBalance } from '@/api/journal'
import { shownTime } from '../db/columns'
import { accountBalance, accountMonth } from '../db/journal'
import { account, balanceKm, moneyRate } from '../db/masterData'
import { rows } from '../db/open'
import { pagedResult, pageOf, type Page } from '../http/paging'
import { converted } from './currencies'
import { hasInvoiceState, invoiceSummaries } from './invoiceLinks'
import { partsOfEntries } from './journalParts'
import { classOf } from './ledger'
import type { Reader } from './masterLists'
import { recordNames } from './recordNames'

/**
 * Never selected from as a table. The alias has the name of the "with" query in journalPage, so
 * its columns are read from that query's rows. Both names have to stay the same.
 */
const page = alias(accountBalance, 'page')

/**
 * An entry without such a record gets id 0, so the rows never hold null there.
 */
const orNone = (column: AnyPgColumn) => sql`coalesce(${column}, 0)`

/**
 * Each key becomes the name of a column in the result. The account's three values are packed into
 * one array, so that one subquery fetches them all, and shown unpacks them by position: their
 * order here must match the tuple in Selected.
 */
const fields = {
  balanceId: page.balanceId,
  accountId: page.accountId,
  companyId: page.companyId,
  balanceIncPay: page.balanceIncPay,
  balanceJe: page.balanceJe,
  balanceYe: sql`running.balance`,
  balanceRq: page.balanceRq,
  createTime: shownTime(page.createTime),
  lastupdateTime: shownTime(page.lastupdateTime),
  createUserid: page.createUserId,
  lastupdate_userId: page.lastupdateUserId,
  reportYearMonth: page.reportYearMonth,
  reportYearMonthShow: page.reportYearMonthShow,
  balanceCode: page.balanceCode,
  balanceZy: page.balanceZy,
  dmBalanceKmId: orNone(page.dmBalanceKmId),
  parentDmBalanceKmId: sql`coalesce((select ${balanceKm.parentDmBalanceKmId} from ${balanceKm} where ${eq(balanceKm.dmBalanceKmId, page.dmBalanceKmId)}), 0)`,
  dmPartnerId: orNone(page.dmPartnerId),
  dmProjectId: orNone(page.dmProjectId),
  dmDeptId: orNone(page.dmDeptId),
  employeeId: orNone(page.employeeId),
  dmSalermanId: orNone(page.dmSalermanId),
  balanceHwId: orNone(page.balanceHwId),
  balanceSl: page.balanceSl,
  balanceDj: page.balanceDj,
  ysyfBj: page.ysyfBj,
  checkBankId: orNone(page.checkBankId),
  isMultiDetail: page.isMultiDetail,
  isMultiProject: page.isMultiProject,
  balancePics: page.balancePics,
  userField1: page.userField1,
  userField2: page.userField2,
  userField3: page.userField3,
  userField4: page.userField4,
  userField5: page.userField5,
  /** Its name, and the rate and unit of its currency. */
  account: sql`(select json_build_array(${account.accountName}, ${moneyRate.lastMoneyRate}, ${moneyRate.moneyJldw})
    from ${account} join ${moneyRate} on ${eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId)} where ${eq(account.accountId, page.accountId)})`,
  hasInvoiceState: hasInvoiceState('BALANCE', page.balanceId),
}

/**
 * Takes from AccountBalance only the keys that fields has too. The two extra ones are typed by
 * hand, as they are helpers that don't reach the finished row.
 */
type Selected = Pick<AccountBalance, keyof AccountBalance & keyof typeof fields> & {
  account: [name: string, rate: number, unit: string]
  hasInvoiceState: boolean
}

/**
 * sql.identifier quotes the key, so its capitals survive in Postgres and in the JSON.
 */
const selected = sql.join(
  Object.entries(fields).map(([key, value]) => sql`${value} as ${sql.identifier(key)}`),
  sql`, `,
)

/**
 * The first day of the month: 17 March gives 1 March. The cast to timestamp keeps the session's
 * time zone out of it, since date_trunc would otherwise treat a date as a time with zone.
 */
const monthOf = (day: AnyPgColumn) => sql`date_trunc('month', ${day}::timestamp)::date`

/**
 * What is on an account after each entry of the page: the months before the entry's own, and that month's entries up to it.
 * So it costs the same however long the books are, and an entry of last year is right at once.
 */
const running = sql`
  select entry.balance_id, opened.balance + entry.balance as balance
  from (
    select accounts.*, (
      select coalesce(sum(${accountMonth.incomes} - ${accountMonth.expenses}), 0) from ${accountMonth}
      where ${accountMonth.accountId} = accounts.account_id and ${accountMonth.month} < accounts.month
    ) as balance
    from (select ${page.accountId}, ${monthOf(page.balanceRq)} as month, max(${page.balanceRq}) as last_day from page group by 1, 2) as accounts
    offset 0
  ) as opened
  cross join lateral (
    select ${accountBalance.balanceId}, sum(${accountBalance.balanceIncPay} * ${accountBalance.balanceJe})
      over (order by ${accountBalance.balanceRq}, ${accountBalance.balanceId}) as balance
    from ${accountBalance}
    where ${accountBalance.accountId} = opened.account_id and ${accountBalance.balanceRq} between opened.month and opened.last_day
  ) as entry`

interface Asked extends Page {
  newestFirst?: boolean
}

/** Entries with all that is known of them, by date, then id: `journalPage(reader, matching(companyId, filter), page)`. */
export async function journalPage(reader: Reader, where: SQL, { newestFirst = true, ...asked }: Asked) {
  const { offset, limit } = pageOf(asked)
  // Needed once for account_balance, inside the "with" query, and once for page, outside it. Date
  // and id turn round together, and the id gives entries of one day a fixed order, without which
  // pages could overlap.
  const inOrder = (table: typeof accountBalance | typeof page) => sql.join([table.balanceRq, table.balanceId].map(newestFirst ? desc : asc), sql`, `)
  // For the balance, say the months before add up to 500 and the month has +100 on the 5th and -30
  // on the 20th: the entries show 600 and 570. An account with no earlier month starts from 0.
  // Running also gives entries of that month that aren't on the page, and the join on the id
  // leaves them out. Page is materialized because running and the join both read it. With no
  // entries json_agg gives null, which becomes [], and there is still one row to take apart.
  const [{ found }] = await rows<{ found: Selected[] }>(
    reader.tx,
    sql`with page as materialized (
          select * from ${accountBalance} where ${where} order by ${inOrder(accountBalance)} offset ${offset} limit ${limit}
        )
        select coalesce(json_agg(entry), '[]') as found from (
          select ${selected} from (${running}) as running join page on ${page.balanceId} = running.balance_id order by ${inOrder(page)}
        ) as entry`,
  )
  const { data, ...more } = pagedResult(found, asked)
  return { data: await shown(reader, data), ...more }
}

/** One entry, or none. */
export async function journalEntry(reader: Reader, balanceId: number) {
  // journalPage adds no company of its own, so it is named here: the id of another company's entry
  // finds nothing.
  const mine = sql`${eq(accountBalance.balanceId, balanceId)} and ${eq(accountBalance.companyId, reader.company.companyId)}`
  const { data } = await journalPage(reader, mine, { startLimit: 0, countLimit: 1 })
  // The type says that there may be no entry, which plain indexing wouldn't, so callers have to
  // handle it.
  return data[0] as (typeof data)[number] | undefined
}

/**
 * Names once each, in the order they first appear, without empty ones: Rent, "", Rent, Tax becomes
 * "Rent、Tax".
 */
const distinct = (names: string[]) => [...new Set(names)].filter(Boolean).join('、')

async function shown({ tx, services }: Reader, found: Selected[]) {
  const parts = await partsOfEntries(tx, found)
  const withSubject = [...found, ...parts.lines]
  // Ids are gathered by the kind of record they point to, not by field. employeeId and
  // dmSalermanId both mean employees, so they share one list and are later looked up under the
  // same kind.
  const nameOf = await recordNames(tx, {
    subject: withSubject.map(({ dmBalanceKmId }) => dmBalanceKmId),
    partner: found.map(({ dmPartnerId }) => dmPartnerId),
    project: [...withSubject, ...parts.shares].map(({ dmProjectId }) => dmProjectId),
    dept: withSubject.map(({ dmDeptId }) => dmDeptId),
    employee: [...found.map(({ employeeId }) => employeeId), ...withSubject.map(({ dmSalermanId }) => dmSalermanId)],
    codeItem: withSubject.map(({ balanceHwId }) => balanceHwId),
  })
  // Only entries flagged by the query are looked up here, though the function it returns is called
  // for every entry below.
  const invoices = await invoiceSummaries(
    tx,
    'BALANCE',
    found.filter((entry) => entry.hasInvoiceState).map(({ balanceId }) => balanceId),
  )

  // Takes account and hasInvoiceState out of the entry, so that spreading it doesn't carry them
  // into the row.
  return found.map(({ account: [accountName, notdbMoneyRate, notdbMoneyJldw], hasInvoiceState: _, ...entry }) => {
    const ofEntry = <Part extends { balanceId: number }>(all: Part[]) => all.filter(({ balanceId }) => balanceId === entry.balanceId).map(({ balanceId: _, ...part }) => part)
    const lines = ofEntry(parts.lines)
    const shares = ofEntry(parts.shares).map((share) => ({ ...share, projectName: nameOf('project', share.dmProjectId) }))
    const bearers = lines.length ? lines : [entry]
    // Decides the side of the amount: 80 with balanceIncPay 1 gives balanceJf 80 and balanceDf 0,
    // any other value the reverse.
    const isIncome = entry.balanceIncPay === 1
    // The invoice fields are spread last and win over a field of the same name. They get the
    // amount converted with the rate of the account's currency.
    const row: AccountBalance = {
      ...entry,
      accountName,
      notdbMoneyRate,
      notdbMoneyJldw,
      checkcode: services.checkCodes.of('balance', entry.balanceId),
      nodbIncPayTitle: classOf(entry.balanceIncPay),
      balanceJf: isIncome ? entry.balanceJe : 0,
      balanceDf: isIncome ? 0 : entry.balanceJe,
      notdbBalanceDj: entry.balanceDj,
      balanceKmNameOnlyShow: distinct(bearers.map(({ dmBalanceKmId }) => nameOf('subject', dmBalanceKmId))),
      partnerNameOnlyShow: nameOf('partner', entry.dmPartnerId),
      projectNameOnlyShow: distinct([...bearers, ...shares].map(({ dmProjectId }) => nameOf('project', dmProjectId))),
      deptNameOnlyShow: distinct(bearers.map(({ dmDeptId }) => nameOf('dept', dmDeptId))),
      employeeNameOnlyShow: nameOf('employee', entry.employeeId),
      salermanNameOnlyShow: distinct(bearers.map(({ dmSalermanId }) => nameOf('employee', dmSalermanId))),
      balanceHwNameOnlyShow: distinct(bearers.map(({ balanceHwId }) => nameOf('codeItem', balanceHwId))),
      reportYearmonthOnlyShow: distinct(bearers.map(({ reportYearMonth }) => reportYearMonth)),
      ...invoices(entry.balanceId, converted(entry.balanceJe, notdbMoneyRate, 1)),
    }
    return { row, shares, lines }
  })
}

/**
 * Derived from shown, so a field added to its result appears here by itself.
 */
export type JournalRow = Awaited<ReturnType<typeof shown>>[number]
