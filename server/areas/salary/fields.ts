/*
 * Holds the field rules the salary endpoints share, and a wrapper for the endpoints that checkers
 * may read as well as those who make sheets. The single fields and groups are spread into request
 * bodies, so a change here reaches every endpoint that uses them. A request for a row is first
 * checked against rowFields and then reshaped by asRow into fixed fields and a map of columns.
 * Lists accept a month, one of its days or nothing, and cut a day down to its month: '2026-03-15'
 * becomes '2026-03'.
 */
import { z, type ZodRawShape } from 'zod'
import type { ColumnCode } from '@/api/salary'
import { right } from '@/utils/rightNames'
import { unfitting, validateUtil } from '@/utils/validateUtil'
import { needReader } from '../../books/salary/held'
import { columnCodes } from '../../books/salary/rows'
import { post, type Complete, type Context, type Held } from '../../http/endpoint'
import { id, ids, month, text, whole } from '../../http/fields'

/** Whoever makes the sheets; and those who are shown them, with the checkers whom a sheet names. */
export const payRights = [right.salary] as const

/**
 * Stands in for post where no fixed right decides, since being named on a sheet can be enough.
 * NoInfer has Shape inferred from the body alone, and Complete then checks it against the path;
 * the casts inside only satisfy post, whose own check would not accept a generic path.
 */
export const shown = <Path extends string, Shape extends ZodRawShape>(
  path: Path,
  body: Shape & NoInfer<Complete<Path, Shape>>,
  work: (member: Context<'member', z.infer<z.ZodObject<Shape>>>) => unknown,
) =>
  post(path as string as Held, { body: body as unknown as Shape }, async (member) => {
    // Awaited before the work begins, so that a rejection here keeps work from running at all.
    await needReader(member)
    return work(member)
  })

export const salaryMainId = id('工资表')
export const salaryDetailId = id('工资明细')
export const salaryDetailIds = ids('工资明细')
export const tplId = id('工资模板')

const unfit = '输入的内容有不合规的字符。'

/** As the forms' own rule says. */
export const title = (label: string) => text(label).refine((value) => validateUtil.title.test(value), unfit)
/**
 * The message is worked out from the input that failed, so it can depend on what was typed. A
 * caller with a pattern of its own gets the same treatment.
 */
export const safe = (label: string, pattern: RegExp = validateUtil.safeText) =>
  text(label).refine((value) => pattern.test(value), { error: ({ input }) => unfitting(String(input), unfit, pattern) })

export const paging = { startLimit: whole('页码', { fallback: 0 }), countLimit: whole('每页条数', { min: 1, max: 500, fallback: 15 }) }

/**
 * month can yield undefined, which is refused here. The transform changes no value; it only takes
 * undefined out of the type.
 */
export const itsMonth = month('月份')
  .refine((value) => value !== undefined, '月份不能为空')
  .transform((value) => value!)

/** For lists: forms send the month or one of its days, or nothing. */
export const monthAsked = (label: string) =>
  text(label, 10)
    .refine((value) => /^(\d{4}-\d{2}(-\d{2})?)?$/.test(value), `${label}不正确`)
    .transform((value) => value.slice(0, 7))

/**
 * Built from columnCodes so that the columns are listed in one place. Object.fromEntries loses the
 * key names, hence the cast.
 */
const valueFields = Object.fromEntries(columnCodes.map((code) => [code, text('内容', 500).optional()])) as Record<
  ColumnCode,
  z.ZodOptional<ReturnType<typeof text>>
>

/**
 * Only the name must be filled in. The mobile number may stay empty, but what is entered has to
 * fit the pattern.
 */
export const rowFields = {
  deptName: text('部门名称'),
  employeeName: text('姓名').refine(Boolean, '姓名不能为空'),
  smsMobile: text('手机号', 20).refine((value) => !value || validateUtil.mobile.test(value), '请输入正确的号码。'),
  ...valueFields,
}

/**
 * Columns that weren't sent are left out, while emptied ones are kept: with c02 as '' and c06
 * missing, columns is { c02: '' }. That keeps "leave as it is" apart from "clear it".
 */
export const asRow = ({ deptName, employeeName, smsMobile, ...sent }: z.infer<z.ZodObject<typeof rowFields>>) => ({
  deptName,
  employeeName,
  smsMobile,
  columns: Object.fromEntries(columnCodes.flatMap((code) => (sent[code] === undefined ? [] : [[code, sent[code]]]))),
})

/** Which rows of a sheet. */
export const rowsAsked = {
  deptNames: text('部门'),
  employeeNames: text('姓名'),
  configItemColName: text('列', 3),
  allKeys: text('关键字'),
}
