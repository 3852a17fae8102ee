/*
 * Describes the screens that add, change and show a company's money accounts, as tables of rows
 * handed to `recordForm` and `recordPage`. Rows common to both forms are declared once and spread
 * into each, with rules or type overridden where they differ. Several rows read types and rates
 * from the company store, so both forms load those lists before they open. When editing, the
 * account as loaded is kept as `held`, against which a new currency is compared before saving;
 * `sent` then picks what goes to the server.
 */
import type { DmAccount } from '@/api/masterData'
import {
  createAccount,
  getAccountListById,
  getMaxAccountOrder,
  removeAccount,
  updateAccount,
  type AccountForm,
  type ManagedAccount,
  type Sent,
} from '@/api/settings'
import { areas } from '@/app/areas'
import { mayOpen } from '@/app/forRights'
import { routeTo } from '@/app/routeTable'
import { nextNumber, type FormRow } from '@/components/forms/formTable'
import { paragraphs } from '@/components/forms/questions'
import { noteRule, required, titleRule } from '@/components/records/fieldRules'
import type { RecordKind } from '@/components/records/recordKind'
import { recordForm, recordPage } from '@/components/records/recordScreens'
import { useCompanyStore } from '@/store/masterData/company'
import { usesBy } from '@/store/session/powerMenu'
import { useUserStore } from '@/store/session/user'
import { decimalMultiply } from '@/utils/decimals'
import { numberFormat } from '@/utils/formatUtil'

export const account: RecordKind<DmAccount, 'accountId'> = {
  id: 'accountId',
  name: 'accountName',
  remove: removeAccount,
  edit: (one) => routeTo('SettingDmAccountInfoEdit', one),
  lists: ['dmAccounts'],
}

/**
 * With 美元 at a rate of 7 this reads 1美元换人民币7元.
 */
export const rateText = ({ moneyJldw, lastMoneyRate }: DmAccount) => `1${moneyJldw}换人民币${lastMoneyRate}元`

/** Accounts belong to departments where the home screen offers the user to manage these. */
export const usesDepts = () => usesBy(useUserStore().currentCompany)(areas.DeptIndex) && mayOpen('DeptIndex')

/**
 * What the form holds beyond the fields to be saved; `sent` passes on neither of these two.
 */
type Account = AccountForm & {
  lastMoneyRate: DmAccount['lastMoneyRate']
  /** As it was when the form was opened. */
  held?: ManagedAccount
}

/**
 * Empty for a type that the store doesn't know, so a label built from it is still readable.
 */
const typeLabel = (type: string) => useCompanyStore().dmAccountTypeNames.get(type as DmAccount['accountType'])?._label ?? ''

/**
 * Entries labelled `line` are no choices and are dropped. The others are copied before 账户 is
 * added, because changing them in place would alter the store's labels everywhere.
 */
const typeOptions = () =>
  [...useCompanyStore().dmAccountTypeNames.values()]
    .filter(({ _label }) => _label !== 'line')
    .map((type) => ({ ...type, _label: `${type._label}账户` }))

/**
 * Follows the currency chosen in the form, not the account's stored rate, so the line changes with
 * the choice. Without a known currency both parts are blank.
 */
function rateLine({ dmMoneyRateId }: Account) {
  const { moneyJldw = '', lastMoneyRate = '' } = useCompanyStore().dmMoneyRates.get(dmMoneyRateId) ?? {}
  return `1${moneyJldw}换${lastMoneyRate}人民币`
}

/**
 * `as const` keeps 'choice' a literal; as a plain string it would no longer fit the row types.
 */
const type = { name: 'accountType', label: '账户类型', type: 'choice', placeholder: '点击选择', options: typeOptions } as const
const name = { name: 'accountName', label: '账户名称', placeholder: '请输入账户名称', maxlength: 16 } as const
const note = { name: 'accountBzu', label: '备注', placeholder: '请输入账户备注', rules: [noteRule] } satisfies FormRow<Account>

const numberAndCurrency: FormRow<Account>[] = [
  {
    name: 'accountCode',
    // Labels and `show` are given the form's current values, so these rows change as soon as
    // another account type is chosen.
    label: ({ accountType }) => `${typeLabel(accountType)}账号 `,
    placeholder: '请输入账号名称',
    rules: [titleRule],
    show: ({ accountType }) => accountType !== 'CASH',
  },
  {
    name: 'accountBank',
    label: '开户银行',
    placeholder: '请输入开户银行',
    rules: [titleRule],
    show: ({ accountType }) => !['CASH', 'ZHIFUBAO', 'WEIXIN', 'OTHER'].includes(accountType),
  },
  {
    name: 'dmMoneyRateId',
    label: '货币单位与汇率',
    type: 'choice',
    placeholder: '点击选择',
    // A function, because the rates are not loaded yet when this module is evaluated.
    options: () => [...useCompanyStore().dmMoneyRates.values()],
    key: '_id',
    clearable: true,
    rules: [required('请选择货币单位')],
  },
  { name: 'lastMoneyRate', label: '换人民币率', type: 'line', text: rateLine },
]

