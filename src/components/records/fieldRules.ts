import type { FieldRule } from 'vant'
import { fits, validateUtil } from '@/utils/validateUtil'

const message = '输入的内容有不合规的字符。'

export const required = (message: string): FieldRule => ({ required: true, message })

/** Of a row whose hint also tells that it is empty. */
export const needed = (placeholder: string, ...others: FieldRule[]) => ({
  placeholder,
  rules: [required(placeholder), ...others],
})

export const titleRule: FieldRule = { pattern: validateUtil.title, message }
/** Several are divided by semicolons. */
export const shortNamesRule: FieldRule = { pattern: /^[\w\u4e00-\u9fa5#+/():,;（）：，；-]{0,126}$/, message }
export const mobileRule: FieldRule = { pattern: validateUtil.mobile, message: '请输入正确的号码。' }
export const nameRule: FieldRule = { pattern: validateUtil.safeName, message }
export const noteRule: FieldRule = { pattern: validateUtil.safeText, message }

export const amountRule: FieldRule = { pattern: validateUtil.decimal2, message: '请输入不超过2个小数位的金额。' }

/** For fields that stand in no table of rows. */
export const fitting = (pattern: RegExp, message: string): FieldRule => ({
  validator: (text) => fits(pattern, text, message),
  validateEmpty: false,
  message,
})

/** What dialogs say of their fields. */
const empty = required('不能为空')
const unfit = '输入值不合法'
export const dialogRules = {
  needed: [empty],
  title: [empty, { pattern: validateUtil.title, message: unfit }],
  name: [empty, { pattern: validateUtil.safeName, message: unfit }],
  alias: [{ pattern: validateUtil.safeName, message: unfit }],
  note: [{ pattern: validateUtil.safeText, message: unfit }],
} satisfies Record<string, FieldRule[]>
