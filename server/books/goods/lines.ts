import { and, eq, inArray } from 'drizzle-orm'
import { Exact } from '@/utils/decimals'
import { goodsItem, type goodsInoutDetail } from '../../db/goods'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { isOn } from '../config/documents'
import { changeItem, createItem, type ItemFields } from './items'
import { menuSection } from './menus'

type Line = typeof goodsInoutDetail.$inferSelect
type Item = typeof goodsItem.$inferSelect

/** What becomes of a line's item: it stays as it is, the line brings a new one, or changes it. */
const renaming = { none: 0, create: 1, update: 2 } as const

/** A line as the forms give it. `inoutId` names one that is there already. */
export interface GoodsLineFields extends Pick<
  ItemFields,
  'goodsName' | 'goodsSpec' | 'goodsType' | 'goodsCgdj' | 'goodsXsdj' | 'goodsJldw'
> {
  goodsId: number | null
  inoutId?: number
  inoutSl: string
  inoutZy: string
  createOrUpdateGoodsWhenIn?: number
}

const itemsOf = ({ tx, company }: Member, menu: number, ids: number[]) =>
  tx
    .select()
    .from(goodsItem)
    .where(and(inArray(goodsItem.goodsId, ids), eq(goodsItem.companyId, company.companyId), eq(goodsItem.goodsMenu, menu)))

/** An item that is just the same is taken instead of a second one. */
async function sameItem({ tx, company }: Member, menu: number, { goodsName, goodsSpec, goodsType, goodsJldw }: ItemFields) {
  const found = await tx
    .select()
    .from(goodsItem)
    .where(
      and(
        eq(goodsItem.companyId, company.companyId),
        eq(goodsItem.goodsMenu, menu),
        eq(goodsItem.isAvalible, 1),
        eq(goodsItem.goodsName, goodsName),
      ),
    )
    .orderBy(goodsItem.goodsId)
  return found.find(
    (item) => item.goodsSpec === (goodsSpec ?? '') && item.goodsType === (goodsType || null) && item.goodsJldw === (goodsJldw ?? ''),
  )?.goodsId
}

/** The item of a line that was typed, once it is there as the line says. */
async function typedItem(member: Member, menu: number, line: GoodsLineFields): Promise<number | null> {
  const { createOrUpdateGoodsWhenIn: change, goodsId, goodsName, goodsSpec, goodsType, goodsCgdj, goodsXsdj, goodsJldw } = line
  if (!change) return goodsId
  const fields = { goodsName: goodsName || refuse('请输入物品名称'), goodsSpec, goodsType, goodsCgdj, goodsXsdj, goodsJldw }
  if (change === renaming.create) return (await sameItem(member, menu, fields)) ?? createItem(member, menu, fields)
  // A form without categories, or whose item has a unit that is no longer offered, has nothing to say about them.
  if (goodsId) await changeItem(member, menu, goodsId, { ...fields, goodsType: goodsType || undefined, goodsJldw: goodsJldw || undefined })
  return goodsId
}

/** The items of the lines, in their order, after what the lines change of them. */
export async function itemsOfLines(member: Member, menu: number, inOrOut: 1 | -1, lines: GoodsLineFields[]): Promise<Item[]> {
  if (lines.some((line) => line.createOrUpdateGoodsWhenIn)) {
    const { create_or_update_goods_when_in } = await menuSection(member.tx, member.company.companyId, menu)
    if (inOrOut !== 1 || !isOn(create_or_update_goods_when_in)) refuse('登记时不能修改物品，请先在物品管理中修改')
  }
  const ids: (number | null)[] = []
  for (const line of lines) ids.push(await typedItem(member, menu, line))
  const found = new Map((await itemsOf(member, menu, ids.filter(Boolean) as number[])).map((item) => [item.goodsId, item]))
  return ids.map((id) => found.get(id ?? 0) ?? refuse('所选的物品不存在，请重新选择'))
}

/** A line as it is stored. What it says of its item is the item's own; an old line keeps its unit and what was in stock then. */
export function storedLine(line: GoodsLineFields, item: Item, before?: Line) {
  const { goodsId, goodsName, goodsSpec, goodsType, goodsJldw, goodsSlye } = item
  const then = before?.goodsId === goodsId ? { goodsJldw: before.goodsJldw, goodsSlye: before.goodsSlye } : { goodsJldw, goodsSlye }
  return {
    goodsId,
    goodsName,
    goodsSpec,
    goodsType,
    ...then,
    inoutId: line.inoutId || undefined,
    goodsCgdj: line.goodsCgdj,
    goodsXsdj: line.goodsXsdj,
    inoutSl: line.inoutSl,
    // Each line is rounded, so that what is added up is what is shown.
    goodsJe: new Exact(line.goodsXsdj || 0).times(line.inoutSl).toFixed(2),
    inoutZy: line.inoutZy,
  }
}

const longestSummary = 80

/** "A4纸 5包、订书机 1个", with as many items as there is room for. */
export function summaryOf(lines: Pick<Line, 'goodsName' | 'goodsJldw' | 'inoutSl'>[]) {
  const items = lines.map(({ goodsName, goodsJldw, inoutSl }) => `${goodsName} ${Number(inoutSl)}${goodsJldw}`)
  const whole = items.join('、')
  if (whole.length <= longestSummary) return whole
  while (items.length > 1 && items.join('、').length > longestSummary - 1) items.pop()
  return `${items.join('、').slice(0, longestSummary - 1)}等`
}
