/*
 * Checks on a fake clock that `sleep` ends at its millisecond and not one earlier.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sleep } from './sleep'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  [undefined, 3000],
  [2, 2000],
  [0.5, 1000],
  [0, 1000],
])('sleep(%j) takes %i ms', async (seconds, time) => {
  const done = vi.fn()
  void sleep(seconds).then(done)
  // The async form lets promise callbacks run too, which `done` depends on.
  await vi.advanceTimersByTimeAsync(time - 1)
  expect(done).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(done).toHaveBeenCalled()
})
