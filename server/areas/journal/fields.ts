import { z } from 'zod'
import { userFields } from '../../books/config/userFields'
import { amount, day, direction, flag, id, month, optionalAmount, optionalId, pictures, reference, rows, text } from '../../http/fields'

/** What requests of the journal carry. */

export const balanceId = id('日记账记录')

const ofLine = {
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
  dmSalermanId: reference('业务员'),
  balanceHwId: reference('货物'),
  balanceSl: optionalAmount('数量', 4).transform((value) => value ?? null),
  balanceDj: optionalAmount('单价', 4).transform((value) => value ?? null),
  reportYearMonth: month(),
}

export const entryFields = {
  balanceIncPay: direction,
  balanceRq: day('交易日期'),
  balanceJe: amount('交易金额'),
  balanceCode: text('记账编号', 30),
  /** What a payment is for can be longer than what the forms let people type. */
  balanceZy: text('摘要', 500),
  dmBalanceKmId: reference('收支科目'),
  dmPartnerId: reference('对方单位'),
  employeeId: reference('经办人'),
  ...ofLine,
  reportYearMonthShow: flag().transform(Number),
  ysyfBj: flag().transform(Number),
  /** Sent by the forms that show the whole entry. */
  isMultiDetail: flag().optional(),
  multiProjectJson: rows('归属项目', { dmProjectId: id('归属项目'), balanceProjectJe: amount('项目金额') }),
  multiDetailJson: rows('明细', {
    ...ofLine,
    mxh: optionalId('明细').transform((value) => value || undefined),
    dmBalanceKmId: id('明细的科目'),
    balanceJe: amount('明细金额'),
    balanceZy: text('明细备注'),
  }),
  balancePicsJson: pictures,
  ...userFields,
}

export type EntryBody = z.infer<z.ZodObject<typeof entryFields>>
