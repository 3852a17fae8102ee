/*
 * Runs the cash journal store against a replaced `request` and compares what it sends and what it
 * then holds; the stores, list helpers and form rules in between are the real ones. Answers lie in
 * `server` under the end of their path, and a test sets them before it calls an action, because a
 * configuration that is loaded is kept. `asked` reads back the bodies that went out. The lists
 * load page by page, so several tests call the same action repeatedly and count the requests.
 */
import type { FieldRule } from 'vant'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useRjzStore } from './rjz'
import { useUserStore } from '../session/user'

// Vitest lifts this call above the imports, so the stores get the mock too. The module's other
// exports stay real.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/** What the server answers, by the end of the path: one answer a request, the last one again and again. */
let server: Record<string, unknown[]>

/**
 * Gives the bodies in the order they were sent. The slash in '/query' matters: the match is on the
 * end of the path.
 */
const asked = (path: string) =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith(path))
    .map(([{ data }]) => data)

beforeEach(() => {
  // Stores attach to the active Pinia, so it has to be there before the company is set on the user
  // store.
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  server = {
    'get-config': [config({})],
    getUsersByCompanyId: [[{ userId: 8, userName: '王明', userAlias: '小王' }]],
  }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      // Answers are taken off the front while more than one is left, which uses up the array; the
      // last one stays for all later requests.
      const answers = server[url.split('/').at(-1)!]
      return { code: 200, msg: '', data: answers.length > 1 ? answers.shift() : answers[0] } as Answer<never>
    })
})

const config = (jsonDatas: object, userFieldMap: object = {}) => ({ companyConfig: { jsonDatas }, userFieldMap })
const page = (data: object[], nextIndex = 0) => ({ data, hasMore: nextIndex > 0, nextIndex })
const entry = (more: object = {}) => ({
  balanceId: 1,
  accountId: 2,
  balanceIncPay: 1,
  balanceJf: 100,
  balanceDf: 0,
  notdbMoneyRate: 1,
  createUserid: 8,
  ...more,
})

const fields = {
  1: { id: 1, tlb: '合同号', llb: '0' },
  2: { id: 2, tlb: '类别', llb: '1', map_lb: { i5: { dmId: 5, dmName: '甲' } } },
  3: { id: 3, tlb: '备注', llb: '0' },
}

test('the query is sent as it is held, page by page as the company wants them', async () => {
  server['get-config'] = [config({ list_def_count: '20' })]
  server.query = [page([])]
  const rjz = useRjzStore()
  // The page size is read at the moment `queryDataLoad` is called, before that load could bring
  // the configuration itself. Without this wait the first page would not ask for 20 rows.
  await rjz.needConfig()
  Object.assign(rjz.queryParams, { dmPartnerId: ['5', '6'], balanceZy: '货款' })
  await rjz.queryDataLoad()
  expect(asked('/query')).toMatchObject([
    { companyId: 3, startLimit: 0, countLimit: 20, dmPartnerId: ['5', '6'], balanceZy: '货款', balanceIncPay: '' },
  ])
})

test('rows say who booked them and what their own fields hold, page by page', async () => {
  server['get-config'] = [config({}, fields)]
  const first = entry({ userField1: 'A1', userField2: '5', userField3: '' })
  // The second page repeats the last row of the first, and the list keeps it once: two rows, 2 ×
  // 100 = 200. The stored '5' becomes the option's name 甲, while 网店 matches no option and stays as
  // it is. Field 3 is empty, so its number is missing from `userFieldIds`.
  server.query = [page([first], 1), page([first, entry({ userField2: '网店' })])]
  const rjz = useRjzStore()
  await rjz.queryDataLoad()
  await rjz.queryDataLoad()
  // The second page has said that nothing follows, so this call sends no request.
  await rjz.queryDataLoad()
  expect(rjz.queryData.data).toMatchObject([
    { createUserName: '王明  /  小王', userField1: 'A1', userField2: '甲', userFieldIds: [1, 2] },
    { userField2: '网店', userFieldIds: [2] },
  ])
  expect(rjz.queryDataTotal.balanceJfTotal).toBe(200)
  expect([asked('/query'), asked('/get-config')].map(({ length }) => length)).toEqual([2, 1])
})

