/*
 * Holds the fields that the reports show for debts and for their settlements, as cards in a list
 * and as detail sheets. Fields are defined once in `ofRecord` and `ofSettlement` and then put
 * together in different orders, so a change to one shows wherever it is used. Receivables and
 * payables can stand in the same list, which is why many labels are worked out from the record.
 * Links to the source of a settlement depend on `ways`.
 */
import { h } from 'vue'
import type { ShouldIncPayRecord } from '@/api/debts'
import type { DetailField, ItemField } from '@/components/lists/listConfig'
import type { DebtRow } from '@/store/debts/rows'
import type { ReportedSettlement } from '@/store/debts/statistics'
import { dateFormat, dateMinFormat, numberFormat } from '@/utils/formatUtil'
import { deductionsText } from '../deductions'
import { businessDate, invoiceBalance, ofDebt } from '../lines'
import { ways } from '../settle/ways'
import { sideOf } from '../sides'

/** In its own currency, and in yuan behind it. */
const money = (amount: number, unit: string, inYuan: number) =>
  unit === '元'
    ? `${numberFormat(amount)}元`
    : h('span', [numberFormat(amount) + unit, h('span', { class: 'color-disabled' }, ` (${numberFormat(inYuan)}元)`)])

/**
 * Just the fields needed here, so that both a listed row and the debt inside a settlement can be
 * passed.
 */
type Debt = Pick<ShouldIncPayRecord, 'shouldIncPay' | 'shouldJe' | 'notdbShouldJe' | 'notdbMoneyJldw'>
/**
 * An amount of 100 in a foreign unit with 700 as its yuan value shows both, the latter greyed; in
 * yuan it is plain text.
 */
const amountOf = ({ shouldJe, notdbMoneyJldw, notdbShouldJe }: Debt) => money(shouldJe, notdbMoneyJldw, notdbShouldJe)
/**
 * With "科目" this gives "应收科目" for 1 and "应付科目" for -1.
 */
const should = ({ shouldIncPay }: Pick<Debt, 'shouldIncPay'>, what: string) => sideOf(shouldIncPay).should + what

const ofRecord = {
  partner: { label: '对方单位', value: 'dmPartnerName' },
  subject: { label: (debt) => should(debt, '科目'), value: 'dmBalanceKmName' },
  amount: { label: (debt) => should(debt, '金额'), value: amountOf, valueClass: 'amount' },
  settled: {
    // Takes the word for what was done, so it reads "已收金额" or "已付金额".
    label: ({ shouldIncPay }) => `${sideOf(shouldIncPay).paid}金额`,
    value: ofDebt(({ shouldedJe }) => shouldedJe),
    valueClass: 'amount',
  },
  balance: {
    label: (debt) => should(debt, '余额'),
    // The balance comes with a yuan value of its own, so it isn't converted here.
    value: ({ shouldYe, notdbMoneyJldw, notdbShouldYe }) => money(shouldYe, notdbMoneyJldw, notdbShouldYe),
    valueClass: 'amount',
  },
  due: { label: (debt) => should(debt, '日期'), value: ({ shouldRq }) => dateFormat(shouldRq) },
} satisfies Record<string, ItemField<DebtRow>>

const { partner, subject, amount, settled, balance, due } = ofRecord

/** Of records of many partners, and of those of one. */
export const debtCard: ItemField<DebtRow>[] = [partner, subject, amount, settled, balance, invoiceBalance]
/**
 * Opens with the same fields as the card, in the same order.
 */
export const debtSheet: DetailField<DebtRow>[] = [
  ...[partner, subject, amount, settled, balance, invoiceBalance],
  { label: '归属项目', value: 'dmProjectName' },
  { label: '应收日期', value: due.value },
  { label: '账期', value: 'reportYearMonth' },
  { label: '记账时间', value: ({ createTime }) => dateMinFormat(createTime) },
  { label: '记账人', value: 'createUserName' },
]

/**
 * The partner is left out, as all records belong to the same one, and the due date leads instead.
 */
