/*
 * Keeps a table of the conditions that invoices can be searched by, from which a list picks its
 * own by name and in its own order. The table's keys are names for callers; the query keys are the
 * first arguments inside, and the two can differ. `usualDays` returns its dates under the same
 * query keys as the `days` condition.
 */
import { choice, days, keyword, record, type Condition } from '@/components/lists/conditions'
import type { InvoiceAsked } from '@/store/invoices'
import { last3MonthsRange } from '@/utils/dateUtil'
import type { OptionItem } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'
import { invoiceTypes } from './names'

const directions: OptionItem[] = [
  { _key: '1', _label: '销项' },
  { _key: '0', _label: '进项' },
]

/**
 * The key is the bound itself as a text, so '1000' goes with the label for more than 1千.
 */
const leastTotals: OptionItem[] = [
  { _key: '0', _label: '金额大于0' },
  { _key: '10', _label: '金额大于10' },
  { _key: '20', _label: '金额大于20' },
  { _key: '50', _label: '金额大于50' },
  { _key: '100', _label: '金额大于100' },
  { _key: '1000', _label: '金额大于1千' },
  { _key: '10000', _label: '金额大于1万' },
]

type Of = Condition<InvoiceAsked>

/**
 * A pattern switches the field from 'free' to 'refused'; both that word and the pattern are handed
 * to `keyword`.
 */
const text = (key: keyof InvoiceAsked, label: string, allowed?: RegExp): Of =>
  keyword(key, `请输入${label}`, label, allowed ? 'refused' : 'free', allowed)

/**
 * `satisfies` keeps the literal names, which lets `invoiceConditions` reject an unknown one at
 * compile time. `remark` and `keyword` write the same query key, so a list naming both would have
 * two fields for one value.
 */
const conditions = {
  days: days(['invoiceDateBegin', 'invoiceDateEnd'], '查询日期', undefined, '发票日期'),
  direction: choice('isOutput', '进/销项', directions),
  partner: record('dmPartnerId', '对方单位', 'dmPartners'),
  type: choice('invoiceType', '发票类型', invoiceTypes),
  total: choice('invoiceTotal', '发票总金额', leastTotals),
  toDeduct: choice('toDeduct', '抵扣', [{ _key: '1', _label: '未抵扣' }]),
  remark: text('remark', '备注信息', validateUtil.safeText),
  /** The remark under another name. */
  keyword: keyword('remark', '请输入摘要或关键字'),
  number: text('invoiceNumber', '发票号码'),
  code: text('invoiceCode', '发票代码'),
  seller: text('sellerName', '卖方名称', validateUtil.title),
  buyer: text('buyerName', '买方名称', validateUtil.title),
  receiver: text('receiver', '收款人', validateUtil.title),
  issuer: text('issuer', '开票人', validateUtil.title),
} satisfies Record<string, Of>

/** What a list of invoices can be asked for: `invoiceConditions('days', 'direction', 'partner')`. */
export const invoiceConditions = (...names: (keyof typeof conditions)[]): Of[] => names.map((name) => conditions[name])

/** The days that such a list shows at first. */
export function usualDays() {
  const { startDate, endDate } = last3MonthsRange()
  return { invoiceDateBegin: startDate, invoiceDateEnd: endDate }
}
