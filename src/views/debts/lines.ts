/*
 * Describes a debt record as labelled lines, for the cards of a list and for the sheet of a single
 * record. The makers run once with the `Side`, which gives the words, and the `DebtSettings`,
 * which choose the fields and the leading date; the functions inside the lines get each record
 * later. Cards and sheet share the lines for dates, invoices and the company's own fields. Amounts
 * appear in the record's currency, in yuan, or in both.
 */
import { h } from 'vue'
import type { DetailField, ItemField } from '@/components/lists/listConfig'
import { bookedLines } from '@/components/records/lastChange'
import type { DebtSettings } from '@/store/debts/config'
import type { DebtRow } from '@/store/debts/rows'
import { settledOf } from '@/store/debts/totals'
import { userFieldKey } from '@/store/kit/userFields'
import { decimalMultiply } from '@/utils/decimals'
import { dateFormat, numberFormat } from '@/utils/formatUtil'
import type { FieldConfig } from '@/utils/optionTables'
import { deductionsText } from './deductions'
import type { Side } from './sides'

const yuan = (amount: number) => `${numberFormat(amount)}元`
/**
 * Takes a function that picks the amount, so that one line serves every record; the unit is the
 * record's own, as in `8.00美元`.
 */
export const ofDebt = (amount: (debt: DebtRow) => number) => (debt: DebtRow) => numberFormat(amount(debt)) + debt.notdbMoneyJldw

/** Also what another currency comes to. */
export const inYuan = (amount: (debt: DebtRow) => number) => (debt: DebtRow) =>
  ofDebt(amount)(debt) + (debt.notdbMoneyJldw === '元' ? '' : ` (${yuan(decimalMultiply(amount(debt), debt.notdbMoneyRate))})`)

/** An amount with its yuan on a card, side by side. */
const besideYuan = (amount: (debt: DebtRow) => number) => (debt: DebtRow) =>
  debt.notdbMoneyJldw === '元'
    ? ofDebt(amount)(debt)
    : h('span', [
        h('span', { class: 'amount' }, ofDebt(amount)(debt)),
        h('span', { class: 'amount in-yuan' }, yuan(decimalMultiply(amount(debt), debt.notdbMoneyRate))),
      ])

export const businessDate = { label: '业务日期', value: ({ ywjyRq }: DebtRow) => dateFormat(ywjyRq) }
export const dueDate = ({ should }: Side) => ({ label: `${should}日期`, value: ({ shouldRq }: DebtRow) => dateFormat(shouldRq) })

/**
 * Only −1 means that no invoice is needed. With 0 the invoice lines are treated as usual.
 */
const noInvoice = ({ invoiceNeedJe }: DebtRow) => invoiceNeedJe === -1
/**
 * `none` are the words in place of the amount when no invoice is needed.
 */
const invoiceBalanceOr = (none: string) => ({
  label: '发票余额',
  value: (debt: DebtRow) => (noInvoice(debt) ? none : yuan(debt.notdbInvoiceYe)),
})
export const invoiceBalance = invoiceBalanceOr('无需发票')

/**
 * Without a format the name of the field stands as the value, in the way that `shouldPics` does on
 * the sheet.
 */
const fieldLine = ({ text, format, field }: FieldConfig) => ({ label: text, value: (format || field) as ItemField<DebtRow>['value'] })

/**
 * With `listed` only fields whose `slb` is '1' remain. A field that is empty in a record has no
 * line there.
 */
export const userFieldLines = ({ userFields }: DebtSettings, listed: boolean) =>
  Object.values(userFields)
    .filter(({ slb }) => !listed || slb === '1')
    .map(({ id, tlb }) => ({
      label: tlb,
      value: (debt: DebtRow) => debt[userFieldKey(id)],
      show: (debt: DebtRow) => debt[userFieldKey(id)],
    }))

/** Merged records are marked. */
export const markedTitle = (title: string, { hasChildRecord }: DebtRow) =>
  hasChildRecord ? h('span', [title, h('span', { class: 'color-red' }, '（合）')]) : title

/** The card of a record begins with the date that the company goes by. */
export function cardTitle(side: Side, { dueFirst }: DebtSettings) {
  // `cardLines` has to decide by the same `dueFirst`, or a card would show one date twice and the
  // other not at all.
  const { label, value } = dueFirst ? dueDate(side) : businessDate
  return (debt: DebtRow) => markedTitle(`${label} ${value(debt)}`, debt)
}

/**
 * What lists show of a record below that: its amounts and the fields that the company has chosen. `owned`: among those of a
 * project or department, where another currency stands beside the yuan.
 */
