import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useAction } from './action'

test('after a write everything is read again, but a screen that the user has left leads nowhere', async () => {
  const screen = effectScope()
  const { run } = screen.run(useAction)!
  const [then, leave] = [vi.fn(() => Promise.reject(new Error('not read'))), vi.fn()]
  expect(await run({ work: async () => 7, then, leave })).toBe(true)
  expect(leave).toHaveBeenCalledExactlyOnceWith(7)

  const saving = run({ work: async () => 8, then, leave })
  screen.stop()
  expect(await saving).toBe(true)
  expect(then).toHaveBeenCalledTimes(2)
  expect(leave).toHaveBeenCalledOnce()
})
