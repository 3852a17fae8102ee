/*
 * Defines the endpoints for stock quantities and their opening values. A stock row is named by
 * warehouse, goods, attribute combination and unit together, and the handlers pass these four on
 * as one place. Creating and changing an opening also pass the remaining fields separately; the
 * work itself is done by the functions of the quantities book.
 */
import { z } from 'zod'
import { changeOpening, createOpening, quantityAt, refreshStock, removeOpening, stockOf, stockPage } from '../../books/stock/quantities'
import { post } from '../../http/endpoint'
import { flag, id, optionalId, quantityOrNone } from '../../http/fields'
import { paging, startOf } from '../catalogue/fields'

/** What names a row of the stock. */
const place = {
  storeId: id('仓库'),
  stuffId: id('商品'),
  assistCombineId: optionalId('辅助属性组合'),
  stuffJldw: id('计量单位'),
}

/**
 * The partial makes all four fields optional, so a request may carry just the ones it sets. Its
 * shape is taken so that it can be spread next to place.
 */
const opening = z
  .object({
    initStuffSlye: quantityOrNone('初期数量'),
    initStuffCgdj: quantityOrNone('采购单价'),
    stuffSlyeAlertMin: quantityOrNone('最低预警'),
    stuffSlyeAlertMax: quantityOrNone('最高预警'),
  })
  .partial().shape

export const quantities = [
  post('/api/stuff/list-stuff-store-ye', { body: { stuffId: place.stuffId } }, (member) => stockOf(member, member.body.stuffId)),
  post('/api/stuff/create-stuff-store-ye', { body: { ...place, ...opening } }, (member) => {
    // Splits the flat body: the four names say which row is meant, and whatever remains is the
    // opening data.
    const { storeId, stuffId, assistCombineId, stuffJldw, ...fields } = member.body
    return createOpening(member, { storeId, stuffId, assistCombineId, stuffJldw }, fields)
  }),
  post('/api/stuff/update-stuff-store-ye', { body: { ...place, ...opening } }, (member) => {
    const { storeId, stuffId, assistCombineId, stuffJldw, ...fields } = member.body
    return changeOpening(member, { storeId, stuffId, assistCombineId, stuffJldw }, fields)
  }),
  post(
    '/api/stuff/query-stuff-stock',
    {
      transaction: false,
      body: {
        stuffType: optionalId('商品类别'),
        storeId: optionalId('仓库'),
        stuffId: optionalId('商品'),
        stuffJldwCombine: optionalId('单位组合'),
        isStocked: flag(),
        ...paging,
      },
    },
    (member) => stockPage(member, { ...member.body, ...startOf(member.body) }),
  ),
  post('/api/stuff/remove-stuff-store-ye', { body: place }, (member) => removeOpening(member, member.body)),
  post('/api/stuff/refresh-stuff-slye', { body: place }, (member) => refreshStock(member, member.body)),
  post('/api/stuff/get-stuff-slye', { body: place }, (member) => quantityAt(member, member.body)),
]
