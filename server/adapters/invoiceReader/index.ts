import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { InvoiceReading } from '@/api/invoices'
import { Turns } from '../../http/turns'

const run = promisify(execFile)

/** Reads invoices from photographs and PDFs. Nothing comes of a file that holds none. */
export class InvoiceReader {
  private turns = new Turns({ each: 1, all: 2 })

  constructor(
    private program = join(import.meta.dirname, 'invoiceReader.js'),
    private maxTime = 20_000,
    private maxMemory = 600e6,
  ) {}

  read(path: string, sender: string) {
    return this.turns.take({ sender }, () => this.start(path))
  }

  /** In a process of its own: requests go on meanwhile, and whatever a file does to it ends with it. */
  private async start(path: string) {
    const limits = { timeout: this.maxTime, killSignal: 'SIGKILL', env: {} } as const
    const { stdout } = await run(process.execPath, ['--max-old-space-size=200', this.program, path, String(this.maxMemory)], limits)
    return (JSON.parse(stdout) as InvoiceReading | null) ?? undefined
  }
}
