import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { request, type IncomingMessage } from 'node:http'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer } from '../testing'

let server: Awaited<ReturnType<typeof startTestServer>>
let admin: Awaited<ReturnType<typeof server.newCompany>>
beforeAll(async () => {
  server = await startTestServer()
  admin = await server.newCompany()
})
afterAll(() => server.stop())

const png = Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex')
const dataUrl = (bytes: Buffer, type = 'image/png') => `data:${type};base64,${bytes.toString('base64')}`
const upload = (fields: Record<string, unknown>) =>
  admin.post('/api/file/upload-base64-img', { uploadPath: 'balance_pics', suffix: 'png', dataBase64: dataUrl(png), ...fields })

it('keeps a picture for the members of its company', async () => {
  const { data } = await upload({ suffix: '../../x', uploadPath: 'should_pics ' })
  expect(data.fileName).toMatch(/^[0-9a-f]{32}\.png$/)
  const address = (subjectId: string, companyId = admin.companyId, fileName = data.fileName) =>
    server.app.inject({ url: '/api/file/get-base64-img', query: { subjectId, companyId: String(companyId), fileName } })
  const sent = await address(admin.headers.subjectId)
  expect([sent.headers['content-type'], sent.headers['x-content-type-options'], sent.rawPayload.equals(png)]).toEqual([
    'image/png',
    'nosniff',
    true,
  ])
  const stranger = await server.newCompany()
  expect((await address(stranger.headers.subjectId)).statusCode).toBe(403)
  expect((await address(stranger.headers.subjectId, stranger.companyId)).statusCode).toBe(400)
  expect((await address(admin.headers.subjectId, admin.companyId, '../../db/PG_VERSION')).statusCode).toBe(400)
  expect((await admin.post('/api/file/get-base64-img-history', { size: 10 })).data).toEqual([data.fileName])
})

it.each([
  ['a text called a picture', { dataBase64: dataUrl(Buffer.from('<script>')) }, '只能上传JPG、PNG图片或PDF文件'],
  ['no data URL', { dataBase64: 'abc' }, '只能上传JPG、PNG图片或PDF文件'],
  ['an area that is none', { uploadPath: '../secret' }, '文件类别不正确'],
  ['25 MB', { dataBase64: dataUrl(Buffer.concat([png, Buffer.alloc(25 * 1024 * 1024)])) }, '文件太大了，最大20MB'],
])('refuses %s and stores nothing', async (_name, fields, msg) => {
  const files = () => readdirSync(join(server.settings.dataDir, 'files', String(admin.companyId))).length
  await upload({})
  const before = files()
  const answer = await upload(fields)
  expect([answer.status, answer.msg, answer.data]).toEqual([400, msg, undefined])
  expect(files()).toBe(before)
})

it('hears a slow phone out before it refuses a big file, or the phone would only see the line go dead', async () => {
  const address = await server.app.listen({ host: '127.0.0.1', port: 0 })
  const headers = { ...admin.headers, 'Content-Type': 'application/x-www-form-urlencoded' }
  const upload = request(`${address}/api/file/upload-base64-img`, { method: 'POST', headers })
  const answer = once(upload, 'response') as Promise<[IncomingMessage]>
  upload.write(`companyId=${admin.companyId}&uploadPath=balance_pics&dataBase64=`)
  for (let sent = 0; sent < 34; sent++) {
    upload.write('A'.repeat(1024 * 1024))
    await sleep(5)
  }
  upload.end()
  expect(await json((await answer)[0])).toEqual({ code: 400, msg: '文件太大了，最大20MB' })
})
