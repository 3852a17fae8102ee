/*
 * Drives paged lists through stores whose server is played by the test, and checks which pages
 * they ask for and which rows they then hold. In the first store each request is put into calls
 * and stays open until the test answers or fails it, so answers can come late or in the wrong
 * order. Later tests cut their pages from an array instead, which they change between two reads as
 * colleagues would. The lists sit in a Pinia state because a reset of the store must replace them.
 */
import { createPinia, defineStore, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import type { Page } from '@/api/kit'
import { pagedList, wholeList } from './pagedList'

interface Call {
  page: Page
  query: { word: string }
  answer: (rows: string[], hasMore?: boolean) => void
  fail: () => void
}

let calls: Call[]

const useStore = defineStore('list', {
  state: () => ({
    list: pagedList(
      (page, query: { word: string }) =>
        new Promise<{ code: number; msg: string; data: { data: string[]; hasMore: boolean; nextIndex: number; total: number } }>(
          (resolve, reject) =>
            calls.push({
              page,
              query,
              // The next index follows from the rows really sent, so a short answer moves it less
              // far than the page asked for.
              answer: (data, hasMore = false) =>
                resolve({ code: 200, msg: '', data: { data, hasMore, nextIndex: page.startLimit + data.length, total: 7 } }),
              fail: () => reject(new Error('down')),
            }),
        ),
    ),
  }),
})

beforeEach(() => {
  calls = []
  setActivePinia(createPinia())
})

/**
 * A list begins its request in a microtask after load has returned. A timer runs after those, so
 * calls is filled, or an answer taken in, once this resolves.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

it('asks for one page at a time and appends it', async () => {
  const { list } = useStore()
  const twice = [list.load({ word: 'a' }), list.load({ word: 'a' })]
  await settled()
  expect(calls).toHaveLength(1)
  calls[0].answer(['1', '2'], true)
  await Promise.all(twice)
  const next = list.load({ word: 'a' })
  await settled()
  // Two rows are there, so the next page would begin at 2 with 10 rows. It begins one earlier and
  // is one longer: the repeated '2' proves that nothing has moved, and is not appended.
  expect(calls[1].page).toEqual({ startLimit: 1, countLimit: 11 })
  calls[1].answer(['2', '3'])
  await next
  expect([list.data, list.result.total]).toEqual([['1', '2', '3'], 7])
  await list.load({ word: 'a' })
  expect(calls).toHaveLength(2)
})

it('drops what belongs to an older query or to the time before a reset', async () => {
  const store = useStore()
  void store.list.load({ word: 'old' })
  await settled()
  void store.list.load({ word: 'new' })
  await settled()
  calls[1].answer(['new'])
  calls[0].answer(['old'])
  await settled()
  expect(store.list.data).toEqual(['new'])

  void store.list.reload({ word: 'new' })
  await settled()
  // The reset puts a new list into the state; the late answer still reaches the old one, which the
  // store no longer holds.
  store.$reset()
  calls[2].answer(['other company'])
  await settled()
  expect([store.list.data, store.list.loading]).toEqual([[], false])
})

it('begun anew twice at once, it holds its rows once', async () => {
  const { list } = useStore()
  // The second call takes the first one's place before its work has begun, so the first sends no
  // request.
  const both = [list.reload({ word: 'a' }), list.reload({ word: 'a' })]
  await settled()
  for (const { answer } of calls) answer(['1'])
  await Promise.all(both)
  expect(list.data).toEqual(['1'])
})

it('holds as many rows as before when it is read anew, though the server ends a page early', async () => {
  const { list } = useStore()
  const first = list.load({ word: 'a' })
  await settled()
  calls[0].answer([...'abcdefghij'], true)
  await first
  const again = list.renew({ word: 'a' })
  await settled()
  calls[1].answer([...'ABCDEFG'], true)
  await settled()
  // Seven rows came where ten were held, so reading goes on from 7 while the old rows stay in
  // sight.
  expect([list.data.join(''), calls[2].page.startLimit]).toEqual(['abcdefghij', 7])
  calls[2].answer([...'HIJKL'])
  await again
  // Twelve rows were read in all, but ten are kept. The two left over make hasMore true although
  // the server had no more, and the next page begins at 10.
  expect([list.data.join(''), list.hasMore, list.nextIndex]).toEqual(['ABCDEFGHIJ', true, 10])
})

it('holds each row once and leaves none out, whatever colleagues add or remove before the next page', async () => {
  let rows = [...'abcdefghijklmnopqrstuvwxyz']
  const { list } = defineStore('shared', {
    state: () => ({
      list: pagedList(async ({ startLimit, countLimit }: Page, _: object) => {
        const data = rows.slice(startLimit, startLimit + countLimit)
        const nextIndex = startLimit + data.length
        return { code: 200, msg: '', data: { data, hasMore: nextIndex < rows.length, nextIndex } }
      }),
    }),
  })()
  const more = async () => (await list.load({}, 5)).join('')
  await more()
  rows = ['0', ...rows]
  // The row asked for again at index 4 is now 'd' instead of 'e', so the list reads its first ten
  // rows anew instead of appending.
  expect(await more()).toBe('0abcdefghi')
  rows = rows.filter((row) => row !== 'b')
  expect(await more()).toBe('0acdefghijklmno')
  // Here the repeated 'o' is still in its place, and five rows are simply appended.
  expect(await more()).toBe('0acdefghijklmnopqrst')
})

it('stays in sight, as far as it was read, when its days go on', async () => {
  const { list } = useStore()
  const first = list.load({ word: 'yesterday' })
  await settled()
  calls[0].answer([...'abcdefghij'], true)
  await first
  const second = list.load({ word: 'yesterday' })
  await settled()
  calls[1].answer(['j', 'k'])
  await second
  // Without this the query would differ from the one held, and renew would empty the list first.
  list.goOn({ word: 'today' })
  const again = list.renew({ word: 'today' })
  await settled()
  expect([list.data.join(''), calls[2].page.countLimit]).toEqual(['abcdefghijk', 11])
  calls[2].answer([...'0abcdefghij'], true)
  await again
  expect(list.data.join('')).toBe('0abcdefghij')
})

it('shows all rows of a list that comes whole', async () => {
  const months = Array.from({ length: 13 }, (_, index) => `${index + 1}月`)
  const list = wholeList(async () => ({ code: 200, msg: '', data: months }))
  await list.load({})
  expect([list.data, list.hasMore]).toEqual([months, false])
})

it('can be asked again after a failure', async () => {
  const { list } = useStore()
  // Nothing has been asked for yet, but the view counts as loading, so that an empty list isn't
  // taken for a result.
  expect(list.view).toEqual({ data: [], finished: true, dataLoading: true, failed: false })
  const failing = list.load({ word: 'a' })
  await settled()
  calls[0].fail()
  await expect(failing).rejects.toThrow('down')
  expect(list.view).toEqual({ data: [], finished: true, dataLoading: false, failed: true })
  void list.load({ word: 'a' })
  await settled()
  expect(calls).toHaveLength(2)
})

it('keeps its order and is as long as it takes to show what was just made, and says when the conditions leave it out', async () => {
  const rows = Array.from({ length: 1200 }, (_, index) => ({ id: index + 1, kind: index % 2 }))
  const asked: Page[] = []
  const list = defineStore('made', {
    state: () => ({
      list: pagedList(async ({ startLimit, countLimit }, { kind }: { kind: number | '' }) => {
        asked.push({ startLimit, countLimit })
        const found = rows.filter((row) => kind === '' || row.kind === kind)
        const [data, nextIndex] = [found.slice(startLimit, startLimit + countLimit), startLimit + countLimit]
        return { code: 200, msg: '', data: { data, hasMore: nextIndex < found.length, nextIndex } }
      }),
    }),
  })().list
  const ids = () => list.data.map(({ id }) => id)
  const upTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1)
  // The first page asks for 10 + 3 rows and ends at 13, so 15 has to be looked for further down;
  // the list then grows to 15 rows. Of the three, id 1 stands highest, hence madeAt 0.
  for (const id of [3, 15, 1]) list.expect({ id })
  await list.reload({ kind: '' })
  expect([ids(), list.hasMore, list.hidesMade, list.madeAt]).toEqual([upTo(15), true, false, 0])
  await list.load({ kind: '' })
  expect(ids()).toEqual(upTo(25))

  // Too far down, those stand on top, the last one first, and once.
  list.expect({ id: 520 })
  list.expect({ id: 1100 })
  await list.renew({ kind: '' })
  expect(ids()).toEqual([1100, 520, ...upTo(25)])
  await list.renew({ kind: '' })
  // The read before has already shown both, so neither counts as new.
  expect(list.madeAt).toBe(-1)
  while (list.hasMore) await list.load({ kind: '' }, 10)
  // 520 and 1100 come again in their own places and are skipped there, being held on top already.
  expect(ids()).toHaveLength(1200)

  await list.load({ kind: 1 })
  // Even ids are of kind 1. 520 is at index 259, within the first 500, so the list grows to reach
  // it; 1100 is at 549 and goes on top. The odd ids 1, 3 and 15 are not found, which hidesMade
  // tells.
  expect([ids().slice(0, 2), ids().at(-1), list.hidesMade]).toEqual([[1100, 2], 520, true])

  // What was looked for in vain isn't looked for again.
  list.forgetMade()
  list.expect({ id: 3 })
  await list.reload({ kind: 1 })
  // The reload before went through all pages in vain and noted that; the same query with the same
  // missing record now stops after one page.
  asked.length = 0
  await list.reload({ kind: 1 })
  expect([asked.length, list.hidesMade]).toEqual([1, true])
  list.forgetMade()
  expect(list.hidesMade).toBe(false)

  // It is about the other kind.
  list.expect({ id: 15, kind: 0 })
  expect(list.hidesMade).toBe(false)

  // Deleted by whoever has just seen it.
  list.expect({ id: 2 })
  await list.reload({ kind: 1 })
  // Index 1 is the record with id 2. The same query has shown it before, so its absence counts as
  // a removal and it is no longer expected.
  rows.splice(1, 1)
  await list.renew({ kind: 1 })
  expect([ids()[0], list.hidesMade]).toEqual([4, false])
})
