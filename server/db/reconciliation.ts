import { date, index, pgTable } from 'drizzle-orm/pg-core'
import { authorship, money, ownId, words } from './columns'
import { accountId, companyId } from './references'

/**
 * What the bank said was on an account at the end of a day. `books/ledger/reconciled` says which entries it covers.
 * The newest one of an account is the one that counts, and the only one that can be undone.
 */
export const accountCheckBank = pgTable(
  'account_check_bank',
  {
    checkBankId: ownId(),
    companyId: companyId(),
    accountId: accountId(),
    checkBankBalanceRq: date().notNull(),
    /** In the account's currency. */
    checkBankYe: money().notNull(),
    checkBankRemark: words(),
    checkBankPics: words(),
    ...authorship(),
  },
  (t) => [index().on(t.accountId, t.checkBankId), index().on(t.accountId, t.checkBankBalanceRq), index().on(t.companyId)],
)
