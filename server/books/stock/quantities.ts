/*
 * Lists stock rows and keeps their opening figures: quantity, price and alert limits. A row is
 * found by its place, which stockAt turns into a condition. Creating, changing and removing an
 * opening first take the books' turn, then check, and only then write. None of them writes the
 * balance stuffSlye itself: after a creation or a change it is left to recountStock.
 */
import { and, asc, desc, eq, gt, sql, type SQL } from 'drizzle-orm'
import type { StuffStoreYe } from '@/api/stock'
import { Exact } from '@/utils/decimals'
import { assistCombine, stuff } from '../../db/catalogue'
import { stuffInout, stuffInoutDetail, stuffStoreYe } from '../../db/stock'
import { number, orNone, orNull } from '../../db/columns'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { needRecords } from '../masterData/records'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged } from '../records/unchanged'
import { needOpenWarehouses, recountStock, stockAt, type Place } from './index'
import { placed } from '../catalogue/lists'
import { inCategory } from '../catalogue/stuffRows'

/** What is in stock, by warehouse, commodity, combination of attributes and unit. */

const select = ({ tx, company }: Member, where: SQL | undefined) =>
  tx
    .select({
      stuffId: stuffStoreYe.stuffId,
      notDbStuffName: stuff.stuffName,
      notDbStuffCode: sql<string>`${stuff.stuffCode}::text`,
      storeId: stuffStoreYe.storeId,
      storeCode: sql<string>`${stuffStoreYe.storeId}::text`,
      assistCombineId: orNone(stuffStoreYe.assistCombineId),
      dmAssistId1: assistCombine.dmAssistId1,
      dmAssistId2: assistCombine.dmAssistId2,
      dmAssistId3: assistCombine.dmAssistId3,
      stuffJldw: stuffStoreYe.stuffJldw,
      initStuffSlye: orNull(stuffStoreYe.initStuffSlye),
      initStuffCgdj: orNull(stuffStoreYe.initStuffCgdj),
      stuffSlye: number(stuffStoreYe.stuffSlye),
      stuffSlyeAlertMin: orNull(stuffStoreYe.stuffSlyeAlertMin),
      stuffSlyeAlertMax: orNull(stuffStoreYe.stuffSlyeAlertMax),
      ...placed(stuffStoreYe),
    })
    .from(stuffStoreYe)
    .innerJoin(stuff, eq(stuff.stuffId, stuffStoreYe.stuffId))
    .leftJoin(assistCombine, eq(assistCombine.dmAssistCombineId, stuffStoreYe.assistCombineId))
    .where(and(eq(stuffStoreYe.companyId, company.companyId), where))

/**
 * The row id settles ties, so rows with equal orderby keep a fixed order. Rows without a
 * combination are included, with empty attribute ids, because select joins combinations from the
 * left.
 */
export const stockOf = (member: Member, stuffId: number): Promise<StuffStoreYe[]> =>
  select(member, eq(stuffStoreYe.stuffId, stuffId)).orderBy(desc(stuffStoreYe.orderby), asc(stuffStoreYe.storeYeId))

/**
 * What belongs to Page is split off in stockPage and handed to pageOf; the rest become conditions.
 */
interface Asked extends Page {
  stuffType?: number
  storeId?: number
  stuffId?: number
  stuffJldwCombine?: number
  /** Only where something is left. */
  isStocked?: boolean
}

export async function stockPage(member: Member, { stuffType, storeId, stuffId, stuffJldwCombine, isStocked, ...asked }: Asked) {
  // Drizzle's and() leaves out undefined conditions, so a filter that is missing or 0 narrows
  // nothing. With isStocked, negative balances are left out as well as zero.
  const where = and(
    inCategory(stuff.stuffType, member, stuffType),
    storeId ? eq(stuffStoreYe.storeId, storeId) : undefined,
    stuffId ? eq(stuffStoreYe.stuffId, stuffId) : undefined,
    stuffJldwCombine ? eq(stuff.stuffJldwCombine, stuffJldwCombine) : undefined,
    isStocked ? gt(stuffStoreYe.stuffSlye, '0') : undefined,
  )
  // One commodity can have several rows in one warehouse, by unit or combination. The row id at
  // the end keeps their order the same from page to page, so that none is shown twice or missed.
  const query = select(member, where).orderBy(
    desc(stuff.orderby),
    asc(stuff.stuffId),
    asc(stuffStoreYe.storeId),
    asc(stuffStoreYe.storeYeId),
  )
  return pageOf<StuffStoreYe>(query, asked)
}

/** How much there is; nothing where nothing has ever been. */
export async function quantityAt(member: Member, place: Place) {
  const [found] = await member.tx
    .select({ stuffSlye: number(stuffStoreYe.stuffSlye) })
    .from(stuffStoreYe)
    .where(stockAt(member, place))
  // A place without a row answers 0 and isn't refused, unlike in refreshStock.
  return { stuffSlye: found?.stuffSlye ?? 0 }
}

