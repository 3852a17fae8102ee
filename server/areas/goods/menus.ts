/*
 * Declares the endpoints for the settings around goods: which menus a company has, its stored
 * goods configuration, a further unit of measure and a new category. The two readers take no body
 * fields, while the two writers name the goodsMenu they act on and the rights they need.
 */
import { right } from '@/utils/rightNames'
import { readDocument } from '../../books/config/documents'
import { createGoodsType } from '../../books/goods/categories'
import { addUnit, companyMenus } from '../../books/goods/menus'
import { post } from '../../http/endpoint'
import { reference, requiredText } from '../../http/fields'
import { anyOfMenu, goodsMenu, plainText } from './fields'

export const menus = [
  post('/api/goods/get-goods-menu', {}, companyMenus),
  post('/api/goods/get-config', {}, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_goods_menu_jsons'),
  })),
  post(
    '/api/goods/add-jldw',
    { rights: anyOfMenu, body: { goodsMenu, goodsJldw: plainText('计量单位').refine(Boolean, '计量单位不能为空') } },
    (member) => addUnit(member, member.body.goodsMenu, member.body.goodsJldw),
  ),
  post(
    '/api/goods/goods-type-create',
    { rights: [right.settings], body: { goodsMenu, typeName: requiredText('类别名称'), parentTypeId: reference('上级类别') } },
    async (member) => {
      // Nothing is returned, so a client reads the category list to learn the new id.
      const { goodsMenu, typeName, parentTypeId } = member.body
      await createGoodsType(member, goodsMenu, typeName, parentTypeId)
    },
  ),
]
