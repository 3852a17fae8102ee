import { date, index, integer, pgTable, text } from 'drizzle-orm/pg-core'
import { authorship, money, ownId } from './columns'
import { company } from './companies'
import { account } from './masterData'

/**
 * What the bank said was on an account at the end of a day. The entries that a reconciliation covers name it.
 * The newest one of an account is the one that counts, and the only one that can be undone.
 */
export const accountCheckBank = pgTable(
  'account_check_bank',
  {
    checkBankId: ownId(),
    companyId: integer()
      .notNull()
      .references(() => company.companyId),
    accountId: integer()
      .notNull()
      .references(() => account.accountId),
    checkBankBalanceRq: date().notNull(),
    /** In the account's currency. */
    checkBankYe: money().notNull(),
    checkBankRemark: text().notNull().default(''),
    checkBankPics: text().notNull().default(''),
    ...authorship(),
  },
  (t) => [index().on(t.accountId, t.checkBankId), index().on(t.companyId)],
)
