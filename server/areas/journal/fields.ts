import { z, type ZodRawShape } from 'zod'
import type { IncPay } from '@/api/journal'
import { amount, day, flag, id, ids, optionalAmount, optionalDay, optionalId, text } from '../../http/fields'

/** What requests of the journal carry. */

export const balanceId = id('日记账记录')

const named = (label: string) => optionalId(label).transform((value) => value || null)

const month = (label = '账期') =>
  z.preprocess(
    (value) => (value ? String(value) : undefined),
    z
      .string()
      .regex(/^\d{4}-(0[1-9]|1[0-2])$/, `${label}不正确`)
      .optional(),
  )

const direction = z.preprocess(
  (value) => value || undefined,
  z.coerce
    .number()
    .refine((value) => Math.abs(value) === 1, '收支方向不正确')
    .transform((value) => value as IncPay)
    .optional(),
)

/** What a text of JSON holds; what is no JSON stays as it is, and is refused by its shape. */
function parsed(value: unknown): unknown {
  if (!value) return undefined
  try {
    return JSON.parse(String(value))
  } catch {
    return value
  }
}

/** An object whose members are rows, in the order of their keys. */
const rows = <Shape extends ZodRawShape>(label: string, shape: Shape) =>
  z.preprocess(
    (value) => {
      const found = parsed(value)
      return typeof found === 'object' && found ? Object.values(found) : found
    },
    z
      .array(z.object(shape), { error: `${label}不正确` })
      .max(300, `${label}最多300行`)
      .optional(),
  )

const ofLine = {
  dmProjectId: named('归属项目'),
  dmDeptId: named('归属部门'),
  dmSalermanId: named('业务员'),
  balanceHwId: named('货物'),
  balanceSl: optionalAmount('数量', 4).transform((value) => value ?? null),
  balanceDj: optionalAmount('单价', 4).transform((value) => value ?? null),
  reportYearMonth: month(),
}

export const pictures = z.preprocess(
  parsed,
  z
    .object(
      { pics: z.array(z.object({ code: text('票据'), name: text('票据'), remark: text('票据说明') })).max(50, '票据最多50张') },
      { error: '票据不正确' },
    )
    .transform((value) => (value.pics.length ? JSON.stringify(value) : ''))
    .optional(),
)

const userField = text('自定义字段')

export const entryFields = {
  balanceIncPay: direction,
  balanceRq: day('交易日期'),
  balanceJe: amount('交易金额'),
  balanceCode: text('记账编号', 30),
  balanceZy: text('摘要'),
  dmBalanceKmId: named('收支科目'),
  dmPartnerId: named('对方单位'),
  employeeId: named('经办人'),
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
  userField1: userField,
  userField2: userField,
  userField3: userField,
  userField4: userField,
  userField5: userField,
}

export type EntryBody = z.infer<z.ZodObject<typeof entryFields>>

/** What the journal is searched by, here and in the lists of other areas. */
export const filterFields = {
  balanceRqOrCreateRq: text('日期类型', 2),
  beginBalanceRq: optionalDay('开始日期'),
  endBalanceRq: optionalDay('结束日期'),
  beginReportYearMonth: month(),
  endReportYearMonth: month(),
  accountId: ids('账户'),
  dmBalanceKmId: ids('收支科目'),
  dmPartnerId: ids('对方单位'),
  dmProjectId: ids('项目'),
  dmDeptId: ids('部门'),
  employeeId: ids('经办人'),
  dmSalermanId: ids('业务员'),
  balanceHwId: ids('货物'),
  createUserId: ids('记账人'),
  balanceZy: text('关键字'),
  balanceIncPay: direction,
  beginBalanceJe: optionalAmount('最低金额'),
  endBalanceJe: optionalAmount('最高金额'),
  beginBalanceSl: optionalAmount('最低数量', 4),
  endBalanceSl: optionalAmount('最高数量', 4),
  beginBalanceDj: optionalAmount('最低单价', 4),
  endBalanceDj: optionalAmount('最高单价', 4),
  ysyfBj: text('预收预付', 1).transform((value) => (value === '' ? undefined : Number(value === '1'))),
  isOrderByDesc: text('排序', 5),
}
