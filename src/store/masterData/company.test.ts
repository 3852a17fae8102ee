/*
 * Runs the company store on a mocked `request` and checks what its lists hold, how names are
 * looked up, and which answers are kept when requests overlap. By default a request is answered at
 * once from `server`, by the last part of its path. After `holdAnswers` it waits in `held`, in the
 * order of asking, until the test answers or fails it, so answers can arrive in any order. Each
 * test starts with a new Pinia, an empty `server` and company 3.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { isReactive, ref } from 'vue'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useCompanyStore } from './company'
import { useUserStore } from '../session/user'

// Only `request` is replaced; the rest of that module stays real. The functions that build path
// and data run as they are, so the tests cover them as well.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/** What the server holds, by the end of the path. */
let server: Record<string, unknown>
/** Answers that a test gives when it wants to. */
let held: { url: string; answer: (data: unknown) => void; fail: () => void }[]

const asked = () => vi.mocked(request).mock.calls.map(([{ url }]) => url.split('/').at(-1))

// The new Pinia has to be active before the user store is touched, or the company would be set on
// the store of an earlier test. The reset clears the recorded calls that `asked` reads and drops
// an implementation left by `holdAnswers`.
beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  server = {}
  // `server` is read when the request is made, so a test may fill it at any time before. A path
  // that it lacks is answered with undefined data, which the store turns into an empty list.
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => ({ code: 200, msg: '', data: server[url.split('/').at(-1)!] }) as Answer<never>)
})

/**
 * Call it after any load that should be answered at once: it replaces the answering from `server`
 * for the rest of the test. `held[0]` is then the first request made from here on, not the first
 * of the test.
 */
function holdAnswers() {
  held = []
  vi.mocked(request).mockImplementation(
    ({ url }: RequestRecord) =>
      new Promise((resolve, reject) => {
        held.push({
          url,
          answer: (data) => resolve({ code: 200, msg: '', data } as Answer<never>),
          fail: () => reject(new Error('no answer')),
        })
      }),
  )
}

const partner = (dmPartnerId: number, partnerName: string) => ({ dmPartnerId, partnerName })
const wang = { userId: 8, userName: '王明', mobileShow: '138****0001', firstSpell: 'wm', userAlias: '小王', roleName: '会计' }

// Each row gives a list, the end of its path, one record and the keys added to it. Strict equality
// also fails on a key too many or one that is undefined. Mind the type of `_key`: the code lists
// keep the number 7, the others have a string such as '7'. The second user has no alias or mobile
// number, and his labels must not show a stray separator for them.
test.each([
  [
    'dmProjects',
    'getProjectsByCompanyId',
    { dmProjectId: 4, projectName: '新厂房', firstSpell: 'xcf' },
    { _key: '4', _label: '新厂房', _show: '新厂房', _search: 'xcf,新厂房' },
  ],
  [
    'dmPartners',
    'getPartnersByCompanyId',
    { dmPartnerId: 5, partnerName: '大成', firstSpell: 'dc', partnerLxr: '张三' },
    { _key: '5', _label: '大成', _show: '大成   -   张三', _search: 'dc,大成' },
  ],
  [
    'dmPartners',
    'getPartnersByCompanyId',
    { dmPartnerId: 5, partnerName: '大成' },
    { _key: '5', _label: '大成', _show: '大成', _search: ',大成' },
  ],
  [
    'dmDepts',
    'getDeptsByCompanyId',
    { dmDeptId: 6, deptName: '销售部', firstSpell: 'xsb' },
    { _key: '6', _label: '销售部', _show: '销售部', _search: 'xsb,销售部' },
  ],
  [
    'dmYsyfyjTypeNames',
    'ysyfyj-dm-types-get',
    { dmId: 7, dmName: '货款', firstSpell: 'hk' },
    { _key: 7, _label: '货款', _search: 'hk,货款' },
  ],
  [
    'dmBxFeeTypeNames',
    'get-bx-fee-types',
    { dmId: 7, dmName: '餐饮费', firstSpell: 'cyf' },
    { _key: 7, _label: '餐饮费', _search: 'cyf,餐饮费' },
  ],
  [
    'dmBalanceHws',
    'getBalanceHwsByCompanyId',
    { dmId: 7, dmName: '钢材', firstSpell: 'gc' },
    { _key: '7', _label: '钢材', _search: '7,gc,钢材' },
  ],
  [
    'dmSalermans',
    'getSalermansByCompanyId',
    { employeeId: 9, employeeName: '李强', firstSpell: 'lq' },
    { _key: '9', _label: '李强', _search: '9,lq,李强' },
  ],
  [
    'dmAccounts',
    'getAccountsByCompanyId',
    { accountId: 2, accountTypeName: '银行', accountName: '基本户' },
    { _key: '2', _label: '银行  /  基本户', _search: '银行基本户,' },
  ],
  ['dmMoneyRates', 'getMoneyRateByCompanyId', { dmMoneyRateId: 1, moneyJldw: '元' }, { _id: 1, _label: '元' }],
  [
    'dmUsers',
    'getUsersByCompanyId',
    wang,
    {
      _key: '8',
      _label: '王明  /  小王',
      _show: '王明  /  小王',
      _search: '138****0001wm,王明',
      _showNameMobileAlias: '王明  /  138****0001  /  小王',
      _showNameAliasRolename: '王明  /  小王  /  会计',
      _showNameMobileAliasRolename: '王明  /  138****0001  /  小王  /  会计',
    },
  ],
  [
    'dmUsers',
    'getUsersByCompanyId',
    { userId: 8, userName: '王明', userAlias: '', roleName: '会计' },
    {
      _key: '8',
      _label: '王明',
      _show: '王明',
      _search: ',王明',
      _showNameMobileAlias: '王明',
      _showNameAliasRolename: '王明  /  会计',
      _showNameMobileAliasRolename: '王明  /  会计',
    },
  ],
] as const)('%s carries what pickers read', async (name, path, record, keys) => {
  server[path] = [record]
  const [entry] = (await useCompanyStore()[`${name}Load`]()).values()
  expect(entry).toStrictEqual({ ...record, ...keys })
})

