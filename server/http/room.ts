import { finished, type Writable } from 'node:stream'
import { refuse } from './refusal'

const most = 50e6

/** What the server keeps in memory for each sender: what was sent and waits, and answers that weren't taken yet. */
const kept = new Map<string, number>()

/** Until the answer has gone out. The first one is kept however large it is. */
export function makeRoom(sender: string, size: number, answer: Writable) {
  const before = kept.get(sender) ?? 0
  if (before && before + size > most) refuse('同时处理的内容太多了，请稍后再试')
  kept.set(sender, before + size)
  finished(answer, () => {
    const rest = kept.get(sender)! - size
    if (rest) kept.set(sender, rest)
    else kept.delete(sender)
  })
}
