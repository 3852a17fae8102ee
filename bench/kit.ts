import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { formEncode } from '@/api/formEncode'

export const testCode = '1234'

export const newDataDir = () => join(mkdtempSync(join(tmpdir(), 'books-bench-')), 'data')

/** With what a server has left beside it. */
export const removeDataDir = (dataDir: string) => rmSync(dirname(dataDir), { recursive: true, force: true })

const port = 8095

/** The server that was built with this file, in a process of its own, on data of its own. */
export async function startServer(dataDir = newDataDir()) {
  const child = spawn(process.execPath, [join(dirname(process.argv[1]), 'main.js')], {
    env: {
      ...process.env,
      PORT: String(port),
      HOST: '127.0.0.1',
      DATA_DIR: dataDir,
      BACKUP_DIR: dirname(dataDir),
      TEST_CODE: testCode,
      NODE_ENV: '',
    },
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  process.once('exit', () => child.kill())
  const address = `http://127.0.0.1:${port}`
  const started = performance.now()
  while (!(await fetch(address).catch(() => undefined))) await new Promise((resolve) => setTimeout(resolve, 20))
  return {
    address,
    dataDir,
    startMs: performance.now() - started,
    memoryMb: () => Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${child.pid}/status`, 'utf8'))?.[1]) / 1024,
    async stop(keep = false) {
      const ended = new Promise((resolve) => child.once('exit', resolve))
      child.kill()
      await ended
      if (!keep) removeDataDir(dataDir)
    },
  }
}

/** Answers come as they are: packed, a long one would cost more than the short ones that it is compared with. */
export async function post<T = unknown>(address: string, path: string, fields: object, subjectId: string): Promise<T> {
  const response = await fetch(address + path, {
    method: 'POST',
    headers: { subjectId, 'Content-Type': 'application/x-www-form-urlencoded', 'Accept-Encoding': 'identity' },
    body: formEncode(fields),
  })
  const { data, msg } = (await response.json()) as { data: T; msg: string }
  if (!response.ok) throw new Error(`${path}: ${msg}`)
  return data
}

export async function newSession(address: string) {
  const response = await fetch(`${address}/api/user-login/get-subjectId`)
  return ((await response.json()) as { data: string }).data
}

/** Milliseconds of the middle run. */
export async function median(runs: number, work: () => Promise<unknown>) {
  const [middle] = await medians(runs, [work])
  return middle
}

/** The same for several works, in turn: whatever else the machine does slows all of them alike. */
export async function medians(runs: number, works: (() => Promise<unknown>)[]) {
  const times: number[][] = works.map(() => [])
  for (let run = 0; run < runs; run++) {
    for (const [index, work] of works.entries()) {
      const start = performance.now()
      await work()
      times[index].push(performance.now() - start)
    }
  }
  return times.map((list) => list.sort((a, b) => a - b)[Math.floor(runs / 2)])
}

export function report(what: string, value: number, unit: string, limit?: number) {
  const verdict = limit === undefined ? '' : value <= limit ? `  (at most ${limit})` : `  OVER the limit of ${limit}`
  console.log(`${what.padEnd(64)} ${value.toFixed(unit === 'ms' ? 2 : 1).padStart(9)} ${unit}${verdict}`)
}
