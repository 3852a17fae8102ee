/*
 * Turns stored debts into the records that the app gets. `select` reads the columns with two flags
 * that tell whether a record may have payments or invoices; `shown` then looks up names for the
 * whole batch, and payments and invoices just for the flagged ones, and works out the amounts. The
 * exported functions differ in order and paging but share this path. None of them checks what the
 * member may see, so the condition passed in has to.
 */
import { and, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { ShouldIncPayRecord } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import { Exact, total } from '@/utils/decimals'
import { number, orNone, orNull, shownTime } from '../../db/columns'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { invoiceNeed } from '../../db/invoices'
import { accountBalance } from '../../db/journal'
import { balanceKm, moneyRate } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { debtSorts, readConfig, sortOf } from '../config/documents'
import { invoiceSummaries } from '../invoices/links'
import { referencedNames } from '../masterData/references'
import { deductions } from '../writeOffs/amounts'

const debt = shouldIncPay

/**
 * Has a name of its own so that the subqueries can sit in a query that reads shouldIncPayCancel
 * itself.
 */
const paid = alias(shouldIncPayCancel, 'paid')
/**
 * Without another name, paidBy would compare this table with itself instead of with the record of
 * the outer query.
 */
const child = alias(shouldIncPay, 'child')
/** The journal entry by which money came or went. */
export const entry = alias(accountBalance, 'entry')

/** The entries that settle a record, its children, or what it was merged into. */
export const paidBy = sql`from ${shouldIncPayCancel} as ${paid}
  join ${accountBalance} as ${entry} on ${eq(entry.balanceId, paid.ywId)}
  where ${eq(paid.ywType, 'BALANCE')} and ${paid.shouldIncPayId} in (
    select ${debt.shouldIncPayId} union all select ${debt.parentId}
    union all select ${child.shouldIncPayId} from ${shouldIncPay} as ${child} where ${eq(child.parentId, debt.shouldIncPayId)}
  )`

/** Most records of a list have no payments and no invoices, and cost nothing more. */
const hasMore = {
  isPaid: sql<boolean>`${debt.hasChildRecord} = 1 or exists (select 1 from ${shouldIncPayCancel} as ${paid}
    where ${eq(paid.ywType, 'BALANCE')} and ${paid.shouldIncPayId} in (${debt.shouldIncPayId}, ${debt.parentId}))`,
  isInvoiced: sql<boolean>`${debt.hasChildRecord} = 1 or exists (select 1 from ${invoiceNeed} where ${and(eq(invoiceNeed.ywType, 'SHOULDINCPAY'), eq(invoiceNeed.ywId, debt.shouldIncPayId))})`,
}

/**
 * Needs moneyRate and balanceKm joined, as `select` does. Some columns go out under two names,
 * such as the side and the user of the last update.
 */
const fields = {
  shouldIncPayId: debt.shouldIncPayId,
  companyId: debt.companyId,
  shouldIncPay: debt.shouldIncPay,
  balanceIncPay: debt.shouldIncPay,
  shouldCode: debt.shouldCode,
  ywjyRq: debt.ywjyRq,
  shouldRq: sql<string>`coalesce(${debt.shouldRq}::text, '')`,
  shouldJe: number(debt.shouldJe),
  shouldYe: number(debt.shouldYe),
  settledByParentJe: number(debt.settledByParentJe),
  subendJeMdlt: number(debt.subendJeMdlt),
  subendJeKsxf: number(debt.subendJeKsxf),
  subendJeQtfy: number(debt.subendJeQtfy),
  subendQtsm: debt.subendQtsm,
  subendBj: debt.subendBj,
  shouldZy: debt.shouldZy,
  dmBalanceKmId: orNone(debt.dmBalanceKmId),
  parentDmBalanceKmId: orNone(balanceKm.parentDmBalanceKmId),
  dmPartnerId: orNone(debt.dmPartnerId),
  dmProjectId: orNone(debt.dmProjectId),
  dmDeptId: orNone(debt.dmDeptId),
  employeeId: orNone(debt.employeeId),
  dmSalermanId: orNone(debt.dmSalermanId),
  balanceHwId: orNone(debt.balanceHwId),
  balanceSl: orNull(debt.balanceSl),
  balanceDj: orNull(debt.balanceDj),
  reportYearMonth: debt.reportYearMonth,
  reportYearMonthShow: sql<0 | 1>`${debt.reportYearMonthShow}`,
  dmMoneyRateId: debt.dmMoneyRateId,
  notdbMoneyRate: moneyRate.lastMoneyRate,
  notdbMoneyJldw: moneyRate.moneyJldw,
  shouldPics: debt.shouldPics,
  hasChildRecord: sql<0 | 1>`${debt.hasChildRecord}`,
  userField1: debt.userField1,
  userField2: debt.userField2,
  userField3: debt.userField3,
  userField4: debt.userField4,
  userField5: debt.userField5,
  createUserid: debt.createUserId,
  createTime: shownTime(debt.createTime),
  lastupdate_userId: debt.lastupdateUserId,
  lastupdateUserid: debt.lastupdateUserId,
  lastupdateTime: shownTime(debt.lastupdateTime),
}

/** When money last came or went for each of these, and where. */
async function lastPayments(tx: Db, ids: number[]) {
  // For each record the lateral subquery keeps one payment, that of the latest day and, within a
  // day, of the highest cancelId. Records without any payment yield no row and are missing from
  // the map. That happens even to flagged ones, because isPaid takes every record with children
  // for paid without looking at theirs.
  const found = ids.length
    ? await rows<{ id: number; accountId: number; lastBalanceRq: string }>(
        tx,
        sql`select ${debt.shouldIncPayId} as id, last.* from ${debt} cross join lateral (
              select ${entry.accountId} as "accountId", ${paid.cancelRq}::text as "lastBalanceRq" ${paidBy}
              order by ${paid.cancelRq} desc, ${paid.cancelId} desc limit 1
            ) last where ${inArray(debt.shouldIncPayId, ids)}`,
      )
    : []
  return new Map(found.map(({ id, ...last }) => [id, last]))
}

/**
 * The left join keeps debts without a subject, while the inner one requires a rate, by which
 * `shown` multiplies. `$dynamic` lets callers hand the query on for paging after they have set the
 * order.
 */
const select = ({ tx }: Member, where: SQL | undefined) =>
  tx
    .select({ ...fields, ...hasMore })
    .from(debt)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, debt.dmMoneyRateId))
    .leftJoin(balanceKm, eq(balanceKm.dmBalanceKmId, debt.dmBalanceKmId))
    .where(where)
    .$dynamic()

