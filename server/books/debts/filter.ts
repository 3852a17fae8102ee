import { and, eq, gte, inArray, isNull, lte, ne, not, or, sql } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { z } from 'zod'
import { allRead, among, between, containing, inDates, outside, inYuan, underSubjects, within, withLeft } from '../../db/filters'
import { shouldIncPay } from '../../db/debts'
import { ids, month, optionalAmount, optionalDay, text, whole } from '../../http/fields'
import { invoicesWanted, withInvoices } from '../invoices/filter'
import type { Owner } from '../records/owner'
import { entry, paidBy } from './rows'

const dayFields = {
  /** What the next two mean: "0" or "" the due date, "1" when it was made, "2" when it was changed last, "-1" the business date. */
  shouldRqOrCreateRq: text('日期类型', 2),
  beginShouldRq: optionalDay('开始日期'),
  endShouldRq: optionalDay('结束日期'),
}

/** What receivables and payables are searched by, here and in the lists of other areas. */
export const debtFilterFields = {
  ...dayFields,
  beginYwjyRq: optionalDay('开始业务日期'),
  endYwjyRq: optionalDay('结束业务日期'),
  beginReportYearMonth: month(),
  endReportYearMonth: month(),
  queryShouldYeType: whole('余额', { min: -2, fallback: 0 }),
  notdbInvoiceYeType4Query: invoicesWanted(),
  /** "0": records as they were entered, merged or not, in place of what they were merged into. */
  hasChildRecord: text('明细', 5),
  shouldZy: text('关键字'),
  /** That money came to or went from. */
  accountId: ids('账户'),
  dmBalanceKmId: ids('科目', 0),
  dmPartnerId: ids('对方单位', 0),
  dmProjectId: ids('项目'),
  dmDeptId: ids('部门'),
  employeeId: ids('经办人'),
  dmSalermanId: ids('业务员'),
  balanceHwId: ids('货物'),
  beginBalanceSl: optionalAmount('最低数量', 4),
  endBalanceSl: optionalAmount('最高数量', 4),
  beginBalanceDj: optionalAmount('最低单价', 4),
  endBalanceDj: optionalAmount('最高单价', 4),
}

/** An empty list and what is left out filter nothing, but for `hasChildRecord`. */
export type DebtFilter = Partial<z.infer<z.ZodObject<typeof debtFilterFields>>>

/** As reports count them: without a month of its own a record belongs to that of its business date. */
const inMonths = (begin?: string, end?: string) => {
  const month = sql`coalesce(nullif(${shouldIncPay.reportYearMonth}, ''), to_char(${shouldIncPay.ywjyRq}, 'YYYY-MM'))`
  return and(begin ? gte(month, begin) : undefined, end ? lte(month, end) : undefined)
}

const invoiced = {
  ywType: 'SHOULDINCPAY',
  ywId: shouldIncPay.shouldIncPayId,
  je: shouldIncPay.shouldJe,
  yuan: inYuan(shouldIncPay.shouldJe, shouldIncPay.dmMoneyRateId),
  isMerged: shouldIncPay.hasChildRecord,
} as const

interface Shown {
  /** The project or department whose records are meant. */
  owner?: Owner
  /** The `makers` of the member's scope. */
  makers?: number[]
}

const part = alias(shouldIncPay, 'part')

const merged = alias(shouldIncPay, 'merged')

/** Merged records stand for their parts. Whoever is shown but some members' records has his own singly where another has merged them. */
export const topmost = (makers?: number[]) =>
  or(
    isNull(shouldIncPay.parentId),
    makers &&
      sql`not exists (select 1 from ${shouldIncPay} as ${merged}
        where ${and(eq(merged.shouldIncPayId, shouldIncPay.parentId), inArray(merged.createUserId, makers))})`,
  )

/** Parts of a merged record can be of several projects and departments: it stands for them only where all are meant. Else they come singly. */
function asMerged(isDetailed: boolean, { owner, makers }: Shown, { dmProjectId, dmDeptId }: DebtFilter) {
  const isMeant = (debt: typeof shouldIncPay | typeof part) =>
    and(owner && eq(debt[owner.key], owner.id), among(debt.dmProjectId, dmProjectId), among(debt.dmDeptId, dmDeptId))
  const own = isMeant(shouldIncPay)
  if (isDetailed) return and(own, eq(shouldIncPay.hasChildRecord, 0))
  if (!own) return topmost(makers)
  const isShared = (head: AnyPgColumn) =>
    sql`exists (select 1 from ${shouldIncPay} as ${part} where ${eq(part.parentId, head)} and (${isMeant(part)}) is not true)`
  const heads = sql`(select ${part.parentId} from ${shouldIncPay} as ${part} where ${isMeant(part)})`
  return or(
    and(own, eq(shouldIncPay.hasChildRecord, 0), or(topmost(makers), isShared(shouldIncPay.parentId))),
    and(inArray(shouldIncPay.shouldIncPayId, heads), not(isShared(shouldIncPay.shouldIncPayId))),
  )
}

const onDates = (filter: DebtFilter) =>
  inDates(shouldIncPay, filter.shouldRqOrCreateRq === '-1' ? shouldIncPay.ywjyRq : shouldIncPay.shouldRq, {
    kind: filter.shouldRqOrCreateRq,
    begin: filter.beginShouldRq,
    end: filter.endShouldRq,
  })

/** What would be found, and is open, if it weren't from before the days that are asked for, or of no day. */
export const olderThan = ({ beginShouldRq, endShouldRq: _, ...filter }: DebtFilter, shown: Shown) =>
  and(matchingDebts(filter, shown), ne(shouldIncPay.shouldYe, '0'), outside(onDates({ ...filter, beginShouldRq })))

/** The condition on `should_inc_pay`. */
export const matchingDebts = (
  {
    hasChildRecord,
    beginYwjyRq,
    endYwjyRq,
    beginReportYearMonth,
    endReportYearMonth,
    queryShouldYeType,
    notdbInvoiceYeType4Query,
    shouldZy,
    accountId,
    dmBalanceKmId,
    dmPartnerId,
    dmProjectId,
    dmDeptId,
    employeeId,
    dmSalermanId,
    balanceHwId,
    beginBalanceSl,
    endBalanceSl,
    beginBalanceDj,
    endBalanceDj,
    ...days
  }: DebtFilter,
  shown: Shown,
) =>
  and(
    asMerged(hasChildRecord === '0', shown, { dmProjectId, dmDeptId }),
    onDates(days),
    between(shouldIncPay.ywjyRq, beginYwjyRq, endYwjyRq),
    inMonths(beginReportYearMonth, endReportYearMonth),
    withLeft(shouldIncPay.shouldYe, shouldIncPay.dmMoneyRateId, queryShouldYeType, Boolean(shown.owner)),
    withInvoices(invoiced, notdbInvoiceYeType4Query),
    containing(shouldIncPay.searchText, shouldZy),
    accountId?.length ? sql`exists (select 1 ${paidBy} and ${among(entry.accountId, accountId)})` : undefined,
    underSubjects(shouldIncPay.dmBalanceKmId, dmBalanceKmId),
    among(shouldIncPay.dmPartnerId, dmPartnerId),
    among(shouldIncPay.employeeId, employeeId),
    among(shouldIncPay.dmSalermanId, dmSalermanId),
    among(shouldIncPay.balanceHwId, balanceHwId),
    within(shouldIncPay.balanceSl, beginBalanceSl, endBalanceSl),
    within(shouldIncPay.balanceDj, beginBalanceDj, endBalanceDj),
    allRead(days, dayFields),
  )
