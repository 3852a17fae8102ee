/*
 * Answers with the title and the on or off state of the goods menus, as the company's
 * configuration has them.
 */
import type { GoodsMenu } from '@/api/goods'
import { configDefaults, goodsMenus } from '../books/config/defaults'
import { isOn, readConfig } from '../books/config/documents'
import { post } from '../http/endpoint'

const defaults = configDefaults.ccc_goods_menu_jsons.document

export const goods = [
  post('/api/goods/get-goods-menu', {}, async ({ tx, company }): Promise<Record<string, GoodsMenu>> => {
    const config = await readConfig(tx, company.companyId, 'ccc_goods_menu_jsons')
    return Object.fromEntries(
      goodsMenus.map((menu) => {
        // A menu missing from the configuration counts as an empty one, so its title falls back to
        // the default.
        const { title = '', is_avalible } = config[`menu_${menu}`] ?? {}
        return [menu, { title: String(title) || defaults[`menu_${menu}`].title, is_avalible: Number(isOn(is_avalible)) }]
      }),
    )
  }),
]
