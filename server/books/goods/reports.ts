/*
 * Reckons what the items of a menu had and what moved over a span of months, by item, by category
 * or month by month. The reports by item and by category share one subquery, which works backwards
 * from today's balances; the comparison sums the document lines directly. Figures are computed
 * anew at each call and not stored. The table of report months holds only whether a month was
 * built and whether its lines have changed since.
 */
import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { GoodsReportCompareRow, GoodsReportDetail, GoodsReportMonth, GoodsReportStat } from '@/api/goods'
import { among } from '../../db/filters'
import { goodsInoutDetail, goodsInoutMain, goodsItem, goodsReportMonth } from '../../db/goods'
import { goodsType } from '../../db/masterData'
import { rows } from '../../db/db'
import type { Member } from '../../http/access'
import { goodsTypes } from '../masterData/lists'
import { takeBooksTurn } from '../records/turn'
import { inGoodsType } from './categories'

/** Reports on the goods of a menu. All figures come from the documents; that a month was built is only noted. */

/** Both included, as "2026-01". */
export interface Months {
  begin: string
  end: string
}

const firstDay = (month: string) => sql`to_date(${month}, 'YYYY-MM')`
/**
 * The end is exclusive: "2026-12" gives 2027-01-01, and lines are compared with < so that the
 * whole last month counts. The cast is needed because a date plus an interval is a timestamp.
 */
const dayAfter = (month: string) => sql`(${firstDay(month)} + interval '1 month')::date`
/**
 * One row for each month, both ends included. A begin after the end gives no rows.
 */
const monthsIn = ({ begin, end }: Months) => sql`select to_char(month, 'YYYY-MM') as month
  from generate_series(${firstDay(begin)}::timestamp, ${firstDay(end)}::timestamp, interval '1 month') as month`

/**
 * Both conditions are always there, so and() can't come back undefined, which the ! tells the type
 * checker.
 */
const ofMenu = ({ company }: Member, menu: number) => and(eq(goodsItem.companyId, company.companyId), eq(goodsItem.goodsMenu, menu))!

/** Every month of them, with nothing for one that was never built. */
export async function builtMonths({ tx, company }: Member, menu: number, months: Months) {
  // Company and menu are part of the join's condition. In a where clause they would drop the
  // months that have no report, which must stay in the result.
  const found = await rows<{ month: string; reportId: number | null; isneedRebuild: 0 | 1 }>(
    tx,
    sql`select months.month, ${goodsReportMonth.reportId} as "reportId", ${goodsReportMonth.isneedRebuild} as "isneedRebuild"
        from (${monthsIn(months)}) as months left join ${goodsReportMonth}
        on ${and(eq(goodsReportMonth.companyId, company.companyId), eq(goodsReportMonth.goodsMenu, menu))} and ${goodsReportMonth.yyyyMm} = months.month
        order by months.month`,
  )
  // Without a report the left join leaves reportId null, and the month maps to null.
  const reportOf = ({ reportId, isneedRebuild }: (typeof found)[number]): GoodsReportMonth | null =>
    reportId ? { reportId, isneedRebuild } : null
  return Object.fromEntries(found.map((row) => [row.month, reportOf(row)]))
}

/**
 * Building a month again keeps its row and only clears the mark that countGoodsMoved sets when
 * lines of that month or an earlier one change. Both run in the company's turn, so neither gets
 * between the other's steps.
 */
export async function buildMonth(member: Member, goodsMenu: number, yyyyMm: string) {
  await takeBooksTurn(member)
  await member.tx
    .insert(goodsReportMonth)
    .values({ companyId: member.company.companyId, goodsMenu, yyyyMm })
    .onConflictDoUpdate({
      target: [goodsReportMonth.companyId, goodsReportMonth.goodsMenu, goodsReportMonth.yyyyMm],
      set: { isneedRebuild: 0 },
    })
}

/**
 * qc and qm are the balances before and after the months. rkSl and ckSl are the quantities that
 * came in and went out, rkJe and ckJe their amounts. Outgoing figures are summed without a sign,
 * so they are subtracted where a balance is reckoned.
 */
type Figures = Record<'qc' | 'qm' | 'rkSl' | 'ckSl' | 'rkJe' | 'ckJe', number>
type Moved = Figures & { goodsId: number; isAvalible: 0 | 1 }
type MovedItem = Moved & { goodsName: string; firstSpell: string; goodsType: number }

/**
 * A sum over no rows is null in SQL, which would make any balance reckoned with it null as well.
 */
const sumOf = (column: SQL, condition: SQL) => sql`coalesce(sum(${column}) filter (where ${condition}), 0)`

