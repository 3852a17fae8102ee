import { eq } from 'drizzle-orm'
import { goodsItem } from '../../db/goods'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { createRecord, nextOrder, removeRecord, updateRecord } from '../masterData/records'
import { takeBooksTurn } from '../records/turn'
import { needGoodsType } from './categories'
import { itemScope } from './held'
import { unitsOf } from './menus'

/** An item as its form gives it. Its balance follows from its documents alone. */
export type ItemFields = Pick<typeof goodsItem.$inferInsert, 'goodsName'> &
  Partial<
    Pick<
      typeof goodsItem.$inferInsert,
      | 'goodsType'
      | 'goodsSpec'
      | 'goodsCgdj'
      | 'goodsXsdj'
      | 'goodsJldw'
      | 'goodsSlyeAlert'
      | 'goodsBzu'
      | 'goodsPics'
      | 'orderby'
      | 'isAvalible'
    >
  >

/** A unit that has left the menu's list stays with the items that have it. */
async function needUnit(member: Member, menu: number, unit: string | undefined, before?: string) {
  if (unit && unit !== before && !(await unitsOf(member, menu)).includes(unit)) refuse('所选的计量单位不存在，请重新选择')
}

/** The order number that puts an item before all others of its menu. */
export const nextItemOrder = ({ tx, company }: Member, menu: number, step = 1) =>
  nextOrder(tx, 'goodsItem', company.companyId, step, eq(goodsItem.goodsMenu, menu))

export async function createItem(member: Member, menu: number, fields: ItemFields) {
  await takeBooksTurn(member)
  await needGoodsType(member, menu, fields.goodsType)
  await needUnit(member, menu, fields.goodsJldw)
  return createRecord(member, 'goodsItem', { ...fields, goodsMenu: menu, orderby: await nextItemOrder(member, menu) })
}

/** What isn't given stays as it is. */
export async function changeItem(member: Member, menu: number, goodsId: number, fields: Partial<ItemFields>) {
  await takeBooksTurn(member)
  const before = await itemScope(menu).holdForChange(member, goodsId)
  if (fields.goodsType !== before.goodsType) await needGoodsType(member, menu, fields.goodsType)
  await needUnit(member, menu, fields.goodsJldw, before.goodsJldw)
  await updateRecord(member, 'goodsItem', goodsId, fields)
}

export async function removeItem(member: Member, menu: number, goodsId: number) {
  await takeBooksTurn(member)
  await itemScope(menu).holdForChange(member, goodsId)
  await removeRecord(member, 'goodsItem', goodsId)
}
