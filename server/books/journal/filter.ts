import { and, eq, or, sql, type SQL } from 'drizzle-orm'
import { z } from 'zod'
import { among, between, containing, inDates, mentioning, underSubjects, within } from '../../db/filters'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { dmCommon } from '../../db/masterData'
import type { Member } from '../../http/access'
import { direction, ids, month, optionalAmount, optionalDay, text } from '../../http/fields'

/** What the journal is searched by, here and in the lists of other areas. */
export const journalFilterFields = {
  /** What the dates mean: "" the entry's own, "1" when it was made, "2" when it was changed last. */
  balanceRqOrCreateRq: text('日期类型', 2),
  beginBalanceRq: optionalDay('开始日期'),
  endBalanceRq: optionalDay('结束日期'),
  beginReportYearMonth: month(),
  endReportYearMonth: month(),
  accountId: ids('账户'),
  /** A subject stands for those below it, too. */
  dmBalanceKmId: ids('收支科目'),
  dmPartnerId: ids('对方单位'),
  dmProjectId: ids('项目'),
  dmDeptId: ids('部门'),
  employeeId: ids('经办人'),
  dmSalermanId: ids('业务员'),
  balanceHwId: ids('货物'),
  createUserId: ids('记账人'),
  /** Looked for as it stands in summaries, notes of lines, remarks of pictures and the company's own fields. Or it is a number. */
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

/** An empty list and what is left out filter nothing. */
export type JournalFilter = Partial<z.infer<z.ZodObject<typeof journalFilterFields>>>

/** What an entry has as a whole, or each of its lines for itself. */
const ofPart = (part: typeof accountBalance | typeof accountBalanceDetail, filter: JournalFilter) =>
  and(
    underSubjects(part.dmBalanceKmId, filter.dmBalanceKmId),
    among(part.dmDeptId, filter.dmDeptId),
    among(part.dmSalermanId, filter.dmSalermanId),
    among(part.balanceHwId, filter.balanceHwId),
    within(part.balanceSl, filter.beginBalanceSl, filter.endBalanceSl),
    within(part.balanceDj, filter.beginBalanceDj, filter.endBalanceDj),
    between(part.reportYearMonth, filter.beginReportYearMonth, filter.endReportYearMonth),
  )

const partOfEntry = (part: typeof accountBalanceDetail | typeof accountBalanceProject, condition?: SQL) =>
  sql`exists (select 1 from ${part} where ${and(eq(part.balanceId, accountBalance.balanceId), condition)})`

function partsOf(filter: JournalFilter) {
  const { dmProjectId: projects = [] } = filter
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
export const matching = (member: Member, filter: JournalFilter) =>
  and(
    inDates(accountBalance, accountBalance.balanceRq, {
      kind: filter.balanceRqOrCreateRq,
      begin: filter.beginBalanceRq,
      end: filter.endBalanceRq,
    }),
    among(accountBalance.accountId, filter.accountId),
    among(accountBalance.dmPartnerId, filter.dmPartnerId),
    among(accountBalance.employeeId, filter.employeeId),
    among(accountBalance.createUserId, filter.createUserId),
    filter.balanceIncPay ? sql`${accountBalance.balanceIncPay} = ${filter.balanceIncPay}` : undefined,
    filter.ysyfBj === undefined ? undefined : eq(accountBalance.ysyfBj, filter.ysyfBj),
    within(accountBalance.balanceJe, filter.beginBalanceJe, filter.endBalanceJe),
    saying(member, filter.balanceZy),
    partsOf(filter),
  )
