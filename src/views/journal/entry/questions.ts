import dayjs from 'dayjs'
import type { DialogOptions } from 'vant'
import { h } from 'vue'
import type { FieldConfig } from '@/utils/optionTables'
import { decimalMultiply } from '@/utils/commonUtil'

export const question = (message: string): DialogOptions => ({ title: '提示', message })

/** Paragraphs under the title "提示"; the later ones stand out. */
export const paragraphs = (texts: string[], red: string[] = []): DialogOptions => ({
  title: '提示',
  messageAlign: 'left',
  message: () => h('div', [texts.map((text) => h('p', text)), red.map((text) => h('p', { class: 'color-red' }, text))]),
})

/** More than a month ago: perhaps a slip of the thumb. */
export const isLongAgo = (date: string) => dayjs(date).isBefore(dayjs().subtract(1, 'month'), 'day')

/** The texts of those fields that were left empty. */
export const unfilled = (form: object, fields: FieldConfig[]) =>
  fields.filter(({ field }) => (form as Record<string, unknown>)[field] === '').map(({ text }) => text)

interface Priced {
  balanceJe: string
  balanceSl: string
  balanceDj: string
}

export const isPricedOtherwise = ({ balanceJe, balanceSl, balanceDj }: Priced) =>
  Boolean(balanceJe && balanceSl && balanceDj) && decimalMultiply(balanceSl, balanceDj) !== Number(balanceJe)
