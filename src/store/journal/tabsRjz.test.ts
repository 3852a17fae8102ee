/*
 * Checks the journal tab's store through its actions, with `request` replaced by answers from
 * `server`. Opening the tab takes the configuration first, then fills the default range and page
 * size, then reads the list, and the tests follow that order through success, failure and a reset
 * halfway. Removing a key from `server` makes its request fail.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { daysAgo } from '@/utils/dateUtil'
import { useTabsRjzStore } from './tabsRjz'
import { useUserStore } from '../session/user'

// Lifted above the imports by Vitest, so the stores are given the mock.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

let server: Record<string, unknown>

const asked = (path: string) =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith(path))
    .map(([{ data }]) => data)

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  // One fixed answer for each path. The query answers the same two rows each time and says that
  // more follow, so the list does not finish.
  server = {
    'get-config': { companyConfig: { jsonDatas: { list_def_days: '30', list_def_count: '20', valid_dept: '1' } }, userFieldMap: {} },
    getAccountsByCompanyId: [{ accountId: 2, accountTypeName: '银行', accountName: '基本户' }],
    getUsersByCompanyId: [],
    query: {
      data: Array(2).fill({ accountId: 2, balanceIncPay: 1, balanceJf: 100, balanceDf: 0, notdbMoneyRate: 7.1 }),
      hasMore: true,
      nextIndex: 2,
    },
  }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      const data = server[url.split('/').at(-1)!]
      // A rejected request, as opposed to an empty answer: tests delete a key to get here.
      if (data === undefined) throw new Error('no answer')
      return { code: 200, msg: '', data } as Answer<never>
    })
})

test('it opens with the configured range and page size, and keeps a range that is set', async () => {
  const tabs = useTabsRjzStore()
  await tabs.fillDefaultValue(true)
  await tabs.fetchList()
  // The second request goes back one row from index 2 and asks for one row more, 21 for 20, to
  // make up for the repeated one. That leaves 2 + 1 = 3 rows, and 3 × 100 × 7.1 = 2130 yuan.
  expect(asked('/query')).toMatchObject([
    { beginBalanceRq: daysAgo(30), endBalanceRq: '', startLimit: 0, countLimit: 20 },
    { startLimit: 1, countLimit: 21 },
  ])
  expect([tabs.queryData.data.length, tabs.queryData.data[0].accountName, tabs.statistics.balanceTotal]).toEqual([
    3,
    '银行  /  基本户',
    2130,
  ])

  // The default fills only an empty start date, so this one survives. The list is cleared and
  // begins again at 0 with two rows, and the held configuration is not asked for again.
  tabs.queryParams.beginBalanceRq = '2025-01-01'
  await tabs.fillDefaultValue(true)
  expect([asked('/query').at(-1), tabs.queryData.data.length]).toMatchObject([{ beginBalanceRq: '2025-01-01', startLimit: 0 }, 2])
  expect(asked('/get-config')).toHaveLength(1)
  // A refresh called directly reads the configuration again, unlike the one inside
  // `fillDefaultValue`.
  await tabs.fetchList('refresh')
  expect(asked('/get-config')).toHaveLength(2)
})

test('a field is in use or shown by the name it is asked by', async () => {
  const tabs = useTabsRjzStore()
  // Nothing is loaded yet, so there are no fields in use. After loading, the department is found
  // by its member or by its `prop`, and a name that no field has gives false.
  expect(tabs.enableItem('dmDeptId')).toBe(false)
  await tabs.fillDefaultValue()
  expect([tabs.enableItem('dmDeptId'), tabs.enableItem('dept', 'prop'), tabs.showItem('dmDeptId'), tabs.enableItem('nothing')]).toEqual([
    true,
    true,
    false,
    false,
  ])
})

test('without its configuration the list has failed, and the next try begins anew', async () => {
  const { 'get-config': config } = server
  delete server['get-config']
  const tabs = useTabsRjzStore()
  // `fillDefaultValue` passes the error on after marking the list as failed; `fetchList` would
  // swallow it.
  await expect(tabs.fillDefaultValue(true)).rejects.toThrow('no answer')
  expect(tabs.queryData.view).toMatchObject({ failed: true, dataLoading: false })
  server['get-config'] = config
  // The configuration is still not held, so this asks for it again and takes the failure mark away
  // before the list is read.
  await tabs.fetchList()
  expect(tabs.queryData.view).toMatchObject({ failed: false, finished: false })
})

test('a list that is still opening leaves nothing in the next company', async () => {
  const tabs = useTabsRjzStore()
  const opening = tabs.fillDefaultValue(true)
  // The reset comes while the configuration is on its way. Once the wait is over none is held, so
  // `fillDefaultValue` stops before it sets a date or sends a query.
  tabs.$reset()
  await opening
  expect([tabs.queryParams.beginBalanceRq, asked('/query')]).toEqual(['', []])
})

test('an entry that cannot be read leaves nothing of the one before', async () => {
  const pics = JSON.stringify([{ code: 'c', name: 'a.png' }])
  // `projects` may come as null and is then shown as an empty list; the pictures come as JSON text
  // and are read into objects.
  server['get-by-id'] = { accountBalance: { balanceId: 1, accountName: '基本户', balancePics: pics }, projects: null, list_abdetail: [] }
  const tabs = useTabsRjzStore()
  await tabs.fetchDetail({ accountId: 2, balanceId: 1 })
  expect(tabs.detail.data).toMatchObject({ accountName: '基本户', projects: [], balancePics: [{ _name: 'a.png', _remark: '' }] })
  delete server['get-by-id']
  // The failed request gives undefined instead of an error, and the entry opened before is gone
  // too.
  expect([await tabs.fetchDetail({ accountId: 2, balanceId: 5 }), tabs.detail.data]).toEqual([undefined, undefined])
})
