import type { AccountBalance } from '@/api/journal'
import type { ItemField } from '@/components/lists/listConfig'
import { userFieldKey } from '@/store/kit/userFields'
import { numberFormat, priceFormat } from '@/utils/formatUtil'
import type { FieldTable } from '@/utils/optionTables'

type Entry = AccountBalance

type Sum = Pick<Entry, 'balanceIncPay' | 'balanceJf' | 'balanceDf' | 'notdbMoneyJldw'>

export const isIncome = ({ balanceIncPay }: Sum) => balanceIncPay === 1

/** In the currency of the account. */
export const sumOf = (entry: Sum) => numberFormat(isIncome(entry) ? entry.balanceJf : entry.balanceDf) + entry.notdbMoneyJldw
export const colourOf = (entry: Sum) => (isIncome(entry) ? 'income' : 'expense')

/** Said of an entry beside its balance. */
export const reconciled = '已对账'

export const invoiceBalance = ({ notdbInvoiceNeedJe, notdbInvoiceYe }: Pick<Entry, 'notdbInvoiceNeedJe' | 'notdbInvoiceYe'>) =>
  notdbInvoiceNeedJe === -1 ? '不需发票' : `${numberFormat(notdbInvoiceYe || 0)}元`

export interface CardUserField {
  id: number
  text: string
  /** The name of a stored option, where the entry doesn't hold it already. */
  nameOf?: (stored: string) => string
}

/** What the cards of a journal list show. */
export interface CardTable {
  /** As the company has configured them. */
  fields: FieldTable
  /** By the members that hold them, from top to bottom. `invoice` and `balanceYe` are no fields of the configuration. */
  order: readonly string[]
  captions?: Record<string, string>
  /** Where an entry has lines, these are theirs. */
  ofLines?: readonly string[]
  /** Whether entries of this direction show what still needs an invoice. */
  invoices?: (entry: Entry) => boolean
  /** Longer summaries are hidden. */
  maxlen?: number
  userFields: readonly CardUserField[]
  /** Empty fields are left out, but for these. Otherwise they show a dash. */
  filledOnly?: readonly string[]
}

const isFilled = (value: unknown) => value != null && value !== ''

export function cardLines({
  fields,
  order,
  captions = {},
  ofLines = [],
  invoices,
  maxlen,
  userFields,
  filledOnly,
}: CardTable): ItemField<Entry>[] {
  const shown = new Map(fields.filter(({ enable, show }) => enable && show).map((field) => [field.field, field]))

  const special: Record<string, ItemField<Entry> | undefined> = {
    invoice: { label: '发票余额', value: invoiceBalance, show: invoices ?? false },
    balanceYe: {
      label: '账户余额',
      value: ({ balanceYe }) => numberFormat(balanceYe),
      valueClass: 'amount',
      extra: ({ checkBankId }) => (checkBankId ? reconciled : ''),
      extraClass: 'tag',
      show: ({ balanceYe }) => balanceYe,
    },
  }

  function valueOf(name: string, entry: Entry) {
    if (name === 'balanceDj') return priceFormat(entry.notdbBalanceDj || 0)
    if (name === 'balanceZy' && maxlen && entry.balanceZy?.length > maxlen) return '已设置超出隐藏'
    return entry[shown.get(name)?.format as keyof Entry]
  }

  const line = (name: string): ItemField<Entry> => ({
    label: captions[name] ?? shown.get(name)?.text,
    value(entry) {
      const value = valueOf(name, entry)
      return isFilled(value) ? value : '-'
    },
    valueClass: (entry) => (isFilled(valueOf(name, entry)) ? undefined : 'color-disabled'),
    show: (entry) =>
      !(entry.isMultiDetail && ofLines.includes(name)) && (!filledOnly || filledOnly.includes(name) || isFilled(valueOf(name, entry))),
  })

  return [
    ...order.flatMap((name) => special[name] ?? (shown.has(name) ? line(name) : [])),
    ...userFields.map(({ id, text, nameOf = (stored) => stored }): ItemField<Entry> => ({
      label: text,
      value: (entry) => nameOf(entry[userFieldKey(id)]),
      show: (entry) => nameOf(entry[userFieldKey(id)]),
    })),
  ]
}
