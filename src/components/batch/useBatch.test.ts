import { expect, test, vi } from 'vitest'
import { useBatch } from './useBatch'

interface Bill {
  id: number
  paid?: boolean
  isChecked?: boolean
}

/**
 * Every third bill is paid: of seven, those with ids 3 and 6.
 */
const bills = (count: number): Bill[] => Array.from({ length: count }, (_, at) => ({ id: at + 1, paid: at % 3 === 2 }))

test('a browser is never given more requests than it can send before they time out; each failure has its line', async () => {
  const rows = bills(200)
  const finished = vi.fn()
  let open = 0
  let most = 0
  // Stays open until a timer fires, so that requests overlap and `most` records how many were
  // under way together.
  async function send({ id }: Bill) {
    most = Math.max(most, ++open)
    await new Promise((resolve) => setTimeout(resolve))
    open--
    if (id % 50 === 0) throw new Error('已被关联')
  }
  const { batch } = useBatch({
    rows: () => rows,
    actions: [{ name: '批量删除', start: (ticked, { run }) => run(ticked, { verb: '删除', send }) }],
    finished,
  })

  batch.choose('批量删除')
  batch.tickAll()
  const running = batch.start()
  // The progress is there before anything is awaited, because `run` sets it up ahead of its first
  // request.
  expect(batch.progress).toMatchObject({ done: false, answered: 0 })
  await running
  // Ids 50, 100, 150 and 200 are refused, which leaves 196. A peak of exactly 30 shows that the
  // limit is used in full and not exceeded.
  expect([most, batch.progress]).toMatchObject([30, { done: true, answered: 200, accepted: 196 }])
  expect(batch.progress?.lines.map(({ text }) => text)).toEqual([50, 100, 150, 200].map((number) => `第${number}条记录已被关联`))

  batch.finish()
  expect([batch.selecting, batch.count, batch.progress, finished.mock.calls.length]).toEqual([false, 0, undefined, 1])
})

test('only rows that an action takes are ticked and handed to it, and only when there are enough', async () => {
  const rows = bills(7)
  const merge = vi.fn()
  const { batch, canTick } = useBatch({
    rows: () => rows,
    actions: [
      { name: '合并', takes: ({ paid }) => !paid, needs: [2, '请至少勾选两条记录进行合并'], start: merge },
      { name: '批量删除', start: () => {} },
    ],
    isLocked: ({ id }) => id === 1,
    finished: () => {},
  })
  batch.choose('合并')
  rows[1].isChecked = true
  // Not awaited: the promise settles when the dialog is closed, and nothing closes it here.
  void batch.start()
  await vi.waitFor(() => expect(document.querySelector('.van-dialog')).toBeTruthy())
  expect([merge.mock.calls.length, document.querySelector('.van-dialog')?.textContent]).toEqual([0, expect.stringContaining('两条记录')])

  batch.tickAll()
  await batch.start()
  // Row 1 is locked, 3 and 6 are paid. The numbers are places in the whole list, not among the
  // ticked rows.
  expect(merge.mock.lastCall?.[0].map(({ number }: { number: number }) => number)).toEqual([2, 4, 5, 7])
  batch.choose('批量删除')
  // This action has no `takes`, so the lock alone keeps a row out and the paid ones can be ticked
  // again.
  expect(rows.filter(canTick).map(({ id }) => id)).toEqual([2, 3, 4, 5, 6, 7])

  batch.leave()
  expect([batch.count, batch.action?.name]).toEqual([0, '合并'])
})

test('where rows are held to tick them, what was chosen last is offered again after giving up', () => {
  const actions = ['批量删除', '合并'].map((name) => ({ name, start: () => {} }))
  const { batch, action } = useBatch({ rows: () => bills(1), actions, remembers: true, finished: () => {} })
  batch.choose('合并')
  batch.leave()
  expect([batch.selecting, batch.action?.name]).toEqual([false, '合并'])
  // With `remembers`, leaving doesn't put the first action back, so a cleared choice stays
  // cleared.
  action.value = undefined
  batch.leave()
  expect(batch.action).toBeUndefined()
})
