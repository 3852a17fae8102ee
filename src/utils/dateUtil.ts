/*
 * Formats dates and works out days, months and ranges as texts, with dayjs doing the arithmetic.
 * What is relative to today starts from `now`, which prefers the day in the company's books when
 * the phone is behind it. Results pass through `write`, so an invalid date ends as an empty text.
 * Ranges are built by `range`, mostly by way of `untilToday`, `whole` or `wholeQuarter`. The
 * formatters differ: called without a date they take the phone's clock and not the books.
 */
import dayjs, { type ConfigType, type Dayjs, type ManipulateType, type OpUnitType } from 'dayjs'
import { books } from './companyDay'

/** Both ends belong to the range. A range that is not set has neither. */
export interface DateRange {
  startDate: string
  endDate: string
}

const dayFormat = 'YYYY-MM-DD'
const minuteFormat = 'YYYY-MM-DD HH:mm'
const secondFormat = 'YYYY-MM-DD HH:mm:ss'
const yearMonthFormat = 'YYYY-MM'

/**
 * An invalid date would otherwise be written as "Invalid Date".
 */
const write = (date: Dayjs, format = dayFormat) => (date.isValid() ? date.format(format) : '')

/** Called without a date it writes the present time; a record's missing date gives the empty text. */
const formatter =
  (defaultFormat: string) =>
  (...given: [date?: ConfigType, format?: string]) =>
    write(dayjs(given.length === 0 ? undefined : (given[0] ?? null)), given[1] ?? defaultFormat)

export const datetimeFormat = formatter(secondFormat)
export const dateMinFormat = formatter(minuteFormat)
export const dateFormat = formatter(dayFormat)
export const monthFormat = formatter(yearMonthFormat)
/**
 * The arguments are spread on so that their number survives: no argument writes the present time,
 * a passed undefined gives the empty text.
 */
export const formatDateMinute = (...date: [date?: ConfigType]) => dateMinFormat(...date)
export const dateRangeText = (start: ConfigType, end: ConfigType, format = dayFormat, separator = ' 至 ') =>
  dateFormat(start, format) + separator + dateFormat(end, format)

/** Where the phone is slow, or it is still yesterday, the books have gone on. */
function now() {
  const onPhone = dayjs()
  // While `books.day` is empty it parses to an invalid date, the comparison is false and the
  // phone's time is used. When the books are ahead, the result is midnight of their day, so the
  // time of day is lost.
  return onPhone.isBefore(books.day, 'day') ? dayjs(books.day) : onPhone
}

export const today = () => write(now())
export const yesterday = () => daysAgo(1)
export const daysAgo = (n: number) => write(now().subtract(n, 'day'))
export const daysAgoDateTime = (n: number) => write(now().subtract(n, 'day'), secondFormat)
/**
 * 0 counts as not given, so the result is never today.
 */
export const daysBefore = (n?: number) => daysAgo(n || 1)

export const currentMonthNumber = () => now().month() + 1
export const currentYear = () => now().year()
export const monthStart = () => monthStartOf()
/**
 * The default is worked out at each call. Here an undefined date means the current month, unlike
 * in `dateFormat`; null is invalid and gives the empty text.
 */
export const monthStartOf = (date: ConfigType = now()) => write(dayjs(date).startOf('month'))
/** Of a month that lies so many before this one. */
export const monthStartBefore = (months: number) => monthStartOf(now().subtract(months, 'month'))
export const monthEnd = () => monthEndOf()
export const monthEndOf = (date: ConfigType = now()) => write(dayjs(date).endOf('month'))
export const nextMonthEnd = () => write(now().add(1, 'month').endOf('month'))
export const monthOf = (date: ConfigType = now()) => write(dayjs(date), yearMonthFormat)
/**
 * dayjs cuts the day to the target month's length, so 31 March gives February.
 */
