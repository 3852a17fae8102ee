/*
 * Holds one definition for each line that an invoice's detail sheet can show, and lists of names
 * that put them in order. `invoiceLines` looks up the names in the order given and lays the
 * caller's changes over a copy, so the shared definitions stay as they are. A change replaces just
 * the properties it names, such as a label; a change for a name that isn't in the order has no
 * effect.
 */
import type { DetailField } from '@/components/lists/listConfig'
import type { NamedInvoice } from '@/store/invoices'
import { dateFormat, dateMinFormat, monthFormat, numberFormat } from '@/utils/formatUtil'
import { directionName, shortTypeName } from './names'

type Line = DetailField<NamedInvoice>

/**
 * Compares the formatted texts, so two times that would read the same on the sheet don't count as
 * a change.
 */
const changedLater = ({ createTime, lastupdateTime }: NamedInvoice) => dateMinFormat(lastupdateTime) !== dateMinFormat(createTime)

/**
 * `value` is either the name of a field or a function of the invoice. Amounts, dates and the
 * direction need the function because the stored value isn't what is shown. `satisfies` checks the
 * lines without losing their names, from which `Name` is derived.
 */
const lines = {
  partner: { label: '对方单位', value: 'dmPartnerName', notSure: true },
  direction: { label: '进/销项', value: directionName },
  type: { label: '发票类型', value: (invoice) => directionName(invoice) + shortTypeName(invoice) },
  date: { label: '发票日期', value: ({ invoiceDate }) => dateFormat(invoiceDate) },
  total: { label: '发票总金额', value: ({ invoiceTotal }) => numberFormat(invoiceTotal), valueClass: 'amount' },
  amounts: { label: '发票金额(不含税)', value: ({ invoiceAmounts }) => numberFormat(invoiceAmounts), valueClass: 'amount' },
  rate: { label: '发票税率', value: 'invoiceRate' },
  tax: { label: '发票税额', value: ({ invoiceRateAmounts }) => numberFormat(invoiceRateAmounts), valueClass: 'amount' },
  remark: { label: '备注信息', value: 'remark', notSure: true },
  pictures: { label: '附加票据', value: 'invoicePics', type: 'file' },
  number: { label: '发票号码', value: 'invoiceNumber', notSure: true },
  code: { label: '发票代码', value: 'invoiceCode', notSure: true },
  sellerName: { label: '卖方名称', value: 'sellerName', notSure: true },
  sellerNumber: { label: '卖方税号', value: 'sellerNumber', notSure: true },
  sellerAddress: { label: '卖方地址电话', value: 'sellerAddress', notSure: true },
  sellerBank: { label: '卖方账号', value: 'sellerBank', notSure: true },
  buyerName: { label: '买方名称', value: 'buyerName', notSure: true },
  buyerNumber: { label: '买方税号', value: 'buyerNumber', notSure: true },
  buyerAddress: { label: '买方地址电话', value: 'buyerAddress', notSure: true },
  buyerBank: { label: '买方账号', value: 'buyerBank', notSure: true },
  receiver: { label: '收款人', value: 'receiver', notSure: true },
  reviewer: { label: '复核人', value: 'reviewer', notSure: true },
  issuer: { label: '开票人', value: 'issuer', notSure: true },
  deducted: { label: '抵扣了哪个月', value: ({ deductDate }) => monthFormat(deductDate), show: ({ deductDate }) => deductDate },
  checkCode: { label: '校验码', value: 'invoiceCheckCode', notSure: true },
  qrCode: { label: '二维码内容', value: 'qrCode', notSure: true },
  createdBy: { label: '登记人', value: 'createUserName' },
  created: { label: '登记时间', value: ({ createTime }) => dateMinFormat(createTime) },
  changedBy: { label: '更新人', value: 'updateUserName', show: ({ createUserName, updateUserName }) => updateUserName !== createUserName },
  changed: { label: '更新时间', value: ({ lastupdateTime }) => dateMinFormat(lastupdateTime), show: changedLater },
} satisfies Record<string, Line>

type Name = keyof typeof lines

/** The sheet of an invoice, from top to bottom: `invoiceLines(['date', 'total'], { total: { label: '含税总金额' } })`. */
export const invoiceLines = (order: readonly Name[], changes: Partial<Record<Name, Partial<Line>>> = {}): Line[] =>
  order.map((name) => ({ ...lines[name], ...changes[name] }))

/**
 * `as const` keeps the order and the literal names, so the list can be spread into others;
 * `satisfies` makes a name without a line a compile error.
 */
export const sums = ['total', 'amounts', 'rate', 'tax'] as const satisfies Name[]

/** What is printed on an invoice beside its sums. */
export const printed = [
  'number',
  'code',
  'sellerName',
  'sellerNumber',
  'sellerAddress',
  'sellerBank',
  'buyerName',
  'buyerNumber',
  'buyerAddress',
  'buyerBank',
  'receiver',
  'reviewer',
  'issuer',
  'deducted',
  'checkCode',
  'qrCode',
] as const satisfies Name[]

/**
 * The last two appear independently of each other: when the creator changes the invoice later, the
 * time of the change is shown but not the name again.
 */
export const history = ['createdBy', 'created', 'changedBy', 'changed'] as const satisfies Name[]

/**
 * `direction` is left out because the `type` line already begins with it. The groups are spread
 * in, so a name added to one of them turns up here too.
 */
export const allLines = ['partner', 'type', 'date', ...sums, 'remark', 'pictures', ...printed, ...history] as const satisfies Name[]
