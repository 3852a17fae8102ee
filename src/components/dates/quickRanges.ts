import {
  last30DaysRange,
  last3DaysRange,
  last7DaysRange,
  lastQuarterRange,
  lastWeekRange,
  lastYearRange,
  monthStart,
  previousMonthRangeOf,
  thisMonthRange,
  thisQuarterRange,
  thisWeekRange,
  thisYearRange,
  today,
  yesterday,
  type DateRange,
} from '@/utils/dateUtil'

const oneDay = (day: string): DateRange => ({ startDate: day, endDate: day })

/** In the order in which their buttons stand. */
const ranges = {
  本日: () => oneDay(today()),
  昨日: () => oneDay(yesterday()),
  本周: thisWeekRange,
  上周: lastWeekRange,
  上月: () => previousMonthRangeOf(monthStart()),
  本月: thisMonthRange,
  本季: thisQuarterRange,
  上季: lastQuarterRange,
  上年: lastYearRange,
  本年: () => thisYearRange(),
  '3日': last3DaysRange,
  '7日': last7DaysRange,
  '30日': last30DaysRange,
}

export type QuickLabel = keyof typeof ranges

export const quickLabels = Object.keys(ranges) as QuickLabel[]

/** The ranges as of now: `ofToday(quickRanges)` for a screen that stays open. */
export const quickRanges = () => Object.fromEntries(quickLabels.map((label) => [label, ranges[label]()])) as Record<QuickLabel, DateRange>

/** The first of the labels whose range this is. */
export function labelOfRange({ startDate, endDate }: Partial<DateRange>, labels = quickLabels, table = quickRanges()) {
  return labels.find((label) => table[label].startDate === startDate && table[label].endDate === endDate)
}
