/*
 * Defines the rows of the invoice form as data: name, label, kind of field and the rules that it
 * is checked by. Each row's name is a field of `InvoiceModel`, which the form reads and writes.
 * Rows with special needs stand alone, similar ones come from `numberRow` and `amountRow`, and the
 * plain texts are generated from a table.
 */
import type { FieldRule } from 'vant'
import type { FormRow } from '@/components/forms/formTable'
import { noteRule, required, titleRule } from '@/components/records/fieldRules'
import { validateUtil } from '@/utils/validateUtil'
import { invoiceTypes } from '../names'
import type { detailNames, InvoiceModel } from './invoiceModel'

type Row = FormRow<InvoiceModel>

export const directionRow: Row = { name: 'direction', label: '是否销项', type: 'radio', options: { output: '销项', input: '进项' } }

export const typeRow: Row = {
  name: 'invoiceType',
  label: '发票类型',
  type: 'choice',
  placeholder: '请选择发票类型',
  options: () => invoiceTypes,
  rules: [required('发票类型不能为空')],
}

export const dateRow: Row = { name: 'invoiceDate', label: '发票日期', type: 'date', rules: [required('发票日期不能为空')] }

export const partnerRow: Row = {
  name: 'dmPartnerId',
  label: '对方单位',
  type: 'record',
  list: 'dmPartners',
  placeholder: '点击选择',
  optional: true,
}

/**
 * The label is worked into hint, message and question: '发票代码' gives '请输入发票代码' and '发票代码不能为空'.
 */
const numberRow = (name: 'invoiceCode' | 'invoiceNumber', label: string): Row => ({
  name,
  label,
  placeholder: `请输入${label}`,
  rules: [required(`${label}不能为空`)],
  optional: true,
  foldQuestion: `确定要删除${label}吗？`,
})
export const codeRow = numberRow('invoiceCode', '发票代码')
export const invoiceNumberRow = numberRow('invoiceNumber', '发票号码')

/** `full`: the name in messages. */
export const amountRow = (name: keyof InvoiceModel, label: string, full: string, typing?: () => unknown): Row => ({
  name,
  label,
  placeholder: `请输入${full}`,
  rules: [required(`${full}不能为空`), { pattern: validateUtil.decimal2, message: `${full}不能超过两位小数` }],
  typing,
})

/**
 * The values are texts like the rate in the model of a stored invoice, where 0.13 becomes '0.13'.
 * A new invoice starts with the number 0, which is not the same as the choice '0'.
 */
export const rates = [
  { text: '免税', value: '0' },
  { text: '百分之一', value: '0.01' },
  { text: '百分之三', value: '0.03' },
  { text: '百分之五', value: '0.05' },
  { text: '百分之六', value: '0.06' },
  { text: '百分之九', value: '0.09' },
  { text: '百分之十三', value: '0.13' },
]

/** What the company may want to keep beside, in the order of the paper. */
const details: Record<(typeof detailNames)[number], [label: string, rule?: FieldRule, placeholder?: string]> = {
  sellerName: ['卖方名称'],
  sellerNumber: ['卖方税号'],
  sellerAddress: ['卖方地址电话'],
  sellerBank: ['卖方账号'],
  buyerName: ['买方名称'],
  buyerNumber: ['买方税号'],
  buyerAddress: ['买方地址电话'],
  buyerBank: ['买方账号'],
  receiver: ['收款人'],
  reviewer: ['复核人'],
  issuer: ['开票人'],
  invoiceCheckCode: ['校验码'],
  qrCode: ['二维码内容', { pattern: validateUtil.specialCode, message: '请输入正确的发票二维码内容' }, '请输入发票二维码内容'],
  remark: ['备注信息', { ...noteRule, message: '请输入正确的备注信息' }, '请输入发票备注信息'],
}

/**
 * Rows follow the order of `details`. Where rule or hint is missing, `titleRule` and a hint made
 * from the label step in: '卖方名称' gives '请输入卖方名称'. The cast is needed because `Object.entries`
 * widens the names to plain strings.
 */
export const detailRows = Object.entries(details).map(([name, [label, rule = titleRule, placeholder = `请输入${label}`]]) => ({
  name,
  label,
  placeholder,
  rules: [rule],
})) as Row[]
