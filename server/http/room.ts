import type { EventEmitter } from 'node:events'
import { finished, type Writable } from 'node:stream'
import { refuse } from './refusal'

const most = 50e6

/** What the server keeps in memory for each sender: what has arrived and waits, and answers that weren't taken yet. */
const kept = new Map<string, number>()

/** Of one request: until it is answered, whether or not somebody waits for that, and the answer has gone out or can't any more. */
export class Room {
  private own = 0
  private isAnswered = false
  private isGone = false

  constructor(
    private sender: string,
    answer: Writable,
    connection: EventEmitter,
  ) {
    const leave = () => {
      connection.off('close', leave)
      this.isGone = true
      this.end()
    }
    finished(answer, leave)
    // An answer that waits behind others hears nothing when their connection breaks. Hundreds can wait there.
    connection.setMaxListeners(0).once('close', leave)
  }

  /** The first request is kept however large it is. */
  keep(size: number) {
    if (this.isOver) return
    const before = kept.get(this.sender) ?? 0
    if (before > this.own && before + size > most) refuse('同时处理的内容太多了，请稍后再试')
    this.change(size)
  }

  answered() {
    this.isAnswered = true
    this.end()
  }

  private get isOver() {
    return this.isAnswered && this.isGone
  }

  private end() {
    if (this.isOver) this.change(-this.own)
  }

  private change(by: number) {
    this.own += by
    const all = (kept.get(this.sender) ?? 0) + by
    if (all) kept.set(this.sender, all)
    else kept.delete(this.sender)
  }
}
