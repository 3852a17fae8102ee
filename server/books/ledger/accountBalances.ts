import { and, between, eq, inArray, lt, sql } from 'drizzle-orm'
import type { BalanceOfAccount } from '@/api/masterData'
import { Exact, total } from '@/utils/decimals'
import { right } from '@/utils/rightNames'
import { shownTime } from '../../db/columns'
import { accountBalance, accountMonth } from '../../db/journal'
import { account } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import type { CompanyAccess } from '../../http/access'
import { refuse } from '../../http/refusal'
import { readConfig } from '../config/documents'

/** Who sees what is on the accounts. */
export const maySeeBalances = (company: CompanyAccess) =>
  company.may(
    right.overview,
    right.accountTypes,
    right.journal,
    right.queryJournal,
    right.book,
    right.changeEntries,
    right.removeEntries,
    right.reconcile,
    right.settings,
  )

export const neverUsed: BalanceOfAccount = { accountYe: 0, nodbAccountYe: 0, lastBalanceRq: '', lastupdateBalanceTime: '' }

/** What the months of an account add up to is what is on it. */
const balance = sql`sum(${accountMonth.incomes} - ${accountMonth.expenses})`

/** What is on each account, in its own currency. Accounts without an entry are not in the answer. */
export async function accountBalances(tx: Db, companyId: number): Promise<Map<number, BalanceOfAccount>> {
  const found = await tx
    .select({
      accountId: account.accountId,
      accountYe: sql<number>`${balance}::float8`,
      lastBalanceRq: sql<string>`(select max(${accountBalance.balanceRq})::text from ${accountBalance} where ${eq(accountBalance.accountId, account.accountId)})`,
      lastupdateBalanceTime: shownTime(sql`max(${accountMonth.changeTime})`),
    })
    .from(accountMonth)
    .innerJoin(account, eq(account.accountId, accountMonth.accountId))
    .where(eq(account.companyId, companyId))
    .groupBy(account.accountId)
    .having(sql`sum(${accountMonth.entries}) > 0`)
  return new Map(found.map(({ accountId, ...row }) => [accountId, { ...row, nodbAccountYe: row.accountYe }]))
}

/** Where the company doesn't want it, nothing new is spent that isn't there. */
export async function needCovered(
  tx: Db,
  companyId: number,
  come: Pick<typeof accountBalance.$inferSelect, 'accountId' | 'balanceIncPay' | 'balanceJe'>[],
) {
  const moved = (id: number) =>
    total(come.filter(({ accountId }) => accountId === id).map(({ balanceJe, balanceIncPay }) => new Exact(balanceJe).times(balanceIncPay)))
  const lowered = [...new Set(come.map(({ accountId }) => accountId))].filter((id) => moved(id).lt(0))
  if (lowered.length === 0) return
  const [overdrawn] = await tx
    .select({ name: account.accountName })
    .from(accountMonth)
    .innerJoin(account, eq(account.accountId, accountMonth.accountId))
    .where(inArray(accountMonth.accountId, lowered))
    .groupBy(account.accountId)
    .having(lt(balance, 0))
    .limit(1)
  if (overdrawn && String((await readConfig(tx, companyId, 'companyConfig_code_accountBalance_jsons')).input_ye_default_negative) === '0')
    refuse(`“${overdrawn.name}”的余额不足：支出金额大于账户余额`)
}

/** What was on an account at the end of a day: the months before, and that month's entries up to it. */
export async function balanceOn(tx: Db, accountId: number, day: string) {
  const month = `${day.slice(0, 7)}-01`
  const { incomes, expenses } = accountMonth
  const months = sql`select ${incomes} - ${expenses} as amount from ${accountMonth} where ${and(eq(accountMonth.accountId, accountId), lt(accountMonth.month, month))}`
  const entries = sql`select ${accountBalance.balanceIncPay} * ${accountBalance.balanceJe} from ${accountBalance}
    where ${and(eq(accountBalance.accountId, accountId), between(accountBalance.balanceRq, month, day))}`
  const [{ amount }] = await rows<{ amount: string }>(
    tx,
    sql`select coalesce(sum(amount), 0)::text as amount from (${months} union all ${entries}) as moved`,
  )
  return new Exact(amount)
}
