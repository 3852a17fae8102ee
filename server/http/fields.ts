import { z, type ZodRawShape } from 'zod'
import { unfitting, validateUtil } from '@/utils/validateUtil'
import { ArrivingFile } from '../adapters/fileStore'
import { needFewItems } from './forms'
import { isKnownPassword } from './knownPasswords'

/**
 * What the fields of a request may hold. Forms send texts, so numbers and switches are read from them;
 * the label names the field in the refusal.
 */

const bad = (label: string) => `${label}不正确`

z.config({ customError: () => '提交的内容不正确' })

/** Halves of characters and the character 0: the database can't store them. */
const unstorable = /[\0\p{Surrogate}]/u

/**
 * Whether it is a text, a number, a switch or nothing; with levels, also lists and objects of these, nested no deeper.
 * An object with a `toString` of its own would break whatever takes it for a text.
 */
export const isPlain = (value: unknown, levels = 0): boolean =>
  typeof value === 'object' && value !== null
    ? levels > 0 && Object.entries(value).every(([key, item]) => !(key in Object.prototype) && isPlain(key) && isPlain(item, levels - 1))
    : !unstorable.test(String(value))

/** The last of several values. */
const single = (value: unknown): unknown => (Array.isArray(value) ? value.at(-1) : value)
const orNothing = (value: unknown) => (value === '' || value == null ? undefined : single(value))

/** What a note holds. */
export const mostText = 126

export const text = (label: string, max = mostText) =>
  z.preprocess(
    (value) => single(value) ?? '',
    z
      .string({ error: bad(label) })
      .trim()
      .max(max, `${label}不能超过${max}个字`),
  )

export const requiredText = (label: string, max = 126) =>
  z.preprocess(
    (value) => single(value) ?? '',
    z
      .string({ error: bad(label) })
      .trim()
      .min(1, `${label}不能为空`)
      .max(max, `${label}不能超过${max}个字`),
  )

const safe =
  (pattern: RegExp) =>
  (label: string, max = 126) =>
    text(label, max).refine((value) => pattern.test(value), {
      error: ({ input }) => unfitting(String(input), `${label}有不合规的字符`, pattern),
    })

/** A text that the forms accept too: no markup, no control characters. */
export const safeText = safe(validateUtil.safeText)
export const safeName = safe(validateUtil.safeName)

export const id = (label = '记录') =>
  z.preprocess(
    orNothing,
    z.coerce
      .number({ error: bad(label) })
      .int(bad(label))
      .min(1, bad(label))
      .max(2147483647, bad(label)),
  )

/** 0 or empty: none. */
export const optionalId = (label = '记录') =>
  z.preprocess(
    (value) => orNothing(value) ?? 0,
    z.coerce
      .number({ error: bad(label) })
      .int(bad(label))
      .min(0, bad(label))
      .max(2147483647, bad(label)),
  )

/** Names another record or none. */
export const reference = (label: string) => optionalId(label).transform((value) => value || null)

const mostIds = 2000

/** Ids as repeated keys or joined by commas. None given means none; with `min` 0 one of them can stand for records that name nothing. */
export const ids = (label = '记录', min = 1) =>
  z.preprocess(
    (value) => {
      const list = value == null ? [] : Array.isArray(value) ? value : String(value).split(/[,;]/, mostIds + 1)
      return list.filter((item) => item !== '')
    },
    z
      .array(
        z.coerce
          .number({ error: bad(label) })
          .int(bad(label))
          .min(min, bad(label))
          .max(2147483647, bad(label)),
      )
      .max(mostIds, `一次最多${mostIds}条${label}`),
  )

/** Ids of records by the id of a user, `{ "7": [1, 2] }`, read as pairs. */
export const idsByUser = (label = '记录') =>
  z.preprocess(
    (value) => (typeof value === 'object' && value && !Array.isArray(value) ? Object.entries(value) : undefined),
    z.array(z.tuple([id('成员'), ids(label)])).max(2000, `一次最多2000名成员`),
  )

/** The keys of records that go along with a corrected one. */
export const along = text('一并修改的记录', 100_000).transform((value) => value.split(','))

/** For filters: 0 filters nothing, like an empty list. */
export const chosen = (label: string) => ids(label, 0).transform((list) => list.filter(Boolean))

export const whole = (label: string, { min = 0, max = 2147483647, fallback }: { min?: number; max?: number; fallback?: number } = {}) =>
  z.preprocess(
    (value) => orNothing(value) ?? fallback,
    z.coerce
      .number({ error: bad(label) })
      .int(bad(label))
      .min(min, bad(label))
      .max(max, bad(label)),
  )

/** A switch: on for 1 and true, in whatever way a form writes them. */
export const flag = () => z.preprocess((value) => ['1', 'true'].includes(String(single(value))), z.boolean())

/** For filters: an empty text asks for both, while a request without the field gets the usual ones. */
export const yesOrNo = (label: string, usual: '' | '0' | '1' = '') =>
  z
    .preprocess((value) => (value === undefined ? usual : value), text(label, 1))
    .transform((value) => (value === '' ? undefined : value === '1'))

