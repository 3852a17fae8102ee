import { index, integer, pgTable, unique } from 'drizzle-orm/pg-core'
import { assistCombineId, inWarehouse, jldwId, stuffId, unpinned } from './catalogue'
import { authorship, ownId, quantity } from './columns'
import { lineColumns, lineIndexes, paperColumns, paperIndexes, stuffOrderDetail } from './orders'
import { companyId, whereSet } from './references'

/** What is in stock of commodities, and the documents by which they come into warehouses and leave them. `books/stock` writes both. */

/** Documents of stock. Audited ones count in what is there. */
export const stuffInout = pgTable('stuff_inout', { stuffInoutId: ownId(), ...paperColumns(), storeId: integer() }, (t) => [
  inWarehouse(t.storeId, t.companyId),
  index().on(t.companyId, t.rq, t.stuffInoutId),
  ...paperIndexes('stuff_inout', t, t.stuffInoutId),
])

export const stuffInoutDetail = pgTable(
  'stuff_inout_detail',
  {
    stuffInoutDetailId: ownId(),
    stuffInoutId: integer()
      .notNull()
      .references(() => stuffInout.stuffInoutId, { onDelete: 'cascade' }),
    ...lineColumns(),
    storeId: integer().notNull(),
    /** The line of an order that it fulfils. */
    stuffOrderDetailId: integer().references(() => stuffOrderDetail.stuffOrderDetailId),
  },
  (t) => [
    inWarehouse(t.storeId, t.companyId),
    index().on(t.stuffInoutId),
    index().on(t.storeId, t.companyId),
    whereSet(t.stuffOrderDetailId),
    ...lineIndexes(t),
  ],
)

/** What is in stock of a commodity, by warehouse, attributes and unit. Units are never converted into each other. */
export const stuffStoreYe = pgTable(
  'stuff_store_ye',
  {
    storeYeId: ownId(),
    companyId: companyId(),
    stuffId: stuffId(),
    storeId: integer().notNull(),
    assistCombineId: assistCombineId(),
    stuffJldw: jldwId().notNull(),
    /** When the books were opened: how much there was, and what one of it had cost. */
    initStuffSlye: quantity(),
    initStuffCgdj: quantity(),
    /** What there is now: the opening quantity and what has come in, less what has gone out. */
    stuffSlye: quantity().notNull().default('0'),
    stuffSlyeAlertMin: quantity(),
    stuffSlyeAlertMax: quantity(),
    orderby: integer().notNull().default(unpinned),
    ...authorship(),
  },
  (t) => [
    inWarehouse(t.storeId, t.companyId),
    unique('stuff_store_ye_row').on(t.stuffId, t.storeId, t.assistCombineId, t.stuffJldw).nullsNotDistinct(),
    index().on(t.companyId, t.storeId),
  ],
)