export const partnerDebtCard: ItemField<DebtRow>[] = [due, amount, balance, subject]
export const partnerDebtSheet: DetailField<DebtRow>[] = [
  ...[businessDate, due, amount, settled, balance, subject],
  { label: '摘要', value: 'shouldZy' },
  { label: '抹零扣费', value: (debt) => deductionsText(debt, debt.notdbMoneyJldw) },
  { label: '登记人', value: 'createUserName' },
  { label: '登记日期', value: ({ createTime }) => dateFormat(createTime) },
  { label: '更新人', value: 'updateUserName' },
  { label: '更新日期', value: ({ lastupdateTime }) => dateFormat(lastupdateTime) },
]

/**
 * A settlement carries the debt that it settles in `mainShouldIncPay`. Labels and values about the
 * debt have to reach into it, while the settled sum is the settlement's own.
 */
const ofSettlement = {
  code: {
    label: ({ mainShouldIncPay }) => should(mainShouldIncPay, '编号'),
    value: ({ mainShouldIncPay }) => mainShouldIncPay.shouldCode,
  },
  business: { label: '业务日期', value: ({ mainShouldIncPay }) => dateFormat(mainShouldIncPay.ywjyRq) },
  settled: {
    label: '核销金额',
    // Unit and yuan value are those of the settlement, not of the debt inside it.
    value: ({ cancelJe, notdbMoneyJldw, notdbCancelJe }) => money(cancelJe, notdbMoneyJldw, notdbCancelJe),
    valueClass: 'amount',
  },
  amount: {
    label: ({ mainShouldIncPay }) => should(mainShouldIncPay, '金额'),
    value: ({ mainShouldIncPay }) => amountOf(mainShouldIncPay),
    valueClass: 'amount',
  },
  partner: { label: '对方单位', value: ({ mainShouldIncPay }) => mainShouldIncPay.partnerNameOnlyShow },
} satisfies Record<string, ItemField<ReportedSettlement>>

/**
 * True for `BALANCE` and `YSYFYJ`, false for `OTHER`. A kind without an entry in `ways` would
 * throw here.
 */
const isLinked = ({ ywType }: ReportedSettlement) => Boolean(ways[ywType].source)
const way = {
  label: '核销方式',
  // An empty or missing title shows as "-", so the brackets are never empty.
  value: (settlement: ReportedSettlement) => `${ways[settlement.ywType].text}(${settlement.ywTitle || '-'})`,
}

/** `jump` leads to what has settled a part. */
export function settlementLines(jump: (settlement: ReportedSettlement) => unknown) {
  const { code, business, settled, amount, partner } = ofSettlement
  // The same line stands twice with opposite conditions, so a settlement shows exactly one of
  // them: blue and clickable if there is a record to jump to, plain otherwise.
  const wayLines = [
    { ...way, show: isLinked, valueClass: 'color-blue', onValueClick: jump },
    { ...way, show: (settlement: ReportedSettlement) => !isLinked(settlement) },
  ]
  // The sheet takes over this whole array between its own first and last lines, so a field added
  // here turns up in both.
  const card = [code, business, settled, amount, ...wayLines, partner]
  return {
    card,
    sheet: [
      { label: '核销日期', value: 'cancelRq' },
      ...card,
      { label: '核销时间', value: ({ lastupdateTime }) => dateMinFormat(lastupdateTime) },
      { label: '核销人', value: 'updateUserName' },
    ] satisfies DetailField<ReportedSettlement>[],
  }
}

/** Of the settlements of one partner. */
export const partnerSettlementCard: ItemField<ReportedSettlement>[] = [
  way,
  ofSettlement.settled,
  ofSettlement.business,
  ofSettlement.amount,
  ofSettlement.partner,
]
/**
 * Takes just the value of the code, under a label that doesn't change with the side. The card's
 * fields follow unchanged; the way of settling is not a link in them, since no `jump` is given
 * here.
 */
export const partnerSettlementSheet: DetailField<ReportedSettlement>[] = [
  { label: '编号', value: ofSettlement.code.value },
  ...(partnerSettlementCard as DetailField<ReportedSettlement>[]),
  { label: '归属项目', value: ({ mainShouldIncPay }) => mainShouldIncPay.projectNameOnlyShow },
  { label: '核销时间', value: 'lastupdateTime' },
]
