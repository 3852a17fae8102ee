import { asc, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { AccountBalance } from '@/api/journal'
import { shownTime } from '../db/columns'
import { accountBalance, accountMonth } from '../db/journal'
import { account, balanceKm, dept, dmCommon, employee, moneyRate, partner, project } from '../db/masterData'
import { rows } from '../db/open'
import { pagedResult, pageOf, type Page } from '../http/paging'
import { converted } from './currencies'
import { invoiceSums, summaryOf, type InvoiceSums } from './invoiceLinks'
import { partsOfEntries } from './journalParts'
import { classOf } from './ledger'
import type { Reader } from './masterLists'

const page = alias(accountBalance, 'page')
const parentKm = alias(balanceKm, 'parent_km')

const orNone = (column: AnyPgColumn) => sql`coalesce(${column}, 0)`

/** The name of the one record that a column names. */
const named = (name: AnyPgColumn, id: AnyPgColumn, column: AnyPgColumn) => sql`coalesce((select ${name} from ${name.table} where ${eq(id, column)}), '')`

const ofAccount = (column: AnyPgColumn) =>
  sql`(select ${column} from ${account} join ${moneyRate} on ${eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId)} where ${eq(account.accountId, page.accountId)})`

const fields = {
  balanceId: page.balanceId,
  accountId: page.accountId,
  accountName: ofAccount(account.accountName),
  companyId: page.companyId,
  balanceIncPay: page.balanceIncPay,
  balanceJe: page.balanceJe,
  notdbMoneyRate: ofAccount(moneyRate.lastMoneyRate),
  notdbMoneyJldw: ofAccount(moneyRate.moneyJldw),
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
  dmPartnerId: orNone(page.dmPartnerId),
  dmProjectId: orNone(page.dmProjectId),
  dmDeptId: orNone(page.dmDeptId),
  employeeId: orNone(page.employeeId),
  dmSalermanId: orNone(page.dmSalermanId),
  balanceHwId: orNone(page.balanceHwId),
  partnerNameOnlyShow: named(partner.partnerName, partner.dmPartnerId, page.dmPartnerId),
  projectNameOnlyShow: named(project.projectName, project.dmProjectId, page.dmProjectId),
  deptNameOnlyShow: named(dept.deptName, dept.dmDeptId, page.dmDeptId),
  employeeNameOnlyShow: named(employee.employeeName, employee.employeeId, page.employeeId),
  salermanNameOnlyShow: named(employee.employeeName, employee.employeeId, page.dmSalermanId),
  balanceHwNameOnlyShow: named(dmCommon.dmName, dmCommon.dmId, page.balanceHwId),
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
  /** Its parent's id and name, and its own name. */
  subject: sql`(select json_build_array(coalesce(${parentKm.dmBalanceKmId}, 0), ${parentKm.balanceKmName}, ${balanceKm.balanceKmName})
    from ${balanceKm} left join ${parentKm} on ${eq(parentKm.dmBalanceKmId, balanceKm.parentDmBalanceKmId)} where ${eq(balanceKm.dmBalanceKmId, page.dmBalanceKmId)})`,
  invoices: invoiceSums('BALANCE', page.balanceId),
  balanceYe: sql`running.balance`,
}

type Selected = Pick<AccountBalance, keyof AccountBalance & keyof typeof fields> & {
  subject: [parentId: number, parentName: string | null, name: string] | null
  invoices: InvoiceSums | null
}

const selected = sql.join(
  Object.entries(fields).map(([key, value]) => sql`${value} as ${sql.identifier(key)}`),
  sql`, `,
)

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
  const inOrder = (table: typeof accountBalance | typeof page) => sql.join([table.balanceRq, table.balanceId].map(newestFirst ? desc : asc), sql`, `)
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
  const mine = sql`${eq(accountBalance.balanceId, balanceId)} and ${eq(accountBalance.companyId, reader.company.companyId)}`
  const { data } = await journalPage(reader, mine, { startLimit: 0, countLimit: 1 })
  return data[0] as (typeof data)[number] | undefined
}

const distinct = (names: (string | null)[]) => [...new Set(names.filter(Boolean))].join('、')

async function shown({ tx, services }: Reader, found: Selected[]) {
  const parts = await partsOfEntries(tx, found)
  return found.map(({ subject, invoices, ...entry }) => {
    const { shares, lines } = parts(entry.balanceId)
    const [parentDmBalanceKmId, ...names] = subject ?? [0]
    const isIncome = entry.balanceIncPay === 1
    const row: AccountBalance = {
      ...entry,
      checkcode: services.checkCodes.of('balance', entry.balanceId),
      nodbIncPayTitle: classOf(entry.balanceIncPay),
      balanceJf: isIncome ? entry.balanceJe : 0,
      balanceDf: isIncome ? 0 : entry.balanceJe,
      notdbBalanceDj: entry.balanceDj,
      parentDmBalanceKmId,
      balanceKmNameOnlyShow: names.filter(Boolean).join('/'),
      reportYearmonthOnlyShow: entry.reportYearMonth,
      ...(shares.length && { projectNameOnlyShow: distinct(shares.map((share) => share.projectName)) }),
      ...(lines.length && {
        balanceKmNameOnlyShow: distinct(lines.map((line) => line.kmName)),
        projectNameOnlyShow: distinct(lines.map((line) => line.projectName)),
        deptNameOnlyShow: distinct(lines.map((line) => line.deptName)),
        salermanNameOnlyShow: distinct(lines.map((line) => line.salermanName)),
        balanceHwNameOnlyShow: distinct(lines.map((line) => line.hwName)),
        reportYearmonthOnlyShow: distinct(lines.map((line) => line.reportYearMonth)),
      }),
      ...summaryOf('BALANCE', converted(entry.balanceJe, entry.notdbMoneyRate, 1), invoices),
    }
    return { row, shares, lines }
  })
}

export type JournalRow = Awaited<ReturnType<typeof shown>>[number]

export const inIds = (balanceIds: number[]) => inArray(accountBalance.balanceId, balanceIds)
