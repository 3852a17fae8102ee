/*
 * Builds the Vant rules of the entry forms from a record that tells by field name which optional
 * fields are required. Small helpers make rules of two kinds, for presence and for pattern; the
 * pattern rules let an empty value pass, so a field that must be filled needs both. What is
 * required is read during the call, so a changed configuration needs a new call.
 */
import type { FieldRule } from 'vant'
import { validateUtil } from '@/utils/validateUtil'

const needed = (message: string): FieldRule => ({ required: true, message })

/** Whether a field may be empty is another rule's business. */
const matching = (pattern: RegExp, message: string): FieldRule => ({ pattern, message, validateEmpty: false })

const safeText = matching(validateUtil.safeText, '输入的内容有不合规的字符。')
const decimal2 = matching(validateUtil.decimal2, '请输入不超过2个小数位的金额。')
const decimal4 = (what: string) => matching(validateUtil.decimal4, `请输入不超过4个小数位的${what}。`)

/** Of the entry forms, by field. The configuration says which of the optional ones are required. */
export function entryRules(required: Readonly<Record<string, unknown>>) {
  // With { balanceSl: true } the quantity gets the presence rule before the decimal one; with {}
  // the decimal rule stands alone and an empty quantity passes.
  const asked = (field: string, message: string) => (required[field] ? [needed(message)] : [])
  return {
    custom: [safeText],
    projectJe: [needed('金额不能为空'), decimal2],
    balanceJe: [needed('请输入交易金额'), decimal2],
    balanceRq: [needed('请选择交易日期')],
    accountId: [needed('请选择交易账户')],
    dmBalanceKmId: [needed('请选择收支科目')],
    dmDeptId: asked('dmDeptId', '请选择归属部门'),
    balanceZy: [...asked('balanceZy', '请输入摘要'), safeText],
    dmPartnerId: asked('dmPartnerId', '请选择对方单位'),
    dmProjectId: asked('dmProjectId', '请选择归属项目'),
    employeeId: asked('employeeId', '请选择经办人'),
    dmSalermanId: asked('dmSalermanId', '请选择业务员'),
    balanceHwId: asked('balanceHwId', '请选择货物'),
    balanceSl: [...asked('balanceSl', '请输入数量'), decimal4('数量')],
    balanceDj: [...asked('balanceDj', '请输入金额'), decimal4('金额')],
    reportYearMonth: asked('reportYearMonth', '请选择账期'),
  }
}
