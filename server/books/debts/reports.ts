/*
 * Reports debts and what settled them, as sums per partner in yuan and as pages of single records.
 * What is asked becomes a where clause that starts from the sides and records the member may see.
 * For settlements, settlementsAsked also returns how they join their records, so its two results
 * belong in one query. A settlement of a merged record can thereby count for the records merged
 * into it, each with its share.
 */
import { and, desc, eq, inArray, or, sql, type SQL } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type { CancelReportRow, DebtReportRow, ReportedCancel, SettledBy } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import type { PagedResult } from '@/api/kit'
import { between, onDays } from '../../db/filters'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { accountBalance } from '../../db/journal'
import { moneyRate, partner } from '../../db/masterData'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { topmost } from './filter'
import { debtScopes, toDebts } from './held'
import { debtPage, debtRows } from './rows'
import { inYuan, settlementFields } from './settlements'

interface Asked {
  /** Both ends included. Of debts their business days; of settlements their own. */
  beginRq?: string
  endRq?: string
  /** None: all. 0 stands for records without a partner. */
  partnerIds?: number[]
  /** None: both. */
  side?: IncPay
}

interface SettlementsAsked extends Asked {
  /** "createRq": by the day of entry. */
  rqType?: string
  ywType?: SettledBy
}

/** What the member may see of one side or both. */
async function scopesOf(member: Member, side: IncPay | undefined) {
  const sides = ([1, -1] as const).filter((one) => (!side || one === side) && member.company.may(...toDebts('settle', one)))
  return Promise.all(sides.map((one) => debtScopes[one].of(member)))
}

/**
 * Null counts as 0, so asking for [0, 7] finds partner 7 and the records without a partner. An
 * empty list adds no condition.
 */
const ofPartners = (column: AnyPgColumn | SQL, ids: number[] = []) => (ids.length ? inArray(sql`coalesce(${column}, 0)`, ids) : undefined)

/**
 * The `false` matters when the member has no scope for the side: an `or` of nothing gives no
 * condition, `and` would skip it, and every debt of the days asked would come up.
 */
const debtsAsked = async (member: Member, { beginRq, endRq, partnerIds, side }: Asked) =>
  and(
    or(sql`false`, ...(await scopesOf(member, side)).map(({ readable, makers }) => and(readable, topmost(makers)))),
    between(shouldIncPay.ywjyRq, beginRq, endRq),
    ofPartners(shouldIncPay.dmPartnerId, partnerIds),
  )

/** A merged debt is that of the partner of the whole. Few are merged: only these look for it. */
const whole = alias(shouldIncPay, 'whole')
const isWhole = eq(whole.shouldIncPayId, shouldIncPay.parentId)
/**
 * Needs `whole` joined. Not a `coalesce`: when the whole has no partner, the merged record counts
 * as having none either, whatever its own row says.
 */
const partnerId = sql`case when ${shouldIncPay.parentId} is null then ${shouldIncPay.dmPartnerId} else ${whole.dmPartnerId} end`

const settles = eq(shouldIncPayCancel.shouldIncPayId, shouldIncPay.shouldIncPayId)
const settlesWhole = eq(shouldIncPayCancel.shouldIncPayId, shouldIncPay.parentId)

/** How much of a settlement is the record's. */
const share = sql`case when ${settlesWhole} then coalesce(${shouldIncPay.settledByParentJe} / nullif(${whole.settledJe}, 0), 0) else 1 end`

async function settlementsAsked(member: Member, { beginRq, endRq, rqType, ywType, partnerIds, side }: SettlementsAsked) {
  const { createTime, cancelRq, companyId } = shouldIncPayCancel
  const scopes = await scopesOf(member, side)
  // A scope without makers admits a settlement only with the very record it was booked on; one
  // with makers also admits records reached through their whole, if topmost lets them. Both sides
  // share one join, so this is what narrows it again for a side without makers. partnerId reads
  // `whole`, which the query must therefore join.
  const where = and(
    eq(companyId, member.company.companyId),
    or(sql`false`, ...scopes.map(({ readable, makers }) => and(readable, or(settles, makers && topmost(makers))))),
    rqType === 'createRq' ? onDays(createTime, beginRq, endRq) : between(cancelRq, beginRq, endRq),
    ywType ? eq(shouldIncPayCancel.ywType, ywType) : undefined,
    ofPartners(partnerId, partnerIds),
  )
  // Whoever is shown but the parts of a merged record is told what they have of its settlements.
  return { where, settled: scopes.some(({ makers }) => makers) ? or(settles, settlesWhole) : settles }
}

/** Not rounded: whoever adds up partners gets what their records come to. */
const yuan = (amount: AnyPgColumn) => sql<number>`coalesce(sum(${amount} * ${moneyRate.lastMoneyRate}), 0)::float8`

