/*
 * Tests creating, changing, removing, finding and seeing projects through the HTTP interface. One
 * server serves the whole file, but each test starts with a new company and its admin, so lists
 * hold only what that test made. Most checks go through `names`, which returns the project names
 * in the order the server lists them. Managers of a project are put straight into the database.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { PagedResult } from '@/api/kit'
import type { PmProject } from '@/api/projects'
import { projectManager } from '../../db/projects'
import { startTestServer, type TestMember, type TestServer } from '../../testing'

let server: TestServer
let admin: TestMember
beforeAll(async () => {
  server = await startTestServer()
})
// A fresh company also brings fresh settings, so what one test configures does not reach the next.
beforeEach(async () => {
  admin = await server.newCompany()
})
afterAll(() => server.stop())

const path = (name: string) => `/api/project/pm-${name}`
/**
 * Does not sort, so comparisons with its result test the order as well as the contents.
 */
const names = async (filter: object = {}, member = admin) =>
  (await member.ok<PagedResult<PmProject>>(path('query'), filter)).data.map(({ projectName }) => projectName)

it('keeps what the form says, and clears what it leaves empty', async () => {
  const [{ dmId: projectTypeId }] = await admin.ok<{ dmId: number }[]>('/api/project/pm-get-project-types')
  const { dmPartnerId } = await admin.ok('/api/partner/create', { partnerName: '甲方' })
  // Pictures travel as one JSON string and are expected back unchanged, character for character.
  const projectPics = '{"pics":[{"code":"a","name":"a.jpg","remark":"合同"}]}'
  const told = {
    projectTypeId,
    dmPartnerId,
    beginRq: '2026-01-01',
    endRq: '2026-12-31',
    projectJe: 5000.5,
    jeType: '分期',
    projectBzu: '合同',
    projectPics,
  }
  const sent = { ...told, projectName: '装修', saleBuySelf: 2, projectShouldType: 0, requestKey: 'one' }
  const { dmProjectId } = await admin.ok(path('create'), sent)
  // The same `requestKey` sent twice gives the same id back and makes no second project.
  expect(await admin.ok(path('create'), sent)).toEqual({ dmProjectId })
  const found = () => admin.ok<PmProject>(path('get-by-id'), { dmProjectId })
  expect(await found()).toMatchObject({
    ...told,
    partnerName: '甲方',
    saleBuySelf: 2,
    projectShouldType: 0,
    projectFinishDate: 0,
    isAvalible: 1,
    invoiceNeedJe: 5000.5,
  })

  // Keeps the keys of `told` and empties each value, as a form does when the user clears every
  // field.
  const cleared = Object.fromEntries(Object.keys(told).map((key) => [key, '']))
  await admin.ok(path('update'), {
    ...cleared,
    dmProjectId,
    projectName: '装修',
    saleBuySelf: 1,
    projectShouldType: 3,
    projectFinishDate: 1,
    isAvailable: 0,
  })
  // The later keys override the spread: cleared ids and the amount read as 0, while days, texts
  // and pictures read as ''.
  expect(await found()).toMatchObject({ ...cleared, projectTypeId: 0, dmPartnerId: 0, projectJe: 0, projectFinishDate: 1, isAvalible: 0 })
  // The key is emptied so that this change does not repeat the one used for the create, and the
  // refusal comes from the unknown type.
  expect(await admin.refused(path('update'), { ...sent, requestKey: '', dmProjectId, projectTypeId: 99 })).toBe(
    '400 所选的项目分类不存在，请重新选择',
  )
})

it('removes a project only while nothing refers to it', async () => {
  const [used, invoiced, free] = [
    await admin.ok(path('create'), { projectName: '用' }),
    await admin.ok(path('create'), { projectName: '票', projectJe: 100 }),
    await admin.ok(path('create'), { projectName: '空' }),
  ]
  // The answer of a create holds the project's id, so spreading `used` ties this receivable to
  // that project.
  await admin.ok('/api/should-inc-pay/create', { shouldIncPay: 1, ywjyRq: '2026-03-01', shouldJe: '1', ...used })
  const record = { ywType: 'PROJECT', ywId: invoiced.dmProjectId }
  // Of the 100 to be invoiced, 30 is covered, which leaves 70.
  expect(await admin.ok('/api/invoice-relate/create-by-yw', { ...record, rq: '2026-03-01', je: 30 })).toMatchObject({
    invoiceCount: 1,
    notdbInvoiceYe: 70,
  })
  // The other two have no amount and so no invoice balance to find.
  expect(await names({ invoiceYeType: 2 })).toEqual(['票'])
  expect(await admin.refused(path('remove'), used)).toBe('400 该项目已被使用，不能删除，可以停用')
  expect(await admin.refused(path('remove'), invoiced)).toBe('400 该记录已被关联，请先取消关联。')
  // A manager's row alone does not count as use: the project can still be removed.
  await server.db.insert(projectManager).values({ userId: admin.userId, dmProjectId: free.dmProjectId })
  await admin.ok(path('remove'), free)
  // Newest comes first when nothing else is asked, so the second project stands before the first.
  expect(await names()).toEqual(['票', '用'])
})

