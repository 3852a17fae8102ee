import type { FieldRule } from 'vant'

const safe = (more: string) =>
  new RegExp(
    String.raw`^(?![^]*(?:--|/\*|\*/|<script))[\w\s０-９￥¥\u4e00-\u9fa5!#$%()*+,./:;<=>?@[\\\]^{}~（）：，。；！？【】《》—‘’“”、Ⅰ·${more}-]{0,126}$`,
  )

/** Each pattern stands for a whole text. Whether a field may be empty is up to its required rule. */
export const validateUtil = {
  password: /^(?=.*[A-Za-z])(?=.*\d)[A-Za-z\d]{6,20}$/,
  mobile: /^1(?:3\d|4[014-9]|5[0-35-9]|6[2567]|7[0-8]|8\d|9[0-35-9])\d{8}$/,
  title: /^[\w\u4e00-\u9fa5#+/():,（）：，·-]{0,126}$/,
  /** Names that may hold more than a title does. */
  safeName: safe(''),
  safeText: safe('×～'),
  moneyRate: /^(?:0\.\d{1,4}|[1-9]\d*(?:\.\d{1,4})?)$/,
  specialCode: /^[A-Za-z\d.,]{0,126}$/,
  decimal1: /^0(?:\.\d{1,6})?$/,
  decimal2: /^-?\d+(?:\.\d{1,2})?$/,
  decimal4: /^-?\d+(?:\.\d{1,4})?$/,
  salaryTemplateFormula: /^[c>?:.()+*/\d-]+$/,
} as const

const longest = 126

/** Names what a safe text may not hold: it is hard to find, since most signs may stand there. */
export function unfitting(text: string, message: string, pattern: RegExp = validateUtil.safeText) {
  const signs = new Set(text.match(/--|\/\*|\*\/|<script|[^]/gu)?.filter((sign) => !pattern.test(sign)))
  return signs.size ? `${message}（${[...signs].slice(0, 5).join(' ')}）` : message
}

/** Whether a text fits a pattern. What is too long, no number at all, or has signs that no text may have, is told in words of its own. */
export function fits(pattern: RegExp, text: string | number, message?: FieldRule['message']): boolean | string {
  const typed = String(text)
  if (pattern.test(typed)) return true
  if (typed.length > longest && pattern.test(typed.slice(0, longest))) return `最多${longest}个字，现在有${typed.length}个。`
  const isSafe = pattern === validateUtil.safeText || pattern === validateUtil.safeName
  if (isSafe && typeof message === 'string') return unfitting(typed, message, pattern)
  const isNumber = /^-?\d+(?:\.\d+)?$/.test(typed)
  if (pattern === validateUtil.decimal2 && !isNumber) return '请输入正确的金额。'
  return pattern === validateUtil.decimal4 && !isNumber && '请输入正确的数字。'
}
