/*
 * Checks how the dashboard loads behave when answers come late, fail or hold no data. The mocked
 * `request` parks each call in `waiting`, and a test settles the calls by index in whatever order
 * it needs. The stores live on one shared pinia, so they are cleared and company 3 is entered
 * before each test.
 */
import { setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { request } from '@/api/request'
import { useDashboardStore } from './dashboard'
import { installStores, pinia } from './kit/registry'
import { useUserStore } from './session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/** Requests that wait for their answer, in the order in which they were sent. */
let waiting: { companyId: number; answer: (data?: unknown) => void; fail: (error: Error) => void }[]

installStores(createApp({}))

beforeEach(() => {
  setActivePinia(pinia)
  useUserStore().clearAllStore()
  enter(3)
  waiting = []
  // Keeps the company id that was sent, so a test can tell for whom a request was made even after
  // a switch.
  vi.mocked(request).mockImplementation(({ data }) => {
    const { companyId } = data as { companyId: number }
    return new Promise((resolve, fail) =>
      waiting.push({ companyId, fail, answer: (data) => resolve({ code: 200, msg: '', data } as never) }),
    )
  })
})

function enter(companyId: number) {
  const user = useUserStore()
  user.leaveCompany()
  user.currentCompany = { companyId }
}

const cash = { accountId: 5, accountType: 'CASH', accountTypeName: '现金', accountName: '备用金', accountYe: 12.5 }

/**
 * Each row holds the action, the key to read afterwards, and a function that builds an answer
 * around a recognisable balance. `needCheckBankList` is a getter; its state key is
 * `needCheckBank`.
 */
const loads = [
  ['accountTypeYeLoad', 'accountTypeYe', (typeBalance: number) => ({ items: [{ type: 'CASH', typeName: '现金', typeBalance }] })],
  ['accountYeLoad', 'accountYe', (accountYe: number) => [{ ...cash, accountYe }]],
  ['jfDfYeLoad', 'jfDfYe', (jf: number) => ({ jf, df: 0 })],
  [
    'accountNeedCheckBankLoad',
    'needCheckBankList',
    (accountYe: number) => ({ needCheckBankList: [{ ...cash, accountYe }], isAllAccountNeverCheckBank: false }),
  ],
] as const

it.each(loads)('%s never shows the balances of the company that was left', async (load, key, balance) => {
  const dashboard = useDashboardStore()
  const old = dashboard[load]()
  enter(4)
  const current = dashboard[load]()
  // Nothing has been awaited yet, so this also demands that a load sends its request at once.
  expect(waiting.map(({ companyId }) => companyId)).toEqual([3, 4])
  waiting[1].answer(balance(400))
  await current
  // The answer for company 3 comes last and would overwrite 400 if it were stored. Awaiting `old`
  // shows that a dropped load still resolves.
  waiting[0].answer(balance(300))
  await old
  expect(JSON.stringify(dashboard[key])).toContain('400')
  // Searches the whole state, so that 300 is found under whichever key it might have landed.
  expect(JSON.stringify(dashboard.$state)).not.toContain('300')
})

it('keeps the newest balances when an older answer comes late, and what it has when a load fails', async () => {
  const dashboard = useDashboardStore()
  dashboard.jfDfYe = { jf: 1, df: 0 }
  // Both loads are for the same company, so only their order can decide: 3 arrives first from the
  // newer one, and the late 2 must not replace it.
  const [before, after] = [dashboard.jfDfYeLoad(), dashboard.jfDfYeLoad()]
  waiting[1].answer({ jf: 3, df: 0 })
  await after
  waiting[0].answer({ jf: 2, df: 0 })
  await before
  const failing = dashboard.jfDfYeLoad()
  waiting[2].fail(new Error('no network'))
  await expect(failing).rejects.toThrow('no network')
  expect(dashboard.jfDfYe.jf).toBe(3)
})

it('offers the accounts to pickers, and an empty list when there are none', async () => {
  const dashboard = useDashboardStore()
  const load = dashboard.accountYeLoad()
  waiting[0].answer([cash])
  // The key is the account id as text, and the label joins type and account name.
  expect(await load).toEqual([{ ...cash, _key: '5', _label: '现金  /  备用金' }])
  const next = dashboard.accountYeLoad()
  waiting[1].answer(undefined)
  expect(await next).toEqual([])
})

it('asks nothing without a company', async () => {
  useUserStore().currentCompany = {}
  // The load rejects before a request is sent, which leaves `waiting` empty.
  await expect(useDashboardStore().accountTypeYeLoad()).rejects.toThrow('invalid companyId')
  expect(waiting).toEqual([])
})
