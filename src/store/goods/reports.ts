/*
 * Builds the default questions and the loaders for one goods menu's reports: by period, by month,
 * as statistics and as a comparison. A screen changes a `…Params` object and hands it to the
 * loader beside it. The loader renames form keys to those the API takes, adds company and menu,
 * and keeps the answer in a `currentRecord`.
 */
import { getGoodsReport, getGoodsReportCompare, getGoodsReportDetail, getGoodsReportStat } from '@/api/goods'
import { last13MonthsRange, monthOf, thisYearRange } from '@/utils/dateUtil'
import { chosenGoods } from './query'
import { currentRecord } from '../kit/currentRecord'
import { companyId } from '../session/user'

/** Months are "YYYY-MM", the first and the last one included. */
const months = ({ startDate, endDate }: { startDate: string; endDate: string }) => ({ beginYyyyMm: startDate, endYyyyMm: endDate })
/**
 * A function, so that the range is worked out from today's date each time defaults are made.
 */
const yearAndMore = () => months(last13MonthsRange('YYYY-MM'))

export const defaultMonthQuery = (yyyyMM = '') => ({ yyyyMM, typeId: '' as string | number, reportId: '' as string | number })
export type GoodsMonthAsked = ReturnType<typeof defaultMonthQuery>

/** `statLevel`: "0" each item, "2" its category, "1" the category above that. */
export const defaultStatQuery = () => ({
  ...months({ ...thisYearRange('YYYY-MM'), endDate: monthOf() }),
  statLevel: '0',
  typeId: '' as string | number,
})
export type GoodsStatAsked = ReturnType<typeof defaultStatQuery>

export const defaultCompareQuery = () => ({ ...yearAndMore(), ...chosenGoods(), dmPartnerIds: '', dmProjectIds: '' })
export type GoodsCompareAsked = ReturnType<typeof defaultCompareQuery>

/** What there is to report of one menu. Figures are computed by the server: the newest question's answer counts. */
export function menuReports(goodsMenu: number, sectionLoaded: () => Promise<unknown>) {
  // Read at each request, so a change of company counts from the next question on. It is spread
  // last in the requests below, where no key of a query can replace it.
  const inMenu = () => ({ companyId: companyId(), goodsMenu })
  // The request and the section's load start together, and the data is handed over when both are
  // done: rows never arrive before the settings that format them. If either fails, the loader
  // fails.
  const asked = <Query, Data>(ask: (query: Query) => Promise<{ data: Data }>) =>
    currentRecord(async (query: Query) => {
      const [{ data }] = await Promise.all([ask(query), sectionLoaded()])
      return data
    })

  // `typeId` goes out as `goodsType`. The statistics send it for single items only: `statLevel`
  // "2" with `typeId` 7 sends an empty `goodsType`, "0" sends 7.
  return {
    queryReportParams: yearAndMore(),
    queryReportData: asked((query: ReturnType<typeof yearAndMore>) => getGoodsReport({ ...query, ...inMenu() })),
    queryReportDetailParams: defaultMonthQuery(),
    queryReportDetailData: asked(({ typeId: goodsType, ...query }: GoodsMonthAsked) =>
      getGoodsReportDetail({ ...query, goodsType, ...inMenu() }),
    ),
    queryReportStatParams: defaultStatQuery(),
    queryReportStatData: asked(({ typeId, ...query }: GoodsStatAsked) =>
      getGoodsReportStat({ ...query, goodsType: query.statLevel === '0' ? typeId : '', ...inMenu() }),
    ),
    queryReportCompareParams: defaultCompareQuery(),
    queryReportCompareData: asked(({ goodsId4query: goodsIds, goodsName: _, ...query }: GoodsCompareAsked) =>
      getGoodsReportCompare({ ...query, goodsIds, ...inMenu() }),
    ),
  }
}
