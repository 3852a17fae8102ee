import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, inject } from 'vitest'
import { formEncode } from '@/api/formEncode'
import { createApp, createServices } from '../app'
import type { ConfigCode } from '../books/config/documents'
import { openDatabase } from '../db/open'
import { identifyMember, type Member } from '../http/access'
import { readSettings, type Settings } from '../settings'
import '../time'
import { addMember } from './addMember'
import { command, copyFolder, databaseAddress } from './template'

export const testCode = '1234'

let places = 0

/** Where a test has a database of its own: an empty one, or a copy. */
export async function newPlace(template?: string) {
  const folder = mkdtempSync(join(tmpdir(), 'books-test-'))
  const dataDir = join(folder, 'data')
  const name = process.env.DATABASE_URL && `books_test_${process.pid}_${Date.now()}_${places++}`
  if (name) await command(`create database ${name} ${template ? `template ${template}` : ''}`)
  else if (template) copyFolder(template, dataDir)
  return {
    dataDir,
    databaseUrl: name ? databaseAddress(name) : undefined,
    async clear() {
      rmSync(folder, { recursive: true, force: true })
      if (name) await command(`drop database ${name}`)
    },
  }
}

/** A database of the test file's own, with the demonstration company in it. */
export async function startTestDatabase() {
  const { clear, ...place } = await newPlace(inject('template'))
  const { db, close } = await openDatabase(place)
  return { db, ...place, close: () => close().then(clear) }
}

/** A backup of the first server's books: one small company. */
export const firstBooks = join(import.meta.dirname, 'firstBooks.gz')

type Fields = Record<string, unknown>
type Reply = { status: number; code: number; msg: string; data: any } // eslint-disable-line @typescript-eslint/no-explicit-any

/** Ways to ask for something: the bare reply, or what the test expects to come of it. */
const asking = (post: (path: string, fields?: Fields) => Promise<Reply>) => ({
  post,
  /** The data of a request that must be accepted. */
  async ok<T = Record<string, number>>(path: string, fields: object = {}): Promise<T> {
    const { status, msg, data } = await post(path, fields as Fields)
    expect([path, status, msg]).toEqual([path, 200, ''])
    return data
  },
  /** Why it is refused: "400 请选择账户". An accepted request answers "200 ". */
  async refused(path: string, fields: object = {}) {
    const { status, msg } = await post(path, fields as Fields)
    return `${status} ${msg}`
  },
})

/** A server in this process, and callers with sessions of their own. */
export async function startTestServer(changed: Partial<Settings> = {}) {
  const { db, dataDir, close } = await startTestDatabase()
  const settings: Settings = { ...readSettings({}), dataDir, testCode, ...changed }
  const services = await createServices(db, settings)
  const app = await createApp(db, services)

  async function call(method: 'GET' | 'POST', path: string, fields: Fields, headers: Record<string, string>): Promise<Reply> {
    const form = formEncode(fields)
    const response = await app.inject({
      method,
      url: method === 'GET' && form ? `${path}?${form}` : path,
      headers: { ...headers, ...(method === 'POST' && { 'content-type': 'application/x-www-form-urlencoded' }) },
      ...(method === 'POST' && { payload: form }),
    })
    return { status: response.statusCode, ...response.json() }
  }

  /** Somebody with a session, not signed in. */
  async function visitor() {
    const { data: subjectId } = await call('GET', '/api/user-login/get-subjectId', {}, {})
    const headers: Record<string, string> = { subjectId }
    return {
      headers,
      ...asking((path, fields = {}) => call('POST', path, fields, headers)),
      get: (path: string, fields: Fields = {}) => call('GET', path, fields, headers),
      /** Shows a picture, so that the next code is the test's. */
      lookAtPicture: () => app.inject({ url: `/common/random/ajax/image?subjectId=${subjectId}` }),
    }
  }

  let lastNumber = 13800000000 + Math.floor(Math.random() * 9e7)

  /** A newly registered user, signed in. */
  async function newUser(userName = '小明', mobile = String(++lastNumber)) {
    const caller = await visitor()
    await caller.lookAtPicture()
    await caller.post('/app/index/ajax/random/mobile/register', { mobile, randomCode_image: testCode })
    const { status, msg } = await caller.post('/app/index/ajax/register/save', {
      mobile,
      mobileCode: testCode,
      password: 'lvcha27',
      userName,
    })
    if (status !== 200) throw new Error(`registration: ${msg}`)
    const { data } = await caller.get('/app/userself/currentUserInfo')
    return { ...caller, mobile, userId: data.user.userId as number }
  }

  /** The administrator of a new company, whose id goes with every request. */
  async function newCompany(companyName = '小店') {
    const admin = await newUser()
    const { data } = await admin.post('/api/company/create', { companyName, companyDomain: '零售' })
    await admin.post('/app/userself/enterCompany', data)
    return inCompany(admin, data.companyId as number)
  }

  function inCompany<Caller extends Awaited<ReturnType<typeof newUser>>>(caller: Caller, companyId: number) {
    const asked = asking((path, fields = {}) => caller.post(path, { companyId, ...fields }))
    return {
      ...caller,
      companyId,
      ...asked,
      get: (path: string, fields: Fields = {}) => caller.get(path, { companyId, ...fields }),
      configure: (configCode: ConfigCode, document: object) =>
        asked.ok('/api/company/set-company-config', { configCode, configValue: JSON.stringify(document) }),
    }
  }

  /** A member of that company whose role holds just these rights. */
  async function newMember(companyId: number, rights: string[] = []) {
    const member = await newUser('小红')
    await addMember(db, companyId, member.userId, rights)
    await member.post('/app/userself/enterCompany', { companyId })
    return inCompany(member, companyId)
  }

  /** The caller as endpoints are given it, for calling the books themselves. */
  async function memberOf({ userId, companyId }: { userId: number; companyId: number }): Promise<Member> {
    const company = await identifyMember(db, userId, companyId)
    if (!company) throw new Error('no member')
    return { tx: db, company, userId, services }
  }

  return {
    db,
    app,
    services,
    settings,
    visitor,
    newUser,
    newCompany,
    newMember,
    memberOf,
    async stop() {
      await app.close()
      await close()
    },
  }
}

export type TestServer = Awaited<ReturnType<typeof startTestServer>>

/** A member of a company, whose id goes with every request. */
export type TestMember = Awaited<ReturnType<TestServer['newCompany']>>
