/*
 * Mounts the configuration page with a small table, lets it read a stored document, taps save and
 * compares the JSON that reaches `save`. Most tests go through `saveAgain`; the expected documents
 * are put together from the constants below it. They settle which keys survive, which get a usual
 * value, and when nothing may be saved.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import type { Answer } from '@/api/request'
import { useUserStore } from '@/store/session/user'
import type { ConfigDocument } from '@/utils/optionTables'
import ConfigPage from './ConfigPage.vue'
import { dataScope, keyList, markList, option, picker, sort, toggle, userField, type ConfigTable } from './configTable'

const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })

const columns = [option('到期日', 'due'), option('登记日', 'made')]
const shown = [option('项目', 'project'), option('部门', 'dept')]
/**
 * Without `read` and `save`, which each test adds for itself.
 */
const table: Omit<ConfigTable, 'read' | 'save'> = {
  title: '借出配置',
  sections: [
    {
      rows: [
        picker('count', '条数', [option('10条', '10'), option('20条', '20')], '10'),
        sort('out_1', '排序', columns),
        sort('out_2', '再排序', columns, { otherwise: ['made', 'desc'] }),
        toggle('valid', '启用', 1, 0),
        keyList('out_cols', '列表显示', shown),
      ],
    },
    { show: ({ valid }) => valid === 1, rows: [markList('marks', '详情显示', shown, '01'), userField(1, { prefix: 'out_' })] },
    dataScope('out_'),
  ],
  // A returned message stops the saving, `false` lets it pass. An empty `out_cols` means that
  // nothing would be listed.
  check: ({ out_cols }) => !out_cols && { title: '保存失败', message: '至少显示一项' },
}

const save = vi.fn(async (_companyId: number, _document: string) => ({ code: 200, msg: '' }) as Answer)

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  // The tests read `lastCall` and the number of calls, so calls of an earlier test must not
  // linger.
  save.mockClear()
})

/**
 * Opens the page and saves without changing anything. Gives the parsed document, or undefined when
 * `save` was not called.
 */
async function saveAgain(read: () => Promise<ConfigDocument>, more: Partial<ConfigTable> = {}) {
  const page = mount(ConfigPage, { props: { table: { ...table, read, save, ...more } }, global: { plugins: [router] } })
  await flushPromises()
  await page.get('[aria-label="保存"]').trigger('click')
  await flushPromises()
  return save.mock.lastCall && JSON.parse(save.mock.lastCall[1])
}

/**
 * `valid` is 0, which hides the section with `marks`; its '10' must come back all the same and not
 * turn into the usual '01'.
 */
const mine = { count: '20', orderby_out_1: 'due', ascdesc_out_1: 'desc', out_cols: 'dept;project', valid: 0, marks: '10' }
/**
 * Keys that no row of the table accounts for.
 */
const others = { in_cols: 'dept', count_in: 20, in_edit_self: 1 }
/**
 * Not stored in any of the documents read here, yet written with these values on saving.
 */
const untouched = { out_v_lb_1: 0, out_l_lb_1: 0, out_s_lb_1: 0, out_t_lb_1: '', out_edit_self: 0, out_query_self: 0 }
const sortedByDefault = { orderby_out_2: 'made', ascdesc_out_2: 'desc' }

test('what belongs to another page stays in the document, what this page hides too', async () => {
  expect(await saveAgain(async () => ({ ...others, ...mine }))).toEqual({ ...others, ...mine, ...sortedByDefault, ...untouched })
})

test('a page that has the document to itself clears it of other keys', async () => {
  // Same input as in the test before; with `ownsDocument` the keys of `others` are gone.
  expect(await saveAgain(async () => ({ ...others, ...mine }), { ownsDocument: true })).toEqual({
    ...mine,
    ...sortedByDefault,
    ...untouched,
  })
})

test('a sort with half of it missing is none, or the usual one', async () => {
  // The first sort lacks its direction and has no usual one, so both halves become empty.
  // 'sideways' is no direction, so the second falls back to 'made' and 'desc' as a pair, and its
  // valid column 'due' is dropped too.
  const stored = { out_cols: 'dept', orderby_out_1: 'due', ascdesc_out_1: '', orderby_out_2: 'due', ascdesc_out_2: 'sideways' }
  expect(await saveAgain(async () => stored)).toMatchObject({ orderby_out_1: '', ascdesc_out_1: '', ...sortedByDefault, marks: '01' })
})

test('what somebody else has saved since the page was opened stays, but for what is changed here', async () => {
  const read = vi.fn(async (): Promise<ConfigDocument> => ({ ...mine, valid: 1 }))
  // The first reading gives `valid` 0, later ones 1, as if somebody else had saved in between.
  read.mockResolvedValueOnce(mine)
  const page = mount(ConfigPage, { props: { table: { ...table, read, save } }, global: { plugins: [router] } })
  await flushPromises()
  await page.findAll('.van-checkbox').at(-1)!.trigger('click')
  await page.get('[aria-label="保存"]').trigger('click')
  await flushPromises()
  // `valid` comes from the later reading, `out_query_self` from the tap: only what was changed
  // here is laid over the newer document.
  expect(JSON.parse(save.mock.lastCall![1])).toMatchObject({ valid: 1, out_query_self: 1 })
})

test.each([
  ['values that contradict each other', async () => ({ out_cols: '' }), '保存失败至少显示一项'],
  ['a document that was not read', () => Promise.reject(new Error()), '获取失败'],
])('%s are not saved', async (_, read, message) => {
  await saveAgain(read)
  // The dialog's text runs title and message together, hence the first expected text without a
  // gap.
  expect([save.mock.calls.length, document.querySelector('.van-dialog')?.textContent]).toEqual([0, expect.stringContaining(message)])
})
