/*
 * Calls the work log endpoints on a started test server as members with different rights, and
 * checks who may read, change or comment on a log. Both tests share the server, but each begins
 * with a new company, so their logs don't mix. Within a test the steps build on one another: logs
 * written early are what later lists and refusals are about, and plans shows both which are
 * visible and in what order.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { PagedResult } from '@/api/kit'
import type { WorkLog, WorkLogComment, WorkLogRight } from '@/api/workLogs'
import { startTestServer, type TestMember, type TestServer } from '../testing'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const path = (name: string) => `/api/work-log/${name}`
const week = { beginRq: '2026-03-02', endRq: '2026-03-08', workPlan: '盘点\n打扫', workLog: '', isOpen: 0, workPics: '' }

const read = (member: Pick<TestMember, 'ok'>, query: object = {}) =>
  member.ok<{ workLogData: PagedResult<WorkLog>; WorkLogCommentMap: Record<string, WorkLogComment[]> }>(path('query'), query)
const plans = async (member: Pick<TestMember, 'ok'>, query: object = {}) =>
  (await read(member, query)).workLogData.data.map(({ workPlan }) => workPlan)

it('shows logs to those who may read them', async () => {
  const admin = await server.newCompany()
  const [writer, manager] = [await server.newMember(admin.companyId, ['8531']), await server.newMember(admin.companyId, ['8532'])]
  await writer.ok(path('create'), week)
  await writer.ok(path('create'), { ...week, workPlan: '公开的', isOpen: 1 })
  await manager.ok(path('create'), { ...week, workPlan: '自己的' })
  expect([await plans(admin), await plans(manager), await plans(writer)]).toEqual([
    ['公开的'],
    ['自己的', '公开的'],
    ['公开的', '盘点\n打扫'],
  ])
  // Here isOpen 1 doesn't ask for open logs: it narrows the list to the manager's own people, so
  // far just the manager. With '0' the list stays wide, and the writer's open log is found.
  expect([await plans(manager, { isOpen: 1 }), await plans(manager, { userId: writer.userId, isOpen: '0' })]).toEqual([
    ['自己的'],
    ['公开的'],
  ])

  const [hidden] = (await read(writer, { workPlanKey: '打扫' })).workLogData.data
  const one = { workLogId: hidden.worklogId }
  // Hidden logs and those of another company get the same answer as unknown ones, so a refusal
  // doesn't tell whether the log exists.
  const unknown = '400 该工作周记不存在，或者您不能查看'
  for (const [name, fields] of [['get-by-id'], ['comment-create', { commentText: '好' }], ['praise-create']] as const)
    expect(await manager.refused(path(name), { ...one, ...fields })).toBe(unknown)

  expect(await writer.refused(path('right-update-by-user-id'), { userId: writer.userId, rightUserIds: [manager.userId] })).toMatch('403')
  const stranger = await server.newCompany()
  const people = (rightUserIds: number[]) => ({ userId: manager.userId, rightUserIds })
  expect(await manager.refused(path('right-update-by-user-id'), people([stranger.userId]))).toMatch('400')
  await manager.ok(path('right-update-by-user-id'), people([writer.userId, manager.userId]))
  expect(await manager.ok(path('right-list-by-self'))).toEqual([{ rightUserId: writer.userId }])
  expect(await plans(manager, { isOpen: 1 })).toEqual(['自己的', '公开的', '盘点\n打扫'])
  // Having been given the writer's logs to read doesn't allow changing or removing them.
  expect(await manager.refused(path('update'), { ...week, ...one })).toMatch('403')
  expect(await manager.refused(path('remove'), one)).toMatch('403')
  expect(await stranger.refused(path('get-by-id'), one)).toBe(unknown)
  const decide = (member: TestMember, id: number) => member.ok(path('right-update-by-user-id'), people([writer.userId, id]))
  // Lists saved at once must replace each other, not merge: [writer, admin] and [writer, manager]
  // leave two rows whichever comes last, where a mixture would have three.
  await Promise.all([decide(admin, admin.userId), decide(manager, manager.userId)])
  expect((await manager.ok<WorkLogRight[]>(path('right-list-by-user-id'), { userId: manager.userId })).length).toBe(2)

  // Who has left can't be ticked off, and keeps nothing from being saved.
  await admin.ok('/api/user/remove-company-user', { userId: writer.userId })
  const kept = await manager.ok<WorkLogRight[]>(path('right-list-by-user-id'), { userId: manager.userId })
  await manager.ok(path('right-update-by-user-id'), people(kept.map(({ rightUserId }) => rightUserId)))
  await manager.ok(path('right-update-by-user-id'), { userId: manager.userId })
  expect(await plans(manager, { isOpen: 1 })).toEqual(['自己的'])
})

it('keeps one like of each reader, and comments in their order', async () => {
  const admin = await server.newCompany()
  expect(await admin.refused(path('create'), { ...week, workPlan: '' })).toBe('400 工作计划与工作日志不能都为空！')
  await admin.ok(path('create'), { ...week, beginRq: week.endRq, endRq: '' })
  const [{ worklogId: workLogId }] = (await read(admin, { beginRq: '2026-03-08', endRq: '2026-03-31' })).workLogData.data
  // The log was sent with an empty end, which becomes its first day, the 8th: a query from the 8th
  // finds it, one from the 9th doesn't.
  expect(await plans(admin, { beginRq: '2026-03-09' })).toEqual([])
  await Promise.all([1, 2, 3].map(() => admin.ok(path('praise-create'), { workLogId })))
  await admin.ok(path('comment-create'), { workLogId, commentText: '第一' })
  await admin.ok(path('comment-create'), { workLogId, commentText: '第二' })
  const { WorkLogCommentMap } = await read(admin)
  // A like is kept as a comment without text: '' gives isPraise 1, '第一' gives 0.
  expect(WorkLogCommentMap[workLogId]).toEqual(
    ['', '第一', '第二'].map((commentText) => ({ userId: admin.userId, commentText, isPraise: Number(!commentText) })),
  )
})
