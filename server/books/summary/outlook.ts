import type { Dayjs } from 'dayjs'
import { amountsIn } from './amounts'

const acts = '[还付给退补结交扣取](?!\\S{0,2}[了过的])'
const soon =
  '下[个一]?(?:[月周季年次]|星期)|明[天年]|以后|过(?:[几两]\\p{L}|完?年)|[月年]底|月末|[月年节期]前|到期|期满|发工资|[好货完]后?再'
const ahead = new RegExp(`(?<![付收交]\\S*)(?:${soon})\\S{0,5}${acts}|\\p{Lo}[时后]${acts}|多退少补`, 'u')
const onDay = new RegExp(`(?:(\\d{1,2})月)?(\\d{1,2})[日号]前?${acts}`)

/** 2月1日还: that day is nearer than the one of a year, or a month, before. */
function isToCome(clause: string, today: Dayjs) {
  const [, month, day] = onDay.exec(clause) ?? []
  if (!day) return false
  const next = month ? today.month(Number(month) - 1).date(Number(day)) : today.date(Number(day))
  return next.isAfter(today) && next.diff(today) < today.diff(next.subtract(1, month ? 'year' : 'month'))
}

/** 工资5180 扣借支1500, but not 扣点后4800 */
const takenOff = /^[已另再]?扣(?!\p{L}*[后余剩实])/u

/** Blanks in the place of what follows a sum and was no payment, or is still to come: 借给老李 500 月底还, 付定金 200 到货再付 800. */
export function withoutOutlook(text: string, today: Dayjs) {
  let hasSum = false
  const told = text.replace(/\S+?(?:\d(?![\d月日号年./-])[元块]?|(?=\s|$))/g, (clause) => {
    const isLater = hasSum && (takenOff.test(clause) || ahead.test(clause) || isToCome(clause, today))
    hasSum ||= /\d[元块]?$/.test(clause)
    return isLater ? ' '.repeat(clause.length) : clause
  })
  return amountsIn(told).amounts.length ? told : text
}
