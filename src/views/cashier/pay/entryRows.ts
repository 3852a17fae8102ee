/*
 * Form rows for entering a payment: an account picked from the `dmAccounts` list, and a subject
 * limited to the direction 支出. Both must be filled in, each with its own message.
 */
import type { FormRow } from '@/components/forms/formTable'
import { required } from '@/components/records/fieldRules'

interface Entry {
  accountId: string
  dmBalanceKmId: string
}

/** Where the money comes from, and what it is spent on. */
export const spendingRows: FormRow<Entry>[] = [
  {
    name: 'accountId',
    label: '交易账户',
    type: 'record',
    list: 'dmAccounts',
    placeholder: '点击选择',
    rules: [required('交易账户不能为空')],
  },
  {
    name: 'dmBalanceKmId',
    label: '支出科目',
    type: 'subject',
    direction: '支出',
    placeholder: '点击选择',
    clearable: false,
    rules: [required('支出科目不能为空')],
  },
]
