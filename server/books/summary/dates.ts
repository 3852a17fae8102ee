import type { Dayjs } from 'dayjs'
import { startsWithSum } from './amounts'
import { numberOf } from './numerals'
import { startsWithVerb } from './verbs'

interface Found {
  /** A span, a month and a festival name no single day, but no money either. */
  value?: string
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

/** What people do besides paying: 打车, 加油, 在超市买, 给老王付. */
const acts =
  /^(?:打(?!印)|加[油班]|停车|修(?!理[厂店])|出差|已|开(?!关)|[请洗换吃喝聚招送寄租去来到在从向和跟给把拿找做装运拉搬补订办参坐住看取领存用])/

/**
 * What follows tells a day from a number or a name: 5号付, 周一 300, 周五晚饭 and 周一客户付, but not 5号电池, 8号包间 or 周一鸣. A customer
 * can have a number.
 */
const isFollowed = (day: string, after: string) =>
  /^(?:$|[^\p{L}\d]|[APESUO]|[早晚]|[上中下]午)/u.test(after) ||
  (after.startsWith('B') && !/号$/.test(day)) ||
  acts.test(after) ||
  startsWithSum(after) ||
  startsWithVerb(after)

const joint = '\\s*[-~至到—–]\\s*'
const part = `(?:\\d{4}年)?(?:${number}月)?${number}`
const unit = '(?:月|[日号](?!楼)|季)'

const periods = [
  // "1-3月", "7、8月", "12月3日至5日"
  `(?<![\\d.])(?:${part}${unit}?(?:${joint}|、))+${part}${unit}`,
  `(?<![\\d.])\\d{1,4}\\.\\d{1,2}${joint}\\d{1,4}\\.\\d{1,2}(?!\\s*[\\d元块])`,
  // "2026-12", but "2026.12" only where more follows
  '(?<!\\d)20\\d\\d(?:[-/]|\\.(?=\\d+\\s*[^\\s\\d.元块]))(?:0?[1-9]|1[0-2])(?![-/.\\d])',
  '双(?:十[一二]|1[12])',
  '(?<![\\d.十百千万])(?:十一|618|520)(?=\\s*[^\\s\\d.月元块])',
]

type Read = (today: Dayjs, ...parts: string[]) => Day

/** 5号 and 周一 alone are days only by what follows. */
const isBare = /^(?:[\d一二三四五六七八九十]+[日号]|(?:周|星期|礼拜).)$/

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
  // Not 3/4弯头
  ['^\\s*(\\d{1,2})/(\\d{1,2})(?=\\s|$)', ofYear],
  // "12-05", but neither "10-12" nor the room "3-15室"
  ['(?<![-\\w])(?=0|\\d+-(?:0|1[3-9]|[23]\\d))(\\d{1,2})-(\\d{1,2})(?![-\\d]|\\s*[楼室栋号元块])', ofYear],
  // Only where the amount follows: "12.5 打车 30", "12月5 打车 30".
  ['^(\\d{1,2})[.月](\\d{1,2})(?=\\s+\\D*\\d)', ofYear],
  ['大前天', (today) => today.subtract(3, 'day')],
  ['前[天日]', (today) => today.subtract(2, 'day')],
  ['昨[天日晚]', (today) => today.subtract(1, 'day')],
  ['今[天日早晚]', (today) => today],
  [`上个?${weekday}`, (today, sign) => today.subtract(7 + weekdayOf(weekdays[(today.day() + 6) % 7]) - weekdayOf(sign), 'day')],
  [`(?<![下每两\\d一二三四五六七八九十])${weekday}`, (today, sign) => today.subtract((today.day() + 6 - weekdayOf(sign)) % 7, 'day')],
  [
    // Nor is 中山路5号.
    `(?<![第\\d月路街巷弄])${number}[日号]`,
    (today, day) => past(today, dayIn(today, numberOf(day)), () => dayIn(today.date(1).subtract(1, 'month'), numberOf(day))),
  ],
]

/** The days and periods that a text names, in its order. */
export function datesIn(text: string, today: Dayjs): Found[] {
  const found: Found[] = []
  for (const [pattern, read] of [...periods.map((pattern) => [pattern] as const), ...patterns]) {
    for (const match of text.matchAll(new RegExp(pattern, 'g'))) {
      const [start, end] = [match.index, match.index + match[0].length]
      const day = read?.(today, ...match.slice(1))
      const isNew = found.every((other) => end <= other.start || start >= other.end)
      if (isBare.test(match[0]) && !isFollowed(match[0], text.slice(end))) continue
      if ((day || !read) && isNew) found.push({ value: day?.format('YYYY-MM-DD'), start, end })
    }
  }
  found.sort((a, b) => a.start - b.start)
  const isJoined = (one?: Found, next?: Found) => one && next && new RegExp(`^${joint}$`).test(text.slice(one.end, next.start))
  return found.map((day, at) => (isJoined(found[at - 1], day) || isJoined(day, found[at + 1]) ? { ...day, value: undefined } : day))
}
