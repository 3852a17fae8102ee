import type { AmountUnit } from '@/api/dashboard'
import type { Config } from './documents'

const names: Record<number, string> = { 1: '元', 1000: '千元', 10000: '万元' }

/** In which unit the company wants its overview and its charts. */
export function amountUnit({ homepage_je_jldw }: Config<'companyConfig_code_accountBalance_jsons'>): AmountUnit {
  const jeJldw = Number(homepage_je_jldw) in names ? Number(homepage_je_jldw) : 1
  return { jeJldw, jeJldwShow: names[jeJldw] }
}
