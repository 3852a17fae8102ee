/*
 * Tests how partners, projects and departments are given to members who look after them, and how
 * they are taken back. One table describes the three kinds, and the same two tests run for each of
 * them. Giving names one member and a list of record ids; taking back sends a map from members to
 * ids, with the company in the address. What came of it is read from two lists, one by record and
 * one by pair of record and member. A last test covers the time filter, which is tried on projects
 * alone.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { ConfigCode } from '../books/config/documents'
import { startTestServer, type TestMember, type TestServer } from '../testing'

/**
 * Shared by all tests here; they keep apart by making new companies.
 */
let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

/**
 * Field names differ from kind to kind, so rows are left open and read by computed keys.
 */
type Row = Record<string, unknown>

interface Kind {
  /**
   * A prefix to which distribute-save and the like are joined directly, so it has to end with its
   * own dash or slash.
   */
  path: string
  right: string
  create: string
  /**
   * The field that holds the id in a created record and in the lists. With an s behind it, it is
   * also the field for several ids when giving.
   */
  key: string
  name: string
  config: ConfigCode
  /**
   * Finds the members who have one record in the answer of distribute-query, whose shape depends
   * on the kind.
   */
  managersIn(answer: Row, id: number): unknown
}

/**
 * Gives undefined if the record isn't listed at all, which differs from the empty list of a record
 * that nobody has.
 */
const listedWith = (key: string) => (answer: Row, id: number) => (answer.data as Row[]).find((row) => row[key] === id)?.nodbBelongToUserIds

const kinds: Kind[] = [
  {
    path: '/api/partner/crm-',
    right: '7011',
    create: '/api/partner/create',
    key: 'dmPartnerId',
    name: 'partnerName',
    config: 'ccc_partner_jsons',
    managersIn: listedWith('dmPartnerId'),
  },
  {
    path: '/api/project/pm-',
    right: '8011',
    create: '/api/project/create',
    key: 'dmProjectId',
    name: 'projectName',
    config: 'ccc_project_jsons',
    managersIn: listedWith('dmProjectId'),
  },
  {
    path: '/api/dept-manage/',
    right: '8032',
    create: '/api/dept/create',
    key: 'dmDeptId',
    name: 'deptName',
    config: 'ccc_dept_jsons',
    // Departments answer with a map by id beside their list, so the members are looked up there
    // instead of in a row.
    managersIn: ({ deptIdUserIdsMap }, id) => (deptIdUserIdsMap as Row)[id],
  },
]

