import { Refusal, refuse } from './refusal'

/** Who wants something done. For all that one request needs, it is the same. */
export interface Asker {
  /** As `senderOf` says it. */
  sender: string
  /** Among all that wait. */
  place?: number
  /** Whether he has stopped waiting. What has begun for him is finished all the same. */
  isGone?: () => boolean
}

interface Limits {
  /** How many at a time, for one sender and for all. */
  each?: number
  all?: number
  /** How long one waits, and what he is told then. */
  patience?: { ms: number; refusal: string }
}

interface Waiting {
  sender: string
  place: number
  begin: () => void
}

/** Works that share something scarce. A sender's next one waits behind one of everybody else's. */
export class Turns {
  private waiting: Waiting[] = []
  private inWork: string[] = []
  /** The highest place that has begun, and the last one that each sender was given. */
  private begun = 0
  private given = new Map<string, number>()

  constructor(private limits: Limits) {}

  async take<T>(asker: Asker, work: () => Promise<T>): Promise<T> {
    const { sender } = asker
    const place = this.placeOf(asker)
    if (this.isFree(sender)) this.start(sender, place)
    else await this.wait(sender, place)
    try {
      if (asker.isGone?.()) refuse('已取消')
      asker.isGone = undefined
      return await work()
    } finally {
      // Who has his answer may ask on, and files and network get their turn, before the next one is chosen.
      setImmediate(() => this.end(sender))
    }
  }

  private placeOf(asker: Asker) {
    asker.place ??= Math.max(this.begun, (this.given.get(asker.sender) ?? -1) + 1)
    this.given.set(asker.sender, asker.place)
    return asker.place
  }

  private isFree(sender: string) {
    const { each = Infinity, all = Infinity } = this.limits
    return this.inWork.length < all && this.inWork.filter((one) => one === sender).length < each
  }

  private start(sender: string, place: number) {
    this.inWork.push(sender)
    this.begun = Math.max(this.begun, place)
  }

  private wait(sender: string, place: number) {
    const { patience } = this.limits
    return new Promise<void>((begin, giveUp) => {
      const one = { sender, place, begin }
      this.waiting.splice(this.waiting.findLastIndex((other) => other.place <= place) + 1, 0, one)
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
    let next
    while ((next = this.waiting.findIndex((one) => this.isFree(one.sender))) >= 0) {
      const [{ sender, place, begin }] = this.waiting.splice(next, 1)
      this.start(sender, place)
      begin()
    }
    if (!this.inWork.length) this.given.clear()
  }
}
