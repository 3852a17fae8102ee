/*
 * Declares the endpoints that search, read, create, change and remove commodities. The field rules
 * are put together once and spread into the bodies of create and update, so both accept the same
 * things. Handlers split a body into the plain fields and the list of attribute combinations,
 * which the books take as separate arguments. Search turns its body into a filter, a page and the
 * wish to have the combinations with it.
 */
import { z } from 'zod'
import { removeRecord } from '../../books/masterData/records'
import { changeStuff, createStuff } from '../../books/catalogue/stuff'
import { matchingStuff, stuffPage, stuffRow } from '../../books/catalogue/stuffRows'
import { post } from '../../http/endpoint'
import { chosen, flag, id, onOrOff, optionalDay, optionalId, pictures, quantityOrNone, reference, rows, text } from '../../http/fields'
import { needed, paging, placeFields, startOf } from './fields'
import { highestOrder } from './lists'

const price = quantityOrNone('单价')
/**
 * Spread into the commodity and into each of its combinations, so both carry the same six prices.
 */
const prices = {
  stuffJldw1Cgdj: price,
  stuffJldw1Xsdj: price,
  stuffJldw2Cgdj: price,
  stuffJldw2Xsdj: price,
  stuffJldw3Cgdj: price,
  stuffJldw3Xsdj: price,
}

const value = reference('辅助属性')
/**
 * Kept as a bare shape because it is spread into the rows of `dmAssistCombineList`, next to the
 * optional id. All of it may be missing, so a row can consist of an id alone or of attribute
 * values alone.
 */
const combination = z
  .object({
    assistCombineName: text('组合名称', 500),
    dmAssistId1: value,
    dmAssistId2: value,
    dmAssistId3: value,
    ...prices,
    ...placeFields,
  })
  .partial().shape

/**
 * Kept out of `stuffFields` because it is required for a new commodity but optional in a change.
 */
const stuffName = needed('请输入商品名称')
/** What a change leaves out stays as it is. */
const stuffFields = z
  .object({
    stuffType: reference('商品类别'),
    stuffSpec: text('规格型号', 500),
    stuffWeight: quantityOrNone('单位重量'),
    stuffCapacity: quantityOrNone('单位体积'),
    stuffJldwCombine: reference('单位组合'),
    stuffJldw1: reference('计量单位'),
    ...prices,
    isStuffAssist1: onOrOff(),
    isStuffAssist2: onOrOff(),
    isStuffAssist3: onOrOff(),
    stuffStoreDefault: reference('默认仓库'),
    stuffSlyeAlertMin: quantityOrNone('最低预警'),
    stuffSlyeAlertMax: quantityOrNone('最高预警'),
    stuffBzu: text('备注', 500),
    stuffPics: pictures.transform((value) => value ?? ''),
    isFavorite: onOrOff(),
    ...placeFields,
  })
  .partial()
  .extend({
    dmAssistCombineList: rows('辅助属性组合', { dmAssistCombineId: optionalId('辅助属性组合'), ...combination }),
  }).shape

const stuffId = id('商品')

/** Empty: both. The app also asks for -1, which finds nothing. */
const asked = (label: string) =>
  text(label, 2)
    .refine((value) => /^(-?1|0)?$/.test(value), `${label}不正确`)
    .transform((value) => (value === '' ? undefined : Number(value)))

export const commodities = [
  post(
    '/api/stuff/query-stuff',
    {
      transaction: false,
      body: {
        stuffType: optionalId('商品类别'),
        stuffBzu: text('商品名称'),
        beginRq: optionalDay('开始日期'),
        endRq: optionalDay('结束日期'),
        createUserId: chosen('记账人'),
        isFavorite: asked('是否常用'),
        isAvailable: asked('是否启用'),
        isQueryDmAssistCombineList: flag(),
        ...paging,
      },
    },
    (member) => {
      // The search text arrives under the name of the note field, yet it is matched as a keyword.
      // `startOf` reads the original body, since a page may begin at `startLimit` or at
      // `nextIndex`.
      const { stuffBzu: keyword, isQueryDmAssistCombineList, ...filter } = member.body
      return stuffPage(member, matchingStuff(member, { ...filter, keyword }), startOf(member.body), isQueryDmAssistCombineList)
    },
  ),
  post('/api/stuff/get-stuff-by-id', { body: { stuffId } }, (member) => stuffRow(member, member.body.stuffId)),
  post('/api/stuff/get-max-stuff-orderby', {}, highestOrder('stuff')),
  post(
    '/api/stuff/create-stuff',
    { unread: ['stuffId', 'stuffCode', 'parentStuffType', 'extOperable'], body: { ...stuffFields, stuffName } },
    async (member) => {
      // Answers with the id of the new commodity; the combinations go along as their own argument
      // so that they are made with it.
      const { dmAssistCombineList, ...fields } = member.body
      return { stuffId: await createStuff(member, fields, dmAssistCombineList) }
    },
  ),
  post(
    '/api/stuff/update-stuff',
    {
      unread: ['stuffCode', 'parentStuffType', 'extOperable'],
      body: { ...stuffFields, stuffName: stuffName.optional(), stuffId },
    },
    (member) => {
      // Inside this handler `stuffId` is the number from the request and hides the field rule of
      // the same name.
      const { stuffId, dmAssistCombineList, ...fields } = member.body
      return changeStuff(member, stuffId, fields, dmAssistCombineList)
    },
  ),
  post('/api/stuff/remove-stuff', { body: { stuffId } }, (member) => removeRecord(member, 'stuff', member.body.stuffId)),
]
