/*
 * Mounts the common list, page and form with small tables for shelves and checks what they make of
 * them: order and numbering, a failed reading that is repeated, and what a form may save. `open`
 * mounts a screen at an address, whose query names the company and the record. Requests and vant's
 * messages are mocked, so the tests look at the drawn page and at the calls of `save`.
 */
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { showDialog } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { pinia } from '@/store/kit/registry'
import { required, titleRule } from './fieldRules'
import RecordDetail from './RecordDetail.vue'
import type { RecordFormTable, RecordListTable, RecordPageTable } from './recordKind'
import RecordForm from './RecordForm.vue'
import RecordList from './RecordList.vue'

// The mocked dialog resolves at once, as a confirmed one would, so nothing waits for a tap.
vi.mock('vant', async (original) => ({
  ...(await original<object>()),
  showDialog: vi.fn(async () => {}),
  showToast: vi.fn(),
  showNotify: vi.fn(),
}))
vi.mock('@/api/request', async (original) => ({
  ...(await original<object>()),
  fetchSubjectId: vi.fn(async () => 'a1'),
  request: vi.fn(async () => ({ data: [] })),
}))

interface Shelf {
  shelfId: number
  shelfName: string
  isAvalible: number
}

const shelves: Shelf[] = [
  { shelfId: 1, shelfName: '旧货架', isAvalible: 0 },
  { shelfId: 2, shelfName: '大货架', isAvalible: 1 },
  { shelfId: 3, shelfName: '小柜子', isAvalible: 1 },
]

/**
 * The query has to be in the address before mounting, as the screens get the ids from there. With
 * teleport stubbed, popups are drawn inside the wrapper, where `page.get` finds them.
 */
async function open(screen: object, props: object, query = '') {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: { template: '<i />' } }] })
  await router.push(`/${query}`)
  const page = mount(screen, { props, global: { plugins: [pinia, router], stubs: { teleport: true } } })
  await flushPromises()
  return { page, router }
}

// Clears the recorded calls but keeps the implementations, so the mocks above go on answering.
beforeEach(() => vi.clearAllMocks())

test('stopped records stand below the others, and the numbers follow what is shown', async () => {
  const table: RecordListTable<Shelf, 'shelfId'> = {
    id: 'shelfId',
    name: 'shelfName',
    title: '货架',
    load: async () => shelves,
    enabledFirst: true,
    searched: ['shelfName'],
    lines: [],
    sheet: [],
    remove: vi.fn(),
    edit: () => '/',
  }
  const { page } = await open(RecordList, { table })
  const titles = () => page.findAll('h3').map((title) => title.text())
  // 旧货架 comes first in `shelves` but has `isAvalible` 0, so it moves to the end and is numbered 3,
  // with its mark behind a non-breaking space.
  expect(titles()).toEqual(['1、大货架', '2、小柜子', '3、旧货架\u00a0(已停用)'])
  await page.get('[aria-label="查询"]').trigger('click')
  await page.get('input').setValue('货架')
  // 小柜子 doesn't hold the keyword; 旧货架 moves up from 3 to 2.
  expect(titles()).toEqual(['1、大货架', '2、旧货架\u00a0(已停用)'])
  // A second tap on 查询 leaves the keyword in force: still two rows, not three.
  await page.get('[aria-label="查询"]').trigger('click')
  expect(titles()).toHaveLength(2)
})

test('a page whose record could not be read has the way back, and reads it again', async () => {
  const table: RecordPageTable<Shelf, 'shelfId'> = {
    id: 'shelfId',
    name: 'shelfName',
    title: '货架详情',
    find: vi.fn(async () => shelves[1]).mockRejectedValueOnce(new Error('断网')),
    lines: [],
    remove: vi.fn(),
    edit: () => '/',
  }
  const { page } = await open(RecordDetail, { table }, '?companyId=1&shelfId=2')
  expect(page.find('[aria-label="返回"]').exists()).toBe(true)
  expect(page.find('[aria-label="更多操作"]').exists()).toBe(false)
  // `find` rejects once and then answers with shelf 2, so this button has to call it again.
  await page.get('.list-empty button').trigger('click')
  await flushPromises()
  expect(page.get('b').text()).toBe('大货架')
})

async function save(page: VueWrapper) {
  await page.get('[aria-label="保存"]').trigger('click')
  await flushPromises()
}

/**
 * The default `save` is made anew at each call, so calls of one case don't count in the next.
 */
const form = (open: RecordFormTable<Shelf, 'shelfId'>['open'], save = vi.fn(async () => {})): RecordFormTable<Shelf, 'shelfId'> => ({
  title: '修改',
  id: 'shelfId',
  fields: [{ name: 'shelfName', label: '名称', maxlength: 4, rules: [required('名称不能为空'), titleRule] }],
  open,
  save,
})

// The second answer never settles: `open` returns while the form is still waiting for its record.
// In all three cases saving has to end in the dialog 获取失败, or an empty model could overwrite the
// record.
test.each([
  { name: 'could not be read', answer: () => Promise.reject(new Error('down')) },
  { name: 'is still on its way', answer: () => new Promise<never>(() => {}) },
  { name: 'does not exist', answer: async () => undefined },
])('a record that $name is not written', async ({ answer }) => {
  const table = form(answer)
  const { page } = await open(RecordForm, { table }, '?companyId=1&shelfId=2')
  await save(page)
  expect(table.save).not.toHaveBeenCalled()
  expect(showDialog).toHaveBeenCalledWith(expect.objectContaining({ title: '获取失败' }))
})

test('limits hold for what is typed, not for what other forms have stored', async () => {
  // Seven characters, where the field takes four, and with a mark that `titleRule` refuses.
  const stored = '靠窗的大货架!'
  const table = form(async () => ({ ...shelves[1], shelfName: stored }))
  const { page } = await open(RecordForm, { table }, '?companyId=1&shelfId=2')
  // Exactly four characters, so the length passes and the mark alone is refused.
  await page.get('input').setValue('大货架!')
  await save(page)
  expect(page.text()).toContain('输入的内容有不合规的字符。')
  expect(table.save).not.toHaveBeenCalled()

  await page.get('input').setValue('架')
  // Five characters are typed and the first four stay.
  await page.get('input').setValue('靠窗的大货')
  expect(page.get('input').element.value).toBe('靠窗的大')

  const again = await open(RecordForm, { table }, '?companyId=1&shelfId=2')
  const back = vi.spyOn(again.router, 'back')
  await save(again.page)
  const key = expect.any(String)
  // Left untouched, the stored name is saved whole although it breaks both limits. The ids arrive
  // as numbers, and the last argument is empty because nothing was changed.
  expect(table.save).toHaveBeenCalledWith(expect.objectContaining({ shelfName: stored }), { companyId: 1, shelfId: 2 }, key, {})
  expect(back).toHaveBeenCalledOnce()
})
