/*
 * Checks the order in which `Turns` begins works, by having each one write its name into `begun`
 * as it starts. Asking runs at once up to its first wait, so the order of the `ask` calls is also
 * the order in the queue. Time is simulated, which makes the works of 20 ms overlap the same way
 * on each run.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { Turns, type Asker } from './turns'

/** Time goes on only when everybody waits for it: a busy machine changes nothing. */
beforeEach(() => {
  // `setImmediate` and `Date.now` follow this clock as well: `Turns` frees a place with one and
  // ends a hold by the other.
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync')
  return () => void vi.useRealTimers()
})
const pause = (ms: number) => new Promise<void>((resolve) => void setTimeout(resolve, ms))

/** Works of 20 ms, which write down when they begin. */
function writing(turns: Turns) {
  const begun: string[] = []
  // The first letter is the sender, so a1 and a2 both come from a. A refusal is written down
  // instead of thrown, and `Promise.all` goes on waiting for the rest.
  const ask = (name: string, more: Partial<Asker> = {}) =>
    turns
      .take({ sender: name[0], ...more }, async () => {
        begun.push(name)
        await pause(20)
      })
      .catch((error: Error) => begun.push(`${name} ${error.message}`))
  return { begun, ask }
}

it('lets one of everybody else’s go before a sender’s next one', async () => {
  const { begun, ask } = writing(new Turns({ all: 1 }))
  const many = ['a1', 'a2', 'a3', 'a4'].map((name) => ask(name))
  await ask('b1')
  // b1's place is freed just after its answer, so b2 and c1 are queued before the next is chosen.
  // c has had no turn (0), a had its last at 1 and b at 2: hence c1, a2, b2.
  await Promise.all([...many, ask('b2'), ask('c1')])
  expect(begun).toEqual(['a1', 'b1', 'c1', 'a2', 'b2', 'a3', 'a4'])
})

it('lets nobody wait for works of requests that began earlier', async () => {
  const { begun, ask } = writing(new Turns({ all: 1 }))
  const both = async (name: string, request = {}) => {
    await ask(`${name} begins`, { request })
    await ask(`${name} ends`, { request })
  }
  const many = Promise.all(['a1', 'a2', 'a3', 'a4'].map((name) => both(name)))
  // At 90 ms the fifth work is running. b1 gets the next place, and its second work, with the same
  // request, still counts as if b had had no turn.
  await pause(90)
  await Promise.all([both('b1'), many])
  expect(begun.indexOf('b1 ends') - begun.indexOf('b1 begins')).toBe(1)
  expect(begun.indexOf('b1 ends')).toBeLessThan(begun.length - 2)
})

it('has no more in work than one sender may, begins nothing that nobody waits for, and lets nobody wait for ever', async () => {
  const { begun, ask } = writing(new Turns({ each: 2, all: 3, patience: { ms: 30, refusal: 'too late' } }))
  // a1, a2 and b1 fill the three places. At 20 ms c1, a3 and b3 follow and stay until 40, so a4
  // runs out of its 30 ms.
  await Promise.all([ask('a1'), ask('a2'), ask('a3'), ask('b1'), ask('b2', { isGone: () => true }), ask('b3'), ask('c1'), ask('a4')])
  expect(begun.slice(0, 3)).toEqual(['a1', 'a2', 'b1'])
  expect(begun).toContain('b2 已取消')
  expect(begun).toContain('a4 too late')
})

it('lets nobody wait for those who have hung up, however many', async () => {
  const { begun, ask } = writing(new Turns({ all: 1 }))
  let isGone = false
  const all = [ask('a1'), ...Array.from({ length: 100 }, () => ask('b', { isGone: () => isGone })), ask('c1')]
  isGone = true
  await Promise.all(all)
  expect(begun.slice(0, 3)).toEqual(['a1', 'c1', 'b 已取消'])
})

it('keeps the last ones for senders who have none', async () => {
  const { begun, ask } = writing(new Turns({ each: 4, all: 5, spare: 2 }))
  // Who has a work already gets another only while fewer than 5 - 2 = 3 are going on: a4 and b2
  // wait, b1 and c1 begin.
  await Promise.all(['a1', 'a2', 'a3', 'a4', 'b1', 'b2', 'c1', 'd1'].map((name) => ask(name)))
  expect(begun.slice(0, 5)).toEqual(['a1', 'a2', 'a3', 'b1', 'c1'])
})

it('lets others go first for as long as somebody has kept them waiting, and nobody wait for who doesn’t come', async () => {
  const turns = new Turns({ all: 1 })
  const { begun, ask } = writing(turns)
  turns.holdBack('a', 300)
  const [held, start] = [ask('a1').then(() => Date.now()), Date.now()]
  while (begun.length < 8) await ask('b').then(() => pause(20))
  expect(begun.indexOf('a1')).toBeGreaterThan(4)
  expect((await held) - start).toBeGreaterThanOrEqual(300)
  turns.holdBack('a', 60_000)
  // Nobody else asks now, so the hold ends after about a second instead of sixty.
  await ask('a2')
})
