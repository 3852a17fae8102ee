import { Refusal, refuse } from './refusal'

/** Who wants something done. */
export interface Asker {
  /** As `senderOf` says it. */
  sender: string
  /** What it is done for: a request can need several works. */
  request?: object
  /** Whether he has stopped waiting. */
  isGone?: () => boolean
  hasBegun?: boolean
  /** Once it has begun, it goes on without him, unless it may stop as long as nothing is saved. */
  mayStop?: boolean
  isSaving?: boolean
}

/** Whether nobody needs it any more. */
export const isVain = ({ isGone, hasBegun, mayStop, isSaving }: Asker) => (!hasBegun || (mayStop && !isSaving)) && isGone?.()

interface Limits {
  /** How many at a time, for one sender and for all. */
  each?: number
  all?: number
  /** So many are left for senders who have none. */
  spare?: number
  /** How long one waits, and what he is told then. */
  patience?: { ms: number; refusal: string }
}

interface Waiting {
  asker: Asker
  begin: () => void
  giveUp: (refusal: Refusal) => void
}

/** What was begun last for a sender, and when: that request, and the one before it. */
interface Begun {
  request?: object
  time: number
  before: number
}

export const cancelled = '已取消'

/** Works that share something scarce. A sender's next one waits behind one of everybody else's. */
export class Turns {
  private waiting: Waiting[] = []
  private inWork: string[] = []
  private begun = new Map<string, Begun>()
  private time = 0
  /** Who lets others go first, and when one of these asked last. */
  private held = new Map<string, number>()

  constructor(private limits: Limits) {}

  async take<T>(asker: Asker, work: () => Promise<T>): Promise<T> {
    if (isVain(asker)) refuse(cancelled)
    const { sender } = asker
    for (const other of this.held.keys()) if (other !== sender) this.held.set(other, Date.now())
    if (this.isFree(sender)) this.start(asker)
    else await this.wait(asker)
    try {
      asker.hasBegun = true
      return await work()
    } finally {
      // Who has his answer may ask on, and files and network get their turn, before the next one is chosen.
      setImmediate(() => this.end(sender))
    }
  }

  /** Whether somebody else waits for him. */
  isAwaited(sender: string) {
    return this.waiting.some(({ asker }) => asker.sender !== sender && !this.held.has(asker.sender))
  }

  /** He has kept others waiting for as long: his next turn comes after that time, or once nobody else has asked for a second. */
  holdBack(sender: string, ms: number) {
    const end = Date.now() + ms
    this.held.set(sender, Date.now())
    const timer = setInterval(() => {
      if (Date.now() < end && Date.now() < this.held.get(sender)! + 1000) return
      clearInterval(timer)
      this.held.delete(sender)
      this.beginNext()
    }, 50)
  }

  /** Since when he has had no turn. One that goes on with the same request isn't another. */
  private waitsSince({ sender, request }: Asker) {
    const last = this.begun.get(sender)
    if (!last) return 0
    return request && request === last.request ? last.before : last.time
  }

  private isFree(sender: string) {
    const { each = Infinity, all = Infinity, spare = 0 } = this.limits
    const own = this.inWork.filter((one) => one === sender).length
    return !this.held.has(sender) && own < each && this.inWork.length < (own ? all - spare : all)
  }

  private start(asker: Asker) {
    const { sender, request } = asker
    this.begun.set(sender, { request, before: this.waitsSince(asker), time: ++this.time })
    this.inWork.push(sender)
  }

  private wait(asker: Asker) {
    const { patience } = this.limits
    return new Promise<void>((begin, giveUp) => {
      const one: Waiting = { asker, begin, giveUp }
      this.waiting.push(one)
      if (!patience) return
      const tooLong = () => {
        this.waiting = this.waiting.filter((other) => other !== one)
        giveUp(new Refusal(patience.refusal))
      }
      const timer = setTimeout(tooLong, patience.ms)
      one.begin = () => {
        clearTimeout(timer)
        begin()
      }
    })
  }

  private end(sender: string) {
    this.inWork.splice(this.inWork.indexOf(sender), 1)
    this.beginNext()
    if (!this.inWork.length) this.begun.clear()
  }

  private beginNext() {
    this.dropVain()
    let next
    while ((next = this.next())) {
      this.waiting.splice(this.waiting.indexOf(next), 1)
      this.start(next.asker)
      next.begin()
    }
  }

  /** All at once: thousands can hang up together, and if each took its turn, everybody else would wait for them. */
  private dropVain() {
    this.waiting = this.waiting.filter(({ asker, giveUp }) => {
      if (!isVain(asker)) return true
      giveUp(new Refusal(cancelled))
    })
  }

  private next() {
    let first: Waiting | undefined
    let earliest = Infinity
    for (const one of this.waiting) {
      const since = this.waitsSince(one.asker)
      if (since >= earliest || !this.isFree(one.asker.sender)) continue
      first = one
      earliest = since
    }
    return first
  }
}