/**
 * Records without a partner form one group with id 0. The name is missing from the groupBy lists,
 * which PostgreSQL accepts only while dmPartnerId is the primary key of partner.
 */
const partnerFields = {
  dmPartnerId: sql<number>`coalesce(${partner.dmPartnerId}, 0)`,
  dmPartnerName: sql<string>`coalesce(${partner.partnerName}, '无对方单位')`,
  shouldIncPay: shouldIncPay.shouldIncPay,
}

/** What is owed by and to each partner, the most first. */
export async function debtsByPartner(member: Member, asked: Asked): Promise<DebtReportRow[]> {
  const shouldJe = yuan(shouldIncPay.shouldJe)
  return member.tx
    .select({ ...partnerFields, shouldJe, shouldYe: yuan(shouldIncPay.shouldYe) })
    .from(shouldIncPay)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, shouldIncPay.dmMoneyRateId))
    .leftJoin(partner, eq(partner.dmPartnerId, shouldIncPay.dmPartnerId))
    .where(await debtsAsked(member, asked))
    .groupBy(partner.dmPartnerId, shouldIncPay.shouldIncPay)
    .orderBy(desc(shouldJe), partner.dmPartnerId)
}

/**
 * For example, a merged record that got 120 of the 300 settled on its whole has a share of 0.4, so
 * a settlement of the whole worth 100 yuan counts as 40.
 */
const settledYuan = sql`${share} * ${inYuan}`

const sumSettled = (only?: SQL) => sql<number>`coalesce(sum(${settledYuan}) ${only ? sql`filter (where ${only})` : sql``}, 0)::float8`

/** What was settled with each partner, the most first. */
export async function settledByPartner(member: Member, asked: SettlementsAsked): Promise<CancelReportRow[]> {
  // Named, so that the order refers to the column instead of repeating the sum with its
  // subqueries.
  const sumCancelJe = sumSettled().as('settled')
  const { where, settled } = await settlementsAsked(member, asked)
  return member.tx
    .select({ ...partnerFields, sumCancelJe, sumCancelJe_balance: sumSettled(eq(shouldIncPayCancel.ywType, 'BALANCE')) })
    .from(shouldIncPayCancel)
    .innerJoin(shouldIncPay, settled)
    .leftJoin(whole, isWhole)
    .leftJoin(partner, eq(partner.dmPartnerId, partnerId))
    .where(where)
    .groupBy(partner.dmPartnerId, shouldIncPay.shouldIncPay)
    .orderBy(desc(sumCancelJe), partner.dmPartnerId)
}

/** Settlements with what they settle, the newest first. */
export async function settlementPage(member: Member, asked: SettlementsAsked, page: Page): Promise<PagedResult<ReportedCancel>> {
  const { cancelId, cancelRq, cancelJe, ywType, ywId, dmMoneyRateId } = shouldIncPayCancel
  const { where, settled } = await settlementsAsked(member, asked)
  // The entry is looked up only for BALANCE, since the ywId of another kind could equal some
  // balanceId; without an entry the record's own side is told. One settlement can come with
  // several merged records, so shouldIncPayId has to end the order to keep it the same from page
  // to page.
  const query = member.tx
    .select({
      ...settlementFields,
      shouldIncPayId: shouldIncPay.shouldIncPayId,
      cancelJe: sql<number>`round(${share} * ${cancelJe}, 2)::float8`,
      notdbCancelJe: sql<number>`${settledYuan}::float8`,
      balanceIncPay: sql<IncPay>`coalesce(${accountBalance.balanceIncPay}, ${shouldIncPay.shouldIncPay})`,
    })
    .from(shouldIncPayCancel)
    .innerJoin(shouldIncPay, settled)
    .innerJoin(moneyRate, eq(moneyRate.dmMoneyRateId, dmMoneyRateId))
    .leftJoin(whole, isWhole)
    .leftJoin(accountBalance, and(eq(ywType, 'BALANCE'), eq(accountBalance.balanceId, ywId)))
    .where(where)
    .orderBy(desc(cancelRq), desc(cancelId), desc(shouldIncPay.shouldIncPayId))
  const { data, ...more } = await pageOf(query, page, [shouldIncPay.shouldIncPayId])
  // Several rows may concern one debt, which is loaded once. The ids come from a query already
  // limited to the member's scopes, so they suffice as the condition.
  const ids = [...new Set(data.map((row) => row.shouldIncPayId))]
  const debts = new Map((await debtRows(member, inArray(shouldIncPay.shouldIncPayId, ids))).map((debt) => [debt.shouldIncPayId, debt]))
  const rows = data.flatMap((row) => {
    const mainShouldIncPay = debts.get(row.shouldIncPayId)
    return mainShouldIncPay ? { ...row, mainShouldIncPay } : []
  })
  return { data: rows, ...more }
}

export const debtsReported = async (member: Member, asked: Asked, page: Page) => debtPage(member, await debtsAsked(member, asked), page)