/** A switch, stored as 1 or 0. */
export const onOrOff = () => flag().transform(Number)

const noOrder = '排序号必须是整数，最多9位'

export const orderNumber = () => z.preprocess((value) => String(value || 0), z.string().regex(/^-?\d{1,9}$/, noOrder)).transform(Number)

/** An amount stays a text, so that no cent is lost on its way to the database. ".5" and "5." are typed, too. */
export const amount = (label = '金额', decimals = 2) =>
  z.preprocess(
    (value) =>
      String(orNothing(value) ?? '')
        .replace(/^-?(?=\.\d)/, '$&0')
        .replace(/(\d)\.$/, '$1'),
    z
      .string()
      .min(1, `${label}不能为空`)
      .regex(/^-?\d+(\.\d+)?$/, bad(label))
      .regex(new RegExp(`^-?\\d+(\\.\\d{1,${decimals}})?$`), `${label}最多${decimals}位小数`)
      .regex(/^-?\d{0,13}(\D|$)/, `${label}太大了`),
  )

export const optionalAmount = (label = '金额', decimals = 2) => z.preprocess(orNothing, amount(label, decimals).optional())

/** Whoever picks a record that is used for something else is told so, and may go on. */
export const agreed = { isForce: flag(), usedJe: optionalAmount('已核销金额') }

/** A quantity or price. Empty: none. */
export const quantityOrNone = (label: string) => optionalAmount(label, 4).transform((value) => value ?? null)

const isDay = (value: string) => {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(value)?.map(Number) ?? []
  return year >= 1900 && month >= 1 && month <= 12 && day >= 1 && day <= new Date(year, month, 0).getDate()
}

export const day = (label = '日期') => z.preprocess((value) => String(orNothing(value) ?? ''), z.string().refine(isDay, bad(label)))

export const optionalDay = (label = '日期') => z.preprocess(orNothing, day(label).optional())

/** Whether money comes in (1) or goes out (-1). */
export const direction = z.preprocess(
  (value) => value || undefined,
  z.coerce
    .number()
    .refine((value) => Math.abs(value) === 1, '收支方向不正确')
    .transform((value) => value as 1 | -1)
    .optional(),
)

/** "2026-01", or nothing. */
export const month = (label = '账期') =>
  z.preprocess(
    orNothing,
    z
      .string({ error: bad(label) })
      .regex(/^\d{4}-(0[1-9]|1[0-2])$/, bad(label))
      .optional(),
  )

export const mobile = (label = '手机号码') =>
  z.preprocess((value) => String(single(value) ?? ''), z.string().regex(validateUtil.mobile, bad(label)))

/** One that somebody sets. */
export const password = (label = '密码') =>
  z.preprocess(
    (value) => String(single(value) ?? ''),
    z
      .string()
      .regex(validateUtil.password, `${label}必须是字母与数字的组合，长度不少于6位、不超过20位。`)
      .refine((value) => !isKnownPassword(value), `这个${label}太常见，容易被猜到，请换一个`),
  )

/** What a text of JSON holds. What is no JSON or nested deeper stays a text, and is refused by its shape. */
const parsed = (levels: number) => (value: unknown) => {
  if (!value) return undefined
  needFewItems(String(value))
  try {
    const found: unknown = JSON.parse(String(value))
    return isPlain(found, levels) ? found : value
  } catch {
    return value
  }
}

/** A JSON object sent as text. Its members are plain values, or lists and objects of them. */
export const jsonObject = (label: string, max = 100_000) =>
  text(label, max).refine((value) => {
    const found = parsed(2)(value)
    return typeof found === 'object' && found !== null && !Array.isArray(found)
  }, bad(label))

/** An object, sent as text, whose members are rows in the order of their keys. */
export const rows = <Shape extends ZodRawShape>(label: string, shape: Shape, max = 300) =>
  z.preprocess(
    (value) => {
      const found = parsed(2)(value)
      return typeof found === 'object' && found ? Object.values(found) : found
    },
    z
      .array(z.object(shape), { error: bad(label) })
      .max(max, `${label}最多${max}行`)
      .optional(),
  )

/** What a record holds. */
export const mostPictures = 200

/** Pictures with their remarks, as they are stored. An empty text: there are none now; undefined: none were sent. */
export const pictures = z.preprocess(
  parsed(3),
  z
    .object(
      {
        pics: z
          .array(z.object({ code: text('票据'), name: text('票据'), remark: text('票据说明') }))
          .max(mostPictures, `票据最多${mostPictures}张`),
      },
      { error: '票据不正确' },
    )
    .transform((value) => (value.pics.length ? JSON.stringify(value) : ''))
    .optional(),
)

export const page = {
  startLimit: whole('页码', { fallback: 0 }),
  countLimit: whole('每页条数', { min: 1, max: 500, fallback: 10 }),
}

/** A text taken as it was sent, blanks at its ends included. */
export const rawText = (label: string, max: number) =>
  z.preprocess((value) => single(value) ?? '', z.string({ error: bad(label) }).max(max, `${label}太长`))

/** A file that the frame has read (`file` of the endpoint). */
export const arrivingFile = (label: string) => z.instanceof(ArrivingFile, { error: bad(label) })
