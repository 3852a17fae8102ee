import { and, asc, eq, getTableColumns, gte, isNull, or, sql } from 'drizzle-orm'
import type { CheckBankEntry } from '@/api/reconciliation'
import { number, orNone, shownTime } from '../../db/columns'
import { accountBalance } from '../../db/journal'
import { account, moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { partsOfEntries } from '../journal/parts'
import { listed, referencedNames } from '../masterData/references'

const flag = (column: unknown) => sql<0 | 1>`${column}`

/**
 * An account's entries from a day on, and those of earlier days that nothing covers yet, oldest first.
 * It may be years of them, so one pass over the account reads them, not the query that makes the journal's short pages.
 */
export async function entriesToCheck({ tx, company }: Member, accountId: number, begin = ''): Promise<CheckBankEntry[]> {
  const { balanceIncPay, balanceJe, balanceRq, balanceId } = accountBalance
  const entry = tx
    .select({
      ...getTableColumns(accountBalance),
      balanceYe: sql`sum(${balanceIncPay} * ${balanceJe}) over (order by ${balanceRq}, ${balanceId})`.as('balance_ye'),
    })
    .from(accountBalance)
    .where(and(eq(accountBalance.companyId, company.companyId), eq(accountBalance.accountId, accountId)))
    .as('entry')
  const found = await tx
    .select({
      balanceId: entry.balanceId,
      balanceRq: entry.balanceRq,
      balanceCode: entry.balanceCode,
      balanceIncPay: entry.balanceIncPay,
      balanceJe: number(entry.balanceJe),
      balanceYe: number(entry.balanceYe),
      notdbMoneyJldw: moneyRate.moneyJldw,
      balanceZy: entry.balanceZy,
      checkBankId: orNone(entry.checkBankId),
      createUserid: entry.createUserId,
      createTime: shownTime(sql`${entry.createTime}`),
      lastupdate_userId: entry.lastupdateUserId,
      lastupdateTime: shownTime(sql`${entry.lastupdateTime}`),
      dmBalanceKmId: orNone(entry.dmBalanceKmId),
      dmPartnerId: orNone(entry.dmPartnerId),
      dmProjectId: orNone(entry.dmProjectId),
      dmDeptId: orNone(entry.dmDeptId),
      employeeId: orNone(entry.employeeId),
      isMultiDetail: flag(entry.isMultiDetail),
      isMultiProject: flag(entry.isMultiProject),
    })
    .from(entry)
    .innerJoin(account, eq(account.accountId, entry.accountId))
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, account.dmMoneyRateId))
    .where(begin ? or(gte(entry.balanceRq, begin), isNull(entry.checkBankId)) : undefined)
    .orderBy(asc(entry.balanceRq), asc(entry.balanceId))

  const { shares, lines } = await partsOfEntries(tx, found)
  const nameOf = await referencedNames(tx, [...found, ...shares, ...lines])
  return found.map((entry) => {
    const isPart = ({ balanceId }: { balanceId: number }) => balanceId === entry.balanceId
    const bearers = entry.isMultiDetail ? lines.filter(isPart) : [entry]
    const projects = entry.isMultiProject ? shares.filter(isPart) : bearers
    return {
      ...entry,
      balanceJf: entry.balanceIncPay === 1 ? entry.balanceJe : 0,
      balanceDf: entry.balanceIncPay === 1 ? 0 : entry.balanceJe,
      partnerName: nameOf('dmPartnerId', entry.dmPartnerId),
      projectName: listed(projects.map(({ dmProjectId }) => nameOf('dmProjectId', dmProjectId))),
      employeeName: nameOf('employeeId', entry.employeeId),
      deptName: listed(bearers.map(({ dmDeptId }) => nameOf('dmDeptId', dmDeptId))),
    }
  })
}
