/*
 * Checks which business the dashboard offers and which money it shows and asks for, depending on a
 * member's rights, the company's switches and the company entered. The first table calls
 * `moreMenu` directly; the other tests mount the page with a real router and store over a mocked
 * `request`. That mock acts as a small server: `entered` and `rights` are its state, and `answers`
 * replaces single replies. A test sets these before `open`, which loads the user, goes to the
 * dashboard and mounts it.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { showFailToast } from 'vant'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory } from 'vue-router'
import type { UserInfo } from '@/api/session'
import { request, type RequestRecord } from '@/api/request'
import { createAppRouter } from '@/app/router'
import { pinia } from '@/store/kit/registry'
import { usesBy } from '@/store/session/powerMenu'
import { useUserStore } from '@/store/session/user'
import { daysAgo } from '@/utils/dateUtil'
import JxcDashboard from './JxcDashboard.vue'
import { moreMenu } from './moreMenu'

// Only the request and the subject id are replaced; everything else of the module stays real.
vi.mock('@/api/request', async (original) => ({
  ...(await original<object>()),
  fetchSubjectId: vi.fn(async () => 'a1'),
  getSubjectId: vi.fn(async () => 'a1'),
  request: vi.fn(),
}))
vi.mock('vant', async (original) => ({ ...(await original<object>()), showFailToast: vi.fn(), showSuccessToast: vi.fn() }))

// A page left mounted would go on reacting to the store, and its drawer would stay in the document
// that a later test searches.
enableAutoUnmount(afterEach)

const menu = (_index: number, title: string, is_avalible: number) => ({ _index, title, is_avalible })
/**
 * Menu 1 isn't in use, so 耗材 appears in no expected list, not even with all rights.
 */
const goodsMenus = { 0: menu(0, '物品', 1), 1: menu(1, '耗材', 0), 2: menu(2, '工具', 1) }
const everything = '客户管理 项目管理 部门管理 应收账 应付账 预收预付 用款申请 工资管理 发票管理 固定资产 工作周记 物品 工具 收支'

it.each([
  { rights: 'all', shown: everything },
  { rights: [], shown: '用款申请 工作周记' },
  { rights: ['801305', '803307'], shown: '项目管理 部门管理 用款申请 工作周记' },
  { rights: ['4013'], shown: '应收账 用款申请 工作周记 收支' },
  { rights: ['4023', '6011', '8554', '8512'], shown: '应付账 预收预付 用款申请 工资管理 发票管理 工作周记 收支' },
  { rights: ['9021'], shown: '用款申请 工资管理 固定资产 工作周记' },
  // A right in one goods menu opens no other, and none that isn't in use.
  { rights: ['501326', '501311'], shown: '用款申请 工作周记 工具' },
  {
    rights: 'all',
    off: ['should', 'apply', 'goods', 'partner'],
    shown: '项目管理 部门管理 预收预付 工资管理 发票管理 固定资产 工作周记 收支',
  },
])('the further business of a member with $rights, without $off, is $shown', ({ rights, off = [], shown }) => {
  // Holding one of the codes is enough, and an entry that names no code is open to everybody,
  // which is why 用款申请 and 工作周记 remain without any rights.
  const may = (...codes: string[]) => !codes.length || rights === 'all' || codes.some((code) => rights.includes(code))
  // Configurations hold numbers and texts alike.
  const switches = {
    partner_invalid: 0,
    dept_invalid: '0',
    ...Object.fromEntries(off.map((area, at) => [`${area}_invalid`, at % 2 ? 1 : '1'])),
  }
  // The switches arrive as JSON text. For the `off` list above, `should` and `goods` become the
  // text '1', `apply` and `partner` the number 1; `partner` thereby replaces the 0 set first.
  const uses = usesBy({ companyMenuConfig: { configValue: JSON.stringify(switches) } as never })
  const entries = moreMenu({ companyId: 3, uses, may, goodsMenus })
  // Joined into one text, so the order of the entries is checked along with their presence.
  expect(entries.map(({ text }) => text).join(' ')).toBe(shown)
  const tools = entries.find(({ text }) => text === '工具')
  if (tools) expect(tools.to).toEqual({ name: 'GoodsItemMain', query: { companyId: 3, menu: 2, title: '工具' } })
})