test('an employee shows the department, which is asked for first', async () => {
  server = {
    getDeptsByCompanyId: [{ dmDeptId: 6, deptName: '销售部' }],
    getEmployeesByCompanyId: [
      { employeeId: 1, employeeName: '李强', dmDeptId: 6 },
      { employeeId: 2, employeeName: '赵敏', dmDeptId: 60 },
    ],
  }
  // Department 60 isn't in the list, so the second employee is shown by name alone and `_value` is
  // undefined.
  const [li, zhao] = (await useCompanyStore().dmEmployeesLoad()).values()
  expect([li._show, li._value, zhao._show, zhao._value]).toEqual(['李强   -   销售部', '销售部', '赵敏', undefined])
})

const subject = (dmBalanceKmId: number, balanceKmName: string, orderby: number, isAvalible = 1) => ({
  dmBalanceKmId,
  balanceKmName,
  orderby,
  isAvalible,
})

// The higher order number comes first, and equal ones go by ascending id: 9 has order 9, while 7
// and 30 both have 5, which gives 9, 7, 30. Subject 7 is stopped, so it is missing from
// `dmBalanceKm` but is still found by name.
test('subjects stand by order number, then id; the stopped ones keep their names only', async () => {
  const company = useCompanyStore()
  server.getBalanceKmByCompanyId = { 30: subject(30, '利息', 5), 7: subject(7, '房租', 5, 0), 9: subject(9, '财务费用', 9) }
  await company.dmBalanceKmLoad()
  expect([...company.dmBalanceAllKm.keys()]).toEqual([9, 7, 30])
  expect([...company.dmBalanceKm.keys()]).toEqual([9, 30])
  // The shorter list holds the very same entries, not copies.
  expect(company.dmBalanceKm.get(30)).toBe(company.dmBalanceAllKm.get(30))
  // An unknown parent (88) is left out together with its slash, while an unknown subject under a
  // known parent leaves the parent's name and the slash.
  expect([
    company.getDmBalanceKmName(30, 9),
    company.getDmBalanceKmName(30),
    company.getDmBalanceKmName(30, 88),
    company.getDmBalanceKmName(88, 9),
    company.getDmBalanceKmName(7, 0),
    company.getDmBalanceKmName(88),
  ]).toEqual(['财务费用/利息', '利息', '利息', '财务费用/', '房租', ''])
})

