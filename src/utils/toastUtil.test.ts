/*
 * Opens real Vant dialogs and toasts and looks them up in the document by their classes, each time
 * after `nextTick`, since Vue renders later than the call. Whether the screen is blocked is read
 * from a class on the body.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { clearLoading, showAlert, showLoading } from './toastUtil'

const find = (selector: string) => document.querySelector<HTMLElement>(selector)

afterEach(() => void vi.useRealTimers())

test('an alert shows its texts as texts, and a question mark without any', async () => {
  showAlert('保存失败', '<b>余额</b>不足')
  await nextTick()
  expect(find('.van-dialog__header')?.textContent).toBe('保存失败')
  // Had the message been taken as markup, the tags would be missing from `textContent`.
  expect(find('.van-dialog__message')?.textContent).toBe('<b>余额</b>不足')
  showAlert()
  await nextTick()
  expect(find('.van-dialog__header')).toBeNull()
  expect(find('.van-dialog__message')?.textContent).toBe('?')
})

test('waiting blocks the screen until it is cleared, a minute at most', async () => {
  vi.useFakeTimers()
  const blocked = () => document.body.classList.contains('van-toast--unclickable')
  showLoading()
  await nextTick()
  expect(find('.van-toast__text')?.textContent).toBe('请稍等...')
  expect([blocked(), Boolean(find('.van-toast__loading')), Boolean(find('.van-overlay'))]).toEqual([true, true, true])
  clearLoading()
  await nextTick()
  expect(blocked()).toBe(false)

  // The second toast has a minute of its own: still there after 59 seconds, gone at 60.
  showLoading('上传中')
  await nextTick()
  await vi.advanceTimersByTimeAsync(59_000)
  expect(blocked()).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  expect(blocked()).toBe(false)
})
