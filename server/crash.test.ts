/*
 * Runs the built server as a child process, kills it in the middle of writes and starts it again
 * on the same data folder, to see that what was answered is still there. `beforeAll` builds the
 * program and fills the folder, and both tests use that folder in turn. `startServer` replaces the
 * shared `kill`, so it stands for the process started last. With `DATABASE_URL` set, nothing is
 * built and both tests are skipped.
 */
import { spawn } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { afterAll, beforeAll, expect, inject, it } from 'vitest'
import { formEncode } from '@/api/formEncode'
import { createUser } from './books/people/users'
import { openDatabase } from './db/open'
import { hashPassword } from './http/secrets'
import { testCode } from './testing'
import { copyFolder } from './testing/template'

/** A database server looks after itself; the database in the server's own process dies with it. */
const isEmbedded = !process.env.DATABASE_URL

const owner = { mobile: '13800000001', password: 'lvcha27' }
let program: string
let folder: string
let dataDir: string
/**
 * Does nothing until a server was started, so that `afterAll` can call it in any case.
 */
let kill = async () => {}

beforeAll(async () => {
  if (!isEmbedded) return
  mkdirSync('dist', { recursive: true })
  program = mkdtempSync('dist/crash-')
  await build({ configFile: 'vite.server.config.ts', logLevel: 'error', build: { outDir: program } })
  folder = mkdtempSync(join(tmpdir(), 'books-crash-'))
  // A folder name of 200 characters, so that both tests run with a long path.
  dataDir = join(folder, 'long'.repeat(50))
  copyFolder(inject('template'), dataDir)
  const { db, close } = await openDatabase({ dataDir })
  await createUser(db, { mobile: owner.mobile, passwordHash: await hashPassword(owner.password), userName: '林晨' })
  // Must be closed before a server starts, since a data folder that is in use is refused to a
  // second one.
  await close()
})

afterAll(async () => {
  await kill()
  for (const made of [program, folder]) if (made) rmSync(made, { recursive: true, force: true })
})

/** The server in a process of its own. Resolves to what lets somebody in. */
async function startServer() {
  // Port 0 lets the system pick a free one, so the address has to be read from the log below.
  const server = spawn(process.execPath, [join(program, 'main.js')], {
    env: { ...process.env, PORT: '0', HOST: '127.0.0.1', DATA_DIR: dataDir, TEST_CODE: testCode, NODE_ENV: '' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  // Listened for from the start and kept as a promise, so `kill` can be called again after the
  // process has ended without waiting forever.
  const ended = new Promise((resolve) => server.once('exit', resolve))
  kill = async () => {
    // SIGKILL can't be caught, so the server gets no chance to finish or close anything.
    server.kill('SIGKILL')
    await ended
  }
  const address = await new Promise<string>((resolve, reject) => {
    server.stdout.on('data', (log) => {
      const listening = /listening at ([^"]+)/.exec(String(log))
      if (listening) resolve(listening[1])
    })
    // Ends the wait if the process exits before it listens. Once the address is known, this
    // rejection has no effect.
    void ended.then(() => reject(new Error('The server did not start.')))
  })

  return async function visitor() {
    const { data: subjectId } = await (await fetch(`${address}/api/user-login/get-subjectId`)).json()
    async function post(path: string, fields: object = {}) {
      const headers = { subjectId, 'Content-Type': 'application/x-www-form-urlencoded' }
      const response = await fetch(address + path, { method: 'POST', headers, body: formEncode(fields) })
      const { data, msg } = await response.json()
      if (!response.ok) throw new Error(`${path}: ${msg}`)
      return data
    }
    // The picture is requested before logging in, for the same `subjectId`; the login then answers
    // with the code that the server was started with.
    await fetch(`${address}/common/random/ajax/image?subjectId=${subjectId}`)
    await post('/api/user-login/loginByMobile', { ...owner, randomImgCode: testCode })
    const fileOf = async (companyId: number, fileName: string) =>
      Buffer.from(await (await fetch(`${address}/api/file/get-base64-img?${formEncode({ subjectId, companyId, fileName })}`)).arrayBuffer())
    return { post, fileOf }
  }
}

const picture = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), Buffer.alloc(50_000, 'picture')])

it.runIf(isEmbedded)('keeps every answered write when it is killed, and works on', { timeout: 120_000 }, async () => {
  const companies: number[] = []
  const files: [companyId: number, fileName: string][] = []

  // The numbers are totals over all rounds: the first is killed at 15 files or more, the second at
  // 30 or more, and the last writes nothing and just checks what the others left.
  for (const enough of [15, 30, 0]) {
    const visitor = await startServer()
    const { post, fileOf } = await visitor()
    const found: number[] = (await post('/api/user-self/get-company-list')).map(({ companyId }: { companyId: number }) => companyId)
    expect(companies.filter((companyId) => !found.includes(companyId))).toEqual([])
    for (const companyId of found.slice(-10)) expect(await post('/app/dm/getAccountsByCompanyId', { companyId })).not.toHaveLength(0)
    for (const file of files) expect(picture.equals(await fileOf(...file))).toBe(true)
    await expect(openDatabase({ dataDir })).rejects.toThrow('Another server')

    const write = async () => {
      const { post } = await visitor()
      // Ends when a request fails, which the kill brings about. Ids are noted after the answer has
      // come, so a write cut off before that isn't demanded later.
      while (enough) {
        const { companyId } = await post('/api/company/create', { companyName: '晨光', companyDomain: '零售' })
        companies.push(companyId)
        const dataBase64 = `data:image/png;base64,${picture.toString('base64')}`
        const { fileName } = await post('/api/file/upload-base64-img', { companyId, uploadPath: 'balance_pics', dataBase64 })
        files.push([companyId, fileName])
      }
    }
    const writers = Promise.allSettled([1, 2, 3, 4, 5].map(write))
    await expect.poll(() => files.length, { timeout: 30_000, interval: 5 }).toBeGreaterThanOrEqual(enough)
    await kill()
    // The writers have to be done before the next round, or the lists could still grow while they
    // are checked. They end in errors, hence `allSettled`.
    await writers
  }
})

it.runIf(isEmbedded)(
  'lets one server in when several start at once after a kill, whatever path they take',
  { timeout: 60_000 },
  async () => {
    await startServer()
    await kill()
    const link = join(folder, 'link')
    symlinkSync(dataDir, link, 'junction')
    // Three starts by the folder itself and two by a link to it, all at once, on what the killed
    // server left behind.
    const starts = await Promise.allSettled([dataDir, link, dataDir, link, dataDir].map((dataDir) => openDatabase({ dataDir })))
    const open = starts.flatMap((start) => (start.status === 'fulfilled' ? start.value : []))
    // Closed before the count is checked, so that a failure doesn't leave databases open when the
    // folder is removed.
    for (const { close } of open) await close()
    expect(open).toHaveLength(1)
  },
)
