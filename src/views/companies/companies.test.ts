/*
 * Mounts the invitation history with rows put straight into the user store and checks folding, the
 * answers offered for an entry, and what follows an answer. `row` builds an open application of
 * the user's own, which a test alters as needed, and `open` puts the rows into the store before it
 * mounts the page. The store methods that would reach the server are replaced by spies in the
 * tests that answer an entry.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { showConfirmDialog, showToast } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { pinia } from '@/store/kit/registry'
import { useUserStore, type InviteRow } from '@/store/session/user'
import InviteHistory from './InviteHistory.vue'

// The confirmation resolves at once, as if the user had agreed. The rest of vant stays real,
// because the tests click its cells and action sheets.
vi.mock('vant', async (original) => ({ ...(await original<object>()), showConfirmDialog: vi.fn(async () => {}), showToast: vi.fn() }))

const user = useUserStore(pinia)
const row = (inviteId: number, more: Partial<InviteRow> = {}) =>
  ({ inviteId, _title: `第${inviteId}条`, isAllow: 0, allowSm: '', _fromMe: true, ...more }) as InviteRow

// The tests share one store, so rows and user of the last test have to go before the next one.
beforeEach(() => {
  user.$reset()
  user.userInfo = { userId: 7 }
  vi.mocked(showToast).mockClear()
})

function open(rows: InviteRow[], props = {}) {
  user.companyInviteListAll = rows
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: InviteHistory }] })
  // Navigation is only recorded: the router knows no route but `/`.
  const replace = vi.spyOn(router, 'replace').mockResolvedValue()
  // With teleport stubbed, the action sheet stays inside the wrapper, where `page.find` can reach
  // it.
  const page = mount(InviteHistory, { props, global: { plugins: [pinia, router], stubs: { teleport: true } } })
  const titles = () => page.findAll('.van-cell__title > span').map((title) => title.text())
  return { page, titles, replace }
}

test('a foldable history shows two entries, and the others on demand', async () => {
  expect(
    open([row(1), row(2)], { foldable: true })
      .page.find('button')
      .exists(),
  ).toBe(false)

  // One row more than the fold shows: two titles at first, three after the click.
  const { page, titles } = open([row(1), row(2), row(3)], { foldable: true })
  expect(titles()).toEqual(['第1条', '第2条'])
  await page.find('button').trigger('click')
  expect(titles()).toEqual(['第1条', '第2条', '第3条'])
  expect(page.find('button').text()).toBe('收起')
})

test.each([
  { name: 'an own application', entry: {}, offered: ['撤回申请'] },
  { name: 'an invitation', entry: { _fromMe: false }, offered: ['接受邀请', '拒绝邀请'] },
  { name: 'an accepted entry', entry: { isAllow: 1 }, offered: [] },
  { name: 'a closed entry', entry: { isAllow: -1 }, offered: [] },
])('$name offers $offered', async ({ entry, offered }) => {
  const { page } = open([row(1, entry)])
  await page.find('.van-cell').trigger('click')
  expect(page.findAll('.van-action-sheet__item').map((action) => action.text())).toEqual(offered)
})

test('who accepts an invitation lands in its company', async () => {
  const answer = vi.spyOn(user, 'companyInviteAllowRefuse').mockResolvedValue(true)
  const enter = vi.spyOn(user, 'changeCurrentCompany').mockResolvedValue({} as never)
  const { page, replace } = open([row(5, { _fromMe: false, companyId: 8 })])
  await page.find('.van-cell').trigger('click')
  await page.find('.van-action-sheet__item').trigger('click')
  await flushPromises()
  expect(showConfirmDialog).toHaveBeenCalledWith({ message: '确实要 接受邀请 吗？' })
  expect(answer).toHaveBeenCalledWith(5, 1)
  expect(showToast).toHaveBeenCalledWith('操作成功')
  expect(enter).toHaveBeenCalledWith(8)
  // Compared as a whole list of calls, so a second navigation would fail the test too.
  expect(replace.mock.calls).toMatchObject([[{ name: 'Dashboard' }]])
})

test('an entry that somebody else has answered is shown as it is now', async () => {
  vi.spyOn(user, 'companyInviteRevoke').mockRejectedValue(new Error('已经处理过了'))
  // Stands for the reading anew after the refusal: the entry comes back with `isAllow` -1, and the
  // page has to mark it as closed.
  vi.spyOn(user, 'companyInviteListAllLoad').mockImplementation(async () => (user.companyInviteListAll = [row(5, { isAllow: -1 })]))
  const { page } = open([row(5)])
  await page.find('.van-cell').trigger('click')
  await page.find('.van-action-sheet__item').trigger('click')
  await flushPromises()
  expect(page.findAll('.van-cell.closed')).toHaveLength(1)
})
