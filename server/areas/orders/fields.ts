/*
 * Holds the field rules shared by the requests that save orders and stock documents. The head
 * fields are built for either one by putting its prefix before the names that differ, while
 * partner, project and delivery fields are called the same in both. Discounts that aren't given
 * become '0', so later sums needn't deal with null.
 */
import type { StuffKind } from '@/api/orders'
import { amount, day, flag, id, onOrOff, optionalAmount, pictures, reference, safeText, text } from '../../http/fields'
import { prefixed } from '../../books/orders/kinds'

/** What requests about orders and stock documents carry. */

const orNone = (label: string, decimals = 2) => optionalAmount(label, decimals).transform((value) => value ?? '0')

/** What both have, under the names of one of them. */
export const paperFields = <Prefix extends 'stuffOrder' | 'stuffInout'>(prefix: Prefix) => ({
  ...prefixed(prefix, {
    rq: day('日期'),
    zy: text('备注', 200),
    pics: pictures.transform((value) => value ?? ''),
    yhrate: orNone('优惠率', 4),
    yhje: orNone('优惠金额'),
  }),
  dmPartnerId: reference('对方单位'),
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
  employeeId: reference('经办人'),
  dmSalesmanId: reference('业务员'),
  sendstuffStatus: onOrOff(),
  sendstuffLinkmanName: safeText('联系人'),
  sendstuffLinkmanTel: safeText('手机号', 11),
  sendstuffLinkmanAddress: safeText('收货地址'),
})

export const lineFields = {
  stuffId: id('商品'),
  stuffName: text('商品名称'),
  assistCombineId: reference('属性'),
  stuffJldw: id('单位'),
  stuffDj: amount('单价', 4),
  stuffSl: amount('数量', 4),
  stuffYhrate: orNone('优惠率', 4),
}

/**
 * The check runs before the cast, so what comes out is one of the given codes. Each endpoint
 * passes the codes it takes.
 */
export const kindAmong = (codes: readonly StuffKind[]) =>
  text('单据类型', 2)
    .refine((type) => codes.includes(type as StuffKind), '单据类型不正确')
    .transform((type) => type as StuffKind)

/** Documents are made of several orders at once. */
export const mostLines = 1000

/**
 * Requests send a flag; the handlers get 1 or 0.
 */
export const spStatus = flag().transform((isAudited) => (isAudited ? 1 : 0))
