/*
 * Fixes the clock and checks the date helpers against literal results: formats, single days,
 * ranges, quarters and whole days since a date. The chosen days sit at month ends and around a
 * leap February, where month arithmetic has to shorten the day. One test also moves the shared
 * `books.day` to see which of the two calendars wins.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { books } from './companyDay'
import * as dateUtil from './dateUtil'

const at = (time: string) => vi.setSystemTime(new Date(time))
const range = (startDate: string, endDate: string) => ({ startDate, endDate })

beforeEach(() => {
  vi.useFakeTimers()
  // A Sunday that ends its week, month and quarter, so a range that is off by one day falls into a
  // neighbouring period.
  at('2024-03-31T15:04:05')
})
// Later tests would otherwise go on with the frozen clock.
afterEach(() => vi.useRealTimers())

test.each([
  ['datetimeFormat', '2024-03-31 15:04:05', '2024-02-01 08:09:07'],
  ['dateMinFormat', '2024-03-31 15:04', '2024-02-01 08:09'],
  ['formatDateMinute', '2024-03-31 15:04', '2024-02-01 08:09'],
  ['dateFormat', '2024-03-31', '2024-02-01'],
  ['monthFormat', '2024-03', '2024-02'],
] as const)('%s writes the present time, a text, a time stamp or a date', (name, now, given) => {
  const format = dateUtil[name]
  // No argument at all means now, which is not the same as an argument that is undefined.
  expect(format()).toBe(now)
  const date = new Date('2024-02-01T08:09:07')
  expect([format('2024-02-01 08:09:07'), format(date), format(date.getTime())]).toEqual([given, given, given])
})

test('a date that a record lacks is not shown as today', () => {
  const record: { shouldRq?: string } = {}
  // The first entry is an undefined that is really passed on; the formatter counts arguments, so
  // it gives the empty text and not the present day.
  expect([record.shouldRq, null, '', '待定'].map((date) => dateUtil.dateFormat(date))).toEqual(['', '', '', ''])
})

test('formats and separators can be chosen', () => {
  expect(dateUtil.dateFormat('2024-02-01', 'YYYY年M月')).toBe('2024年2月')
  expect(dateUtil.dateRangeText('2024-02-01', '2024-03-05')).toBe('2024-02-01 至 2024-03-05')
  expect(dateUtil.dateRangeText('2024-02-01', '2024-03-05', 'MM-DD', '~')).toBe('02-01~03-05')
})

test('single days and months', () => {
  const { daysAgo, daysAgoDateTime, daysBefore, monthEndOf, monthOf, monthStartOf, nextMonthOf, previousMonthOf } = dateUtil
  // 31 days before 31 March is 29 February, as 2024 is a leap year.
  expect([dateUtil.today(), dateUtil.yesterday(), daysAgo(31)]).toEqual(['2024-03-31', '2024-03-30', '2024-02-29'])
  // For `daysBefore`, none and 0 both mean one day.
  expect([daysBefore(), daysBefore(0), daysBefore(2)]).toEqual(['2024-03-30', '2024-03-30', '2024-03-29'])
  expect(daysAgoDateTime(2)).toBe('2024-03-29 15:04:05')
  expect([dateUtil.currentYear(), dateUtil.currentMonthNumber()]).toEqual([2024, 3])
  expect([dateUtil.monthStart(), dateUtil.monthEnd()]).toEqual(['2024-03-01', '2024-03-31'])
  expect(dateUtil.nextMonthEnd()).toBe('2024-04-30')
  expect([monthStartOf, monthEndOf, monthOf].map((of) => of('2024-02-10'))).toEqual(['2024-02-01', '2024-02-29', '2024-02'])
  // The day is cut to the length of the target month: 31 March less a month is 29 February, so no
  // month is skipped.
  expect([previousMonthOf('2024-03-31'), nextMonthOf('2024-01-31')]).toEqual(['2024-02', '2024-02'])
})

// Ranges counted in days include today: the last 3 days start on the 29th. Ranges counted in
// months start on the same day of the earlier month or on its last one, so two months back is 31
// January but one is 29 February. Weeks are expected to start on Monday, which dayjs takes from
// its active locale.
test.each([
  ['last3DaysRange', '2024-03-29', '2024-03-31'],
  ['last7DaysRange', '2024-03-25', '2024-03-31'],
  ['last30DaysRange', '2024-03-02', '2024-03-31'],
  ['thisWeekRange', '2024-03-25', '2024-03-31'],
  ['lastWeekRange', '2024-03-18', '2024-03-24'],
  ['thisMonthRange', '2024-03-01', '2024-03-31'],
  ['last1MonthRange', '2024-02-29', '2024-03-31'],
  ['last2MonthsRange', '2024-01-31', '2024-03-31'],
  ['last3MonthsRange', '2023-12-31', '2024-03-31'],
  ['last6MonthsRange', '2023-09-30', '2024-03-31'],
  ['last3MonthsToTomorrowRange', '2023-12-31', '2024-04-01'],
  ['last13MonthsRange', '2023-02-28', '2024-03-31'],
  ['previousMonthRangeOf', '2024-02-01', '2024-02-29'],
  ['thisQuarterRange', '2024-01-01', '2024-03-31'],
  ['lastQuarterRange', '2023-10-01', '2023-12-31'],
  ['thisYearRange', '2024-01-01', '2024-12-31'],
  ['lastYearRange', '2023-01-01', '2023-12-31'],
] as const)('on Sunday 31 March 2024 %s is %s to %s', (name, start, end) => {
  expect(dateUtil[name]()).toEqual(range(start, end))
})

test('counts come as numbers or as the texts of a configuration', () => {
  const { lastMonthsRange, lastNDaysRange } = dateUtil
  // The count is subtracted from today, so 7 reaches back to the 24th, one day further than
  // `last7DaysRange`.
  expect([lastNDaysRange(7), lastNDaysRange('7')]).toEqual(Array(2).fill(range('2024-03-24', '2024-03-31')))
  // A missing or unreadable count is 0 and leaves today alone.
  expect([lastNDaysRange(), lastNDaysRange('x')]).toEqual(Array(2).fill(range('2024-03-31', '2024-03-31')))
  expect(lastMonthsRange('1')).toEqual(range('2024-02-29', '2024-03-31'))
})

test('month reports ask for months', () => {
  expect(dateUtil.lastMonthsRange(3, 'YYYY-MM')).toEqual(range('2023-12', '2024-03'))
  expect(dateUtil.last13MonthsRange('YYYY-MM')).toEqual(range('2023-02', '2024-03'))
  expect(dateUtil.thisYearRange('YYYY-MM')).toEqual(range('2024-01', '2024-12'))
})

test('thirteen months back is a year back, then a month', () => {
  at('2024-02-29T00:00:00')
  // The year comes off first and gives 28 February 2023, then the month gives 28 January. Thirteen
  // months in one step would give the 29th.
  expect(dateUtil.last13MonthsRange().startDate).toBe('2023-01-28')
})

test('quarters are found from their last months, too', () => {
  // November is the middle month of its quarter, and its 30th is a day that February lacks.
  at('2024-11-30T23:59:59')
  expect(dateUtil.thisQuarterRange()).toEqual(range('2024-10-01', '2024-12-31'))
  expect(dateUtil.lastQuarterRange()).toEqual(range('2024-07-01', '2024-09-30'))
})

test('a shifted range keeps the day at each end', () => {
  // 29 February moves to 29 March, not to the 31st, although it was the end of its month.
  expect(dateUtil.shiftRangeForwardMonth('2024-02-01', '2024-02-29')).toEqual(range('2024-03-01', '2024-03-29'))
  expect(dateUtil.shiftRangeBackMonth('2024-03-01', '2024-03-31')).toEqual(range('2024-02-01', '2024-02-29'))
})

test('today is the later day, on the phone or in the books', () => {
  // The phone stands at 31 March: books on the 30th are behind and ignored, books on 1 April win.
  const days = ['2024-03-30', '2024-04-01', '2024-03-30'].map((day) => ((books.day = day), dateUtil.today()))
  expect(days).toEqual(['2024-03-31', '2024-04-01', '2024-03-31'])
  books.day = '2024-04-01'
  expect([dateUtil.monthStart(), dateUtil.last3DaysRange()]).toEqual(['2024-04-01', range('2024-03-30', '2024-04-01')])
  // `books` is one object shared by the module, so a day left in it would shift the tests that
  // follow.
  books.day = ''
})

// The first and the last second of a day must give the same count for past days.
test.each(['2024-03-31T00:00:00', '2024-03-31T23:59:59'])('whole days since a day, at %s', (now) => {
  at(now)
  const days = ['2024-03-31', '2024-03-30', '2024-02-29', '2024-04-01'].map(dateUtil.daysSince)
  // Differences are cut towards zero. Tomorrow is a full day away at midnight, hence -1, but only
  // one second away at 23:59:59, hence 0.
  expect(days).toEqual([0, 1, 31, now.endsWith('00:00:00') ? -1 : 0])
})

test.each(['no date', '', null])('there are no days since %j', (date) => {
  expect(() => dateUtil.daysSince(date)).toThrow('Invalid target date')
})
