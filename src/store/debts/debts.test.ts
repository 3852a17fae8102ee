/*
 * Checks the receivables and payables stores together with the totals, from the configuration
 * through lists and details to sums in yuan. The mocked `request` answers from `server`, which
 * starts with a configuration, one user and no accounts; a test adds the endpoints it needs before
 * it loads. `asked` returns the bodies that were sent to a path, to count requests and to check
 * paging.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import type { ShouldIncPayRecord } from '@/api/debts'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useShouldIncPayStore } from './shouldIncPay'
import { settledTotal } from './statistics'
import { debtTotals } from './totals'
import { useTabsShouldPayStore } from './tabs'
import { useUserStore } from '../session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/**
 * Replies by the last segment of the url. A key that isn't there makes the request fail with "no
 * answer".
 */
let server: Record<string, unknown>

const asked = (path: string) =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith(path))
    .map(([{ data }]) => data)

/**
 * Settled is what is neither open nor written off under `subendJeMdlt`: 100.3 - 0.1 - 0.2 = 100.
 */
const debt = (more: Partial<ShouldIncPayRecord> = {}) => ({
  shouldIncPayId: 5,
  shouldIncPay: 1,
  shouldJe: 100.3,
  shouldYe: 0.1,
  subendJeMdlt: 0.2,
  notdbMoneyRate: 1,
  createUserid: 8,
  ...more,
})

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3, permissions: ['4011'], groupUserIds: [8] }
  server = {
    'get-config': {
      companyConfig: {
        jsonDatas: { list_def_inc_count: '20', inc_dmcols: 'partner;dept', valid_inc_dept: '1', valid_inc_partner: '0', inc_edit_self: 1 },
      },
      incUserFieldMap: { 1: { id: 1, tlb: '地区', llb: '1', slb: '1', map_lb: { i2: { dmId: 2, dmName: '华东' } } } },
      payUserFieldMap: {},
    },
    getUsersByCompanyId: [{ userId: 8, userName: '王明', userAlias: '小王' }],
    getAccountsByCompanyId: [],
  }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      const data = server[url.split('/').at(-1)!]
      if (data === undefined) throw new Error('no answer')
      return { code: 200, msg: '', data } as Answer<never>
    })
})

test('totals are in yuan and exact, over all pages', async () => {
  const debts = useShouldIncPayStore()
  // The second row counts at its rate, 10 × 6.5 = 65, giving 100.3 + 65 = 165.3 owed and 0.1 + 65
  // = 65.1 open. Its `invoiceTotalJe` of 10 is added without the rate.
  const rows = [debt(), debt({ shouldJe: 10, shouldYe: 10, subendJeMdlt: 0, notdbMoneyRate: 6.5, invoiceTotalJe: 10 })]
  server['inc-query'] = { data: rows, hasMore: true, nextIndex: 2 }
  await debts.getShouldConfig()
  await debts.search()
  expect(debts.totals).toEqual({ shouldJe: 165.3, shouldYe: 65.1, subend: 0.2, settled: 100, invoiceJe: 10, invoiceYe: 0 })
  // The second search starts at 1 although `nextIndex` was 2, so its answer begins with `rows[1]`,
  // the last row already held. That row has nothing settled; the other one adds 100 per page,
  // hence 200.
  server['inc-query'] = { data: [rows[1], ...rows], hasMore: true, nextIndex: 4 }
  await debts.search()
  expect(asked('/inc-query')).toMatchObject([{ startLimit: 0, countLimit: 20 }, { startLimit: 1 }])
  expect(debts.totals.settled).toBe(200)
})

test('yuan are rounded as the server rounds them, and add up', () => {
  const nothingElse = { subendJeMdlt: 0, subendJeKsxf: 0, subendJeQtfy: 0, invoiceTotalJe: 0, notdbInvoiceYe: 0 }
  // 4364.3 × 7.15 is exactly 31204.745, half a cent, which has to go up to 31204.75. Less the open
  // 8916.05, that leaves 22288.7.
  const inDollars = { shouldJe: 4364.3, shouldYe: 1247, notdbMoneyRate: 7.15 }
  expect(debtTotals([{ ...inDollars, ...nothingElse }])).toMatchObject({ shouldJe: 31204.75, shouldYe: 8916.05, settled: 22288.7 })
})