it('finds projects by what is asked of them, in the order that is asked or configured', async () => {
  const { dmPartnerId } = await admin.ok('/api/partner/create', { partnerName: 'ABC公司' })
  const make = (projectName: string, fields: object) => admin.ok(path('create'), { projectName, ...fields })
  await make('丙', { beginRq: '2026-01-01', endRq: '2026-03-31', saleBuySelf: 2, projectShouldType: 0 })
  await make('甲', { beginRq: '2026-03-01', dmPartnerId })
  await make('乙', { endRq: '2025-12-31' })
  const over = await make('完', {})
  // The create takes neither flag, so a finished or stopped project needs an update after it. The
  // name goes along because the form requires it.
  await admin.ok(path('update'), { ...over, projectName: '完', projectFinishDate: 1, isAvailable: 1 })
  const stopped = await make('停', {})
  await admin.ok(path('update'), { ...stopped, projectName: '停', projectFinishDate: 0, isAvailable: 0 })
  await admin.configure('ccc_project_jsons', { def_is_from_crm: '0' })
  // Made through the other endpoint after the setting is changed. It is missing from every result
  // below, even those that lift the filters.
  await admin.ok('/api/project/create', { projectName: '不管' })

  const newest = { orderByAscDesc: 'qqquery_table_aliasqq.dm_project_id desc' }
  // Stopped and finished projects stay out until '' lifts the filter or the flag is asked for.
  // Days match by overlap: February falls within 丙, which runs from January to March, while 甲
  // starts in March and 乙 ended in 2025. An open end has no limit, so 甲 still matches from January
  // on. Partner names match in part and in either case.
  const cases: [filter: object, found: string][] = [
    [newest, '乙甲丙'],
    [{ orderByAscDesc: 'qqquery_table_aliasqq.dm_project_id asc' }, '丙甲乙'],
    [{ ...newest, isAvailable: '' }, '停乙甲丙'],
    [{ isAvailable: 0 }, '停'],
    [{ ...newest, projectFinishDate: '' }, '完乙甲丙'],
    [{ projectFinishDate: 1 }, '完'],
    [{ ...newest, beginRq: '2026-02-01', endRq: '2026-02-28' }, '丙'],
    [{ ...newest, beginRq: '2026-01-01' }, '甲丙'],
    [{ projectShouldType: 0 }, '丙'],
    [{ saleBuySelf: 2 }, '丙'],
    [{ partnerName: 'bc' }, '甲'],
    [{ userId: admin.userId }, ''],
  ]
  // The filter stands on both sides so that a failure shows which case it was.
  for (const [filter, found] of cases) expect([filter, (await names(filter)).join('')]).toEqual([filter, found])
  // The configured order applies because this last query asks for none: March, then January, then
  // the one without a first day.
  await admin.configure('ccc_project_jsons', { orderby_inc_1: 't_dm_project.begin_rq', ascdesc_inc_1: 'desc' })
  expect((await names()).join('')).toBe('甲丙乙')
})

it('shows members what is theirs, where the company wants that', async () => {
  const member = (await server.newMember(admin.companyId, ['801301'])) as TestMember
  const manager = (await server.newMember(admin.companyId, ['8011', '9901'])) as TestMember
  const [own, other] = [await admin.ok(path('create'), { projectName: '甲' }), await admin.ok(path('create'), { projectName: '乙' })]
  await server.db.insert(projectManager).values({ userId: member.userId, dmProjectId: own.dmProjectId })
  // Being a manager changes nothing until the company's setting makes it count.
  expect(await names({}, member)).toHaveLength(2)
  await admin.configure('ccc_project_jsons', { belongtouser: '1', edit_self: 1 })
  expect(await names({}, member)).toEqual(['甲'])
  expect(await member.refused(path('detail-get'), other)).toBe('400 该项目不存在，或者您不能查看')
  expect(await member.ok(path('detail-get'), own)).toMatchObject({ project_belongToUserList: [{ userId: member.userId }] })
  // This member manages neither project and still sees both, so the setting does not narrow every
  // set of rights.
  expect(await names({}, manager)).toHaveLength(2)
  // Seeing is not changing: `edit_self` stops him from altering what the admin added.
  expect(await manager.refused(path('update'), { ...other, projectName: '丁' })).toBe('403 只能修改自己或同组成员添加的记录')
  // Managing the project does not stand in for the right to remove it.
  expect(await member.refused(path('remove'), own)).toBe('403 您没有这项操作的权限')
})
