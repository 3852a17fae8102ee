/*
 * Serves the records of goods that come in or go out: lists, a single record with its lines, the
 * next code, and creating, changing and removing. The routes work out the rights they ask for from
 * goodsMenu in the body, and the two that write also from the direction. Those two share the inout
 * fields, check the counted quantities before they write, and use written to turn the body into
 * arguments.
 */
import { z } from 'zod'
import { goodsCodes } from '@/utils/goodsRights'
import { goodsInoutFilterFields, matchingGoodsInouts, matchingLines } from '../../books/goods/filter'
import { asDocument, asFlow, goodsInoutPage, goodsInoutRow, goodsInoutWithLines, linePage } from '../../books/goods/inoutRows'
import { changeGoodsInout, createGoodsInout, nextGoodsInoutCode, removeGoodsInout } from '../../books/goods/inouts'
import { needGoodsCounted } from '../../books/goods/moved'
import { post } from '../../http/endpoint'
import {
  amount,
  day,
  direction,
  id,
  optionalAmount,
  optionalId,
  pictures,
  quantityOrNone,
  reference,
  rows,
  safeText,
  text,
  whole,
} from '../../http/fields'
import { anyOfMenu, goodsMenu, paging, plainText } from './fields'

const mainId = id('出入库记录')
/**
 * The refine turns down a missing side, so the exclamation mark merely tells TypeScript what is
 * already settled.
 */
const inOrOut = direction.refine(Boolean, '请选择入库或领用').transform((side) => side!)

/**
 * An empty amount becomes an explicit null, while a 0 stays 0, as ?? replaces nothing but null and
 * undefined.
 */
const amountOrNone = (label: string) => optionalAmount(label).transform((value) => value ?? null)

/**
 * Several fields turn empty input into a fixed value. For sendgoodsStatus, '' becomes null, '0'
 * becomes 0 and '-1' becomes -1, while '2' is refused. sendgoodsIsShowJe refuses less: whatever is
 * neither '0' nor '1' counts as '2'.
 */
const inout = {
  goodsMenu,
  inOrOut,
  inoutRq: day('业务日期'),
  inoutZy: safeText('备注'),
  mainYhje: amountOrNone('优惠金额'),
  mainYsje: amountOrNone('预收金额'),
  dmPartnerId: reference('对方单位'),
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
  employeeId: reference('经办人'),
  dmMoneyRateId: reference('货币单位'),
  mainPics: pictures.transform((value) => value ?? ''),
  /** Empty: nobody has said. */
  sendgoodsStatus: z
    .preprocess((value) => String(value ?? ''), z.string().regex(/^(-?1|0)?$/, '是否送货不正确'))
    .transform((value) => (value === '' ? null : Number(value))),
  sendgoodsIsShowJe: text('送货单显示', 1).transform((value) => (value === '0' || value === '1' ? value : '2')),
  sendgoodsLinkmanId: reference('联系人'),
  sendgoodsLinkmanName: safeText('联系人'),
  sendgoodsLinkmanTel: safeText('联系电话'),
  sendgoodsLinkmanAddress: safeText('送货地址'),
  detailList: rows('物品', {
    goodsId: reference('物品'),
    inoutId: optionalId('明细'),
    goodsName: plainText('物品名称'),
    goodsSpec: plainText('规格型号'),
    goodsType: reference('类别'),
    goodsJldw: text('计量单位'),
    goodsCgdj: quantityOrNone('采购单价'),
    goodsXsdj: quantityOrNone('销售单价'),
    inoutSl: amount('数量', 4),
    inoutZy: safeText('备注'),
    createOrUpdateGoodsWhenIn: whole('物品', { max: 2, fallback: 0 }),
  }),
}

/** What the user was asked by. */
const counted = rows('数量', { goodsId: id('物品'), sl: amount('数量', 4) })

/**
 * Gives the arguments in the order in which createGoodsInout and changeGoodsInout take them; as
 * const makes it a tuple, so it can be spread into a call. Whatever isn't named here ends up in
 * fields, so callers take counted and mainId out first.
 */
function written({ goodsMenu, inOrOut, detailList = [], ...fields }: z.infer<z.ZodObject<typeof inout>>) {
  return [goodsMenu, inOrOut, fields, detailList] as const
}

const query = { goodsMenu, ...goodsInoutFilterFields, ...paging }

export const inouts = [
  post(
    '/api/goods-inout/query',
    { rights: anyOfMenu, transaction: false, body: { ...query, inoutListStyle: text('显示方式', 6) } },
    (member) => {
      const { body } = member
      // 'detail' lists single lines, and any other style lists whole records. goodsName stands
      // after the spread so that the name on the line wins over one from asDocument.
      return body.inoutListStyle === 'detail'
        ? linePage(member, body.goodsMenu, matchingLines(body), body, (row) => ({ ...asDocument(row), goodsName: row.line.goodsName }))
        : goodsInoutPage(member, body.goodsMenu, matchingGoodsInouts(body), body)
    },
  ),
  post(
    '/api/goods-inout/query-from-external',
    { rights: anyOfMenu, transaction: false, unread: ['inoutListStyle'], body: query },
    (member) => linePage(member, member.body.goodsMenu, matchingLines(member.body), member.body, asFlow),
  ),
  post('/api/goods-inout/get-all-by-id', { rights: anyOfMenu, body: { goodsMenu, mainId } }, (member) =>
    goodsInoutWithLines(member, member.body.goodsMenu, member.body.mainId),
  ),
  post(
    '/api/goods-inout/get-max-main-code',
    {
      // The code is asked for ahead of a new record, so this passes the numbers that creating uses
      // for either direction, 3 and 6.
      rights: ({ goodsMenu }) => goodsCodes(goodsMenu, 1, 3, 6),
      body: { goodsMenu, inOrOut, step: whole('步长', { max: 1000, fallback: 1 }) },
    },
    async (member) => String(await nextGoodsInoutCode(member, member.body.goodsMenu, member.body.inOrOut, member.body.step)),
  ),
  post(
    '/api/goods-inout/create',
    {
      rights: ({ goodsMenu, inOrOut }) => goodsCodes(goodsMenu, 1, inOrOut === 1 ? 3 : 6),
      unread: ['employeeName'],
      body: { ...inout, counted },
    },
    async (member) => {
      const { counted, ...body } = member.body
      await needGoodsCounted(member, counted)
      // The innermost call runs first: the record is created, and its result then serves to read
      // the row for the answer.
      return { inoutMain: await goodsInoutRow(member, body.goodsMenu, await createGoodsInout(member, ...written(body))) }
    },
  ),
  post(
    '/api/goods-inout/update',
    {
      rights: ({ goodsMenu, inOrOut }) => goodsCodes(goodsMenu, 1, inOrOut === 1 ? 4 : 7),
      unread: ['employeeName'],
      body: { ...inout, counted, mainId },
    },
    async (member) => {
      const { mainId, counted, ...body } = member.body
      // Comes before the change, so that a failure here leaves the record as it was.
      await needGoodsCounted(member, counted)
      return changeGoodsInout(member, mainId, ...written(body))
    },
  ),
  post('/api/goods-inout/remove', { rights: ({ goodsMenu }) => goodsCodes(goodsMenu, 1, 5, 8), body: { goodsMenu, mainId } }, (member) =>
    removeGoodsInout(member, member.body.goodsMenu, member.body.mainId),
  ),
]