const deptAndState: FormRow<Account>[] = [
  { name: 'dmDeptId', label: '归属部门', type: 'record', list: 'dmDepts', show: usesDepts },
  { name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，记账时不显示，查询时显示）' },
]

/**
 * Names each field, so that `held` and the rate stay out of the request. `isAvalible` is renamed
 * to `isAvailable`, and a missing department becomes an empty string. The order number is left to
 * the edit form, the only one that has it.
 */
const sent = ({
  accountType,
  accountName,
  accountCode,
  accountBank,
  dmMoneyRateId,
  accountBzu,
  dmDeptId,
  isAvalible,
}: Account): Sent<Omit<AccountForm, 'orderby'>> => ({
  accountType,
  accountName,
  accountCode,
  accountBank,
  dmMoneyRateId,
  accountBzu,
  dmDeptId: dmDeptId || '',
  isAvailable: isAvalible,
})

/** Its entries keep their figures, and are worth something else. */
function askForCurrency({ dmMoneyRateId, held }: Account) {
  // A Map compares keys strictly: an id held as text would not find its number.
  const chosen = useCompanyStore().dmMoneyRates.get(Number(dmMoneyRateId))
  // Nothing to ask if the currency is unknown or unchanged, or if the account has no
  // `lastBalanceRq`.
  if (!chosen || !held?.lastBalanceRq || chosen.dmMoneyRateId === held.dmMoneyRateId) return false
  // The balance keeps its figure and only its worth is worked out anew: 1000 at a new rate of 7
  // stays 1000, worth 7000 yuan. A missing balance counts as 0.
  const [sum, yuan] = [held.accountYe ?? 0, decimalMultiply(held.accountYe ?? 0, chosen.lastMoneyRate)].map((je) => numberFormat(je))
  const worth = chosen.moneyJldw === '元' ? '' : `，折合人民币${yuan}元`
  // Listed in the old currency, since these amounts stay as they were written off.
  const uses = held.writtenOff.map(({ title, code, je }) => `${title}${code}：${numberFormat(je)}${held.moneyJldw}`)
  return paragraphs(
    [
      `该账户已有记账，金额不会换算：余额${sum}${held.moneyJldw}将变为${sum}${chosen.moneyJldw}${worth}。`,
      ...(uses.length ? ['已核销的款项仍按原货币计算，如需更正，请移出核销后重新选取：', ...uses] : []),
    ],
    ['确实要更换货币单位吗？'],
  )
}

/**
 * Both forms must await this before they open, as their rows read the two lists from the store.
 */
const needLists = () => useCompanyStore().need('dmMoneyRates', 'dmAccountTypeNames')

export const DmAccountInfoSettingAdd = recordForm({
  title: '新增账户',
  fields: [
    { ...type, clearable: true },
    { ...name, rules: [required('账户名称名称不能为空'), titleRule] },
    ...numberAndCurrency,
    note,
    ...deptAndState,
  ],
  async open(): Promise<Partial<Account>> {
    await needLists()
    // Yuan is found by its unit name. If the company has none, the currency starts empty and the
    // required rule asks for a choice.
    const yuan = [...useCompanyStore().dmMoneyRates.values()].find(({ moneyJldw }) => moneyJldw === '元')
    return {
      accountType: 'BANK',
      accountName: '',
      accountCode: '',
      accountBank: '',
      dmMoneyRateId: yuan?.dmMoneyRateId,
      accountBzu: '',
      isAvalible: 1,
    }
  },
  save: (account: Account, { companyId }, requestKey) => createAccount({ companyId, ...sent(account), requestKey }),
  lists: ['dmAccounts', 'dmAccountTypeNames'],
})

export const DmAccountInfoSettingEdit = recordForm({
  title: '修改',
  id: 'accountId',
  fields: [
    type,
    { ...name, rules: [titleRule] },
    ...numberAndCurrency,
    { ...note, type: 'note' },
    {
      name: 'orderby',
      label: '排序号',
      type: 'digit',
      placeholder: '请输入排序号',
      picks: [nextNumber(() => getMaxAccountOrder({ companyId: useCompanyStore().currentCompanyId, step: 1 }))],
    },
    ...deptAndState,
  ],
  async open(one) {
    // Loaded side by side; the form opens once both are there.
    const [{ data }] = await Promise.all([getAccountListById(one), needLists()])
    // The fields are spread into a new object, so replacing one in the form leaves `held` as it
    // was loaded.
    return { ...data, held: data }
  },
  hurdles: (account) => [askForCurrency(account)],
  // The form's values come after `one` and win over the same keys in it; the order number goes out
  // as `orderBy`.
  save: (account: Account, one) => updateAccount({ ...one, ...sent(account), orderBy: account.orderby }),
  lists: ['dmAccounts'],
})

/**
 * Takes over id, removal, editing and lists from `account`, but clears its `name`.
 */
export const DmAccountInfoSettingDetail = recordPage({
  ...account,
  name: undefined,
  title: '账户信息详情',
  // Asks the server for the account by id instead of taking it from the store's list.
  find: async (one) => (await getAccountListById(one)).data,
  lines: [
    { label: '账户类型', value: 'accountTypeName' },
    { label: '账户名称', value: 'accountName' },
    { label: ({ accountTypeName }) => `${accountTypeName}账号`, value: 'accountCode' },
    { label: '开户银行', value: 'accountBank', show: ({ accountType }) => !['CASH', 'ZHIFUBAO', 'WEIXIN'].includes(accountType) },
    { label: '货币单位与汇率', value: 'moneyJldw' },
    { label: '货币单位', value: 'moneyJldw' },
    { label: '换人民币率', value: rateText },
    { label: '备注', value: 'accountBzu' },
    { label: '排序号', value: 'orderby' },
  ],
})