const companies = [3, 4].map((companyId) => ({ companyId, companyName: `公司${companyId}`, roleName: '会计', isAdmin: 0 }))
/**
 * Each company has its own balance, so an amount on the page tells whose money is shown.
 */
const balances: Record<number, number> = { 3: 300, 4: 400 }
let answers: Record<string, unknown>
let entered: number
let rights: string[]

/**
 * Counts the requests whose address contains the given part.
 */
const asked = (part: string) => vi.mocked(request).mock.calls.filter(([{ url }]) => url.includes(part)).length

beforeEach(() => {
  useUserStore(pinia).clearAllStore()
  // Company 3 is current unless a test sets 0, for which the mock answers with an empty
  // `currentCompany`.
  entered = 3
  rights = []
  answers = {}
  vi.mocked(showFailToast).mockClear()
  // The reset also drops the recorded calls, so that `asked` counts those of the present test
  // alone.
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url, data: body }: RequestRecord) => {
      const { companyId = 0 } = (body ?? {}) as { companyId?: number }
      const known: Record<string, () => unknown> = {
        '/app/userself/currentUserInfo': () => ({
          user: { userId: 7, userName: '陈晓', mobileShow: '139****0000' },
          sysConfig: {},
          currentCompany: entered ? { companyId: entered, permissions: rights } : {},
          companyList: companies,
        }),
        '/app/userself/enterCompany': () => void (entered = companyId),
        '/api/dashboard/list-account-type-ye': () => ({
          items: [{ type: 'CASH', typeName: '现金', typeBalance: balances[companyId] }],
          balance: balances[companyId],
          jeJldw: 1,
        }),
        '/api/dashboard/list-jf-df-ye': () => ({ jf: 5, df: 2 }),
        '/api/accountBalance/query': () => ({ data: [], hasMore: false, nextIndex: 0 }),
      }
      // A reply set in `answers` goes before the usual one, which then doesn't run. An `Error`
      // among them is thrown, as a failed request would be, and an unknown address yields
      // undefined data.
      const data = url in answers ? await answers[url] : known[url]?.()
      if (data instanceof Error) throw data
      return { code: 200, msg: '', data } as never
    })
})

async function open(change: { user?: Partial<UserInfo>; companyList?: [] } = {}) {
  const router = createAppRouter(createMemoryHistory())
  const user = useUserStore(pinia)
  // The user is loaded first and altered afterwards, because loading would overwrite the changes.
  // Mounting comes last, so the page starts with the altered user.
  await user.loadUserInfo()
  Object.assign(user.userInfo, change.user)
  if (change.companyList) user.companyList = change.companyList
  await router.push('/dashboard')
  const page = mount(JxcDashboard, { global: { plugins: [pinia, router] } })
  await flushPromises()
  return { page, router, user }
}

// The three counts stand for balances, money in and out, and reconciliations. With 1012, balances
// and both flows are requested, giving 300.00, 5.00 and 2.00; 1014 brings the balance alone, and
// 3013 adds the reconciliations.
it.each([
  { rights: [], money: '', asks: [0, 0, 0] },
  { rights: ['1014'], money: '300.00', asks: [1, 0, 0] },
  { rights: ['1014', '3013'], money: '300.00', asks: [1, 0, 1] },
  { rights: ['1012'], money: '300.00 5.00 2.00', asks: [1, 1, 0] },
])('whoever holds $rights sees "$money" and asks for no more', async ({ rights: held, money, asks }) => {
  rights = held
  const { page } = await open()
  expect(
    page
      .findAll('.money .amount')
      .map((amount) => amount.text())
      .join(' '),
  ).toBe(money)
  expect(['list-account-type-ye', 'list-jf-df-ye', 'list-need-check-bank'].map(asked)).toEqual(asks)
  expect(page.text()).toContain('进销存管理')
})