// Pinned categories come first in the order of the string, the others follow by number. In '12;;9'
// the empty piece is skipped and 5 comes last; in '9;77' there is no category 77, so 9 is followed
// by 5 and 12.
test.each([
  ['12;;9', [12, 9, 5]],
  ['9;77', [9, 5, 12]],
  [undefined, [5, 9, 12]],
])('goods categories pinned by %s come as %s', async (topOrder, order) => {
  const category = (goodsType: number) => ({ goodsType, goodsTypeName: `类${goodsType}` })
  server['goods-type-list'] = { topOrder, goodsType: { 5: category(5), 9: category(9), 12: category(12) } }
  expect([...(await useCompanyStore().dmGoodsTypeLoad(0)).keys()]).toEqual(order)
})

test('names are found by numeric id, and nothing stands for an unknown one', async () => {
  const company = useCompanyStore()
  server = { getPartnersByCompanyId: [partner(5, '大成')], getUsersByCompanyId: [wang] }
  await company.need('dmPartners', 'dmUsers')
  // The lists are keyed by number, so the string '5' finds nothing, and a missing id is looked up
  // as 0, which has no entry here.
  expect([5, 6, 0, null, undefined, '5' as never].map((id) => company.getDmPartnerName(id))).toEqual(['大成', '', '', '', '', ''])
  // Form 7 doesn't exist and falls back to name and alias, as does a call without a form.
  expect([undefined, 2, 3, 4, 7].map((form) => company.getUserNameShow(8, form))).toEqual([
    '王明  /  小王',
    '王明  /  小王  /  会计',
    '王明  /  138****0001  /  小王',
    '王明  /  138****0001  /  小王  /  会计',
    '王明  /  小王',
  ])
  expect(company.getUserNameShow(9)).toBe('')
})

// A missing company has to show as a rejected promise before anything is sent. The holders of a
// right are asked for with company 0 instead.
test('without a company nothing is asked for but the holders of a right', async () => {
  useUserStore().currentCompany = {}
  const company = useCompanyStore()
  await expect(company.dmPartnersLoad()).rejects.toThrow('invalid companyId: 0')
  await expect(company.dmEmployeesLoad()).rejects.toThrow('invalid companyId: 0')
  expect(request).not.toHaveBeenCalled()
  await company.dmTargetUserLoad('502100')
  expect(request).toHaveBeenCalledWith(expect.objectContaining({ data: { companyId: 0, rightId: '502100' } }))
})

// Reading an element of a reactive array wraps a plain object in a proxy. The entry has to come
// back unwrapped even there, as it would when a screen puts it in a ref of its own.
test('entries are shared by all screens: none can change them, and Vue watches none', async () => {
  const company = useCompanyStore()
  server.getPartnersByCompanyId = [partner(5, '大成')]
  const entry = (await company.dmPartnersLoad()).get(5)!
  expect(() => Object.assign(entry, { partnerName: '小成' })).toThrow(TypeError)
  expect([isReactive(company.dmPartners), isReactive(ref([entry]).value[0])]).toEqual([false, false])
})