test('dollars that were settled with yuan add up to these yuan, whatever the rate is now', () => {
  const paid = { notdbMoneyRate: 6.5, notdbCancelJe: 715 }
  // The sum is 715 + 0.1, taken from `notdbCancelJe` as it stands. Applying the rate of 6.5 again
  // would give 4648.15.
  expect(settledTotal([paid, { ...paid, notdbCancelJe: 0.1 }])).toBe(715.1)
})

test('each side has its own fields, endpoint and limits', async () => {
  // User 9 created this payable as well as the second receivable below. Only receivables have an
  // `edit_self` setting here, so the payable stays operable and the receivable doesn't.
  server['pay-query'] = { data: [debt({ shouldIncPay: -1, createUserid: 9, userField1: '华东' })], hasMore: false, nextIndex: 1 }
  server['inc-query'] = {
    data: [debt({ userField1: '华南' }), debt({ createUserid: 9, userField1: '华东' })],
    hasMore: false,
    nextIndex: 2,
  }
  const [debts, tabs] = [useShouldIncPayStore(), useTabsShouldPayStore()]
  // Both stores start at the same time, yet the configuration is requested only once, as the last
  // check demands.
  await Promise.all([debts.search(), tabs.fetchList()])
  expect(debts.queryData.data).toMatchObject([
    { extOperable: true, userField1: '华南', createUserName: '王明  /  小王' },
    { extOperable: false, userField1: '华东' },
  ])
  expect(tabs.queryData.data).toMatchObject([{ extOperable: true }])
  // The partner is in use even though `valid_inc_partner` is '0', the department because its
  // setting is '1'; `subendJeTotal` has no setting and is off.
  expect(['dmPartnerId', 'dmDeptId', 'subendJeTotal'].map(debts.incConf.enableItem)).toEqual([true, true, false])
  // The configuration says nothing about payables, so the defaults apply: no department, and 10
  // rows a page.
  expect([debts.payConf.enableItem('dmDeptId'), debts.payConf.listPageSize]).toEqual([false, 10])
  expect(debts.incConf.fields.filter(({ show }) => show).map(({ text }) => text)).toEqual(['对方单位', '归属部门'])
  expect(asked('/get-config')).toHaveLength(1)
})

test('a record and what has settled it are those that were asked for, or none', async () => {
  const debts = useShouldIncPayStore()
  server['get-all-by-id'] = { record: debt(), parent: null, childList: null }
  server['cancel-list'] = [
    { cancelJe: 100.1, notdbCancelJe: 100.1 },
    { cancelJe: 10, notdbCancelJe: 65 },
  ]
  await Promise.all([debts.needDetail(5, 1), debts.cancelList.open({ shouldIncPayId: 5, shouldIncPay: 1 })])
  // Asking for the same record again is answered from what is held, so the count of requests stays
  // at 1.
  await debts.needDetail(5, 1)
  // A `childList` of null is shown as an empty list. The total is in yuan: 100.1 + 65 = 165.1, not
  // the 10 of the second entry's own currency.
  expect([debts.detailData.data?.childList, debts.totalCancel, asked('/get-all-by-id').length]).toEqual([[], 165.1, 1])

  // From here both endpoints fail. Record 6 must then show nothing, rather than what was loaded
  // for record 5.
  delete server['get-all-by-id']
  delete server['cancel-list']
  await Promise.allSettled([debts.needDetail(6, 1), debts.cancelList.open({ shouldIncPayId: 6, shouldIncPay: 1 })])
  expect([debts.detailData.data, debts.cancelList.data, debts.totalCancel]).toEqual([undefined, undefined, 0])
})
