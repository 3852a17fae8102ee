/*
 * Reads the catalogue's descriptive lists for one company, each with a single query. The queries
 * share their common columns through `listed`, which builds on `placed`, and their sorting through
 * `inOrder`. None of them filters on `isAvailable`, so a caller that wants only offered records
 * has to look at that column itself.
 */
import { and, asc, desc, eq, sql } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { FeeType, Jldw, JldwCombine, StuffAssist, StuffType, Warehouse } from '@/api/catalogue'
import { feeType, jldw, jldwCombine, stuffAssist, stuffType, warehouse } from '../../db/catalogue'
import { number, orNone, shownTime } from '../../db/columns'
import type { Member } from '../../http/access'

/** The lists that describe commodities, as the app gets them: whole, stopped records included, the highest order number first. */

type Placed = Record<'companyId' | 'orderby' | 'lastupdateTime', AnyPgColumn>

/** Every member may change what is in the catalogue. */
export const placed = ({ companyId, orderby, lastupdateTime }: Placed) => ({
  companyId: sql<number>`${companyId}`,
  orderby: sql<number>`${orderby}`,
  extOperable: sql<boolean>`true`,
  lastupdateTime: shownTime(lastupdateTime),
})

/**
 * The columns a table must have to be spread into a select through `listed`; `inOrder` needs only
 * those of `Placed`.
 */
type Listed = Placed & Record<'isAvailable' | 'firstSpell', AnyPgColumn>

/**
 * The type given to `sql` is a promise to the compiler and converts nothing at run time, so it has
 * to agree with what the driver returns for the column.
 */
const listed = (table: Listed) => ({
  ...placed(table),
  isAvailable: sql<number>`${table.isAvailable}`,
  firstSpell: sql<string>`${table.firstSpell}`,
})

/**
 * The id settles ties and keeps the order the same from one read to the next: of ids 8 and 3 with
 * the same `orderby`, 3 comes first.
 */
const inOrder = ({ orderby }: Placed, id: AnyPgColumn) => [desc(orderby), asc(id)]

/**
 * The category table is joined to itself, so the parent's side needs a name of its own in the
 * query.
 */
const parent = alias(stuffType, 'parent_type')

/**
 * The left join keeps top-level categories, which find no parent row and get an empty parent name.
 * The join also compares companies, so a name is never taken from another company's category.
 */
export const stuffTypes = ({ tx, company }: Member): Promise<StuffType[]> =>
  tx
    .select({
      stuffType: stuffType.stuffType,
      parentStuffType: orNone(stuffType.parentStuffType),
      parentStuffTypeName: sql<string>`coalesce(${parent.stuffTypeName}, '')`,
      stuffTypeName: stuffType.stuffTypeName,
      nameStuffAssist1: stuffType.nameStuffAssist1,
      nameStuffAssist2: stuffType.nameStuffAssist2,
      nameStuffAssist3: stuffType.nameStuffAssist3,
      ...listed(stuffType),
    })
    .from(stuffType)
    .leftJoin(parent, and(eq(parent.stuffType, stuffType.parentStuffType), eq(parent.companyId, stuffType.companyId)))
    .where(eq(stuffType.companyId, company.companyId))
    .orderBy(...inOrder(stuffType, stuffType.stuffType))

/**
 * There is no separate code to select: `storeCode` is the id written as text.
 */
export const warehouses = ({ tx, company }: Member): Promise<Warehouse[]> =>
  tx
    .select({
      storeId: warehouse.storeId,
      storeCode: sql<string>`${warehouse.storeId}::text`,
      storeName: warehouse.storeName,
      storeAddress: warehouse.storeAddress,
      storeBzu: warehouse.storeBzu,
      ...listed(warehouse),
    })
    .from(warehouse)
    .where(eq(warehouse.companyId, company.companyId))
    .orderBy(...inOrder(warehouse, warehouse.storeId))

export const units = ({ tx, company }: Member): Promise<Jldw[]> =>
  tx
    .select({ dmJldwId: jldw.dmJldwId, jldwName: jldw.jldwName, ...listed(jldw) })
    .from(jldw)
    .where(eq(jldw.companyId, company.companyId))
    .orderBy(...inOrder(jldw, jldw.dmJldwId))

/**
 * Gives the units by id and the combination by its stored name, with no join to `jldw`. A renamed
 * unit therefore shows in the name only because `changeUnit` rewrites `jldwCombineName`.
 */
export const unitCombinations = ({ tx, company }: Member): Promise<JldwCombine[]> =>
  tx
    .select({
      dmJldwCombineId: jldwCombine.dmJldwCombineId,
      jldwCombineName: jldwCombine.jldwCombineName,
      jldw1: jldwCombine.jldw1,
      jldw2: jldwCombine.jldw2,
      jldw3: jldwCombine.jldw3,
      jldw1Rate: number(jldwCombine.jldw1Rate),
      jldw2Rate: number(jldwCombine.jldw2Rate),
      jldw3Rate: number(jldwCombine.jldw3Rate),
      ...listed(jldwCombine),
    })
    .from(jldwCombine)
    .where(eq(jldwCombine.companyId, company.companyId))
    .orderBy(...inOrder(jldwCombine, jldwCombine.dmJldwCombineId))

/**
 * The inner `stuffAssist` is a column of the table of the same name; its `sql` type narrows it to
 * the values the app knows, without checking them.
 */
export const attributes = ({ tx, company }: Member): Promise<StuffAssist[]> =>
  tx
    .select({
      dmAssistId: stuffAssist.dmAssistId,
      assistName: stuffAssist.assistName,
      stuffType: stuffAssist.stuffType,
      stuffAssist: sql<StuffAssist['stuffAssist']>`${stuffAssist.stuffAssist}`,
      ...listed(stuffAssist),
    })
    .from(stuffAssist)
    .where(eq(stuffAssist.companyId, company.companyId))
    .orderBy(...inOrder(stuffAssist, stuffAssist.dmAssistId))

export const feeTypes = ({ tx, company }: Member): Promise<FeeType[]> =>
  tx
    .select({ dmFeeTypeId: feeType.dmFeeTypeId, feeTypeName: feeType.feeTypeName, ...listed(feeType) })
    .from(feeType)
    .where(eq(feeType.companyId, company.companyId))
    .orderBy(...inOrder(feeType, feeType.dmFeeTypeId))
