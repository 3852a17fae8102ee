import { and, eq, or, sql, type SQL } from 'drizzle-orm'
import { z } from 'zod'
import { allRead, among, between, containing, inDates, mentioning, underSubjects, within } from '../../db/filters'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { dmCommon } from '../../db/masterData'
import type { Member } from '../../http/access'
import { direction, ids, month, optionalAmount, optionalDay, text } from '../../http/fields'

/** What an entry has as a whole, or each of its lines for itself. */
const partFields = {
  beginReportYearMonth: month(),
  endReportYearMonth: month(),
  /** A subject stands for those below it, too. */
  dmBalanceKmId: ids('收支科目'),
  dmProjectId: ids('项目'),
  dmDeptId: ids('部门'),
  dmSalermanId: ids('业务员'),
  balanceHwId: ids('货物'),
  beginBalanceSl: optionalAmount('最低数量', 4),
  endBalanceSl: optionalAmount('最高数量', 4),
  beginBalanceDj: optionalAmount('最低单价', 4),
  endBalanceDj: optionalAmount('最高单价', 4),
}

/** What the journal is searched by, here and in the lists of other areas. */
export const journalFilterFields = {
  ...partFields,
  /** What the dates mean: "" the entry's own, "1" when it was made, "2" when it was changed last. */
  balanceRqOrCreateRq: text('日期类型', 2),
  beginBalanceRq: optionalDay('开始日期'),
  endBalanceRq: optionalDay('结束日期'),
  accountId: ids('账户'),
  dmPartnerId: ids('对方单位'),
  employeeId: ids('经办人'),
  createUserId: ids('记账人'),
  /** Looked for as it stands in summaries, notes of lines, remarks of pictures and the company's own fields. Or it is a number. */
  balanceZy: text('关键字'),
  balanceIncPay: direction,
  beginBalanceJe: optionalAmount('最低金额'),
  endBalanceJe: optionalAmount('最高金额'),
  ysyfBj: text('预收预付', 1).transform((value) => (value === '' ? undefined : Number(value === '1'))),
  isOrderByDesc: text('排序', 5),
}

/** An empty list and what is left out filter nothing. */
export type JournalFilter = Partial<z.infer<z.ZodObject<typeof journalFilterFields>>>
type PartFilter = Partial<z.infer<z.ZodObject<typeof partFields>>>

const ofPart = (
  part: typeof accountBalance | typeof accountBalanceDetail,
  {
    dmBalanceKmId,
    dmDeptId,
    dmSalermanId,
    balanceHwId,
    beginBalanceSl,
    endBalanceSl,
    beginBalanceDj,
    endBalanceDj,
    beginReportYearMonth,
    endReportYearMonth,
    ...rest
  }: Omit<PartFilter, 'dmProjectId'>,
) =>
  and(
    underSubjects(part.dmBalanceKmId, dmBalanceKmId),
    among(part.dmDeptId, dmDeptId),
    among(part.dmSalermanId, dmSalermanId),
    among(part.balanceHwId, balanceHwId),
    within(part.balanceSl, beginBalanceSl, endBalanceSl),
    within(part.balanceDj, beginBalanceDj, endBalanceDj),
    between(part.reportYearMonth, beginReportYearMonth, endReportYearMonth),
    allRead(rest),
  )

const partOfEntry = (part: typeof accountBalanceDetail | typeof accountBalanceProject, condition?: SQL) =>
  sql`exists (select 1 from ${part} where ${and(eq(part.balanceId, accountBalance.balanceId), condition)})`

function partsOf({ dmProjectId: projects = [], ...filter }: PartFilter) {
  const whole = ofPart(accountBalance, filter)
  if (!whole && !projects.length) return undefined
  const ofProject = projects.length
    ? or(
        among(accountBalance.dmProjectId, projects),
        and(eq(accountBalance.isMultiProject, 1), partOfEntry(accountBalanceProject, among(accountBalanceProject.dmProjectId, projects))),
      )
    : undefined
  const aLine = partOfEntry(
    accountBalanceDetail,
    and(ofPart(accountBalanceDetail, filter), among(accountBalanceDetail.dmProjectId, projects)),
  )
  return or(and(eq(accountBalance.isMultiDetail, 0), whole, ofProject), and(eq(accountBalance.isMultiDetail, 1), aLine))
}

/** In one of the company's own fields: a text, or the name of the option whose id it holds. */
function inOwnField({ company: { companyId } }: Member, id: 1 | 2 | 3 | 4 | 5, keyword: string) {
  const field = accountBalance[`userField${id}`]
  const isOption = (named?: SQL) =>
    sql`${field} in (select ${dmCommon.dmId}::text from ${dmCommon}
      where ${and(eq(dmCommon.companyId, companyId), eq(dmCommon.dmType, `BALANCEUSERFIELD${id}`), named)})`
  return sql`(${field} <> '' and case when ${isOption()} then ${isOption(mentioning(dmCommon.dmName, keyword))} else ${mentioning(field, keyword)} end)`
}

const saying = (member: Member, keyword?: string) =>
  keyword
    ? or(
        containing(accountBalance.searchText, keyword),
        sql`lower(${accountBalance.balanceCode}) = ${keyword.toLowerCase()}`,
        ...([1, 2, 3, 4, 5] as const).map((id) => inOwnField(member, id, keyword)),
      )
    : undefined

/** The condition on `account_balance`. */
export const matchingEntries = (
  member: Member,
  {
    balanceRqOrCreateRq,
    beginBalanceRq,
    endBalanceRq,
    accountId,
    dmPartnerId,
    employeeId,
    createUserId,
    balanceIncPay,
    ysyfBj,
    beginBalanceJe,
    endBalanceJe,
    balanceZy,
    isOrderByDesc: _,
    ...ofParts
  }: JournalFilter,
) =>
  and(
    inDates(accountBalance, accountBalance.balanceRq, {
      kind: balanceRqOrCreateRq,
      begin: beginBalanceRq,
      end: endBalanceRq,
    }),
    among(accountBalance.accountId, accountId),
    among(accountBalance.dmPartnerId, dmPartnerId),
    among(accountBalance.employeeId, employeeId),
    among(accountBalance.createUserId, createUserId),
    balanceIncPay ? sql`${accountBalance.balanceIncPay} = ${balanceIncPay}` : undefined,
    ysyfBj === undefined ? undefined : eq(accountBalance.ysyfBj, ysyfBj),
    within(accountBalance.balanceJe, beginBalanceJe, endBalanceJe),
    saying(member, balanceZy),
    partsOf(ofParts),
    allRead(ofParts, partFields),
  )
