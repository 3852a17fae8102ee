/*
 * Declares the monthly goods report endpoints: listing and building months, and reading their
 * detail, statistics and comparison. Months arrive as year and month text, are checked here and,
 * where the client gives a span, pass through monthsOf before the report functions see them. Every
 * endpoint asks for allOfMenu.
 */
import { previousMonthOf } from '@/utils/dateUtil'
import {
  buildMonth,
  builtMonths,
  categoryStatistics,
  comparison,
  itemStatistics,
  monthDetail,
  type Months,
} from '../../books/goods/reports'
import { post } from '../../http/endpoint'
import { chosen, month, reference, text } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { allOfMenu, goodsMenu } from './fields'

/**
 * The refine has already refused an empty month, so the transform changes no value and merely
 * narrows the type.
 */
const yyyyMM = month('月份')
  .refine(Boolean, '请选择月份')
  .transform((value) => value!)
const range = { goodsMenu, beginYyyyMm: yyyyMM, endYyyyMm: yyyyMM }

const mostMonths = 240

function monthsOf({ beginYyyyMm: begin, endYyyyMm: end }: { beginYyyyMm: string; endYyyyMm: string }): Months {
  // Turns each month into a running count, so spans can cross years: 2025-12 gives 24312 and
  // 2026-01 gives 24313, one apart.
  const [from, to] = [begin, end].map((value) => Number(value.slice(0, 4)) * 12 + Number(value.slice(5)))
  // Both ends count, so a difference of 239 is the 240 months still allowed and 240 is refused.
  if (to - from >= mostMonths) refuse(`一次最多查询${mostMonths}个月`)
  return { begin, end }
}

export const reports = [
  post('/api/goods-report/report-month-list', { rights: allOfMenu, body: range }, (member) =>
    builtMonths(member, member.body.goodsMenu, monthsOf(member.body)),
  ),
  post('/api/goods-report/report-month-prev-get', { rights: allOfMenu, body: { goodsMenu, yyyyMM } }, async (member) => {
    const before = previousMonthOf(member.body.yyyyMM)
    // The month before is both ends of the range, and the reply is that single entry.
    return (await builtMonths(member, member.body.goodsMenu, { begin: before, end: before }))[before]
  }),
  post('/api/goods-report/report-month-build', { rights: allOfMenu, unread: ['reportId'], body: { goodsMenu, yyyyMM } }, (member) =>
    buildMonth(member, member.body.goodsMenu, member.body.yyyyMM),
  ),
  post(
    '/api/goods-report/report-month-detail-get',
    { rights: allOfMenu, transaction: false, unread: ['reportId'], body: { goodsMenu, yyyyMM, goodsType: reference('类别') } },
    (member) => monthDetail(member, member.body.goodsMenu, member.body.yyyyMM, member.body.goodsType),
  ),
  post(
    '/api/goods-report/report-month-detail-stat',
    { rights: allOfMenu, transaction: false, body: { ...range, statLevel: text('统计方式', 1), goodsType: reference('类别') } },
    (member) => {
      const { goodsMenu, statLevel, goodsType } = member.body
      const months = monthsOf(member.body)
      // Level 1 adds up by the category above and 2 by the item's own; other values list single
      // items, and goodsType is used only there.
      return statLevel === '1' || statLevel === '2'
        ? categoryStatistics(member, goodsMenu, months, statLevel === '1')
        : itemStatistics(member, goodsMenu, months, goodsType)
    },
  ),
  post(
    '/api/goods-report/report-month-detail-compare',
    {
      rights: allOfMenu,
      transaction: false,
      unread: ['statLevel', 'goodsType'],
      body: { ...range, goodsIds: chosen('物品'), dmPartnerIds: chosen('对方单位'), dmProjectIds: chosen('归属项目') },
    },
    (member) => comparison(member, member.body.goodsMenu, monthsOf(member.body), member.body),
  ),
]