/**
 * What every item had at both ends of the months and what moved between them. Reckoned back from the balances of today, so that only
 * the lines since then are read, however long the books are.
 */
function movements(member: Member, menu: number, { begin, end }: Months, among?: SQL) {
  // The parameter among is a condition that narrows the items, and hides the imported helper of
  // that name.
  const { inOrOut, inoutSl, inoutRq, goodsJe, goodsId } = goodsInoutDetail
  // Only the upper bound is checked here. The lower one stands in the where clause below, so what
  // isn't during the months came later.
  const during = sql`${inoutRq} < ${dayAfter(end)}`
  const wentIn = sql`${inOrOut} = 1 and ${during}`
  const wentOut = sql`${inOrOut} = -1 and ${during}`
  // With 100 in stock today and 20 more in than out since the months ended, qm is 100 - 20 = 80.
  // If 30 came in and 10 went out during them, qc is 80 - 30 + 10 = 60. The left join keeps items
  // without lines since the begin; their qc and qm are today's balance. This holds only as long as
  // goodsSlye agrees with the lines.
  return sql`
    select item.*, qm - rk_sl + ck_sl as qc from (
      select ${goodsItem.goodsId} as goods_id, ${goodsItem.goodsType} as goods_type, ${goodsItem.isAvalible} as is_avalible, ${goodsItem.orderby} as orderby,
        ${goodsItem.goodsName} as goods_name, ${goodsItem.firstSpell} as first_spell,
        ${goodsItem.goodsSlye} - coalesce(later, 0) as qm, coalesce(rk_sl, 0) as rk_sl, coalesce(ck_sl, 0) as ck_sl, coalesce(rk_je, 0) as rk_je, coalesce(ck_je, 0) as ck_je
      from ${goodsItem} left join (
        select ${goodsId} as id, ${sumOf(sql`${inOrOut} * ${inoutSl}`, sql`not ${during}`)} as later,
          ${sumOf(sql`${inoutSl}`, wentIn)} as rk_sl, ${sumOf(sql`${inoutSl}`, wentOut)} as ck_sl,
          ${sumOf(sql`${goodsJe}`, wentIn)} as rk_je, ${sumOf(sql`${goodsJe}`, wentOut)} as ck_je
        from ${goodsInoutDetail}
        where ${inoutRq} >= ${firstDay(begin)} and ${goodsId} in (select ${goodsItem.goodsId} from ${goodsItem} where ${ofMenu(member, menu)})
        group by ${goodsId}
      ) as moved on id = ${goodsItem.goodsId}
      where ${and(ofMenu(member, menu), among)}
    ) as item`
}

/**
 * The casts to float8 make the driver give numbers, where numerics would arrive as strings. The
 * names must match both Figures and the snake case columns of the subqueries.
 */
const figures = sql.raw(['qc', 'qm', 'rkSl', 'ckSl', 'rkJe', 'ckJe'].map((name) => `${toSnakeCase(name)}::float8 as "${name}"`).join(', '))

/**
 * Movements count beside balances: an item that got 5 and gave out 5 has 0 at both ends and is
 * still shown.
 */
const isWorthARow = sql`(qc <> 0 or qm <> 0 or rk_sl <> 0 or ck_sl <> 0 or rk_je <> 0 or ck_je <> 0)`

async function itemsMoved(member: Member, menu: number, months: Months, goodsTypeId: number | null) {
  const found = await rows<MovedItem>(
    member.tx,
    sql`select goods_id as "goodsId", is_avalible as "isAvalible", goods_name as "goodsName", first_spell as "firstSpell",
          coalesce(goods_type, 0) as "goodsType", ${figures}
        from (${movements(member, menu, months, inGoodsType(goodsItem.goodsType, goodsTypeId))}) as moved
        where ${isWorthARow} order by orderby desc, goods_id desc`,
  )
  // Names and categories go into maps by id, so the rows keep only ids and figures.
  return {
    moved: found.map(({ goodsName: _name, firstSpell: _spell, goodsType: _type, ...row }) => row),
    goodsMap: Object.fromEntries(
      found.map(({ goodsId, goodsName, firstSpell, goodsType }) => [goodsId, { goodsId, goodsName, firstSpell, goodsType }]),
    ),
    goodsTypeMap: Object.fromEntries((await goodsTypes(member, menu)).map((type) => [type.goodsType, type])),
  }
}