describe.each(kinds)('$path', ({ path, right, create, key, name, config, managersIn }) => {
  /** As the app sends it: the company stands in the address, the body is all ids. */
  async function takeBack({ headers, companyId }: TestMember, idsByUser: unknown, address = `companyId=${companyId}`) {
    const asJson = { ...headers, 'content-type': 'application/json' }
    // A test can pass another address to name a foreign company, or an empty one to name none.
    const url = `${path}un-distribute-save?${address}`
    const { statusCode, body } = await server.app.inject({ method: 'POST', url, headers: asJson, payload: JSON.stringify(idsByUser) })
    return `${statusCode} ${JSON.parse(body).msg}`
  }

  it('gives records to members, beside those who have them, and takes them back one by one', async () => {
    const admin = await server.newCompany()
    const clerk = await server.newMember(admin.companyId, [right])
    const made = async (title: string) => (await admin.ok(create, { [name]: title }))[key]
    const [one, two, three] = [await made('一'), await made('二'), await made('三')]
    // join makes one text of the ids, such as '4,5', which is the form that distribute-save takes.
    const give = (userId: number, ...ids: number[]) => admin.refused(`${path}distribute-save`, { userId, [`${key}s`]: ids.join() })
    const pairs = async (filter = {}) =>
      (await clerk.ok<{ data: Row[] }>(`${path}un-distribute-query`, filter)).data.map((row) => [row[name], row.belongtoUserId])

    // The three requests overlap and the clerk gets the first record twice. Still, no pair may
    // arise twice, which the exact list of four pairs below proves.
    expect(await Promise.all([give(admin.userId, one, two), give(clerk.userId, two, one), give(clerk.userId, one)])).toEqual([
      '200 ',
      '200 ',
      '200 ',
    ])
    const both = [admin.userId, clerk.userId]
    const listed = await clerk.ok<Row>(`${path}distribute-query`)
    // The third record was given to nobody and must be listed with an empty list.
    expect([one, two, three].map((id) => managersIn(listed, id))).toEqual([both, both, []])
    const all = ['一', '二'].flatMap((title) => both.map((userId) => [title, userId]))
    expect((await pairs()).sort()).toEqual(all)
    expect(await pairs({ [name]: '二', userId: clerk.userId })).toEqual([['二', clerk.userId]])
    // Of four pairs, skipping three leaves one, although two are asked for.
    expect(await pairs({ startLimit: 3, countLimit: 2 })).toHaveLength(1)

    // One request takes three of the four pairs, from two members. What the clerk keeps shows that
    // a record is taken from the named member and not from everyone.
    expect(await takeBack(clerk, { [admin.userId]: [one, two], [clerk.userId]: [two] })).toBe('200 ')
    expect(await pairs()).toEqual([['一', clerk.userId]])
  })

  it('refuses what is not the company’s, and a body that is no list of records by member', async () => {
    const [admin, other] = [await server.newCompany(), await server.newCompany()]
    const { [key]: own } = await admin.ok(create, { [name]: '一' })
    const { [key]: foreign } = await other.ok(create, { [name]: '二' })
    const give = (userId: number, ids: unknown) => admin.refused(`${path}distribute-save`, { userId, [`${key}s`]: ids })
    expect(await give(other.userId, own)).toBe('400 所选的人员已不是公司成员，请重新选择')
    // One foreign id is enough to refuse the list, even beside a valid one.
    expect(await give(admin.userId, `${own},${foreign}`)).toMatch(/^400 该.+不存在，或者您不能查看$/)
    expect(await give(admin.userId, '')).toBe('400 请至少勾选一条记录进行分配')
    // Gives the other company a pair of its own, so that the attempts below have something they
    // could wrongly remove.
    await other.ok(`${path}distribute-save`, { userId: other.userId, [`${key}s`]: foreign })

    const mine = { [admin.userId]: [own] }
    expect(await takeBack(admin, { [other.userId]: [foreign] })).toMatch(/^400 该.+不存在，或者您不能查看$/)
    expect(await takeBack(admin, mine, `companyId=${other.companyId}`)).toBe('403 您不是这家公司的成员')
    // A companyId within the body doesn't count as the company; without one in the address the
    // request is refused.
    expect(await takeBack(admin, { companyId: admin.companyId, ...mine }, '')).toBe('403 您不是这家公司的成员')
    // Wrong in shape, each in its own way: lists instead of a map, a key that is no number, ids
    // that are objects or words, and bodies that aren't objects. Each must be answered with a
    // readable 400 and not with a failure.
    for (const body of [[], [[admin.userId, [own]]], { x: [own] }, { [admin.userId]: [{ id: own }] }, { [admin.userId]: ['x'] }, 7, null])
      expect([body, await takeBack(admin, body)]).toEqual([body, expect.stringMatching(/^400 \p{Script=Han}/u)])
    // The other company's pair has outlasted the attempts.
    expect((await other.ok<{ data: Row[] }>(`${path}un-distribute-query`)).data).toHaveLength(1)

    // With edit_self set, a clerk who has the right for the page is still held to records that he
    // or his group added.
    await admin.configure(config, { edit_self: 1 })
    const clerk = await server.newMember(admin.companyId, [right, '9023', '9025', '9027'])
    expect(await takeBack(clerk, mine)).toBe('403 只能修改自己或同组成员添加的记录')
    // Nor is he offered them, but his own.
    const his = (await clerk.ok(create, { [name]: '三' }))[key]
    await clerk.ok(`${path}distribute-save`, { userId: clerk.userId, [`${key}s`]: his })
    for (const list of ['distribute', 'un-distribute']) {
      const { deptList, data } = await clerk.ok<{ data: Row[]; deptList?: { data: Row[] } }>(`${path}${list}-query`)
      // The answer for departments may carry its rows in deptList, so that is looked at first.
      expect([list, (deptList?.data ?? data).map((row) => row[key])]).toEqual([list, [his]])
    }
    // A member without rights is refused for lack of the right, before it matters whose record it
    // is.
    expect(await takeBack(await server.newMember(admin.companyId), mine)).toBe('403 您没有这项操作的权限')
  })
})

it('finds the projects of a time, finished and stopped ones included', async () => {
  const { ok, userId } = await server.newCompany()
  const make = (projectName: string, beginRq: string, endRq: string) => ok('/api/project/pm-create', { projectName, beginRq, endRq })
  await make('春', '2026-02-01', '2026-04-30')
  // No end date: this project goes on, so a period that begins later than its start still has to
  // find it.
  await make('秋', '2026-08-01', '')
  const all = (await ok<{ data: Row[] }>('/api/project/pm-distribute-query')).data
  const { dmProjectId } = all.find(({ projectName }) => projectName === '春')!
  // The update takes a whole project, so a listed row supplies the fields that aren't set here.
  // Afterwards the spring project is both finished and unavailable.
  await ok('/api/project/pm-update', {
    ...all[0],
    dmProjectId,
    projectName: '春',
    endRq: '2026-04-30',
    projectFinishDate: 1,
    isAvailable: 0,
  })
  // The second list shows pairs, so both projects need a member before they can appear in it.
  await ok('/api/project/pm-distribute-save', { userId, dmProjectIds: all.map((row) => row.dmProjectId).join() })
  for (const list of ['distribute', 'un-distribute']) {
    const found = async (filter: object) =>
      (await ok<{ data: Row[] }>(`/api/project/pm-${list}-query`, filter)).data.map(({ projectName }) => projectName).sort()
    expect(await found({})).toEqual(['春', '秋'])
    // The spring project ended on 30 April, a day before the period begins. The autumn one starts
    // within it.
    expect(await found({ beginRq: '2026-05-01', endRq: '2026-12-31' })).toEqual(['秋'])
  }
})
