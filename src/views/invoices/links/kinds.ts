import type { FieldRule } from 'vant'
import type { RouteLocationRaw } from 'vue-router'
import type { InvoicedType, InvoiceLinkSummary } from '@/api/invoices'
import { routeTo } from '@/app/routeTable'
import { noteRule } from '@/components/records/fieldRules'
import { validateUtil } from '@/utils/validateUtil'

/** What the panel reads of a record, as the record's own screen holds it. */
export interface InvoicedData extends Partial<InvoiceLinkSummary> {
  checkcode?: string
  ywjyRq?: string
  dmPartnerId?: number | string
  /** The currency of its amounts. Those of invoices are in yuan. */
  notdbMoneyJldw?: string
}

export interface PanelConfig {
  ywType: InvoicedType
  /** The name of the record's id. */
  ywIdKey: string
  ywIdValue: number | string
  /** "1": at first the invoices are offered that the company issued; "0": those that it received. */
  incPay?: number | string
  /** The first day whose invoices are offered; without it they are those of three months. */
  beginRq?: string
  /** Whoever has the right to invoices may change them, unless the record's screen says otherwise. */
  canEdit?: boolean
  /** Stands in place of the figures when no invoice is needed. */
  needless?: string
  /** What the note of a simple invoice is told, where that isn't what its kind says. */
  wrongNote?: string
}

interface Place {
  companyId: number
  config: PanelConfig
  data: InvoicedData
}

interface Kind {
  /** Where invoices are chosen and listed. Without, both happen over the record's screen, which keeps what isn't stored yet. */
  screens?: (place: Place) => Record<'choice' | 'list', RouteLocationRaw>
  needless?: string
  /** Whether the record needs invoices is the first thing to choose, not the last. */
  needFirst?: boolean
  /** The request client tells what is refused; this is the title when there was no answer. */
  untold?: string
  /** What a simple invoice without date or amount is told, and one whose note has signs that no note has. */
  noDate: string
  noAmount: string
  note: FieldRule
  /** Of that, too. */
  amount?: FieldRule
  /** What its note is called, and what stands in its place. */
  noteWords: readonly [label: string, placeholder: string]
  /** What is said once it is linked, if not 添加成功. */
  added?: string
}

function ownScreens({ companyId, config: { ywType, ywIdKey, ywIdValue, incPay, beginRq = '' }, data }: Place) {
  const { checkcode: checkCode = '', ywjyRq, dmPartnerId } = data
  const record = { companyId, [ywIdKey]: ywIdValue, ywType, ywIdType: ywIdKey }
  return {
    choice: routeTo('RelatedInvoiceSelect', { ...record, incPay, checkCode, ywjyRq, dmPartnerId, beginRq }),
    list: routeTo('RelatedInvoiceIndex', { ...record, checkCode }),
  }
}

function screensOfDebt({ companyId, config, data: { checkcode: checkCode = '', ywjyRq, dmPartnerId } }: Place) {
  const record = { companyId, shouldIncPayId: config.ywIdValue, checkCode }
  return {
    choice: routeTo('ShouldInvoiceSelect', { ...record, shouldIncPay: config.incPay ?? '', ywjyRq, dmPartnerId }),
    list: routeTo('ShouldInvoiceIndex', record),
  }
}

function screensOfOrder({ companyId, config, data: { checkcode: ywIdCheckCode = '', dmPartnerId } }: Place) {
  const stuffOrderSymbol = Number(config.incPay) ? -1 : 1
  const record = { companyId, ywType: config.ywType, ywId: config.ywIdValue, ywIdCheckCode, stuffOrderSymbol }
  return { choice: routeTo('StuffInvoiceSelect', { ...record, dmPartnerId }), list: routeTo('StuffInvoiceIndex', record) }
}

const usual: Kind = {
  screens: ownScreens,
  noDate: '发票日期不能为空',
  noAmount: '发票金额不能为空',
  note: noteRule,
  noteWords: ['说明', '请输入其他说明'],
}

const kinds: Partial<Record<InvoicedType, Partial<Kind>>> = {
  BALANCE: {
    screens: undefined,
    needless: '不需发票',
    needFirst: true,
    untold: '操作失败',
    noDate: '请输入发票日期',
    noAmount: '请输入发票金额',
  },
  SHOULDINCPAY: {
    screens: screensOfDebt,
    needless: '已设置-不需要发票',
    note: { pattern: validateUtil.safeText, message: '请输入正确的发票发票说明' },
  },
  STUFF_ORDER: {
    screens: screensOfOrder,
    needless: '已设置-不需要发票',
    needFirst: true,
    noDate: '请选择发票日期',
    noAmount: '请输入发票金额',
    note: { pattern: validateUtil.safeText, message: '请输入正确的发票说明。' },
    noteWords: ['发票说明', '请输入发票说明'],
    added: '设置成功',
    amount: { pattern: validateUtil.decimal4, message: '请输入不超过4个小数位的金额。' },
  },
}

/** What differs between the panels of the kinds of records. */
export const kindOf = (ywType: InvoicedType): Kind => ({ ...usual, ...kinds[ywType] })
