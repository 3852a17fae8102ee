import type { FieldRule } from 'vant'
import type { useRjzStore } from '@/store/journal/rjz'

type Rules = ReturnType<typeof useRjzStore>['formRules']

/** The rule that asks for a value, with other words. */
const asking = (rules: FieldRule[], message: string) => rules.map((rule) => (rule.required ? { ...rule, message } : rule))

/** Lines have less room for what a field is called. */
export const lineRulesOf = (rules: Rules): Rules => ({
  ...rules,
  dmBalanceKmId: asking(rules.dmBalanceKmId, '请选择科目'),
  balanceJe: asking(rules.balanceJe, '请输入金额'),
  balanceZy: asking(rules.balanceZy, '请输入内容'),
  balanceDj: asking(rules.balanceDj, '请输入单价'),
})

export type LineRules = Rules