describe('loading', () => {
  // Partners are there already and must not be asked for again. Departments are wanted three times
  // at once: by the default lists, by the employees and directly. One request has to serve them
  // all.
  it('asks once for what several need at the same time, and not for what is there', async () => {
    const company = useCompanyStore()
    server = { getDeptsByCompanyId: [{ dmDeptId: 6 }], getPartnersByCompanyId: [partner(5, '大成')] }
    await company.dmPartnersLoad()
    await Promise.all([company.dmDefaultLoad(), company.dmDeptsLoad(), company.need('dmPartners', 'dmUsers')])
    expect(asked().toSorted()).toEqual([
      'getAccountsByCompanyId',
      'getBalanceHwsByCompanyId',
      'getBalanceKmByCompanyId',
      'getDeptsByCompanyId',
      'getEmployeesByCompanyId',
      'getPartnersByCompanyId',
      'getProjectsByCompanyId',
      'getSalermansByCompanyId',
      'getUsersByCompanyId',
    ])
  })

  // The store is looked up inside each function because this table is built before `beforeEach`
  // has made a Pinia.
  it.each([
    ['reset', () => useCompanyStore().$reset()],
    ['emptied', () => (useCompanyStore().dmPartners = new Map())],
    ['forgotten', () => useCompanyStore().forget('dmPartners')],
  ])('drops what was asked for before the list was %s', async (_, empty) => {
    const company = useCompanyStore()
    holdAnswers()
    const before = company.dmPartnersLoad()
    // Emptying comes between the two loads, so the second must send a request of its own instead
    // of joining the first. The first still resolves, but its answer goes nowhere.
    empty()
    const after = company.dmPartnersLoad()
    held[0].answer([partner(1, '旧公司')])
    await before
    expect(company.dmPartners.size).toBe(0)
    held[1].answer([partner(2, '新公司')])
    expect([...(await after).keys()]).toEqual([2])
    expect(company.getDmPartnerName(2)).toBe('新公司')
  })

  it('drops employees whose departments were still under way at the reset', async () => {
    const company = useCompanyStore()
    holdAnswers()
    const before = company.dmEmployeesLoad()
    company.$reset()
    // Departments are `held[0]` and employees `held[1]`, the order in which `dmEmployeesLoad` asks
    // for them. Both requests date from before the reset, so neither may fill a list.
    held[0].answer([{ dmDeptId: 6, deptName: '销售部' }])
    await vi.waitFor(() => expect(held.length).toBe(2))
    held[1].answer([{ employeeId: 1, employeeName: '李强', dmDeptId: 6 }])
    await before
    expect(company.dmEmployees.size).toBe(0)
  })

  // The list is filled first because loads of an empty list at the same time share one request. On
  // a filled one, both calls ask, and the older answer can arrive last.
  it('keeps the answer to the later request, whichever comes first', async () => {
    const company = useCompanyStore()
    server.getPartnersByCompanyId = [partner(1, '旧名')]
    await company.dmPartnersLoad()
    holdAnswers()
    const loads = [company.dmPartnersLoad(), company.dmPartnersLoad()]
    held[1].answer([partner(1, '新名')])
    await loads[1]
    held[0].answer([partner(1, '旧名')])
    await loads[0]
    expect(company.getDmPartnerName(1)).toBe('新名')
  })

  // Both callers share the one request and both see it fail. The failure isn't remembered: the
  // next `need` sends another. When a filled list fails to load, the caller is told, but the old
  // entries stay.
  it('keeps the list when a load fails, and asks again', async () => {
    const company = useCompanyStore()
    holdAnswers()
    const failing = [company.need('dmPartners'), company.need('dmPartners')]
    held[0].fail()
    expect((await Promise.allSettled(failing)).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
    const next = company.need('dmPartners')
    held[1].answer([partner(1, '大成')])
    await next
    const again = company.dmPartnersLoad()
    held[2].fail()
    await expect(again).rejects.toThrow('no answer')
    expect(company.getDmPartnerName(1)).toBe('大成')
  })

  // Menu 2 was asked for last, so the late answer for menu 1 is dropped. Asking for menu 2 again
  // sends nothing and the count stays at 2; going back to menu 1 makes it 3.
  it('holds the goods categories of the menu that was asked for last', async () => {
    const company = useCompanyStore()
    const category = (goodsType: number) => ({ goodsType: { [goodsType]: { goodsType } } })
    holdAnswers()
    const loads = [company.needGoodsType(1), company.needGoodsType(2)]
    held[1].answer(category(20))
    held[0].answer(category(10))
    await Promise.all(loads)
    await company.needGoodsType(2)
    expect([[...company.dmGoodsType.keys()], held.length]).toEqual([[20], 2])
    // Not awaited, as this request is never answered.
    void company.needGoodsType(1)
    expect(held.length).toBe(3)
  })
})

describe('renewing after a change', () => {
  // `renew` swaps the empty list for a new one before it loads, so it doesn't join the request
  // already under way. The older, empty answer comes last here and must not wipe out the new
  // partner.
  it('does not take an answer from before the change', async () => {
    const company = useCompanyStore()
    holdAnswers()
    void company.need('dmPartners')
    const renewed = company.renew('dmPartners')
    held[1].answer([partner(1, '新增')])
    held[0].answer([])
    await renewed
    expect(company.getDmPartnerName(1)).toBe('新增')
  })

  // Unlike a plain load, `renew` swallows the failure and empties the list, since its entries may
  // be outdated. Forgetting `dmBalanceKm` empties `dmBalanceAllKm`, from which it is derived.
  it('forgets what cannot be read, and does not fail', async () => {
    const company = useCompanyStore()
    server = { getBalanceKmByCompanyId: { 9: subject(9, '房租', 1) }, getPartnersByCompanyId: [partner(1, '旧名')] }
    await company.need('dmBalanceKm', 'dmPartners')
    vi.mocked(request).mockRejectedValue(new Error('no answer'))
    await company.renew('dmBalanceKm', 'dmPartners')
    expect([company.dmBalanceKm.size, company.dmBalanceAllKm.size, company.dmPartners.size]).toEqual([0, 0, 0])
  })
})
