/*
 * Checks, creates and searches by categories of goods, which belong to a company and one of its
 * menus. The check and the creation look only among those of the member's company and menu;
 * inGoodsType merely builds a condition and leaves that limit to the query it is put in.
 */
import { and, eq, or, sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { goodsType } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { createRecord } from '../masterData/records'

const ofMenu = ({ company }: Member, menu: number) => and(eq(goodsType.companyId, company.companyId), eq(goodsType.goodsMenu, menu))

/** Refuses a category that is none of this menu's. Nothing stands for none. */
export async function needGoodsType(member: Member, menu: number, code: number | null | undefined) {
  // Both 0 and null pass without a query. A code of another menu or company counts as unknown.
  if (code && !(await member.tx.$count(goodsType, and(ofMenu(member, menu), eq(goodsType.goodsType, code)))))
    refuse('所选的类别不存在，请重新选择')
}

/** Categories stand in two levels. */
export async function createGoodsType(member: Member, goodsMenu: number, goodsTypeName: string, parentGoodsType: number | null) {
  if (parentGoodsType) {
    const [parent] = await member.tx
      .select()
      .from(goodsType)
      .where(and(ofMenu(member, goodsMenu), eq(goodsType.goodsType, parentGoodsType)))
    if (!parent) refuse('所选的上级类别不存在，请重新选择')
    // If 5 lies below 2, a new category may go below 2 but not below 5. inGoodsType relies on
    // this, as it looks just one step down.
    if (parent.parentGoodsType) refuse('物品类别只有两级')
  }
  return createRecord(member, 'goodsType', { goodsMenu, goodsTypeName, parentGoodsType })
}

/** A category stands for those below it, too. */
export const inGoodsType = (column: AnyPgColumn, code: number | null | undefined) =>
  code
    ? sql`${column} in (select ${goodsType.goodsType} from ${goodsType} where ${or(eq(goodsType.goodsType, code), eq(goodsType.parentGoodsType, code))})`
    : undefined
