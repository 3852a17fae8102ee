/*
 * Mounts the journal screens that choose something or set the query, and checks what each leaves
 * in the stores and how often it goes back. Each test starts with new stores, and open() mounts a
 * screen over a request mock that gives the same answer to whatever is asked.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer } from '@/api/request'
import { useFormStore } from '@/store/journal/form'
import { useRjzStore } from '@/store/journal/rjz'
import { useUserStore } from '@/store/session/user'
import { thisMonthRange, today } from '@/utils/dateUtil'
import AccountBalanceQueryForm from '../AccountBalanceQueryForm.vue'
import AccountBalanceSelectDate from './AccountBalanceSelectDate.vue'
import AccountBalanceSelectKm from './AccountBalanceSelectKm.vue'
import { SelectDept } from './records'

const back = vi.hoisted(() => vi.fn())
vi.mock('vue-router', async (original) => ({ ...(await original<object>()), useRouter: () => ({ back }), useRoute: () => ({ query: {} }) }))
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

beforeEach(() => {
  // The mock is shared by the whole file, so without clearing it the expected numbers of calls
  // would depend on the tests before.
  back.mockClear()
  // The new Pinia has to be active before useUserStore is called, or the company would be set in
  // the store of an earlier test.
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
})

async function open(screen: object, data: unknown = []) {
  // The answer is set before mounting because a screen may ask as soon as it is set up; flushing
  // then lets the answer reach the page before the test looks at it.
  vi.mocked(request).mockResolvedValue({ code: 200, msg: '', data } as Answer<never>)
  const wrapper = mount(screen, { global: { stubs: { PlainNavBar: true, MyNavBar: true } } })
  await flushPromises()
  return wrapper
}

test('the chosen department replaces the one before, 全部 empties it', async () => {
  const depts = [
    { dmDeptId: 1, deptName: '销售部', firstSpell: 'xsb' },
    { dmDeptId: 2, deptName: '财务部', firstSpell: 'cwb' },
  ]
  const form = useFormStore()
  form.dept = { dmDeptId: 9, deptBzu: '旧' }
  const wrapper = await open(SelectDept, depts)
  // 'cw' is found in 'cwb', the firstSpell of the second department, so the first option is 财务部.
  await wrapper.get('input').setValue('cw')
  await wrapper.get('[role=option]').trigger('click')
  expect(form.dept).toEqual({ ...depts[1], _key: '2', _label: '财务部', _show: '财务部', _search: 'cwb,财务部' })
  await wrapper.get('.tree-row').trigger('click')
  // Two choices, two ways back. The strict comparison with {} would fail if any property of the
  // department stayed.
  expect([form.dept, back.mock.calls.length]).toEqual([{}, 2])
})

test('a subject is found with all above it, and an arrow chooses none', async () => {
  // A parent of 0 stands for the top level here: 1 and 3 stand side by side, and 2 lies below 1.
  const subject = (dmBalanceKmId: number, balanceKmName: string, parentDmBalanceKmId = 0) => ({
    dmBalanceKmId,
    balanceKmName,
    parentDmBalanceKmId,
    kmLb: '支出',
    orderby: 0,
    isAvalible: 1,
  })
  // The subjects arrive as the values of an object, not as an array.
  const wrapper = await open(AccountBalanceSelectKm, { a: subject(1, '办公费'), b: subject(2, '办公用纸', 1), c: subject(3, '差旅费') })
  const rows = () => wrapper.findAll('.grouped-tree .tree-row').map((row) => row.text())
  await wrapper.get('input').setValue('用纸')
  // 办公费 does not contain the searched text and is listed because its child does; 差旅费 has neither a
  // match nor a matching child.
  expect(rows()).toEqual(['1 - 办公费', '2 - 办公用纸'])
  await wrapper.get('input').setValue('')
  await wrapper.get('[aria-label=展开]').trigger('click')
  // The arrow opens the branch, so the child appears between the two top subjects, and the 0
  // proves that opening it did not count as choosing.
  expect([rows(), back.mock.calls.length]).toEqual([['1 - 办公费', '2 - 办公用纸', '3 - 差旅费'], 0])
  // Index 1 is the child, which is there to be clicked since the branch was opened.
  await wrapper.findAll('.grouped-tree .tree-row')[1].trigger('click')
  expect([useFormStore().balanceKm, back.mock.calls.length]).toMatchObject([{ dmBalanceKmId: 2 }, 1])
})

test('days are chosen at once, or as they were set', async () => {
  const form = useFormStore()
  const wrapper = await open(AccountBalanceSelectDate)
  const row = (text: string) => wrapper.findAll('.tree-row').find((row) => row.text().startsWith(text))!
  // Nothing has been chosen yet, so this checks that a new form begins with the current month.
  expect(row('本月').find('[aria-label=已选]').exists()).toBe(true)
  await wrapper.get('.van-button').trigger('click')
  expect(form.jyrqRange).toEqual(thisMonthRange())
  await row('今日').trigger('click')
  // The button took the range as it was set and went back once; the row 今日 needs no button and
  // goes back at once, which makes 2.
  expect([form.jyrqRange, back.mock.calls.length]).toEqual([{ startDate: today(), endDate: today() }, 2])
})

test('the query page tells the journal list what to ask for, and leaves the rest of its query', async () => {
  const rjz = useRjzStore()
  // A condition set beforehand that the test does not touch on the page; it has to survive the
  // submit.
  rjz.queryParams.beginReportYearMonth = '2026-01'
  const wrapper = await open(AccountBalanceQueryForm)
  // Parts of the form may still be on their way through dynamic imports, and the input must exist
  // before it is looked up.
  await vi.dynamicImportSettled()
  await wrapper.get('input[placeholder="请输入摘要或票据关键字"]').setValue('墨盒')
  // Typing changes the page's own copy; the journal's query gets the text with the submit.
  expect(rjz.queryParams.balanceZy).toBe('')
  await wrapper.get('form').trigger('submit')
  await flushPromises()
  expect([rjz.queryParams, back.mock.calls.length]).toMatchObject([
    { balanceZy: '墨盒', beginReportYearMonth: '2026-01', beginBalanceRq: thisMonthRange().startDate },
    1,
  ])
})
