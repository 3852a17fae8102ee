/*
 * Finds the goods items of one menu and turns them into the rows that the client gets, as a page
 * or one at a time. Both ways share one query and one mapping, so a single item looks just as it
 * does in the list. What the member may read comes from the item scope and is added to the
 * condition here. The filter builder knows neither company nor menu, so its condition isn't enough
 * without that scope.
 */
import { and, desc, eq, gt, lte, sql, type SQL } from 'drizzle-orm'
import type { GoodsItem } from '@/api/goods'
import { orNone } from '../../db/columns'
import { allRead, holdingWords } from '../../db/filters'
import { goodsInoutMain, goodsItem } from '../../db/goods'
import { goodsType } from '../../db/masterData'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { timeText } from '../../time'
import { inGoodsType } from './categories'
import { itemScope } from './held'

interface Asked {
  isAvailable?: boolean
  keyWord?: string
  quantity?: string
  typeId?: number | null
}

/**
 * The choices overlap: 5 in stock with an alert of 5 is found by 1 and by -1. Without an alert, an
 * item is running out at 0 or less. A key that isn't here gives undefined, which and() leaves out.
 */
const quantities: Record<string, SQL> = {
  1: gt(goodsItem.goodsSlye, '0'),
  0: lte(goodsItem.goodsSlye, '0'),
  // Running out.
  '-1': sql`${goodsItem.goodsSlye} <= coalesce(${goodsItem.goodsSlyeAlert}, 0)`,
}

const { goodsName, goodsSpec, goodsBzu, firstSpell } = goodsItem

/**
 * Only undefined lifts the first filter: false is a choice of its own and looks for 0. A field
 * that Asked gains and that isn't taken out by name lands in rest and goes to allRead.
 */
export const matchingItems = ({ isAvailable, keyWord, quantity = '', typeId, ...rest }: Asked) =>
  and(
    isAvailable === undefined ? undefined : eq(goodsItem.isAvalible, Number(isAvailable)),
    holdingWords(sql`lower(concat_ws(' ', ${goodsName}, ${goodsSpec}, ${goodsBzu}, ${firstSpell}))`, keyWord),
    quantities[quantity],
    inGoodsType(goodsItem.goodsType, typeId),
    allRead(rest),
  )

/**
 * Number(null) is 0, so without the check a price that was never set would be shown as 0.
 */
const numberOrNone = (value: string | null) => (value === null ? null : Number(value))

/**
 * A missing category becomes 0, while unset prices and alerts stay null. Where the join found no
 * last document, lastOut is null and so are all fields taken from it.
 */
export const itemRow = (
  item: typeof goodsItem.$inferSelect,
  parentGoodsType: number,
  lastOut: typeof goodsInoutMain.$inferSelect | null,
): GoodsItem => ({
  goodsId: item.goodsId,
  companyId: item.companyId,
  goodsMenu: item.goodsMenu,
  goodsName: item.goodsName,
  goodsType: item.goodsType ?? 0,
  parentGoodsType,
  goodsSpec: item.goodsSpec,
  goodsCgdj: numberOrNone(item.goodsCgdj),
  goodsXsdj: numberOrNone(item.goodsXsdj),
  goodsJldw: item.goodsJldw,
  goodsSlye: Number(item.goodsSlye),
  goodsSlyeAlert: numberOrNone(item.goodsSlyeAlert),
  goodsBzu: item.goodsBzu,
  goodsPics: item.goodsPics,
  orderby: item.orderby,
  isAvalible: item.isAvalible as 0 | 1,
  firstSpell: item.firstSpell,
  lastOutDmPartnerId: lastOut?.dmPartnerId ?? null,
  lastOutDmProjectId: lastOut?.dmProjectId ?? null,
  lastOutDmDeptId: lastOut?.dmDeptId ?? null,
  lastOutEmployeeId: lastOut?.employeeId ?? null,
  lastOutRq: lastOut?.inoutRq ?? null,
  isMultiProject: false,
  createUserid: item.createUserId,
  createTime: timeText(item.createTime),
  lastupdateUserId: item.lastupdateUserId,
  lastupdate_userId: item.lastupdateUserId,
  lastupdate_time: timeText(item.lastupdateTime),
})

/** With the category above theirs and the document by which they were handed out last. */
const select = ({ tx }: Member, where: SQL | undefined) =>
  tx
    .select({ item: goodsItem, parentGoodsType: orNone(goodsType.parentGoodsType), lastOut: goodsInoutMain })
    .from(goodsItem)
    .leftJoin(goodsType, eq(goodsType.goodsType, goodsItem.goodsType))
    .leftJoin(goodsInoutMain, eq(goodsInoutMain.mainId, goodsItem.lastOutMainId))
    .where(where)
    .orderBy(desc(goodsItem.orderby), desc(goodsItem.goodsId))

const shown = ({ item, parentGoodsType, lastOut }: Awaited<ReturnType<typeof select>>[number]) => itemRow(item, parentGoodsType, lastOut)

export async function itemPage(member: Member, menu: number, where: SQL | undefined, asked: Page) {
  const { readable } = await itemScope(menu).of(member)
  const { data, ...more } = await pageOf(select(member, and(readable, where)), asked)
  return { data: data.map(shown), ...more }
}

/**
 * An item that the member may not read gives no row, just like one that doesn't exist, so both end
 * in the same refusal.
 */
export async function findItem(member: Member, menu: number, goodsId: number) {
  const scope = itemScope(menu)
  const { readable } = await scope.of(member)
  const [found] = await select(member, and(readable, eq(goodsItem.goodsId, goodsId)))
  return found ? shown(found) : scope.refuseUnknown()
}