export function cardLines(side: Side, settings: DebtSettings, owned = false): ItemField<DebtRow>[] {
  const shown = settings.fields.filter(({ enable, show }) => enable && show)
  // The date that the title doesn't show. The business date always follows a leading due date; a
  // due date that doesn't lead is shown for payables, but for receivables only if the company has
  // chosen `shouldRq`. That field is therefore taken out of the chosen ones below, where it would
  // appear a second time.
  const otherDate = settings.dueFirst ? businessDate : dueDate(side)
  const showsOtherDate = settings.dueFirst || side.kind === 'pay' || shown.some(({ field }) => field === 'shouldRq')
  // Unless `owned`, the amounts are the yuan figures that the record already holds in its `notdb`
  // fields; with it, they are worked out from the record's own currency and rate.
  return [
    {
      label: `${side.should}金额`,
      value: owned ? besideYuan(({ shouldJe }) => shouldJe) : ({ notdbShouldJe }) => yuan(notdbShouldJe),
      valueClass: 'amount',
    },
    {
      label: `${side.should}余额`,
      value: owned ? besideYuan(({ shouldYe }) => shouldYe) : ({ notdbShouldYe }) => yuan(notdbShouldYe),
      // A balance of 0 isn't marked as one; a negative balance is, like a positive one.
      valueClass: ({ shouldYe }) => (shouldYe ? 'amount balance' : 'amount'),
    },
    ...(settings.useInvoice ? [owned ? invoiceBalanceOr('不需要发票') : invoiceBalance] : []),
    ...(showsOtherDate ? [otherDate] : []),
    ...shown.filter(({ field }) => field !== 'shouldRq').map(fieldLine),
    ...userFieldLines(settings, true),
  ]
}

export const lastPaid = ({ pay }: Side): DetailField<DebtRow> => ({
  label: `${pay}日期`,
  value: ({ lastBalanceRq }) => dateFormat(lastBalanceRq),
  // The value itself decides: without a last date there is no line.
  show: ({ lastBalanceRq }) => lastBalanceRq,
})

const invoiceSum: DetailField<DebtRow> = {
  label: '发票金额',
  value: ({ invoiceTotalJe }) => yuan(invoiceTotalJe),
  // A sum of 0 hides the line as well. Where no invoice is needed, the sheet drops this line and
  // the date, while `invoiceBalance` has no such condition and says 无需发票.
  show: (debt) => !noInvoice(debt) && debt.invoiceTotalJe,
}
const invoiceDate: DetailField<DebtRow> = {
  label: '发票日期',
  value: ({ invoiceLastRq }) => dateFormat(invoiceLastRq),
  show: (debt) => !noInvoice(debt) && debt.invoiceLastRq,
}

/** What there is of invoices. */
export const invoiceLines = [
  invoiceSum,
  { ...invoiceBalance, show: (debt: DebtRow) => !noInvoice(debt) && debt.notdbInvoiceYe },
  invoiceDate,
]

/**
 * The whole record, in its own currency. What it doesn't hold is left out. `listed`: and so are those of the company's own fields
 * that lists don't show.
 */
export function sheetLines(side: Side, settings: DebtSettings, listed = false): DetailField<DebtRow>[] {
  // Unlike the cards, the sheet takes every enabled field, whether or not it is chosen for lists.
  // `subend` is left out because the deductions have their own line further down.
  const fields = settings.fields.filter(({ enable, prop }) => enable && prop !== 'subend')
  return [
    businessDate,
    { label: `${side.should}金额`, value: ofDebt(({ shouldJe }) => shouldJe), valueClass: 'amount' },
    ...fields.map((field) => ({
      ...fieldLine(field),
      // Looks at the stored value, not at its formatted text, so 0, null and empty text all hide
      // the line.
      show: (debt: DebtRow) => debt[field.field as keyof DebtRow],
    })),
    { label: `${side.paid}金额`, value: ofDebt(settledOf), valueClass: 'amount' },
    lastPaid(side),
    { label: `${side.should}余额`, value: ofDebt(({ shouldYe }) => shouldYe), valueClass: 'amount color-red' },
    ...(settings.useInvoice ? [invoiceSum, invoiceBalance, invoiceDate] : []),
    ...userFieldLines(settings, listed),
    {
      label: '抹零扣费',
      // With 10 yuan of small change let off this reads `10.00元 抹掉零头：10.00元`.
      value: (debt) => deductionsText(debt, debt.notdbMoneyJldw),
      // The company must have the deductions enabled, and their total must not be 0; a note alone
      // doesn't bring up the line.
      show: ({ subendJeTotal }) => settings.enableItem('subendJeTotal') && subendJeTotal,
    },
    { label: '附加票据', value: 'shouldPics', type: 'file' },
    ...bookedLines,
  ]
}
