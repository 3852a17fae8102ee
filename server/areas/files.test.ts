/*
 * Tests how files are taken in, given out, limited and cleared away, against one test server and
 * one admin that the tests share. Most uploads are sent whole through upload or a member's post;
 * slowUpload writes to a real connection where the pace matters. Time passes by fake timers or by
 * moving stored dates back. Some tests overwrite server.settings for a while and others count the
 * files in a company's directory, so they must run one after another.
 */
import { once } from 'node:events'
import { readdirSync, statSync, utimesSync } from 'node:fs'
import { request, type IncomingMessage } from 'node:http'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
import { eq, sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { clearFiles, clearUnshown } from '../books/files/store'
import { demoCompanyId } from '../books/people/users'
import { storageUse, storedFile, unshownFile } from '../db/files'
import { startTestServer } from '../testing'

let server: Awaited<ReturnType<typeof startTestServer>>
let admin: Awaited<ReturnType<typeof server.newCompany>>
let address: string
beforeAll(async () => {
  server = await startTestServer()
  // Port 0 lets the system choose a free one. slowUpload needs this real address to send its body
  // piece by piece.
  address = await server.app.listen({ host: '127.0.0.1', port: 0 })
  admin = await server.newCompany()
})
afterAll(() => server.stop())

/**
 * Sixteen bytes, enough for the server to know a PNG by its beginning. The storage limits further
 * down are reckoned in files of this size.
 */
const png = Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex')
const dataUrl = (bytes: Buffer, type = 'image/png') => `data:${type};base64,${bytes.toString('base64')}`
/**
 * The fields come last in the body, so a test can replace any of the usual values.
 */
const upload = (fields: Record<string, unknown>) =>
  admin.post('/api/file/upload-base64-img', { uploadPath: 'balance_pics', suffix: 'png', dataBase64: dataUrl(png), ...fields })

it('keeps a picture for the members of its company', async () => {
  // The suffix asked for has no effect: the name is made by the server and ends in png because of
  // the bytes.
  const { data } = await upload({ suffix: '../../x', uploadPath: 'should_pics ' })
  expect(data.fileName).toMatch(/^[0-9a-f]{32}\.png$/)
  // Hides the outer address within this test. It fetches a picture with the subject in the query
  // instead of a header.
  const address = (subjectId: string, companyId = admin.companyId, fileName = data.fileName) =>
    server.app.inject({ url: '/api/file/get-base64-img', query: { subjectId, companyId: String(companyId), fileName } })
  const sent = await address(admin.headers.subjectId)
  expect([sent.headers['content-type'], sent.headers['x-content-type-options'], sent.rawPayload.equals(png)]).toEqual([
    'image/png',
    'nosniff',
    true,
  ])
  const stranger = await server.newCompany()
  // A stranger is turned away from the admin's company with 403. In his own company the same name
  // finds nothing, and neither does a path in place of a name, hence 400 for both.
  expect((await address(stranger.headers.subjectId)).statusCode).toBe(403)
  expect((await address(stranger.headers.subjectId, stranger.companyId)).statusCode).toBe(400)
  expect((await address(admin.headers.subjectId, admin.companyId, '../../db/PG_VERSION')).statusCode).toBe(400)

  const recent = async (member: typeof admin) => (await member.post('/api/file/get-base64-img-history', { size: 10 })).data
  const colleague = await server.newMember(admin.companyId, ['3011'])
  // The colleague's history is empty because it lists his own uploads, yet the next line shows
  // that he may open the admin's picture by its name.
  expect([await recent(admin), await recent(colleague)]).toEqual([[data.fileName], []])
  expect((await address(colleague.headers.subjectId)).statusCode).toBe(200)
})

it.each([
  ['a text called a picture', { dataBase64: dataUrl(Buffer.from('<script>')) }, '只能上传JPG、PNG图片或PDF文件'],
  ['no data URL', { dataBase64: 'abc' }, '只能上传JPG、PNG图片或PDF文件'],
  ['an area that is none', { uploadPath: '../secret' }, '文件类别不正确'],
  ['25 MB', { dataBase64: dataUrl(Buffer.concat([png, Buffer.alloc(25 * 1024 * 1024)])) }, '文件太大了，最大20MB'],
])('refuses %s and stores nothing', async (_name, fields, msg) => {
  const files = () => readdirSync(join(server.settings.dataDir, 'files', String(admin.companyId))).length
  // This upload has to come before the count, as readdirSync throws if the company has no
  // directory yet.
  await upload({})
  const before = files()
  const answer = await upload(fields)
  expect([answer.status, answer.msg, answer.data]).toEqual([400, msg, undefined])
  expect(files()).toBe(before)
})

const arriving = () => join(server.settings.dataDir, 'files', 'arriving')
const stored = (companyId: number) => readdirSync(join(server.settings.dataDir, 'files', String(companyId))).length

/** A phone that sends a picture bit by bit. */
function slowUpload({ headers, companyId }: typeof admin, from = '10.0.0.1') {
  const sending = request(`${address}/api/file/upload-base64-img`, {
    method: 'POST',
    headers: { ...headers, 'Content-Type': 'application/x-www-form-urlencoded', 'X-Forwarded-For': from },
  })
  // Set up before the body is sent, so the response can't be missed. once gives the arguments of
  // the event as a list, hence the brackets.
  const answer = once(sending, 'response').then(([response]) => json(response as IncomingMessage))
  // With 'AA' in place of the padding, more base64 can follow. The 24 characters then stand for 18
  // bytes instead of 16.
  sending.write(`companyId=${companyId}&uploadPath=balance_pics&dataBase64=${dataUrl(png).replace('==', 'AA')}`)
  return { sending, answer }
}

it('hears a slow phone out before it refuses a big file, or the phone would only see the line go dead', async () => {
  const { sending, answer } = slowUpload(admin)
  // 34 pieces of 1 MiB of base64 make about 25.5 MiB of file, well over the 20 MB allowed.
  for (let sent = 0; sent < 34; sent++) {
    sending.write('A'.repeat(1024 * 1024))
    await sleep(5)
  }
  sending.end()
  expect(await answer).toEqual({ code: 400, msg: '文件太大了，最大20MB' })
})

it('holds files on their way on the disk, three of a sender at a time wherever he is, while others go past them', async () => {
  const million = 'A'.repeat(1_000_000)
  const sizes = () => readdirSync(arriving()).map((name) => statSync(join(arriving(), name)).size)
  const phones = [1, 2, 3, 4, 5].map((place) => slowUpload(admin, `10.0.0.${place}`))
  for (const { sending } of phones) sending.write(million)
  // A million characters decode to 750,000 bytes, and the beginning adds 18. Five phones are
  // sending from five addresses, but three files grow, so the turns are counted by sender and not
  // by address.
  await expect.poll(sizes).toEqual([750_018, 750_018, 750_018])

  const other = await server.newCompany()
  // Sent while the admin's three turns are taken: another company's upload doesn't wait for them.
  expect((await other.post('/api/file/upload-base64-img', { uploadPath: 'balance_pics', dataBase64: dataUrl(png) })).status).toBe(200)

  const before = stored(admin.companyId)
  const [gone, ...staying] = phones
  // Breaking the connection makes this promise fail. Without the catch, the unhandled rejection
  // would fail the test run.
  gone.answer.catch(() => {})
  gone.sending.destroy()
  for (const { sending } of staying) sending.end()
  for (const { answer } of staying) expect(await answer).toMatchObject({ code: 200 })
  // The four that finish are kept, those that had to wait included. The broken one adds no stored
  // file, and the next line sees that nothing of it stays among the arriving ones.
  expect(stored(admin.companyId)).toBe(before + 4)
  await expect.poll(sizes).toEqual([])
})

it('gives the turn of an upload that has fallen silent to the next one, and takes it in again when it goes on', async () => {
  // Just these two are faked, so ten seconds of silence pass at once while the connections go on
  // in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const phones = [1, 2, 3].map(() => slowUpload(admin))
  await expect.poll(() => readdirSync(arriving()).length).toBe(3)
  // Not awaited yet: the three silent phones hold the turns, and this one gets through after the
  // clock has been moved.
  const next = upload({})
  await vi.advanceTimersByTimeAsync(10_000)
  expect((await next).status).toBe(200)
  vi.useRealTimers()
  // Four characters are a whole group of base64, so the data still decodes after the pause.
  for (const { sending } of phones) sending.end('AAAA')
  for (const { answer } of phones) expect(await answer).toMatchObject({ code: 200 })
})

// The third column is how many of four uploads get through. With 40 bytes of storage, two pictures
// of 16 take 32, and a third would need 48.
it.each([
  ['the company has used its share', { companyStorage: 40 }, 2, '公司的文件空间（0.00004MB）已满，不能再上传文件'],
  ['the user has sent many within the hour', { uploadsPerHour: 2, testCode: undefined }, 2, '一小时内最多上传2个文件，请稍后再试'],
  ['the disk is nearly full', { freeDisk: Infinity }, 0, '服务器空间不足，暂时不能上传文件，其他功能可以照常使用'],
])('refuses files in words when %s, and nothing else', async (_name, limits, accepted, msg) => {
  const sender = await server.newCompany()
  const send = async () => (await sender.post('/api/file/upload-base64-img', { uploadPath: 'balance_pics', dataBase64: dataUrl(png) })).msg
  const usual = { ...server.settings }
  Object.assign(server.settings, limits)
  // Sent side by side, so the limits must also hold when uploads overlap. Which of them win is
  // open, so the answers are sorted before they are compared, with the empty messages first.
  const answers = await Promise.all([send(), send(), send(), send()])
  const { status } = await sender.post('/api/company/update', { companyName: '小店' })
  // Put back before the expectations, so that a failing one doesn't leave the narrow limits to the
  // tests that follow.
  Object.assign(server.settings, usual)
  expect(answers.sort()).toEqual([...Array(accepted).fill(''), ...Array(4 - accepted).fill(msg)])
  expect(status).toBe(200)
})

it('counts no file that no record shows any more, deletes none, and warns before there is no room', async () => {
  const { db, services } = server
  const usual = { ...server.settings }
  Object.assign(server.settings, { companyStorage: 70 })
  const warn = vi.spyOn(services.log, 'warn')
  const owner = await server.newCompany()
  const send = async () => {
    const { msg, data } = await owner.post('/api/file/upload-base64-img', { uploadPath: 'project_pics ', dataBase64: dataUrl(png) })
    // A refusal gives its message, and a success gives the picture in the form that projectPics
    // takes, so the first result can go straight into a project.
    return msg || { pics: [{ code: data.fileCode, name: data.fileName, remark: '' }] }
  }
  const [shown] = [await send(), await send(), await send()]
  await owner.ok('/api/project/pm-create', { projectName: '装修', projectPics: JSON.stringify(shown) })
  const ofOwner = eq(storedFile.companyId, owner.companyId)
  // Two days later the two pictures that no record shows drop out of the count, which leaves 16 of
  // the 70 bytes in use.
  await db
    .update(storedFile)
    .set({ createTime: new Date(Date.now() - 2 * 86_400_000) })
    .where(ofOwner)
  // This upload brings the use to 32 bytes, and the next two to 48 and 64. Only 64 is over 90 % of
  // 70, so the single warning comes with the last. One more would need 80 and is refused.
  expect([await send(), warn.mock.calls]).toEqual([expect.any(Object), []])
  expect([await send(), await send()]).toEqual([expect.any(Object), expect.any(Object)])
  expect(warn).toHaveBeenCalledExactlyOnceWith({ companyId: owner.companyId }, expect.stringContaining('90 %'))
  expect(await send()).toContain('已满')
  // Three files from before the change of date and three after it: the two that no longer count
  // are still recorded and still on the disk.
  expect([await db.$count(storedFile, ofOwner), stored(owner.companyId)]).toEqual([6, 6])
  Object.assign(server.settings, usual)
})

it('removes what no record has shown for 30 days in a row, the file itself a day after its record', async () => {
  const { db, services } = server
  const owner = await server.newCompany()
  const send = async () => (await owner.post('/api/file/upload-base64-img', { uploadPath: 'project_pics ', dataBase64: dataUrl(png) })).data
  const names: Record<string, string> = {}
  for (const which of ['shown', 'never shown', 'shown in between']) names[which] = (await send()).fileName
  const picture = (which: string) => ({ projectPics: JSON.stringify({ pics: [{ code: '', name: names[which], remark: '' }] }) })
  await owner.ok('/api/project/pm-create', { projectName: '装修', ...picture('shown') })

  // Lets days go by through moving the stored times back, then clears once. Answers which pictures
  // still have a record and which are still on the disk, in that order.
  const pass = async (days: number) => {
    for (const [table, time] of [
      [storedFile, 'create_time'],
      [unshownFile, 'since'],
    ] as const)
      await db.execute(sql`update ${table} set ${sql.identifier(time)} = ${sql.identifier(time)} - make_interval(days => ${days})`)
    await clearUnshown(db, services)
    const recorded = await db.select({ name: storedFile.fileName }).from(storedFile).where(eq(storedFile.companyId, owner.companyId))
    const onDisk = readdirSync(join(server.settings.dataDir, 'files', String(owner.companyId)))
    const found = (list: string[]) => Object.keys(names).filter((which) => list.includes(names[which]))
    return [found(recorded.map(({ name }) => name)), found(onDisk)]
  }
  const [all, left] = [Object.keys(names), ['shown', 'shown in between']]
  expect(await pass(2)).toEqual([all, all])
  // The files are now 31 days old and all remain, so the 30 days don't run from the upload but
  // from when a file was found unshown.
  expect(await pass(29)).toEqual([all, all])
  // Pictures that no record shows are already missing from the history, although they still exist.
  expect(await owner.ok('/api/file/get-base64-img-history', { size: 10 })).toEqual([names.shown])
  // Shown again just before its 30 days are full, this picture starts anew. The next pass takes
  // the record of the one never shown and leaves its file.
  const { dmProjectId } = await owner.ok('/api/project/pm-create', { projectName: '搬家', ...picture('shown in between') })
  expect(await pass(1)).toEqual([left, all])
  // Clearing again with no time gone by leaves the file alone; it goes in the next pass, a day
  // after its record.
  expect(await pass(0)).toEqual([left, all])
  await owner.ok('/api/project/pm-remove', { dmProjectId })
  expect(await pass(1)).toEqual([left, left])
  // 30 days after the project was removed the record is still there, because the count began with
  // the pass that first found the picture unshown, a day later.
  expect(await pass(29)).toEqual([left, left])
  expect(await pass(1)).toEqual([['shown'], left])
})

it('clears away what a killed server had begun, and what visitors have left', async () => {
  const { db, services } = server
  const used = async () => (await db.select().from(storageUse).where(eq(storageUse.companyId, admin.companyId)))[0].bytes
  const before = await used()
  // A keep that never ends stops the upload halfway, as a killed server would: its bytes are
  // already counted and its file still lies among the arriving ones.
  vi.spyOn(services.files, 'keep').mockReturnValueOnce(new Promise(() => {}))
  void upload({})
  await expect.poll(used).toBe(before + png.length)
  const [old] = readdirSync(arriving())
  // Dated back to 1970, the file looks long abandoned. The one received next is just as unfinished
  // but fresh, and must survive the clearing.
  utimesSync(join(arriving(), old), 0, 0)
  const young = await services.files.receive(async (file) => file)

  const visitor = await server.visitor()
  await visitor.post('/api/user-login/loginByDemo')
  const demo = { companyId: demoCompanyId, uploadPath: 'balance_pics', dataBase64: dataUrl(png) }
  const [left, kept] = [await visitor.post('/api/file/upload-base64-img', demo), await visitor.post('/api/file/upload-base64-img', demo)]
  // Leaves a file on the disk without a record, which the clearing should remove while it keeps
  // the visitor's other one.
  await db.delete(storedFile).where(eq(storedFile.fileName, left.data.fileName))
  const others = stored(admin.companyId)

  await clearFiles(db, services)
  expect(readdirSync(arriving())).toEqual([young.id])
  await young.discard()
  // The bytes counted for the upload that never ended have been given back.
  expect(await used()).toBe(before)
  expect(readdirSync(join(server.settings.dataDir, 'files', String(demoCompanyId)))).toEqual([kept.data.fileName])
  expect(stored(admin.companyId)).toBe(others)
})

it('counts the files of visitors, who share one user, by their address', async () => {
  const usual = { ...server.settings }
  const visit = async (address: string) => {
    const visitor = await server.visitor()
    await visitor.post('/api/user-login/loginByDemo')
    visitor.headers['x-forwarded-for'] = address
    const file = { companyId: demoCompanyId, uploadPath: 'balance_pics', dataBase64: dataUrl(png) }
    // Narrowed after the login and for this one upload, so the limit touches nothing else.
    Object.assign(server.settings, { uploadsPerHour: 1, testCode: undefined })
    const { status } = await visitor.post('/api/file/upload-base64-img', file)
    Object.assign(server.settings, usual)
    return status
  }
  // The visits run in turn, which they must, as they change the same settings. The second from one
  // address is refused, while a new address begins its own count.
  expect([await visit('10.0.0.1'), await visit('10.0.0.1'), await visit('10.0.0.2')]).toEqual([200, 400, 200])
})
