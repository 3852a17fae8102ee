/*
 * Tests the assembled app over a test server's database and services: status and caching by
 * address, the day header, the refusal of compressed bodies, and what closing does to connections.
 * The injected requests share one app with a tiny set of pages. The closing tests each build and
 * listen with an app of their own, because closing the shared one would end it for the rest.
 */
import { once } from 'node:events'
import { mkdirSync, writeFileSync } from 'node:fs'
import { connect, type AddressInfo } from 'node:net'
import { join } from 'node:path'
import { brotliCompressSync } from 'node:zlib'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createApp } from './app'
import { startTestServer } from './testing'
import { today } from './time'

let server: Awaited<ReturnType<typeof startTestServer>>
let app: Awaited<ReturnType<typeof createApp>>
beforeAll(async () => {
  server = await startTestServer()
  // The pages must be on disk before createApp runs: it looks for index.html and collects the
  // files to serve while it is being built.
  const pages = join(server.settings.dataDir, 'pages')
  mkdirSync(join(pages, 'built'), { recursive: true })
  writeFileSync(join(pages, 'index.html'), '<!doctype html>')
  writeFileSync(join(pages, 'built', 'main-1a2b.js'), 'go()')
  app = await createApp(server.db, server.services, { pages })
})
afterAll(async () => {
  // The app goes first, since it works on the database that the test server stops.
  await app.close()
  await server.stop()
})

const forever = 'public, max-age=31536000, immutable'

// /user/login and /assets/index have no file and get the page instead; a miss under /built/ or
// /api/, or with POST, stays a 404 without a cache header.
it.each([
  ['GET', '/', 200, 'no-cache'],
  ['HEAD', '/user/login', 200, 'no-cache'],
  ['GET', '/index.html', 200, 'no-cache'],
  ['GET', '/built/main-1a2b.js', 200, forever],
  ['GET', '/built/main-of-last-week.js', 404, undefined],
  ['GET', '/assets/index', 200, 'no-cache'],
  ['GET', '/api/nothing', 404, undefined],
  ['POST', '/user/login', 404, undefined],
] as const)('answers %s %s with %i, kept: %s', async (method, url, status, kept) => {
  const { statusCode, headers } = await app.inject({ method, url })
  expect([statusCode, headers['cache-control']]).toEqual([status, kept])
})

it('tells the day of the books with its answers, to pages of other origins, too', async () => {
  // Without an Origin header the request doesn't count as one from the same host, so the expose
  // header is added.
  const { headers } = await app.inject({ method: 'POST', url: '/api/user-self/get-user-info' })
  expect(headers).toMatchObject({ 'company-day': today(), 'access-control-expose-headers': 'Company-Day, Company-Lists' })
})

it('unpacks nothing that it is sent', async () => {
  const { statusCode, body } = await app.inject({
    method: 'POST',
    url: '/api/user-login/loginByDemo',
    headers: { 'content-type': 'application/x-www-form-urlencoded', 'content-encoding': 'br' },
    payload: brotliCompressSync('invitationCode=18'),
  })
  expect([statusCode, JSON.parse(body).msg]).toEqual([400, '提交的内容不能压缩'])
})

it('ends while a browser holds a connection that it has not used yet', async () => {
  const ending = await createApp(server.db, server.services)
  await ending.listen({ port: 0, host: '127.0.0.1' })
  const connection = connect((ending.server.address() as AddressInfo).port, '127.0.0.1')
  // Waits until the server has the socket, so that close really meets a connection without a
  // request.
  await once(ending.server, 'connection')
  await ending.close()
  connection.destroy()
})

it('answers until the proxy that asks after it knows that it ends', async () => {
  const ending = await createApp(server.db, server.services)
  const address = await ending.listen({ port: 0, host: '127.0.0.1' })
  const ask = async (path: string) => (await fetch(address + path)).status
  expect(await ask('/api/ready')).toBe(204)
  const ended = ending.close()
  // Both requests arrive while close is still pending: the unknown address keeps its usual 404,
  // and the readiness check turns from 204 to 503.
  expect([await ask('/api/nothing'), await ask('/api/ready')]).toEqual([404, 503])
  await ended
  await expect(ask('/api/nothing')).rejects.toThrow()
})
