/*
 * Turns the fixed groups of rights and a company's goods menu settings into one flat list of
 * rights, plus the type names in the order shown.
 */
import { rightsByType, rightsOfMenu, type RightCode } from '@/utils/rights'
import { goodsMenus } from '../config/defaults'
import { isOn, type Config } from '../config/documents'

interface Right {
  code: RightCode
  name: string
  type: string
}

type Group = readonly [type: string, rights: readonly (readonly [RightCode, string])[]]

/** What a company's roles can hold. Each further goods menu in use adds a type named after it. */
export function rightsFor(goods: Config<'ccc_goods_menu_jsons'>) {
  // The first menu is left out, as its rights are in the fixed group 物品管理.
  const furtherMenus = goodsMenus.slice(1).flatMap((menu): Group[] => {
    const { is_avalible, title } = goods[`menu_${menu}`] ?? {}
    return isOn(is_avalible) ? [[`${title}管理`, rightsOfMenu(menu)]] : []
  })
  const groups = Object.entries(rightsByType).flatMap((group): Group[] => (group[0] === '物品管理' ? [group, ...furtherMenus] : [group]))
  // Two menus with the same title share one type name, but the rights of both stay.
  return {
    rightTypes: [...new Set(groups.map(([type]) => type))],
    rights: groups.flatMap(([type, rights]) => rights.map(([code, name]): Right => ({ code, name, type }))),
  }
}
