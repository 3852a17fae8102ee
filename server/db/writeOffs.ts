import { date, integer, smallint } from 'drizzle-orm/pg-core'
import { authorship, money, ownId, words } from './columns'
import { companyId, dmMoneyRateId } from './references'

/** What receivables, payables and advances have in common. */

const noMoney = () => money().notNull().default('0')

/** What was let off, charged by the bank, or lost otherwise. */
export const deductionColumns = () => ({
  subendJeMdlt: noMoney(),
  subendJeKsxf: noMoney(),
  subendJeQtfy: noMoney(),
  subendQtsm: words(),
  subendBj: smallint().notNull().default(0),
})

/** A write-off of one of them, but for what it writes off and the kind of record that it does so with. */
export const writeOffColumns = () => ({
  cancelId: ownId(),
  companyId: companyId(),
  /** The record; 0 with "OTHER". */
  ywId: integer().notNull(),
  ywTitle: words(),
  cancelRq: date().notNull(),
  /** In its own currency: a later change of the record leaves it. */
  cancelJe: money().notNull(),
  dmMoneyRateId: dmMoneyRateId(),
  /** What that counts for what is written off, in its currency: a new rate doesn't change it. Empty: not counted yet. */
  countedJe: money(),
  cancelBz: words(),
  cancelPics: words(),
  ...authorship(),
})
