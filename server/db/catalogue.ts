import { foreignKey, index, integer, pgTable, primaryKey, smallint, text, timestamp, unique, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { authorship, ownId, quantity, words } from './columns'
import { companyId } from './references'

/** What the company buys, keeps in stock and sells, and the lists that describe it. What names a record here holds it in place. */

/** The order number of records that nobody has moved. A category with another one is pinned to the top. */
export const unpinned = 100_000

const orderby = () => integer().notNull().default(unpinned)

const offered = () => ({
  /** 0: it is offered no more, and what names it goes on showing it. */
  isAvailable: smallint().notNull().default(1),
  orderby: orderby(),
  ...authorship(),
})

const listed = () => ({ ...offered(), firstSpell: words() })

/** Categories, numbered from 1 in each company. Up to three attributes tell the commodities of a category apart. */
export const stuffType = pgTable(
  'stuff_type',
  {
    stuffType: integer().notNull(),
    companyId: companyId(),
    parentStuffType: integer(),
    stuffTypeName: text().notNull(),
    nameStuffAssist1: words(),
    nameStuffAssist2: words(),
    nameStuffAssist3: words(),
    ...listed(),
  },
  (t) => [
    primaryKey({ columns: [t.stuffType, t.companyId] }),
    foreignKey({ columns: [t.parentStuffType, t.companyId], foreignColumns: [t.stuffType, t.companyId] }),
  ],
)

/** Numbered from 1 in each company: the first one is where new commodities are kept. */
export const warehouse = pgTable(
  'warehouse',
  {
    storeId: integer().notNull(),
    companyId: companyId(),
    storeName: text().notNull(),
    storeAddress: words(),
    storeBzu: words(),
    ...listed(),
  },
  (t) => [primaryKey({ columns: [t.storeId, t.companyId] })],
)

/** The highest numbers of categories and warehouses that are gone. No other record gets them: phones go on sending what they hold. */
export const goneNumber = pgTable(
  'gone_number',
  {
    companyId: companyId(),
    kind: text().notNull(),
    highest: integer().notNull(),
  },
  (t) => [primaryKey({ columns: [t.companyId, t.kind] })],
)

/** For tables that name a category or a warehouse. */
export const inStuffType = (code: AnyPgColumn, companyId: AnyPgColumn) =>
  foreignKey({ columns: [code, companyId], foreignColumns: [stuffType.stuffType, stuffType.companyId] })
export const inWarehouse = (storeId: AnyPgColumn, companyId: AnyPgColumn) =>
  foreignKey({ columns: [storeId, companyId], foreignColumns: [warehouse.storeId, warehouse.companyId] })

/** Units of measure. */
export const jldw = pgTable(
  'jldw',
  {
    dmJldwId: ownId(),
    companyId: companyId(),
    jldwName: text().notNull(),
    ...listed(),
  },
  (t) => [index().on(t.companyId)],
)

export const jldwId = () => integer().references(() => jldw.dmJldwId)

/** A base unit and what up to two larger ones hold of it. */
export const jldwCombine = pgTable(
  'jldw_combine',
  {
    dmJldwCombineId: ownId(),
    companyId: companyId(),
    jldwCombineName: text().notNull(),
    jldw1: jldwId().notNull(),
    jldw2: jldwId(),
    jldw3: jldwId(),
    jldw1Rate: quantity().notNull().default('1'),
    jldw2Rate: quantity().notNull().default('1'),
    jldw3Rate: quantity().notNull().default('1'),
    ...listed(),
  },
  (t) => [index().on(t.companyId)],
)

/** What an attribute of a category can be: 红 for its first one, 颜色. */
export const stuffAssist = pgTable(
  'stuff_assist',
  {
    dmAssistId: ownId(),
    companyId: companyId(),
    assistName: text().notNull(),
    stuffType: integer().notNull(),
    stuffAssist: smallint().notNull(),
    ...listed(),
  },
  (t) => [inStuffType(t.stuffType, t.companyId), index().on(t.companyId, t.stuffType)],
)

export const assistId = () => integer().references(() => stuffAssist.dmAssistId)

export const feeType = pgTable(
  'fee_type',
  {
    dmFeeTypeId: ownId(),
    companyId: companyId(),
    feeTypeName: text().notNull(),
    ...listed(),
  },
  (t) => [index().on(t.companyId)],
)

/** What one of each unit costs when it is bought (`Cgdj`) and sold (`Xsdj`). */
const prices = () => ({
  stuffJldw1Cgdj: quantity(),
  stuffJldw1Xsdj: quantity(),
  stuffJldw2Cgdj: quantity(),
  stuffJldw2Xsdj: quantity(),
  stuffJldw3Cgdj: quantity(),
  stuffJldw3Xsdj: quantity(),
})

/** Commodities. */
export const stuff = pgTable(
  'stuff',
  {
    stuffId: ownId(),
    companyId: companyId(),
    /** Counts from 1 in each company. */
    stuffCode: integer().notNull(),
    stuffName: text().notNull(),
    stuffType: integer(),
    stuffSpec: words(),
    stuffWeight: quantity(),
    stuffCapacity: quantity(),
    stuffJldwCombine: integer().references(() => jldwCombine.dmJldwCombineId),
    stuffJldw1: jldwId(),
    ...prices(),
    isStuffAssist1: smallint().notNull().default(0),
    isStuffAssist2: smallint().notNull().default(0),
    isStuffAssist3: smallint().notNull().default(0),
    stuffStoreDefault: integer(),
    stuffSlyeAlertMin: quantity(),
    stuffSlyeAlertMax: quantity(),
    stuffBzu: words(),
    stuffPics: words(),
    isFavorite: smallint().notNull().default(0),
    /** Since when it is offered no more. */
    stoppedTime: timestamp({ withTimezone: true, mode: 'date' }),
    /** In small letters, what a keyword is looked for in: code, name and remark. The initials of the name are, too. */
    searchText: words(),
    ...listed(),
  },
  (t) => [
    inStuffType(t.stuffType, t.companyId),
    inWarehouse(t.stuffStoreDefault, t.companyId),
    unique().on(t.companyId, t.stuffCode),
    index().on(t.companyId, t.orderby.desc().nullsFirst(), t.stuffId),
    index().on(t.companyId, t.stuffType),
  ],
)

export const stuffId = () =>
  integer()
    .notNull()
    .references(() => stuff.stuffId)

/** The attributes in which one commodity is kept, such as 红_大, with prices of their own. */
export const assistCombine = pgTable(
  'assist_combine',
  {
    dmAssistCombineId: ownId(),
    companyId: companyId(),
    stuffId: integer()
      .notNull()
      .references(() => stuff.stuffId, { onDelete: 'cascade' }),
    assistCombineName: words(),
    dmAssistId1: assistId(),
    dmAssistId2: assistId(),
    dmAssistId3: assistId(),
    ...prices(),
    ...offered(),
  },
  (t) => [index().on(t.stuffId)],
)

export const assistCombineId = () => integer().references(() => assistCombine.dmAssistCombineId)
