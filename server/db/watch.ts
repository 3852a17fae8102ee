import { setTimeout } from 'node:timers/promises'
import pg from 'pg'
import type { Watch } from './db'
import { hasStep } from './migrate'

const longest = 5000

/**
 * Asks a database server each second whether it is there, on a connection of its own: that others are busy is no silence. So this
 * server knows when it is cut off, and when a newer one has changed the tables.
 */
export class ServerWatch implements Watch {
  private lastAnswer = Date.now()
  private client?: pg.Client
  private opening?: Promise<unknown>
  private isOver = false
  isOutdated = false

  constructor(private connectionString: string) {
    void this.goOn()
  }

  get isSilent() {
    return Date.now() - this.lastAnswer > longest
  }

  async look() {
    const steps = await this.client?.query<{ name: string }>('select name from schema_migration')
    if (!steps) return false
    this.lastAnswer = Date.now()
    return (this.isOutdated = !steps.rows.every(({ name }) => hasStep(name)))
  }

  async close() {
    this.isOver = true
    await this.opening?.catch(() => {})
    await this.client?.end()
  }

  private async goOn() {
    while (!this.isOver) {
      const client = new pg.Client({ connectionString: this.connectionString, connectionTimeoutMillis: longest, query_timeout: longest })
      client.on('error', () => {})
      try {
        await (this.opening = client.connect())
        this.client = client
        for (;;) {
          await this.look()
          await pause()
        }
      } catch {
        this.client = undefined
        void client.end()
        await pause()
      }
    }
  }
}

const pause = () => setTimeout(1000, undefined, { ref: false })