it('shows the money in the unit of the company, and the accounts whose last reconciliation is too old', async () => {
  rights = ['1012', '3013']
  answers['/api/dashboard/list-account-type-ye'] = {
    items: [{ type: 'CASH', typeName: '现金', typeBalance: 1234567.8 }],
    balance: 1234567.8,
    jeJldw: 10000,
    jeJldwShow: '万元',
    checkBankDays: 20,
  }
  // The dates lie around the limit of 20 days set above: 21 is beyond it, 20 exactly on it and 1
  // well within. Two of the four accounts are expected to be due.
  const lastChecks = ['', daysAgo(21), daysAgo(20), daysAgo(1)]
  const needCheckBankList = lastChecks.map((lastCheckBankBalanceRq) => ({ lastCheckBankBalanceRq }))
  answers['/api/account-check-bank/list-need-check-bank'] = { needCheckBankList, isAllAccountNeverCheckBank: false }
  const { page } = await open()
  expect(page.find('.money').text()).toContain('账户总余额（万元）')
  // Divided by the unit of 10000 and rounded to four places: 1234567.8 becomes 123.4568, and the
  // flows of 5 and 2 become 0.0005 and 0.0002. The list of accounts below stays in 元, with two
  // places.
  expect(page.findAll('.money .amount').map((amount) => amount.text())).toEqual(['123.4568', '0.0005', '0.0002'])
  expect(page.find('.account-types').text()).toMatch(/账户余额（元）现金1,234,567.80待对账2个账户/)
})

it('asks for the balances that a member may see since a moment ago', async () => {
  const { page } = await open()
  expect(page.find('.money').exists()).toBe(false)
  // Granted on the server after the page was mounted. The click alone, with no company chosen, has
  // to make the page notice it.
  rights = ['1014']
  await page.find('.company').trigger('click')
  await flushPromises()
  expect(page.find('.money .amount').text()).toBe('300.00')
})

it.each([
  { who: 'without a mobile number', change: { user: { mobileShow: '' } }, leadsTo: '/user/login-by-wechat-bind-mobile?type=2' },
  { who: 'without a company', change: { companyList: [] as [] }, leadsTo: '/user/company-create-or-join' },
])('a user $who has something else to do first', async ({ change, leadsTo }) => {
  // This right would bring up the money, so the count of 0 at the end shows that nothing is
  // requested when the user is sent elsewhere.
  rights = ['1012']
  entered = 0
  const { router } = await open(change)
  // The redirect may end later than `open` does, so the address is polled for up to five seconds.
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe(leadsTo), 5000)
  expect(asked('/api/dashboard/')).toBe(0)
})

it('opens the first company when none is current', async () => {
  rights = ['1014']
  entered = 0
  const { page } = await open()
  // `entered` went from 0 to 3 only because the page itself asked to enter the first company of
  // the list.
  expect([entered, page.find('.money .amount').text()]).toEqual([3, '300.00'])
})

it('shows the money of the company that was chosen, and of the old one when the change fails', async () => {
  rights = ['1014']
  const { page } = await open()
  const choose = async (name: string) => {
    await page.find('.company').trigger('click')
    await flushPromises()
    // The drawer is looked up in the document, since it isn't rendered inside the wrapper.
    const choices = [...document.querySelectorAll<HTMLElement>('.company-drawer li button')]
    choices.find(({ textContent }) => textContent === name)?.click()
    await flushPromises()
    return [page.find('.company').text(), page.find('.money .amount').text()]
  }
  expect(await choose('公司4')).toEqual(['公司4', '400.00'])

  // Built like an error of the request client, with the server's text in `msg`. As this reply
  // replaces the usual one, `entered` stays 4, and name and balance must both remain those of 公司4.
  answers['/app/userself/enterCompany'] = Object.assign(new Error(), {
    isRequestError: true,
    response: { status: 400, data: { msg: '您已不是成员' } },
  })
  expect(await choose('公司3')).toEqual(['公司4', '400.00'])
  expect(showFailToast).toHaveBeenCalledWith('您已不是成员')
})
