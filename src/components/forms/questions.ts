import dayjs from 'dayjs'
import { showDialog, showToast, type DialogOptions } from 'vant'
import { h } from 'vue'
import { confirmed } from '@/store/kit/action'
import { today } from '@/utils/dateUtil'

/** Stands in the way of saving: a text says why it can't be done, and so does `cannot`; a dialog leaves it to the user. Others ask in their own way. */
export type Hurdle = string | DialogOptions | { cannot: string } | (() => Promise<boolean>) | false | undefined

export async function passes(hurdle: Hurdle) {
  if (!hurdle) return true
  if (typeof hurdle === 'function') return hurdle()
  if (typeof hurdle === 'string') showToast(hurdle)
  else if ('cannot' in hurdle) await showDialog(question(hurdle.cannot)).catch(() => {})
  else return confirmed(hurdle)
  return false
}

/**
 * Of a new record: what belongs to one is easily split over two of the same name. They are read anew, for a colleague may have been
 * quicker.
 */
export async function isOnlyOne(typed: unknown, read: () => Promise<{ values(): Iterable<{ _label: string }> }>) {
  const name = String(typed).trim()
  const isKnown = await read().then(
    (records) => Array.from(records.values()).some(({ _label }) => _label === name),
    () => false,
  )
  return !isKnown || confirmed(`已有“${name}”，确定要再添加一个同名的吗？`)
}

export const question = (message: string): DialogOptions => ({ title: '提示', message })

/** Paragraphs under the title "提示"; the later ones stand out. */
export const paragraphs = (texts: string[], red: string[] = []): DialogOptions => ({
  title: '提示',
  messageAlign: 'left',
  message: () => h('div', [texts.map((text) => h('p', text)), red.map((text) => h('p', { class: 'color-red' }, text))]),
})

/** Asked once for all that is doubtful, if anything is. */
export const doubtful = (asked: string, doubts: readonly string[]) => doubts.length > 0 && paragraphs([asked, ...doubts])

/** Perhaps a slip of the thumb: more than a month ago, or still to come. */
export function oddDay(day: string, name = '交易日期') {
  const now = dayjs(today())
  if (dayjs(day).isAfter(now, 'day')) return question(`${name}${day}晚于今天，是否继续保存`)
  return dayjs(day).isBefore(now.subtract(1, 'month'), 'day') && question(`${name}早于当前日期一个月以上，是否继续保存`)
}