type Selected = Awaited<ReturnType<typeof select>>[number]

async function shown({ tx, services }: Member, found: Selected[]): Promise<ShouldIncPayRecord[]> {
  const nameOf = await referencedNames(tx, found)
  // Picks the ids by one of the flags of hasMore, so the costlier lookups get no more records than
  // they need.
  const idsWhere = (has: keyof typeof hasMore) => found.filter((row) => row[has]).map(({ shouldIncPayId }) => shouldIncPayId)
  const lastOf = await lastPayments(tx, idsWhere('isPaid'))
  const invoices = await invoiceSummaries(tx, 'SHOULDINCPAY', idsWhere('isInvoiced'))
  return found.map(({ isPaid: _, isInvoiced: __, ...row }) => {
    // Each amount is rounded by itself: 100.10 at a rate of 7.1234 is 713.05234 and becomes
    // 713.05. Decimals are used because binary floats could tip a cent.
    const inYuan = (je: number) => new Exact(je).times(row.notdbMoneyRate).toDP(2)
    const je = inYuan(row.shouldJe)
    // The flags are left out of the record. Without a payment it gets account 0 and no day.
    // shouldedJe is what is neither open nor let off: of 1000 with 300 open and deductions of 20,
    // it is 680.
    return {
      ...row,
      ...(lastOf.get(row.shouldIncPayId) ?? { accountId: 0, lastBalanceRq: null }),
      checkcode: services.checkCodes.of('shouldIncPay', row.shouldIncPayId),
      nodbIncPayTitle: row.shouldIncPay === 1 ? '应收' : '应付',
      nodbIncPayStr: row.shouldIncPay === 1 ? 'inc' : 'pay',
      shouldedJe: new Exact(row.shouldJe)
        .minus(row.shouldYe)
        .minus(total(deductions.map((key) => row[key])))
        .toNumber(),
      partnerNameOnlyShow: nameOf('dmPartnerId', row.dmPartnerId),
      balanceKmNameOnlyShow: nameOf('dmBalanceKmId', row.dmBalanceKmId),
      projectNameOnlyShow: nameOf('dmProjectId', row.dmProjectId),
      deptNameOnlyShow: nameOf('dmDeptId', row.dmDeptId),
      employeeNameOnlyShow: nameOf('employeeId', row.employeeId),
      salermanNameOnlyShow: nameOf('dmSalermanId', row.dmSalermanId),
      balanceHwNameOnlyShow: nameOf('balanceHwId', row.balanceHwId),
      notdbShouldJe: je.toNumber(),
      notdbShouldYe: inYuan(row.shouldYe).toNumber(),
      notdbSubendJeMdlt: inYuan(row.subendJeMdlt).toNumber(),
      notdbSubendJeKsxf: inYuan(row.subendJeKsxf).toNumber(),
      notdbSubendJeQtfy: inYuan(row.subendJeQtfy).toNumber(),
      ...invoices(row.shouldIncPayId, je.toFixed(2)),
    }
  })
}

/**
 * The id decides between debts of the same day; without it, rows could move between pages.
 */
const newestFirst = [desc(debt.ywjyRq), desc(debt.shouldIncPayId)]

/** Records as the app gets them. The caller says which: `and(readable, …)` from their scope. */
export const debtRows = async (member: Member, where: SQL | undefined) => shown(member, await select(member, where).orderBy(...newestFirst))

/**
 * The given order goes first and newestFirst only breaks its ties. Names, payments and invoices
 * are looked up after paging, hence for the rows of this page alone.
 */
export async function debtPage(member: Member, where: SQL | undefined, asked: Page, order: SQL[] = []) {
  const query = select(member, where).orderBy(...order, ...newestFirst)
  const { data, ...more } = await pageOf(query, asked)
  return { data: await shown(member, data), ...more }
}

/** A page of debts in the order that the company has chosen for the side. */
export async function sortedDebts(member: Member, side: IncPay, where: SQL | undefined, asked: Page) {
  const config = await readConfig(member.tx, member.company.companyId, 'ccc_should_inc_pay_jsons')
  const kind = side === 1 ? 'inc' : 'pay'
  // The first place outranks the second. A place for which sortOf finds no sort adds nothing, and
  // with neither the page is simply newest first.
  const order = ([1, 2] as const).flatMap((place) => {
    const sort = sortOf(debtSorts, config[`orderby_${kind}_${place}`], config[`ascdesc_${kind}_${place}`])
    // PostgreSQL puts nulls first when descending, so `nulls last` keeps empty values at the end
    // either way. The direction enters the SQL as it is and must be a plain keyword.
    return sort ? sql`${debt[sort.field]} ${sql.raw(sort.direction)} nulls last` : []
  })
  return debtPage(member, where, asked, order)
}
