import { boolean, integer, smallint } from 'drizzle-orm/pg-core'
import { at, money, words } from './columns'
import { accountBalance } from './journal'

/** How claims and fund applications stand with the cashier. */
export const paymentColumns = () => ({
  /** When it was handed to the cashier. Empty: it is not with him. */
  handedTime: at(),
  /** Who returned it from there last. With an approval, that tells. */
  returnedUserid: integer(),
  returnedTime: at(),
  /** Who paid it. Empty: nobody yet. */
  cnShifuUserid: integer(),
  cnShifuTime: at(),
  cnShifuJe: money(),
  /** Nothing more is to be paid: all of it was, or the cashier has said that this ends it. */
  isPaid: boolean().notNull().default(false),
  cnShifuSm: words(),
  cnShifuBalanceId: integer().references(() => accountBalance.balanceId),
  cnShifuBalanceNotneed: smallint().notNull().default(0),
})
