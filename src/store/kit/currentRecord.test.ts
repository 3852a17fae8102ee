/*
 * Holds a record's answers back and releases them by hand, to check what CurrentRecord shows
 * between two reads. A first answer is stored, a second one comes after a third was asked for, and
 * a renewal is looked at before and after its answer.
 */
import { createPinia, defineStore, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { currentRecord } from './currentRecord'

it('never shows one record under the id of another', async () => {
  setActivePinia(createPinia())
  const answers: Record<number, (name: string) => void> = {}
  const store = defineStore('detail', {
    state: () => ({
      detail: currentRecord((id: number) => new Promise<{ name: string }>((resolve) => (answers[id] = (name) => resolve({ name })))),
    }),
  })()
  void store.detail.open(1)
  answers[1]('first')
  await Promise.resolve()
  const second = store.detail.open(2)
  expect([store.detail.data, store.detail.ready]).toEqual([undefined, false])
  const third = store.detail.open(3)
  answers[3]('third')
  await third
  // The answer for 2 comes last, but opening 3 has raised the turn since, so it isn't stored.
  answers[2]('second')
  await second
  expect([store.detail.id, store.detail.data, store.detail.ready]).toEqual([3, { name: 'third' }, true])
})

it('stays in sight while it is read anew, another one does not', async () => {
  const detail = currentRecord(async (id: { id: number }) => ({ ...id, turn: ++turn }))
  let turn = 0
  await detail.open({ id: 1 })
  // This is a new object with an equal id: ids are compared by value, or the data would be emptied
  // here.
  const again = detail.renew({ id: 1 })
  expect([detail.data, detail.ready]).toEqual([{ id: 1, turn: 1 }, false])
  await again
  expect([detail.data, detail.ready]).toEqual([{ id: 1, turn: 2 }, true])
  void detail.renew({ id: 2 })
  expect(detail.data).toBeUndefined()
})
