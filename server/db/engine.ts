import { Duplex } from 'node:stream'
import { setTimeout } from 'node:timers/promises'
import { Worker } from 'node:worker_threads'
import { diskIsFull, workInThread, type Books, type Sent } from './engineThread'

export const full = 'The disk is full: the books have no room to go on.'

/** The driver ends a connection with it. */
const goodbye = 0x58

/** No two queries have one number, whichever thread works on them. */
let lastNumber = 0

/** PostgreSQL in a thread of its own. The driver takes it for the socket that leads to a server. */
export class Engine extends Duplex {
  private thread?: Worker
  /** What has no answer yet, and since when the first of these is in work. */
  private open: number[] = []
  private since = 0
  private told = 0
  private isOver = () => {}
  readonly over = new Promise<void>((resolve) => (this.isOver = resolve))

  /** Two threads must not work on the same books: this one waits for the one before. */
  constructor(
    private books: Books,
    private before?: Engine,
  ) {
    super()
  }

  async connect() {
    await this.before?.over
    this.before = undefined
    if (this.destroyed) return this.isOver()
    const thread = new Worker(`(${workInThread})(${diskIsFull})`, { eval: true, workerData: this.books })
    this.thread = thread
    let fault: unknown
    thread.once('message', () => {
      thread.on('message', (answer: Uint8Array<ArrayBuffer>) => this.pass(answer))
      this.emit('connect')
    })
    thread.once('error', (error) => (fault = error))
    thread.once('exit', (code) => {
      this.isOver()
      if (code === diskIsFull) {
        console.error(full)
        process.exit(1)
      }
      this.destroy(fault ? new Error('Connection terminated', { cause: fault }) : undefined)
    })
  }

  /** For how many milliseconds the query in work has been there. */
  get busyFor() {
    return this.open.length ? Date.now() - this.since : 0
  }

  /**
   * PostgreSQL ends the query in work by itself once it is told to. What doesn't listen ends with its thread, and the next
   * connection opens the books anew. Answers whether this is the first time that it is told.
   */
  endQuery() {
    const [number] = this.open
    if (!number || number === this.told) return false
    this.told = number
    void this.insist(number)
    return true
  }

  private async insist(number: number) {
    const stop = await tellThreads(`globalThis.endQuery?.(${number})`).catch(() => () => {})
    await setTimeout(2000)
    stop()
    if (this.open[0] === number) await this.thread?.terminate()
  }

  override _read() {}

  override _write(bytes: Uint8Array, _encoding: unknown, done: () => void) {
    if (bytes[0] !== goodbye) this.send(bytes)
    done()
  }

  override _writev(chunks: { chunk: Uint8Array }[], done: () => void) {
    this._write(Buffer.concat(chunks.map(({ chunk }) => chunk)), undefined, done)
  }

  override _final(done: () => void) {
    this.thread?.postMessage({})
    void this.over.then(done)
  }

  override _destroy(error: Error | null, done: (error: Error | null) => void) {
    void this.thread?.terminate()
    done(error)
  }

  private send(bytes: Uint8Array) {
    if (!this.open.length) this.since = Date.now()
    this.open.push(++lastNumber)
    const sent: Sent = { number: lastNumber, bytes: new Uint8Array(bytes) }
    this.thread?.postMessage(sent, [sent.bytes.buffer as ArrayBuffer])
  }

  private pass({ buffer }: Uint8Array<ArrayBuffer>) {
    this.open.shift()
    this.since = Date.now()
    if (buffer.byteLength) this.push(Buffer.from(buffer))
  }

  /** What the driver asks of sockets, and means nothing here. */
  setNoDelay() {}
  setKeepAlive() {}
  ref() {}
  unref() {}
}

/** A busy thread hears no messages, but it hears its debugger. */
export async function tellThreads(expression: string) {
  const { Session } = await import('node:inspector')
  const session = new Session()
  session.connect()
  const message = JSON.stringify({ id: 1, method: 'Runtime.evaluate', params: { expression } })
  session.on('NodeWorker.attachedToWorker', ({ params: { sessionId } }) =>
    session.post('NodeWorker.sendMessageToWorker', { sessionId, message }),
  )
  session.post('NodeWorker.enable', { waitForDebuggerOnStart: false })
  return () => session.disconnect()
}
