import { and, eq, ne, sql } from 'drizzle-orm'
import { z } from 'zod'
import { ysyfyj } from '../../db/advances'
import { allRead, among, containing, inDates, outside, withLeft } from '../../db/filters'
import { accountBalance, balanceLink } from '../../db/journal'
import { chosen, direction, optionalDay, text, whole } from '../../http/fields'

const dayFields = {
  /** What the dates mean: "" the business day, "1" when it was made, "2" when it was changed last. */
  ywjyRqOrCreateRq: text('日期类型', 2),
  beginYwjyRq: optionalDay('开始日期'),
  endYwjyRq: optionalDay('结束日期'),
  /** The dates as the pickers of other areas send them. */
  beginRq: optionalDay('开始日期'),
  endRq: optionalDay('结束日期'),
  beginBalanceRq: optionalDay('开始日期'),
  endBalanceRq: optionalDay('结束日期'),
}

/** What advances are searched by, here and in the lists of other areas. */
export const advanceFilterFields = {
  ...dayFields,
  queryYsyfyjYeType: whole('余额', { min: -2, fallback: 0 }),
  balanceIncPay: direction,
  ysyfyjZy: text('关键字'),
  ysyfyjTypeId: chosen('类别'),
  /** That money came to or went from. */
  accountId: chosen('账户'),
  dmPartnerId: chosen('对方单位'),
  dmProjectId: chosen('项目'),
  dmDeptId: chosen('部门'),
  employeeId: chosen('经办人'),
}

export type AdvanceFilter = Partial<z.infer<z.ZodObject<typeof advanceFilterFields>>>

const movedOn = (accountIds: number[] = []) =>
  accountIds.length
    ? sql`exists (select 1 from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
        where ${and(eq(balanceLink.ywType, 'YSYFYJ'), eq(balanceLink.ywId, ysyfyj.ysyfyjId), among(accountBalance.accountId, accountIds))})`
    : undefined

const onDates = (filter: AdvanceFilter) =>
  inDates(ysyfyj, ysyfyj.ywjyRq, {
    kind: filter.ywjyRqOrCreateRq,
    begin: filter.beginYwjyRq ?? filter.beginRq ?? filter.beginBalanceRq,
    end: filter.endYwjyRq ?? filter.endRq ?? filter.endBalanceRq,
  })

/** What would be found, and is open, if it weren't from before the days that are asked for. */
export const olderThan = ({ beginYwjyRq, endYwjyRq: _, ...filter }: AdvanceFilter) =>
  and(matchingAdvances(filter), ne(ysyfyj.ysyfyjYe, '0'), outside(onDates({ ...filter, beginYwjyRq })))

/** The condition on `ysyfyj`. */
export const matchingAdvances = ({
  queryYsyfyjYeType,
  balanceIncPay,
  ysyfyjZy,
  accountId,
  ysyfyjTypeId,
  dmPartnerId,
  dmProjectId,
  dmDeptId,
  employeeId,
  ...days
}: AdvanceFilter) =>
  and(
    onDates(days),
    withLeft(ysyfyj.ysyfyjYe, ysyfyj.dmMoneyRateId, queryYsyfyjYeType),
    balanceIncPay ? eq(ysyfyj.balanceIncPay, balanceIncPay) : undefined,
    containing(ysyfyj.searchText, ysyfyjZy),
    movedOn(accountId),
    among(ysyfyj.ysyfyjTypeId, ysyfyjTypeId),
    among(ysyfyj.dmPartnerId, dmPartnerId),
    among(ysyfyj.dmProjectId, dmProjectId),
    among(ysyfyj.dmDeptId, dmDeptId),
    among(ysyfyj.employeeId, employeeId),
    allRead(days, dayFields),
  )
