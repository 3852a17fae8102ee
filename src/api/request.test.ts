// @vitest-environment node
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'

/**
 * The tests run the client against a real HTTP server on this machine: `reply` decides each
 * answer, `seen` keeps what arrived, and `tell` stands where the app would open a dialog. Node
 * gets a `localStorage` made of `stored`, because the client reads and writes the session there.
 * All of this is shared, so it is reset before each test.
 */
const stored = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
  removeItem: (key: string) => stored.delete(key),
})

type Seen = Pick<IncomingMessage, 'url' | 'headers'> & { body: string }
let seen: Seen[]
let reply: (request: Seen) => { status: number; body: unknown }

const server = createServer((request, response) => {
  let body = ''
  request.on('data', (part) => (body += part))
  request.on('end', () => {
    const received = { url: request.url, headers: request.headers, body }
    seen.push(received)
    const { status, body: answer } = reply(received)
    // Status 0 leaves the request open without an answer, so that only the client's own timeout
    // can end it.
    if (!status) return
    response.writeHead(status, { 'Content-Type': 'application/json' })
    response.end(answer === undefined ? '' : JSON.stringify(answer))
  })
})

const tell = vi.fn()
let client: typeof import('./request')
beforeAll(async () => {
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/rivazuzaru`
  vi.stubEnv('VITE_API_BASE', address)
  // The client reads its base address once, while it loads, so the import has to come after the
  // stubbed variable.
  client = await import('./request')
  client.onFailure(tell)
})
afterAll(() => server.close())

beforeEach(() => {
  seen = []
  reply = () => ({ status: 200, body: { code: 200, msg: '', data: 'fresh' } })
  tell.mockClear()
  stored.clear()
})

it('sends the session and a form with lists as repeated keys, to its own server only', async () => {
  localStorage.setItem('subjectId', 'abc')
  localStorage.setItem('RefreshToken', 'def')
  await client.request({ url: '/api/x', data: { ids: [1, 2], name: '张 三', none: undefined, empty: null } })
  const [own] = seen
  // Node gives header names in lower case, hence `subjectid` for `subjectId`.
  expect(own).toMatchObject({ url: '/rivazuzaru/api/x', headers: { client_version: '1', subjectid: 'abc', refreshtoken: 'def' } })
  expect(own.body).toBe('ids=1&ids=2&name=%E5%BC%A0+%E4%B8%89&empty=')
  // This address has the same host but lies outside the base path, so it counts as foreign and
  // gets no session headers.
  await client.request({ url: client.toApiUrl('').replace('rivazuzaru', 'versions.json'), method: 'get' })
  expect(seen[1].headers).not.toHaveProperty('subjectid')
})

it('sends JSON where a form has no room, with what stands in the address', async () => {
  await client.request({ url: '/api/x', params: { companyId: 3 }, data: { 7: [1, 2] }, json: true })
  expect(seen[0]).toMatchObject({
    url: '/rivazuzaru/api/x?companyId=3',
    headers: { 'content-type': 'application/json' },
    body: '{"7":[1,2]}',
  })
})

it('gives up a request that is not answered in time, and tells it from a refused one', async () => {
  reply = () => ({ status: 0, body: undefined })
  const failure = await client.request({ url: '/api/x', timeout: 100 }).catch((error: unknown) => error)
  expect(failure).toMatchObject({ isRequestError: true, response: undefined })
  expect(tell).not.toHaveBeenCalled()
})

it.each([500, 200])('takes %i with the page of a proxy for no answer', async (status) => {
  // The text goes out as a JSON string: it parses, but isn't an object, so even a 200 fails
  // without a `response`.
  reply = () => ({ status, body: '<html>' })
  await expect(client.request({ url: '/api/x' })).rejects.toMatchObject({ isRequestError: true, response: undefined })
  expect(tell).not.toHaveBeenCalled()
})

// 400 and 403 have a title of their own and show `msg`; other statuses show the whole body, and
// 401 opens no dialog.
it.each([
  [400, { msg: '金额有误' }, { title: '提示', message: '金额有误' }],
  [403, { msg: '没有权限' }, { title: '权限异常', message: '没有权限' }],
  [500, { msg: 'x' }, { title: '500', message: 'Internal Server Error\n{"msg":"x"}' }],
  [401, { msg: '未登录' }, undefined],
])('answers %i with %j by the dialog %j', async (status, body, dialog) => {
  reply = () => ({ status, body })
  await expect(client.request({ url: '/api/x', catch: true })).rejects.toMatchObject({ response: { status } })
  expect(tell).not.toHaveBeenCalled()
  await expect(client.request({ url: '/api/x' })).rejects.toMatchObject({ response: { status } })
  expect(tell.mock.calls).toEqual(dialog ? [[dialog]] : [])
})

it('gives callers that ask together one session, and the server the old id to renew', async () => {
  expect(await Promise.all([client.fetchSubjectId(), client.getSubjectId()])).toEqual(['fresh', 'fresh'])
  expect(seen.map(({ url }) => url)).toEqual(['/rivazuzaru/api/user-login/get-subjectId'])
  // The first id is stored by now and nothing is pending, so this sends a second request that
  // names it.
  await client.fetchSubjectId()
  expect(seen[1].url).toBe('/rivazuzaru/api/user-login/get-subjectId?subjectId=fresh')
  reply = () => ({ status: 200, body: { code: 200, msg: '停机维护', data: '' } })
  await expect(client.renewSubjectId()).rejects.toThrow('停机维护')
})

it('takes no session back that was given up while it was renewed', async () => {
  localStorage.setItem('subjectId', 'old')
  reply = ({ url }) => ({ status: 200, body: { code: 200, msg: '', data: url?.endsWith('=old') ? 'old' : 'new' } })
  // The first call asks with "old", then the second removes that id and joins the same pending
  // promise. When "old" comes back, nothing is stored any more, so the client asks again without
  // an id and gets "new".
  await Promise.all([client.fetchSubjectId(), client.renewSubjectId()])
  expect(localStorage.getItem('subjectId')).toBe('new')
})
