/*
 * Defines the list, detail, add and edit screens for currencies and their rates to the yuan. They
 * share one handle on the store's dmMoneyRates, one record description and one set of form rows.
 * Both forms pass their values through `sent` before calling the API, and the edit form first has
 * askForRate decide whether the user must confirm a new rate.
 */
import { showDialog } from 'vant'
import type { DmMoneyRate } from '@/api/masterData'
import { createMoneyRate, removeMoneyRate, updateMoneyRate, type MoneyRateForm, type Sent } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import type { FormRow } from '@/components/forms/formTable'
import { question } from '@/components/forms/questions'
import { noteRule, required } from '@/components/records/fieldRules'
import { changeLines } from '@/components/records/lastChange'
import { heldIn, type RecordKind } from '@/components/records/recordKind'
import { recordForm, recordList, recordPage } from '@/components/records/recordScreens'
import { confirmed } from '@/store/kit/action'
import { useCompanyStore } from '@/store/masterData/company'
import { validateUtil } from '@/utils/validateUtil'

/**
 * The forms hand on held.lists and the pages look records up through held.find, so all four
 * screens work on the same store list.
 */
const held = heldIn('dmMoneyRates')

const currency: RecordKind<DmMoneyRate, 'dmMoneyRateId'> = {
  id: 'dmMoneyRateId',
  name: 'moneyJldw',
  remove: removeMoneyRate,
  edit: (one) => routeTo('SettingDmMoneyRateEdit', one),
}

/**
 * For moneyJldw 美元 and lastMoneyRate 7.1 this reads 1美元换人民币7.1元.
 */
const rate = { label: '换人民币率', value: ({ moneyJldw, lastMoneyRate }: DmMoneyRate) => `1${moneyJldw}换人民币${lastMoneyRate}元` }
const note = { label: '备注', value: 'bzu' } as const
/**
 * `show` returns the note itself, so an empty or missing one counts as false. The detail page
 * takes plain `note`, without that condition.
 */
const hasNote = { ...note, show: ({ bzu }: DmMoneyRate) => bzu }

export const DmmoneyRateSettingMain = recordList({
  ...currency,
  title: '货币单位与汇率',
  ...held,
  enabledFirst: true,
  searched: ['moneyJldw', 'lastMoneyRate', 'bzu'],
  lines: [rate, hasNote],
  sheet: [{ label: '单位名称', value: 'moneyJldw' }, rate, hasNote, ...changeLines()],
  add: routeTo('SettingDmMoneyRateAdd'),
  // Rows with company id 0 belong to no single company; the `locked` message below calls them the
  // platform's defaults.
  canChange: ({ companyId }) => companyId !== 0,
  locked: {
    label: '不可操作',
    labelClass: 'color-red',
    // The empty catch keeps a rejected dialog promise from surfacing as an unhandled rejection;
    // nothing depends on how the dialog was closed.
    onClick: () => showDialog({ title: '提示', message: '平台默认货币单位, 不可操作' }).catch(() => {}),
  },
})

export const DmMoneyRateSettingDetail = recordPage({
  ...currency,
  title: '货币单位与汇率',
  find: ({ dmMoneyRateId }) => held.find(dmMoneyRateId),
  lines: [rate, note],
})

/**
 * The rate may be a string because the add form starts with '' and a field yields text while it is
 * typed in.
 */
type Currency = Omit<MoneyRateForm, 'lastMoneyRate'> & { lastMoneyRate: number | string }

const fields: FormRow<Currency>[] = [
  {
    name: 'moneyJldw',
    label: '货币单位',
    placeholder: '请输入货币单位, 如: 美元, 英镑',
    maxlength: 16,
    rules: [required('货币单位不能为空'), { pattern: validateUtil.title, message: '货币单位包含特殊符号！可以输入如：美元、欧元、港币。' }],
  },
  {
    name: 'lastMoneyRate',
    label: '1货币换算成',
    placeholder: '请输入换人民币',
    unit: '人民币元',
    rules: [
      required('换人民币率不能为空'),
      {
        // Both tests must hold. The pattern judges how the number is written and the comparison
        // its size, so 0 and 0.0000 fail whatever the pattern accepts.
        validator: (rate) => validateUtil.moneyRate.test(rate) && Number(rate) > 0,
        message: '换人民币率必须大于0且小数位最多4位。',
      },
    ],
  },
  { name: 'bzu', label: '备注', type: 'note', rows: 3, placeholder: '请输入备注', rules: [noteRule] },
  { name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，记账时不显示，查询时显示）' },
]

/**
 * The form's isAvalible goes out as isAvailable; properties that aren't listed here are dropped.
 */
const sent = ({ moneyJldw, bzu, lastMoneyRate, isAvalible }: Currency): Sent<MoneyRateForm> => ({
  moneyJldw,
  bzu,
  lastMoneyRate,
  isAvailable: isAvalible,
})

/** Reports and balances know but the rate of now. */
async function askForRate({ dmMoneyRateId, lastMoneyRate }: Pick<Currency, 'lastMoneyRate'> & { dmMoneyRateId?: number }) {
  const company = useCompanyStore()
  // A function rather than a value, because the record has to be read again after the reload
  // below.
  const stored = () => company.dmMoneyRates.get(Number(dmMoneyRateId))
  // Taken before the reload, so the question names the rate that was in the store when the user
  // saved.
  const before = stored()?.lastMoneyRate
  // Compared as numbers: with 7.1 stored, typing 7.10 is no change and asks nothing. A currency
  // that the store doesn't hold passes too.
  if (before === undefined || before === Number(lastMoneyRate)) return true
  // A colleague may have booked the first entry in it.
  await company.dmMoneyRatesLoad().catch(() => {})
  // After a failed reload this is still the earlier record. If the currency has gone from the
  // store, isUsed is undefined and no question is asked.
  const { isUsed, moneyJldw } = stored() ?? {}
  const effect = `以往月份的${moneyJldw}金额也将按新汇率折算，利润等报表数据会随之变动。`
  // Only a currency in use needs the confirmation; the result tells the form whether it may go on.
  return !isUsed || confirmed(question(`${effect}\n确实要将汇率由${before}改为${lastMoneyRate}吗？`))
}

export const DmMoneyRateSettingAdd = recordForm({
  title: '新增',
  fields,
  open: () => ({ moneyJldw: '', lastMoneyRate: '', bzu: '', isAvalible: 1 }),
  save: (currency, { companyId }, requestKey) => createMoneyRate({ companyId, ...sent(currency), requestKey }),
  lists: held.lists,
})

export const DmMoneyRateSettingEdit = recordForm({
  title: '修改',
  id: 'dmMoneyRateId',
  fields,
  open: ({ dmMoneyRateId }) => held.find(dmMoneyRateId),
  // Wrapped in a function so that the question is asked when the form runs its hurdles, not when
  // it collects them.
  hurdles: (currency) => [() => askForRate(currency)],
  // The order matters: the edited values come last and replace those of the same name in `one`.
  save: (currency, one) => updateMoneyRate({ ...one, ...sent(currency) }),
  lists: held.lists,
  failed: '修改失败',
})