export const previousMonthOf = (date: ConfigType = now()) => write(dayjs(date).subtract(1, 'month'), yearMonthFormat)
export const nextMonthOf = (date: ConfigType = now()) => write(dayjs(date).add(1, 'month'), yearMonthFormat)

const range = (start: Dayjs, end: Dayjs, format?: string): DateRange => ({
  startDate: write(start, format),
  endDate: write(end, format),
})

/**
 * For weeks, the first day depends on the active dayjs locale.
 */
const whole = (unit: OpUnitType, date: Dayjs, format?: string) => range(date.startOf(unit), date.endOf(unit), format)

/** Counts may come from a company's configuration, as text or not at all. */
function untilToday(count: number | string | undefined, unit: ManipulateType, format?: string) {
  // Both ends come from one reading of the clock, so midnight cannot fall between them. "7" is
  // subtracted as 7; undefined or an unreadable text becomes 0, and the range is today only.
  const end = now()
  return range(end.subtract(Number(count) || 0, unit), end, format)
}

function wholeQuarter(date: Dayjs) {
  // Months count from 0, so `month() % 3` is how far the date is into its quarter: November is 10,
  // the remainder is 1, and the start is 1 October. Two months on, the end of December closes the
  // range.
  const start = date.startOf('month').subtract(date.month() % 3, 'month')
  return range(start, start.add(2, 'month').endOf('month'))
}

/**
 * Today is one of the days, so the number subtracted is one less than the number in the name.
 */
export const last3DaysRange = () => untilToday(2, 'day')
export const last7DaysRange = () => untilToday(6, 'day')
export const last30DaysRange = () => untilToday(29, 'day')
/**
 * Here the count itself is subtracted: 7 gives today and the seven days before it.
 */
export const lastNDaysRange = (n?: number | string) => untilToday(n, 'day')

export const thisWeekRange = () => whole('week', now())
export const lastWeekRange = () => whole('week', now().subtract(1, 'week'))

export const thisMonthRange = () => whole('month', now())
export const last1MonthRange = () => untilToday(1, 'month')
export const last2MonthsRange = () => untilToday(2, 'month')
export const last3MonthsRange = () => untilToday(3, 'month')
export const last6MonthsRange = () => untilToday(6, 'month')
export const lastMonthsRange = (n?: number | string, format?: string) => untilToday(n, 'month', format)
export const last3MonthsToTomorrowRange = () => range(now().subtract(3, 'month'), now().add(1, 'day'))
/**
 * Two steps, not 13 months at once: from 29 February 2024 they lead by way of 28 February 2023 to
 * 28 January.
 */
export const last13MonthsRange = (format?: string) => range(now().subtract(1, 'year').subtract(1, 'month'), now(), format)
export const previousMonthRangeOf = (date: ConfigType = now()) => whole('month', dayjs(date).subtract(1, 'month'))

export const thisQuarterRange = () => wholeQuarter(now())
/**
 * Three months back lies in the quarter before from any month: 30 November leads to 30 August, and
 * so to July until September.
 */
export const lastQuarterRange = () => wholeQuarter(now().subtract(3, 'month'))

export const thisYearRange = (format?: string) => whole('year', now(), format)
export const lastYearRange = () => whole('year', now().subtract(1, 'year'))

/** Each end keeps its own day: the whole of a short month does not become the whole of a long one. */
export const shiftRangeBackMonth = (start: ConfigType, end: ConfigType) =>
  range(dayjs(start).subtract(1, 'month'), dayjs(end).subtract(1, 'month'))
export const shiftRangeForwardMonth = (start: ConfigType, end: ConfigType) =>
  range(dayjs(start).add(1, 'month'), dayjs(end).add(1, 'month'))

/**
 * Counts full days of 24 hours, cut towards zero, so a date later today gives 0. A date that
 * cannot be read, null and the empty text included, throws instead of passing NaN on.
 */
export function daysSince(date: ConfigType) {
  const start = dayjs(date)
  if (!start.isValid()) throw new Error('Invalid target date')
  return now().diff(start, 'day')
}