export async function monthDetail(member: Member, menu: number, month: string, goodsTypeId: number | null): Promise<GoodsReportDetail> {
  const { moved, ...maps } = await itemsMoved(member, menu, { begin: month, end: month }, goodsTypeId)
  // The balances go out as qcJe and qmJe here, but as qcSl and qmSl in the statistics. In both
  // they are the quantities from movements.
  return { dataList: moved.map(({ qc, qm, ...row }) => ({ ...row, qcJe: qc, qmJe: qm })), ...maps }
}

export async function itemStatistics(member: Member, menu: number, months: Months, goodsTypeId: number | null): Promise<GoodsReportStat> {
  const { moved, goodsMap, goodsTypeMap } = await itemsMoved(member, menu, months, goodsTypeId)
  // An item without a category has goodsType 0; where the map has no such entry, the name is
  // empty.
  const typeNames = Object.values(goodsMap).map((item) => [item.goodsId, goodsTypeMap[item.goodsType]?.goodsTypeName ?? ''])
  return {
    dataList: moved.map(({ qc, qm, ...row }) => ({ ...row, qcSl: qc, qmSl: qm })),
    goodsMap,
    goodsTypeNameMap: Object.fromEntries(typeNames),
  }
}

/** By the items' categories, or by those above them. `goodsId` is the category's then, 0 for items that have none. */
export async function categoryStatistics(member: Member, menu: number, months: Months, isTopLevel: boolean): Promise<GoodsReportStat> {
  // An item in category 12 below category 3 counts for 3 at the top level and for 12 otherwise. A
  // category whose parent is null stands for itself.
  const level = isTopLevel ? sql`coalesce(own.parent_goods_type, own.goods_type, 0)` : sql`coalesce(own.goods_type, 0)`
  // Rows are judged after summing, so a category is left out only if all its totals are 0. false
  // sorts before true, which puts the items without a category last.
  const found = await rows<Moved & { name: string | null }>(
    member.tx,
    sql`select moved.id as "goodsId", coalesce(category.is_avalible, 1) as "isAvalible", category.goods_type_name as name, ${figures}
        from (
          select ${level} as id, sum(qc) as qc, sum(qm) as qm, sum(rk_sl) as rk_sl, sum(ck_sl) as ck_sl, sum(rk_je) as rk_je, sum(ck_je) as ck_je
          from (${movements(member, menu, months)}) as item left join ${goodsType} as own on own.goods_type = item.goods_type
          group by 1
        ) as moved left join ${goodsType} as category on category.goods_type = moved.id
        where ${isWorthARow} order by moved.id = 0, moved.id`,
  )
  return {
    dataList: found.map(({ qc, qm, name: _, ...row }) => ({ ...row, qcSl: qc, qmSl: qm })),
    goodsMap: {},
    goodsTypeNameMap: Object.fromEntries(found.map(({ goodsId, name }) => [goodsId, name ?? '未分类'])),
  }
}

interface Compared {
  goodsIds: number[]
  dmPartnerIds: number[]
  dmProjectIds: number[]
}

/** The amounts of some items month by month. */
export async function comparison(member: Member, menu: number, months: Months, { goodsIds, dmPartnerIds, dmProjectIds }: Compared) {
  // Without chosen items the answer has no rows at all, not months full of zeros.
  if (goodsIds.length === 0) return []
  const { inOrOut, inoutRq, goodsJe, goodsId, mainId } = goodsInoutDetail
  // Partner and project belong to the document and not to its lines, hence the join with
  // goodsInoutMain.
  const moved = sql`select to_char(${inoutRq}, 'YYYY-MM') as month,
      sum(${goodsJe}) filter (where ${inOrOut} = 1) as rk_je, sum(${goodsJe}) filter (where ${inOrOut} = -1) as ck_je
    from ${goodsInoutDetail} join ${goodsItem} on ${eq(goodsItem.goodsId, goodsId)} join ${goodsInoutMain} on ${eq(goodsInoutMain.mainId, mainId)}
    where ${and(
      ofMenu(member, menu),
      inArray(goodsId, goodsIds),
      sql`${inoutRq} >= ${firstDay(months.begin)} and ${inoutRq} < ${dayAfter(months.end)}`,
      among(goodsInoutMain.dmPartnerId, dmPartnerIds),
      among(goodsInoutMain.dmProjectId, dmProjectIds),
    )} group by 1`
  // Starting from the list of months keeps those without any matching line, with 0 for both
  // amounts.
  return rows<GoodsReportCompareRow & Record<string, unknown>>(
    member.tx,
    sql`select months.month as "reportMonth", coalesce(rk_je, 0)::float8 as "rkJe", coalesce(ck_je, 0)::float8 as "ckJe"
        from (${monthsIn(months)}) as months left join (${moved}) as moved on moved.month = months.month order by months.month`,
  )
}
