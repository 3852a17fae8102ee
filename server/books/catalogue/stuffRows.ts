/*
 * Finds commodities and shapes them for the app. Callers build a condition with `matchingStuff`
 * and hand it to `stuffPage`, or ask `stuffRow` for a single one; both run through `select`, which
 * adds the company condition and the joins that `fields` depends on. The attribute combinations
 * are read by a second query in `combined`, so they don't multiply the commodity rows.
 */
import { and, asc, desc, eq, inArray, isNull, or, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { AssistCombine, Stuff, UnitPrices } from '@/api/catalogue'
import { assistCombine, jldwCombine, stuff, stuffType } from '../../db/catalogue'
import { orNone, orNull, shownTime } from '../../db/columns'
import { allRead, holdingWords, onDays } from '../../db/filters'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { placed } from './lists'

/**
 * Commodities and their attribute combinations have price columns of the same names, so one helper
 * serves both tables.
 */
const prices = (table: Record<keyof UnitPrices, AnyPgColumn>) => ({
  stuffJldw1Cgdj: orNull(table.stuffJldw1Cgdj),
  stuffJldw1Xsdj: orNull(table.stuffJldw1Xsdj),
  stuffJldw2Cgdj: orNull(table.stuffJldw2Cgdj),
  stuffJldw2Xsdj: orNull(table.stuffJldw2Xsdj),
  stuffJldw3Cgdj: orNull(table.stuffJldw3Cgdj),
  stuffJldw3Xsdj: orNull(table.stuffJldw3Xsdj),
})

/**
 * Some of these columns belong to `stuffType` and `jldwCombine`, so they can only be selected
 * where both tables are joined, as in `select`.
 */
const fields = {
  stuffId: stuff.stuffId,
  stuffCode: sql<string>`${stuff.stuffCode}::text`,
  stuffName: stuff.stuffName,
  stuffType: stuff.stuffType,
  parentStuffType: orNone(stuffType.parentStuffType),
  stuffSpec: stuff.stuffSpec,
  stuffWeight: orNull(stuff.stuffWeight),
  stuffCapacity: orNull(stuff.stuffCapacity),
  stuffJldwCombine: stuff.stuffJldwCombine,
  // A combination that gets other units takes its commodities along.
  stuffJldw1: sql<number | null>`coalesce(${jldwCombine.jldw1}, ${stuff.stuffJldw1})`,
  ...prices(stuff),
  isStuffAssist1: stuff.isStuffAssist1,
  isStuffAssist2: stuff.isStuffAssist2,
  isStuffAssist3: stuff.isStuffAssist3,
  stuffStoreDefault: stuff.stuffStoreDefault,
  stuffSlyeAlertMin: orNull(stuff.stuffSlyeAlertMin),
  stuffSlyeAlertMax: orNull(stuff.stuffSlyeAlertMax),
  stuffBzu: stuff.stuffBzu,
  stuffPics: stuff.stuffPics,
  isAvailable: stuff.isAvailable,
  isFavorite: stuff.isFavorite,
  ...placed(stuff),
}

interface StuffFilter {
  /** With what is below it. */
  stuffType?: number
  keyword?: string
  /** Commodities that were offered at some time of these days. */
  beginRq?: string
  /**
   * This day limits when a commodity was created, while `beginRq` limits when it was stopped. For
   * days 10 to 20, one created on day 5 and stopped on day 12 matches; one stopped on day 8
   * doesn't.
   */
  endRq?: string
  /**
   * An empty list sets no condition, just like a missing one.
   */
  createUserId?: number[]
  /**
   * Here and in `isAvailable`, 0 is a real filter value; only `undefined` leaves the condition
   * out.
   */
  isFavorite?: number
  isAvailable?: number
}

/**
 * Looking one level down is enough because categories stand in two levels. If 15 and 18 have
 * parent 12, asking for 12 finds commodities in 12, 15 and 18, and asking for 15 finds those in 15
 * alone.
 */
export const inCategory = (column: AnyPgColumn, { company }: Member, code?: number) => {
  // An `undefined` condition is skipped by `and`, so no category, or 0, means no restriction.
  if (!code) return undefined
  const own = eq(stuffType.companyId, company.companyId)
  return sql`${column} in (select ${stuffType.stuffType} from ${stuffType} where ${and(own, or(eq(stuffType.stuffType, code), eq(stuffType.parentStuffType, code)))})`
}

export const matchingStuff = (
  member: Member,
  { keyword, beginRq, endRq, createUserId = [], stuffType: category, isFavorite, isAvailable, ...rest }: StuffFilter,
) =>
  and(
    inCategory(stuff.stuffType, member, category),
    holdingWords(sql`concat_ws(' ', ${stuff.searchText}, ${stuff.firstSpell})`, keyword),
    onDays(stuff.createTime, undefined, endRq),
    beginRq ? or(isNull(stuff.stoppedTime), onDays(stuff.stoppedTime, beginRq)) : undefined,
    createUserId.length ? inArray(stuff.createUserId, createUserId) : undefined,
    isFavorite === undefined ? undefined : eq(stuff.isFavorite, isFavorite),
    isAvailable === undefined ? undefined : eq(stuff.isAvailable, isAvailable),
    allRead(rest),
  )

/**
 * Left joins keep commodities that have no category or no unit combination. The company condition
 * is added here, so the `where` of a caller needn't carry it.
 */
const select = ({ tx, company }: Member, where: SQL | undefined) =>
  tx
    .select(fields)
    .from(stuff)
    .leftJoin(stuffType, and(eq(stuffType.stuffType, stuff.stuffType), eq(stuffType.companyId, stuff.companyId)))
    .leftJoin(jldwCombine, eq(jldwCombine.dmJldwCombineId, stuff.stuffJldwCombine))
    .where(and(eq(stuff.companyId, company.companyId), where))
    .orderBy(desc(stuff.orderby), asc(stuff.stuffId))

export async function stuffPage(member: Member, where: SQL | undefined, asked: Page, withCombinations: boolean) {
  const page = await pageOf<Stuff>(select(member, where), asked, withCombinations ? [assistCombine.stuffId] : [])
  // Only the rows of this page are completed, not everything that matches.
  return withCombinations ? { ...page, data: await combined(member, page.data) } : page
}

export async function stuffRow(member: Member, stuffId: number): Promise<Stuff> {
  // An id of another company finds no row here and is refused like one that doesn't exist.
  const [found] = await combined(member, await select(member, eq(stuff.stuffId, stuffId)))
  return found ?? refuse('该商品不存在，请刷新后再试')
}

/** Adds what each commodity comes in. */
async function combined({ tx }: Member, found: Stuff[]): Promise<Stuff[]> {
  // With no commodities there is nothing to look up, and the second query is spared.
  if (found.length === 0) return found
  // One query serves all the rows. It has no company condition of its own and relies on `found`
  // having come from `select`.
  const combinations: AssistCombine[] = await tx
    .select({
      dmAssistCombineId: assistCombine.dmAssistCombineId,
      companyId: assistCombine.companyId,
      stuffId: assistCombine.stuffId,
      assistCombineName: assistCombine.assistCombineName,
      dmAssistId1: assistCombine.dmAssistId1,
      dmAssistId2: assistCombine.dmAssistId2,
      dmAssistId3: assistCombine.dmAssistId3,
      ...prices(assistCombine),
      isAvailable: assistCombine.isAvailable,
      orderby: assistCombine.orderby,
      createTime: shownTime(assistCombine.createTime),
      updateTime: shownTime(assistCombine.lastupdateTime),
      updateUserId: assistCombine.lastupdateUserId,
    })
    .from(assistCombine)
    .where(
      inArray(
        assistCombine.stuffId,
        found.map(({ stuffId }) => stuffId),
      ),
    )
    .orderBy(desc(assistCombine.orderby), asc(assistCombine.dmAssistCombineId))
  // Filtering keeps the order of the query, and a commodity without combinations gets an empty
  // list.
  return found.map((row) => ({ ...row, dmAssistCombineList: combinations.filter(({ stuffId }) => stuffId === row.stuffId) }))
}
