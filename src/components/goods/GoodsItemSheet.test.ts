/*
 * Mounts the sheet over a faked request client that pages through 40 items, types a keyword and
 * asks for more. It then checks that no row is lost or repeated.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { pinia } from '@/store/kit/registry'
import { useUserStore } from '@/store/session/user'
import GoodsItemSheet from './GoodsItemSheet.vue'

const items = Array.from({ length: 40 }, (_, index) => ({ goodsId: index + 1, goodsName: `纸${index + 1}` }))

vi.mock('@/api/request', async (original) => ({
  ...(await original<object>()),
  request: vi.fn(async ({ data: { startLimit = 0, countLimit = 0 } }) => {
    const nextIndex = startLimit + countLimit
    // The keyword isn't looked at. Start 30 with count 10 gives items 31 to 40, `nextIndex` 40 and
    // `hasMore` false.
    return { data: { data: items.slice(startLimit, nextIndex), hasMore: nextIndex < items.length, nextIndex } }
  }),
}))

test('further items stay when the keyword is left for them', async () => {
  vi.useFakeTimers()
  useUserStore(pinia).currentCompany = { companyId: 1 }
  const sheet = mount(GoodsItemSheet, { props: { show: true, menu: 1 }, global: { plugins: [pinia] }, attachTo: document.body })
  const settle = async () => {
    await vi.advanceTimersByTimeAsync(500)
    await flushPromises()
  }
  await settle()
  const keyword = document.querySelector<HTMLInputElement>('.goods-item-sheet input')!
  keyword.value = '纸'
  keyword.dispatchEvent(new Event('input', { bubbles: true }))
  await settle()
  // Browsers fire this when an edited input loses the focus, so on a real tap it comes before the
  // button's click.
  keyword.dispatchEvent(new Event('change', { bubbles: true }))
  document.querySelector<HTMLElement>('.goods-item-sheet .more')!.click()
  await settle()
  expect(document.querySelectorAll('.goods-item')).toHaveLength(40)
  sheet.unmount()
  vi.useRealTimers()
})
