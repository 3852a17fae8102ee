import { z } from 'zod'
import type { IncPay } from '@/api/journal'
import { userFields } from '../../books/config/userFields'
import { yuanId } from '../../db/masterData'
import { amount, day, flag, id, month, optionalAmount, optionalDay, optionalId, pictures, reference, text } from '../../http/fields'

/** What requests about receivables and payables carry. */

export const shouldIncPayId = id('应收应付账')

/** 1 or -1. */
export const side = z.preprocess(
  (value) => Number(Array.isArray(value) ? value.at(-1) : value),
  z.union([z.literal(1), z.literal(-1)], { error: '请选择应收或应付' }),
) as z.ZodType<IncPay>

const deduction = (label: string) => optionalAmount(label).transform((value) => value ?? '0')

export const deductionFields = {
  mdlt: deduction('抹掉零头'),
  ksxf: deduction('扣手续费'),
  qtfy: deduction('其他费用'),
  /** A merged record has the notes of all that it was made of. */
  qtsm: text('其他说明', 2000),
}

/** What the forms send of a write-off, of an advance, too. */
export const writeOffFields = {
  cancelJe: amount('核销金额').refine((value) => Number(value) !== 0, '核销金额不能为空'),
  dmMoneyRateId: optionalId('货币单位').transform((value) => value || yuanId),
  cancelRq: day('核销日期'),
  /** Made with another record, it is called by the whole summary of that. */
  ywTitle: text('业务标题', 600),
  cancelBz: text('业务备注'),
  cancelPics: pictures.transform((value) => value ?? ''),
}

/** The balance of the receivable, payable or advance that its user has seen. */
export const seenYe = optionalAmount('余额')

const detail = {
  dmSalermanId: reference('业务员'),
  balanceHwId: reference('货物'),
  balanceSl: optionalAmount('数量', 4).transform((value) => value ?? null),
  balanceDj: optionalAmount('单价', 4).transform((value) => value ?? null),
  reportYearMonth: month().transform((value) => value ?? null),
}
export const detailKeys = Object.keys(detail) as (keyof typeof detail)[]

export const debtFields = {
  shouldIncPay: side,
  ywjyRq: day('业务日期'),
  shouldRq: optionalDay('应收应付日期').transform((value) => value ?? null),
  shouldJe: amount('金额'),
  shouldCode: text('编号', 30),
  shouldZy: text('摘要'),
  dmBalanceKmId: reference('科目'),
  dmPartnerId: reference('对方单位'),
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
  employeeId: reference('经办人'),
  dmMoneyRateId: optionalId('货币单位'),
  createUserId: optionalId('记账人'),
  ...detail,
  /** Sent by the forms that show salesman, goods and period, too. */
  reportYearMonthShow: flag().optional(),
  shouldPics: pictures,
  ...userFields,
}

export type DebtBody = z.infer<z.ZodObject<typeof debtFields>>
