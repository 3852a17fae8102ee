import type { FieldRule } from 'vant'
import { validateUtil } from '@/utils/validateUtil'

const message = '输入的内容有不合规的字符。'

export const required = (message: string): FieldRule => ({ required: true, message })
export const titleRule: FieldRule = { pattern: validateUtil.title, message }
export const noteRule: FieldRule = { pattern: validateUtil.safeText, message }
