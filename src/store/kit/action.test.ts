/*
 * Checks how an action runs through its steps: ask, work, read again with `then`, and `leave` the
 * screen. It also checks the dialog that puts the question. An effect scope stands in for the
 * screen, and stopping it for the user going away.
 */
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { confirmed, forGood, useAction } from './action'

test('after a write everything is read again, but a screen that the user has left leads nowhere', async () => {
  const screen = effectScope()
  const { run } = screen.run(useAction)!
  // Reading again fails here each time, yet the write is done: `run` still gives true and `leave`
  // gets the result.
  const [then, leave] = [vi.fn(() => Promise.reject(new Error('not read'))), vi.fn()]
  expect(await run({ work: async () => 7, then, leave })).toBe(true)
  expect(leave).toHaveBeenCalledExactlyOnceWith(7)

  const saving = run({ work: async () => 8, then, leave })
  screen.stop()
  expect(await saving).toBe(true)
  expect(then).toHaveBeenCalledTimes(2)
  expect(leave).toHaveBeenCalledOnce()
})

test('the question comes again where what it was about has changed by the time of storing', async () => {
  const [ask, work] = [vi.fn(async () => true), vi.fn(async () => 'stored')]
  // A 412 on the first try puts the question again and repeats the work, so `then` runs once, with
  // the second result.
  work.mockRejectedValueOnce(Object.assign(new Error(), { response: { status: 412 } }))
  const then = vi.fn()
  expect(await effectScope().run(useAction)!.run({ ask, work, then })).toBe(true)
  expect([ask.mock.calls.length, then.mock.calls]).toEqual([2, [['stored']]])

  work.mockRejectedValue(Object.assign(new Error(), { response: { status: 412 } }))
  // Agreed once, then refused: the work is tried one more time, 3 in all, and `run` gives false.
  ask.mockResolvedValueOnce(true).mockResolvedValueOnce(false)
  expect(await effectScope().run(useAction)!.run({ ask, work, then })).toBe(false)
  expect([ask.mock.calls.length, work.mock.calls.length]).toEqual([4, 3])
})

test('only what is done for good is confirmed in red', async () => {
  // The second question speaks of deleting but is not marked with `forGood`, so its button keeps
  // the usual colour.
  for (const [question, colour, asked] of [
    ['确定要解绑吗？', 'var(--red)', forGood('确定要解绑吗？')],
    ['删除的记录可以恢复，确定要查看吗？', '', '删除的记录可以恢复，确定要查看吗？'],
  ] as const) {
    const answer = confirmed(asked)
    await vi.waitFor(() => expect(document.querySelector('.van-dialog__message')?.textContent).toBe(question))
    const confirm = document.querySelector<HTMLElement>('.van-dialog__confirm')!
    expect(confirm.style.color).toBe(colour)
    confirm.click()
    expect(await answer).toBe(true)
  }
})
