/*
 * Declares the endpoints that query, read, number, create, change and remove the goods items of
 * one menu. Each handler gets the member with its checked body, takes goodsMenu and any id out of
 * it and passes the work on to the item functions, so rights and field formats are settled in the
 * declarations here. Creating asks for allOfMenu, while numbering, changing and removing ask for
 * anyOfMenu. Create and update share the optional itemFields, but both require goodsName.
 */
import { z } from 'zod'
import { findItem, itemPage, matchingItems } from '../../books/goods/itemRows'
import { changeItem, createItem, nextItemOrder, removeItem } from '../../books/goods/items'
import { post } from '../../http/endpoint'
import { id, onOrOff, orderNumber, pictures, quantityOrNone, reference, safeText, text, whole, yesOrNo } from '../../http/fields'
import { allOfMenu, anyOfMenu, goodsMenu, paging, plainText } from './fields'

const goodsId = id('物品')

/**
 * An empty name is refused with this message, on creation as on change.
 */
const goodsName = plainText('物品名称').refine(Boolean, '请输入物品名称')
/** What a change leaves out stays as it is. */
const itemFields = z
  .object({
    goodsType: reference('类别'),
    goodsSpec: plainText('规格型号'),
    goodsCgdj: quantityOrNone('采购单价'),
    goodsXsdj: quantityOrNone('销售单价'),
    goodsJldw: text('计量单位'),
    goodsSlyeAlert: quantityOrNone('库存预警'),
    goodsBzu: safeText('备注'),
    goodsPics: pictures,
  })
  .partial().shape

export const items = [
  post(
    '/api/goods/query',
    {
      transaction: false,
      body: {
        goodsMenu,
        isAvailable: yesOrNo('是否启用', '1'),
        keyWord: text('关键字'),
        quantity: text('数量余额', 2),
        typeId: reference('类别'),
        ...paging,
      },
    },
    (member) => itemPage(member, member.body.goodsMenu, matchingItems(member.body), member.body),
  ),
  post('/api/goods/get-by-id', { body: { goodsMenu, goodsId } }, (member) => findItem(member, member.body.goodsMenu, member.body.goodsId)),
  post('/api/goods/get-max-code', { rights: anyOfMenu, body: { goodsMenu, step: whole('步长', { max: 1000, fallback: 1 }) } }, (member) =>
    nextItemOrder(member, member.body.goodsMenu, member.body.step),
  ),
  post('/api/goods/create', { rights: allOfMenu, body: { ...itemFields, goodsMenu, goodsName } }, async (member) => {
    const { goodsMenu, ...fields } = member.body
    return { goodsId: await createItem(member, goodsMenu, fields) }
  }),
  post(
    '/api/goods/update',
    {
      rights: anyOfMenu,
      unread: ['goodsSlye'],
      body: {
        ...itemFields,
        goodsMenu,
        goodsId,
        goodsName,
        orderBy: orderNumber().optional(),
        isAvailable: onOrOff().optional(),
      },
    },
    (member) => {
      // The body says orderBy and isAvailable where changeItem takes orderby and isAvalible, so
      // both are renamed here; when the client leaves them out, they are passed on as undefined.
      const { goodsMenu, goodsId, orderBy: orderby, isAvailable: isAvalible, ...fields } = member.body
      return changeItem(member, goodsMenu, goodsId, { ...fields, orderby, isAvalible })
    },
  ),
  post('/api/goods/remove', { rights: anyOfMenu, body: { goodsMenu, goodsId } }, (member) =>
    removeItem(member, member.body.goodsMenu, member.body.goodsId),
  ),
]