test('the external query has conditions and rows of its own; its options come as names', async () => {
  server['get-config'] = [config({}, fields)]
  // Of this expense of 100 only 30 belongs to the project, and the total takes the 30. The option
  // comes as its name and is passed on without a lookup.
  server['query-from-external'] = [
    page([entry({ balanceIncPay: -1, balanceJf: 0, balanceDf: 100, balanceProjectJe: 30, userField2: '甲' })]),
  ]
  const rjz = useRjzStore()
  Object.assign(rjz.queryExternalParams, { dmProjectId: 4, queryFrom: 'baoxiao' })
  await rjz.queryExternalDataLoad()
  expect(asked('/query-from-external')).toMatchObject([{ dmProjectId: 4, queryFrom: 'baoxiao' }])
  expect(rjz.queryExternalData.data).toMatchObject([{ userField2: '甲', userFieldIds: [2] }])
  expect([rjz.queryExternalDataTotal.balanceDfTotal, rjz.queryData.data]).toEqual([30, []])
})

test('a month of 230 entries comes in three pages and is then held', async () => {
  const entries = (count: number) => Array.from({ length: count }, () => entry())
  // Each later page is asked for from one row before the index that was answered, 99 for 100 and
  // 199 for 200, and the repeated row is dropped: 100 + 100 + 30 = 230.
  server.query = [page(entries(100), 100), page(entries(101), 200), page(entries(31))]
  const rjz = useRjzStore()
  for (let call = 0; call < 4; call++) await rjz.currentMonthDataLoad()
  expect(asked('/query').map((body) => (body as { startLimit: number }).startLimit)).toEqual([0, 99, 199])
  expect([rjz.totalData.data.length, rjz.currentMonthDataTotal.balanceTotal]).toEqual([230, 23000])
})

test('an opened entry is ready to be shown', async () => {
  server['get-by-id'] = [
    {
      accountBalance: entry({ balanceIncPay: -1, balanceJf: 0, balanceDf: 50, userField1: 'A1', userField2: '5' }),
      projects: [{ dmProjectId: 4, projectName: '新厂房', balanceProjectJe: 50 }],
    },
  ]
  const rjz = useRjzStore()
  // Opening an entry loads the users but not the configuration, so no user-defined field is known
  // yet and `userFieldIds` is empty. The account may be left out.
  await rjz.detailDataLoad(undefined, 1)
  expect(rjz.detailData.data?.accountBalance).toMatchObject({
    _type: '支出',
    _je: 50,
    _class: 'color-red',
    createUserName: '王明  /  小王',
    projects: [{ _key: 4, _value: '新厂房' }],
    userFieldIds: [],
  })
  server['get-config'] = [config({}, fields)]
  await rjz.rjzConfigLoad()
  await rjz.detailDataLoad(2, 1)
  expect(rjz.detailData.data?.accountBalance.userFieldIds).toEqual([
    { text: '合同号', value: 'A1' },
    { text: '类别', value: '甲' },
  ])
})

test('the configuration says which fields a form asks for', async () => {
  server['get-config'] = [
    config({
      valid_dept: '1',
      isnotnull_dept: 1,
      isnotnull_partner: '2',
      isnotnull_account: '1',
      valid_sl: '0',
      isnotnull_sl: '1',
      isnotnull_balancezy: '1',
    }),
  ]
  const rjz = useRjzStore()
  await rjz.needConfig()
  // A flag counts as a number or as text. '2' makes a field one to ask about instead of a required
  // one, and a quantity that is switched off by '0' is not required, whatever its other flag says.
  expect([rjz.formItemRulesRequired, rjz.formItemRulesTips]).toEqual([{ balanceZy: true, dmDeptId: true }, { dmPartnerId: true }])
  expect([rjz.formItemEnable.balanceSl, rjz.formItemEnable.dmDeptId, rjz.formItemMap.dmDeptId.text]).toEqual([undefined, true, '归属部门'])

  // Stands in for the form: the message of the first rule that a value breaks. An empty value
  // breaks a required rule, and also a pattern rule unless that one sets `validateEmpty` to false.
  const says = (rules: FieldRule[], value: string) =>
    rules.find((rule) =>
      value ? rule.pattern && !rule.pattern.test(value) : rule.required || (rule.pattern && rule.validateEmpty !== false),
    )?.message
  const { formRules } = rjz
  // The partner is merely asked about, so an empty one breaks no rule. An empty quantity passes as
  // well, but five decimals are one too many for it, as three are for an amount.
  expect([
    says(formRules.balanceZy, ''),
    says(formRules.balanceZy, '货款--'),
    says(formRules.custom, '（第1批）'),
    says(formRules.dmPartnerId, ''),
    says(formRules.balanceJe, '1.234'),
    says(formRules.balanceSl, ''),
    says(formRules.balanceSl, '1.23456'),
  ]).toEqual([
    '请输入摘要',
    '输入的内容有不合规的字符。',
    undefined,
    undefined,
    '请输入不超过2个小数位的金额。',
    undefined,
    '请输入不超过4个小数位的数量。',
  ])
})
