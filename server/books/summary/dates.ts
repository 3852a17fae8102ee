import type { Dayjs } from 'dayjs'
import { numberOf } from './numerals'

interface Found<Value> {
  value: Value
  start: number
  end: number
}

type Day = Dayjs | undefined

/** A day that doesn't exist, such as 30 February, is none. */
const dayIn = (month: Dayjs, day: number): Day => (day >= 1 && day <= month.daysInMonth() ? month.date(day) : undefined)

const dayOf = (today: Dayjs, year: number, month: number, day: number): Day =>
  month >= 1 && month <= 12
    ? dayIn(
        today
          .date(1)
          .year(year)
          .month(month - 1),
        day,
      )
    : undefined

/** Books tell what has happened: a day that is still to come is meant a month or a year earlier. */
const past = (today: Dayjs, day: Day, earlier: () => Day) => (day && !day.isAfter(today) ? day : earlier())

const weekdays = '一二三四五六日'
const weekdayOf = (sign: string) => weekdays.indexOf(sign.replace('天', '日'))

const number = '(\\d{1,2}|[一二三四五六七八九十]{1,3})'
const weekday = '(?:周|星期|礼拜)([一二三四五六日天])'

type Read = (today: Dayjs, ...parts: string[]) => Day

function ofYear(today: Dayjs, month: string, day: string) {
  const inYear = (year: number) => dayOf(today, year, numberOf(month), numberOf(day))
  return past(today, inYear(today.year()), () => inYear(today.year() - 1))
}

const patterns: [pattern: string, read: Read][] = [
  [
    '(\\d{4})[-/.年](\\d{1,2})[-/.月](\\d{1,2})[日号]?(?!\\d)',
    (today, ...parts) => dayOf(today, ...(parts.map(Number) as [number, number, number])),
  ],
  [`上个?月${number}[日号]`, (today, day) => dayIn(today.date(1).subtract(1, 'month'), numberOf(day))],
  ['上个?月[底末]', (today) => today.date(1).subtract(1, 'day')],
  [`${number}月${number}[日号]`, ofYear],
  ['(?<![\\d/])(\\d{1,2})/(\\d{1,2})(?![\\d/])', ofYear],
  // Only where the amount follows: "12.5 打车 30".
  ['^(\\d{1,2})\\.(\\d{1,2})(?=\\s+\\D*\\d)', ofYear],
  ['大前天', (today) => today.subtract(3, 'day')],
  ['前[天日]', (today) => today.subtract(2, 'day')],
  ['昨[天日晚]', (today) => today.subtract(1, 'day')],
  ['今[天日早晚]', (today) => today],
  [`上个?${weekday}`, (today, sign) => today.subtract(7 + weekdayOf(weekdays[(today.day() + 6) % 7]) - weekdayOf(sign), 'day')],
  [`(?<![每两\\d一二三四五六七八九十])${weekday}`, (today, sign) => today.subtract((today.day() + 6 - weekdayOf(sign)) % 7, 'day')],
  [
    // "3号楼" is no day.
    `(?<![第\\d月])${number}[日号](?![楼线仓门院店库机车游])`,
    (today, day) => past(today, dayIn(today, numberOf(day)), () => dayIn(today.date(1).subtract(1, 'month'), numberOf(day))),
  ],
]

/** The days that a text names, in its order. */
export function datesIn(text: string, today: Dayjs): Found<string>[] {
  const found: Found<string>[] = []
  for (const [pattern, read] of patterns) {
    for (const match of text.matchAll(new RegExp(pattern, 'g'))) {
      const [start, end] = [match.index, match.index + match[0].length]
      const day = read(today, ...match.slice(1))
      const isNew = found.every((other) => end <= other.start || start >= other.end)
      if (day && isNew) found.push({ value: day.format('YYYY-MM-DD'), start, end })
    }
  }
  return found.sort((a, b) => a.start - b.start)
}
