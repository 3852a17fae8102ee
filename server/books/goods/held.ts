import { eq } from 'drizzle-orm'
import { goodsInoutMain, goodsItem } from '../../db/goods'
import { dataScope } from '../records/dataScope'
import { menuSection } from './menus'

/** Everybody sees all items of a menu, for they are what documents are made of; the menu may limit who changes them. */
export const itemScope = (menu: number) =>
  dataScope(goodsItem, {
    id: goodsItem.goodsId,
    label: '物品',
    only: eq(goodsItem.goodsMenu, menu),
    switches: async ({ tx, company }) => ({ edit_self: (await menuSection(tx, company.companyId, menu)).edit_self }),
  })

/** Of its documents the menu may also limit who sees them. */
export const goodsInoutScope = (menu: number) =>
  dataScope(goodsInoutMain, {
    id: goodsInoutMain.mainId,
    label: '出入库记录',
    only: eq(goodsInoutMain.goodsMenu, menu),
    switches: ({ tx, company }) => menuSection(tx, company.companyId, menu),
  })
