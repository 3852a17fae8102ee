/** Works of one kind that share something scarce: so many at a time for each key, the others wait in their order. */
export class Turns {
  private lines = new Map<string, { free: number; waiting: (() => void)[] }>()

  constructor(private atATime: number) {}

  async take<T>(key: string, work: () => Promise<T>): Promise<T> {
    const line = this.lines.get(key) ?? { free: this.atATime, waiting: [] }
    this.lines.set(key, line)
    if (line.free > 0) line.free--
    else await new Promise<void>((turn) => line.waiting.push(turn))
    try {
      return await work()
    } finally {
      const next = line.waiting.shift()
      if (next) next()
      else if (++line.free === this.atATime) this.lines.delete(key)
    }
  }
}
