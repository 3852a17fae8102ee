/*
 * Drives the tap counter on fake timers with a stub router, so the pauses between taps are exact.
 * The count lives in the module and outlasts a test, so the first test lets the last three seconds
 * run out itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { debugTap } from './debugTap'

const router = { push: vi.fn() }
const tap = (times: number, pause = 0) => {
  for (let i = 0; i < times; i++) {
    debugTap(router)
    vi.advanceTimersByTime(pause)
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  router.push.mockClear()
})
afterEach(() => vi.useRealTimers())

test('the sixth tap of a quick run opens the debug screen, and the count starts anew', () => {
  // Five pauses of 2900 ms add up to 14.5 s, yet the count holds, because each tap restarts the
  // wait.
  tap(5, 2900)
  expect(router.push).not.toHaveBeenCalled()
  tap(1)
  expect(router.push).toHaveBeenCalledExactlyOnceWith('/debug/index')
  tap(5)
  expect(router.push).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(3000)
})

test('a pause of three seconds forgets the taps', () => {
  tap(5)
  vi.advanceTimersByTime(3000)
  tap(5)
  expect(router.push).not.toHaveBeenCalled()
})