/** Refuses a row that names what isn't the company's, or a combination of another commodity. */
async function needPlace({ tx, company }: Member, { storeId, stuffId, assistCombineId, stuffJldw }: Place) {
  // This has to stay: the queries below look for combinations by commodity alone, not by company.
  await needRecords(tx, company.companyId, { warehouse: storeId, stuff: stuffId, jldw: stuffJldw })
  if (!assistCombineId) {
    // Documents name what it comes in, and would find none of this.
    const isVaried = await tx.$count(assistCombine, and(eq(assistCombine.stuffId, stuffId), eq(assistCombine.isAvailable, 1)))
    // Only available combinations make a choice necessary. A commodity whose combinations are all
    // out of use may have a row without one.
    return isVaried ? refuse('请选择辅助属性') : undefined
  }
  // The id alone would also accept a combination that belongs to another commodity.
  const isItsOwn = and(eq(assistCombine.dmAssistCombineId, assistCombineId), eq(assistCombine.stuffId, stuffId))
  if (!(await tx.$count(assistCombine, isItsOwn))) refuse('所选的辅助属性组合不存在，请重新选择')
}

/**
 * The balance is not among these, since it is derived and not entered.
 */
type Opening = Partial<
  Pick<typeof stuffStoreYe.$inferInsert, 'initStuffSlye' | 'initStuffCgdj' | 'stuffSlyeAlertMin' | 'stuffSlyeAlertMax'>
>

export async function createOpening(member: Member, place: Place, opening: Opening) {
  const { tx, company, userId } = member
  await takeBooksTurn(member)
  await needPlace(member, place)
  // An opening quantity is checked like a movement into the warehouse; none given counts as 0.
  await needOpenWarehouses(member, [{ ...place, stuffSl: opening.initStuffSlye ?? '0' }])
  // A row that exists already yields an empty list here. A unique violation would instead abort
  // the PostgreSQL transaction, and no later statement in it could run. A combination id of 0 is
  // stored as null, which is also how removeOpening compares it.
  const made = await tx
    .insert(stuffStoreYe)
    .values({
      ...place,
      ...opening,
      assistCombineId: place.assistCombineId || null,
      companyId: company.companyId,
      createUserId: userId,
      lastupdateUserId: userId,
    })
    .onConflictDoNothing()
    .returning({ id: stuffStoreYe.storeYeId })
  if (made.length === 0) refuse('已有该仓库的库存记录，请修改原记录。')
  // The insert wrote only the opening figures, so the balance has to be worked out now.
  await recountStock(member, place)
}

/**
 * Callers rely on this never returning: after it, holdOpening hands on a row that would otherwise
 * be undefined.
 */
const refuseUnknown = () => refuse('该库存记录不存在，请刷新后再试')

/**
 * The row is read only after the turn is taken, so needUnchanged judges the state that the
 * following write will meet.
 */
async function holdOpening(member: Member, place: Place) {
  await takeBooksTurn(member)
  const [before] = await member.tx.select().from(stuffStoreYe).where(stockAt(member, place))
  needUnchanged(member, before ?? refuseUnknown())
  return before
}

export async function changeOpening(member: Member, place: Place, opening: Opening) {
  const { initStuffSlye } = await holdOpening(member, place)
  // Only the difference counts as a movement: from 10 to 7 gives "-3.0000", and from null to 5
  // gives "5.0000".
  const added = new Exact(opening.initStuffSlye ?? 0).minus(initStuffSlye ?? 0)
  await needOpenWarehouses(member, [{ ...place, stuffSl: added.toFixed(4) }])
  // Only figures change here. The place serves as the condition and is never rewritten, so a row
  // can't move to another warehouse or unit.
  await member.tx
    .update(stuffStoreYe)
    .set({ ...opening, lastupdateUserId: member.userId, lastupdateTime: new Date() })
    .where(stockAt(member, place))
  await recountStock(member, place)
}

/** Only while no audited document has brought or taken any of it. */
export async function removeOpening(member: Member, place: Place) {
  const { tx, company } = member
  await holdOpening(member, place)
  // Joining on spStatus 1 leaves out documents that aren't audited. In SQL null = null isn't true,
  // so lines without a combination are found only by "is not distinct from"; the cast gives the
  // bare null a type. One hit is enough.
  const isMoved = await tx
    .select({ id: stuffInoutDetail.stuffInoutDetailId })
    .from(stuffInoutDetail)
    .innerJoin(stuffInout, and(eq(stuffInout.stuffInoutId, stuffInoutDetail.stuffInoutId), eq(stuffInout.spStatus, 1)))
    .where(
      and(
        eq(stuffInoutDetail.companyId, company.companyId),
        eq(stuffInoutDetail.stuffId, place.stuffId),
        eq(stuffInoutDetail.storeId, place.storeId),
        eq(stuffInoutDetail.stuffJldw, place.stuffJldw),
        sql`${stuffInoutDetail.assistCombineId} is not distinct from ${place.assistCombineId || null}::int`,
      ),
    )
    .limit(1)
  if (isMoved.length) refuse('该库存已有出入库记录，不能删除')
  // Deleting nothing is no error in SQL, so the returned ids tell whether a row really went.
  const found = await tx.delete(stuffStoreYe).where(stockAt(member, place)).returning({ id: stuffStoreYe.storeYeId })
  if (found.length === 0) refuseUnknown()
}

/** Adds up anew what there is in one place. */
export async function refreshStock(member: Member, place: Place) {
  // A place without a row is refused before any recount.
  if (!(await member.tx.$count(stuffStoreYe, stockAt(member, place)))) refuseUnknown()
  await recountStock(member, place)
}
