/*
 * Runs the advances store against a fake server: of the request module only the request function
 * is replaced, so paging, row building and totals run as they are. Answers are found by the last
 * part of the path. Each test calls the store's actions, then checks what was asked for and what
 * the getters make of the answers.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import type { YsyfyjRecord } from '@/api/advances'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useUserStore } from '../session/user'
import { useYsyfyjStore } from './ysyfyj'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

let server: Record<string, unknown>

const asked = (path: string) =>
  vi
    .mocked(request)
    .mock.calls.filter(([{ url }]) => url.endsWith(path))
    .map(([{ data }]) => data)

const advance = (more: Partial<YsyfyjRecord> = {}) => ({
  ysyfyjId: 5,
  checkcode: 'c5',
  balanceIncPay: 1,
  ysyfyjJe: 100.1,
  ysyfyjYe: 40,
  subendJeMdlt: 0.1,
  subendJeKsxf: 0.2,
  subendJeQtfy: 0,
  notdbMoneyRate: 1,
  ysyfyjTypeId: 2,
  createUserid: 8,
  ...more,
})

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3, permissions: ['6013'], groupUserIds: [8] }
  server = {
    'get-config': { companyConfig: { configValue: JSON.stringify({ list_def_count: '20', edit_self: 1, dmcols: 'subend;other' }) } },
    getUsersByCompanyId: [{ userId: 8, userName: '王明', userAlias: '小王' }],
    'ysyfyj-dm-types-get': [{ dmId: 2, dmName: '货款' }],
  }
  // The reset also drops recorded calls, so that one test doesn't count those of another.
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      const data = server[url.split('/').at(-1)!]
      // Leaving out an answer is how a test makes a request fail.
      if (data === undefined) throw new Error('no answer')
      return { code: 200, msg: '', data } as Answer<never>
    })
})

test('totals are in yuan, by direction and over all pages; only own records may be changed where the company says so', async () => {
  const advances = useYsyfyjStore()
  await advances.ysyfyjConfigLoad()
  const rows = [advance(), advance({ balanceIncPay: -1, ysyfyjJe: 10, notdbMoneyRate: 7, createUserid: 9 })]
  server.query = { data: rows, hasMore: true, nextIndex: 2 }
  await advances.queryDataLoad()
  // Asked for from row 1, this page repeats the last row held; the four rows expected below count
  // it once.
  server.query = { data: [rows[1], ...rows], hasMore: true, nextIndex: 4 }
  await advances.queryDataLoad()
  expect(asked('/query')).toMatchObject([{ startLimit: 0, countLimit: 20 }, { startLimit: 1 }])
  // Received: 2 × 100.1 = 200.2. Paid, at rate 7: 2 × 10 × 7 = 140, with deductions of 2 × 0.3 × 7
  // = 4.2.
  expect([advances.totalYs, advances.totalYf]).toEqual([
    { ysyfyjJe: 200.2, ysyfyjYe: 80, subend: 0.6 },
    { ysyfyjJe: 140, ysyfyjYe: 560, subend: 4.2 },
  ])
  expect(advances.queryData.data).toMatchObject([
    { extOperable: true, ysyfyjTypeName: '货款', createUserName: '王明  /  小王', subendJeTotal: 0.3 },
    { extOperable: false },
    {},
    {},
  ])
  expect(advances.conf.columns).toEqual(['subend'])
})

test('an advance, its entries and its write-offs are those of one id', async () => {
  const advances = useYsyfyjStore()
  Object.assign(server, {
    'get-by-id': advance(),
    'ysyfyj-balance-list': [{ balanceIncPay: 1, balanceJf: 100.1, balanceDf: 0, notdbMoneyRate: 1 }],
    'cancel-ysyfyj-list': [
      { cancelJe: 0.1, notdbMoneyRate: 1, lastupdateUserid: 8 },
      { cancelJe: 10, notdbMoneyRate: 6 },
    ],
  })
  await advances.advanceLoad(5)
  // The write-offs need the advance's check code, yet the advance is asked for once. Their total
  // is 0.1 × 1 + 10 × 6 = 60.1.
  expect([asked('/get-by-id').length, asked('/cancel-ysyfyj-list')]).toMatchObject([1, [{ ysyfyjId: 5, checkCode: 'c5' }]])
  expect([advances.totalBalance.balanceJfTotal, advances.totalCancel]).toEqual([100.1, 60.1])

  // The write-offs still have an answer, but without their advance none may show.
  server = { ...server, 'get-by-id': undefined, 'ysyfyj-balance-list': undefined }
  await advances.advanceLoad(6).catch(() => {})
  // The load rejects at the first failure, while the write-offs may still be pending.
  await vi.waitFor(() => expect(advances.cancelList.loading).toBe(false))
  expect([advances.detailData.data, advances.rjzList.data, advances.cancelList.data]).toEqual([undefined, undefined, undefined])
})
