import { date, index, integer, numeric, pgTable, text } from 'drizzle-orm/pg-core'
import { authorship, money, ownId, words } from './columns'
import { companyId, employeeId, whereSet } from './references'

/** Fixed assets. The advances that they write off are in `ysyfyj_cancel`. */
export const assets = pgTable(
  'assets',
  {
    assetsId: ownId(),
    companyId: companyId(),
    assetsCode: text().notNull(),
    assetsName: text().notNull(),
    assetsJe: money().notNull(),
    assetsRq: date().notNull(),
    useYears: integer().notNull(),
    leftRate: numeric({ precision: 6, scale: 4 }).notNull(),
    assetsSm: words(),
    assetsPics: words(),
    bfRq: date(),
    bfSm: words(),
    /** Who has it, and his name as it was written down; empty while nobody does. */
    employeeId: employeeId(),
    assetsKeeper: words(),
    /** In small letters, what a keyword is looked for in: name, code, description, codes and remarks of pictures. */
    searchText: words(),
    ...authorship(),
  },
  (t) => [index().on(t.companyId, t.assetsId), index().on(t.companyId, t.assetsRq), whereSet(t.employeeId)],
)

/** Each lending, and each return. */
export const assetsLog = pgTable(
  'assets_log',
  {
    logId: ownId(),
    assetsId: integer()
      .notNull()
      .references(() => assets.assetsId, { onDelete: 'cascade' }),
    employeeId: employeeId(),
    employeeName: words(),
    beginRq: date().notNull(),
    /** Set by a return. */
    endRq: date(),
    logSm: words(),
    ...authorship(),
  },
  (t) => [index().on(t.assetsId, t.logId), whereSet(t.employeeId)],
)
