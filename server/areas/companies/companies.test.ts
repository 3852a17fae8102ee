/*
 * Exercises membership, invitations and roles through the endpoints of a running test server, and
 * touches the database directly only to stage a race or to shift time. One server serves all
 * tests, while each test gets a new company whose founder is admin, so lists start out with that
 * one member. Calls go through ok, which yields the answer's data, or refused, which yields status
 * and message as one string; a success reads '200 ' there, which lets races compare winners and
 * losers alike.
 */
import { setTimeout } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { CompanyRole, CompanyUser, RolesAndRights } from '@/api/companies'
import type { DmUser } from '@/api/masterData'
import type { CompanyInvite } from '@/api/session'
import { closeInvite, inviteOf } from '../../books/people/invites'
import { demoCompanyId } from '../../books/people/users'
import { companyMember } from '../../db/companies'
import { demoInviteCode } from '../../db/demo/members'
import { startTestServer, type TestMember, type TestServer } from '../../testing'

let server: TestServer
let admin: TestMember
beforeAll(async () => {
  server = await startTestServer()
})
// Created anew for each test, so counts such as toHaveLength(1) and positions in the member list
// hold whatever ran before.
beforeEach(async () => {
  admin = await server.newCompany()
})
afterAll(() => server.stop())

/**
 * The two methods the case tables need, so that members, plain users and visitors can all be the
 * caller.
 */
type Caller = Pick<TestMember, 'ok' | 'refused'>

const members = () => admin.ok<CompanyUser[]>('/api/user/list')
const invites = () => admin.ok<CompanyInvite[]>('/api/user/invite-list')
/**
 * Fetched on each call, because refreshing replaces the code.
 */
const inviteCode = async () => (await admin.ok<{ inviteCode: string }>('/api/company/get-by-id')).inviteCode

/** Asks for entry; resolves to the application's id. */
async function apply(caller: Caller, code?: string) {
  await caller.ok('/api/user-self/create-company-invite', { inviteCode: code ?? (await inviteCode()), inviteSm: '我是小明' })
  // The first entry is the new application, as the tests that call this have no other invitation
  // in their company.
  return (await invites())[0].inviteId
}

/**
 * Fields given by the caller come last and win: passing inviteType 'login_account' replaces
 * 'user_mobile', while role 7 and the alias stay.
 */
const invitation = (fields: object) => ({ inviteType: 'user_mobile', roleId: 7, userAlias: '门店小明', inviteSm: '欢迎加入', ...fields })
const makeAdmin = (userId: number, isAdmin = 1) => admin.ok('/api/user/change-company-user-role', { userId, isAdmin })
/**
 * The result is an object with roleId, ready to be spread into later request bodies.
 */
const newRole = (roleName = '店长') => admin.ok<{ roleId: number }>('/api/role/create-role', { roleName, roleId: '' })

describe('becoming a member', () => {
  it('by an application, which is accepted with a role and an alias', async () => {
    const applicant = await server.newUser()
    const inviteId = await apply(applicant)
    // isAllow is 0 as long as nobody has answered.
    expect(await invites()).toMatchObject([{ inviteId, isAllow: 0, inviteCode: await inviteCode(), inviteSm: '我是小明' }])

    await admin.ok('/api/user/invite-allow-refuse', { inviteId, isAllow: 1, roleId: 3, userAlias: '出纳小明' })
    // Index 0 is the founder, so the newcomer is at index 1.
    expect((await members())[1]).toMatchObject({ userId: applicant.userId, roleName: '出纳', userAlias: '出纳小明', isAdmin: 0 })
    expect((await invites())[0].allowSm).toMatch(/^\d{4}-.* 小明 同意了申请$/)
  })

  it('by an invitation, which brings the role and the alias along', async () => {
    const guest = await server.newUser('小红')
    // The same guest is looked up twice, by user number here and by mobile number below; both must
    // give the same name.
    const byNumber = { inviteType: 'login_account', inviteCode: guest.userId }
    expect(await admin.ok('/api/user/send-invite-user-step1-check-mobile', byNumber)).toBe('小红')
    expect(await admin.ok('/api/user/send-invite-user-step1-check-mobile', invitation({ inviteCode: guest.mobile }))).toBe('小红')
    await admin.ok('/api/user/send-invite-user-step2-save', invitation(byNumber))

    const [{ inviteId, inviteCode }] = await guest.ok<CompanyInvite[]>('/api/user-self/get-company-invite-list')
    expect(inviteCode).toBe('')
    // The body says company 1 instead of admin.companyId, yet the membership is expected in
    // admin's company: inviteId decides.
    await guest.ok('/api/user-self/invite-allow-refuse', { companyId: 1, inviteId, isAllow: 1 })
    expect((await members())[1]).toMatchObject({ userId: guest.userId, roleId: 7, userAlias: '门店小明' })
  })

  it('happens by no invitation to or from who was removed since, nor by one of who may invite no more', async () => {
    // Sends the invitation now and returns a function that tries to accept it later, so that
    // removals and role changes can happen in between.
    const invite = async (by: Caller, guest: TestMember | Awaited<ReturnType<typeof server.newUser>>) => {
      await by.ok('/api/user/send-invite-user-step2-save', invitation({ inviteCode: guest.mobile }))
      const [{ inviteId }] = await guest.ok<CompanyInvite[]>('/api/user-self/get-company-invite-list')
      return () => guest.refused('/api/user-self/invite-allow-refuse', { inviteId, isAllow: 1 })
    }
    const remove = ({ userId }: TestMember) => admin.ok('/api/user/remove-company-user', { userId })
    // Right 9011 is what lets these two send invitations.
    const [one, other] = [await server.newMember(admin.companyId, ['9011']), await server.newMember(admin.companyId, ['9011'])]
    const byRemoved = await invite(one, await server.newUser())
    const byFormerInviter = await invite(other, await server.newUser())
    // A current member cannot be invited, so this one leaves first, is invited while away, and
    // then returns by recovery with the invitation still unanswered.
    await one.ok('/api/user-self/exit-company')
    const toRemoved = await invite(admin, one)
    await one.ok('/api/user-self/recover-company')

    await remove(one)
    // Role 0 takes away the right to invite but keeps the membership, so this inviter's invitation
    // is turned down in other words than those closed by a removal.
    await admin.ok('/api/user/change-company-user-role', { userId: other.userId, roleId: 0 })
    const closed = '400 这条记录已经处理过了'
    expect([await byRemoved(), await toRemoved(), await byFormerInviter()]).toEqual([
      closed,
      closed,
      '400 邀请已失效，请联系管理员重新邀请',
    ])
  })

  it('is refused in words, and nothing changes', async () => {
    const [guest, stranger] = [await server.newUser(), await server.newUser()]
    const member = await server.newMember(admin.companyId)
    // Read before the refresh, so that it is out of date in the first case below.
    const oldCode = await inviteCode()
    await admin.ok('/api/user/refresh-company-invite-code')
    // Leaves one application open; the cases about a pending entry and about deciding on it depend
    // on this.
    const inviteId = await apply(guest)
    const other = await server.newCompany()
    // A role that exists, but in another company; using it must give the same answer as a role
    // that does not exist.
    const { roleId: foreignRole } = await other.ok<{ roleId: number }>('/api/role/create-role', { roleName: '别家' })
    const visitor = await server.visitor()
    await visitor.post('/api/user-login/loginByDemo')
    // Taken after all preparation, so that any difference at the end comes from the refused calls.
    const before = [await members(), await invites()]

    const send = '/api/user/send-invite-user-step2-save'
    // Cases without a caller run as admin. Of the two bad user numbers, the one with 14 digits
    // fails the nine-digit pattern in findUser, and 18 lies within the demonstration range that
    // ends at 1000; both read as unknown.
    const cases: [path: string, fields: object, answer: string, caller?: Caller][] = [
      ['/api/user-self/create-company-invite', { inviteCode: oldCode }, '400 邀请码不正确', stranger],
      ['/api/user-self/create-company-invite', { inviteCode: await inviteCode() }, '400 已有一条等待处理的邀请或申请', guest],
      ['/api/user-self/create-company-invite', { inviteCode: await inviteCode() }, '400 您已经是这家公司的成员'],
      ['/api/user-self/create-company-invite', { inviteCode: demoInviteCode }, '400 演示公司不接受新成员', stranger],
      [
        '/api/user/send-invite-user-step1-check-mobile',
        invitation({ companyId: demoCompanyId, inviteCode: guest.mobile }),
        '400 演示公司不接受新成员',
        visitor,
      ],
      [send, invitation({ inviteCode: '13912345678' }), '400 这个手机号还没有注册，请核对后再试'],
      [send, invitation({ inviteType: 'login_account', inviteCode: '99999999999999' }), '400 没有这个用户编号，请核对后再试'],
      [send, invitation({ inviteType: 'login_account', inviteCode: 18 }), '400 没有这个用户编号，请核对后再试'],
      [send, invitation({ inviteCode: guest.mobile }), '400 已有一条等待处理的邀请或申请'],
      [send, invitation({ inviteCode: admin.mobile }), '400 您已经是这家公司的成员'],
      [send, invitation({ inviteCode: member.mobile }), '400 对方已经是公司的成员'],
      [send, invitation({ inviteCode: stranger.mobile, roleId: foreignRole }), '400 角色不存在'],
      ['/api/user/invite-allow-refuse', { inviteId, isAllow: 1, roleId: foreignRole }, '400 角色不存在'],
      ['/api/user/invite-allow-refuse', { inviteId, isAllow: 1 }, '403 您不是这家公司的成员', other],
      ['/api/user/invite-allow-refuse', { inviteId, isAllow: 1 }, '403 您不是这家公司的成员', guest],
      ['/api/user/revoke-invite-apply', { inviteId }, '400 没有这条邀请'],
    ]
    // The path is compared along with the answer so that a failure shows which case it was.
    for (const [path, fields, answer, caller = admin] of cases) expect([path, await caller.refused(path, fields)]).toEqual([path, answer])
    expect([await members(), await invites()]).toEqual(before)
  })

  it('happens once when two administrators accept at the same time', async () => {
    const second = await server.newMember(admin.companyId)
    // Both callers must be administrators, otherwise the loser could fail for lack of rights
    // instead of for being late.
    await makeAdmin(second.userId)
    const applicant = await server.newUser()
    const inviteId = await apply(applicant)
    // Both requests are in flight together, and each carries its own alias: 第1位 for index 0, 第2位
    // for index 1.
    const answers = await Promise.all(
      [admin, second].map((caller, index) =>
        caller.refused('/api/user/invite-allow-refuse', { inviteId, isAllow: 1, roleId: 3, userAlias: `第${index + 1}位` }),
      ),
    )
    // The successful call reads '200 '. If it is at index 1, the one new member must be called
    // 第2位, which proves that the losing call wrote nothing.
    const winner = answers.indexOf('200 ')
    expect(answers.toSorted()).toEqual(['200 ', '400 这条记录已经处理过了'])
    expect((await members()).filter(({ userId }) => userId === applicant.userId)).toMatchObject([{ userAlias: `第${winner + 1}位` }])
  })

  it('ends with the user, even if the account is deleted at the same time', async () => {
    const applicant = await server.newUser()
    const inviteId = await apply(applicant)
    // Holds the acceptance uncommitted while the applicant deletes the account, so the deletion
    // meets a membership that is about to appear.
    const deletion = await server.db.transaction(async (tx) => {
      await closeInvite(tx, (await inviteOf(tx, inviteId))!, admin.userId, '同意了申请', { roleId: 0, userAlias: '' })
      // Not awaited here: the deletion may have to wait for this transaction, and awaiting it
      // inside could block both.
      const answer = applicant.refused('/app/userself/userSelfDelete')
      // Gives the deletion time to reach the database before the commit.
      await setTimeout(300)
      // Wrapped in an object because an async function that returns a bare promise waits for it,
      // which would hold back the commit until the deletion had answered.
      return { answer }
    })
    expect(await deletion.answer).toBe('200 ')
    // Only the founder is left, so the deletion also ended the membership accepted in the
    // meantime.
    expect(await members()).toHaveLength(1)
  })

  it('is impossible while the company has no administrator', async () => {
    const [guest, former] = [await server.newUser(), await server.newMember(admin.companyId)]
    await admin.ok('/api/user/send-invite-user-step2-save', invitation({ inviteCode: guest.mobile }))
    const [{ inviteId }] = await invites()
    // The other member goes first: a sole administrator is refused while others remain, as a later
    // test shows.
    await former.ok('/api/user-self/exit-company')
    await admin.ok('/api/user-self/exit-company')

    const accept = { inviteId, isAllow: 1 }
    expect(await guest.refused('/api/user-self/invite-allow-refuse', accept)).toBe('400 这家公司已没有管理员，不能加入')
    expect(await former.refused('/api/user-self/recover-company')).toBe('400 这家公司已没有管理员，请先由原管理员恢复')
    // Once the administrator is back, the very same invitation and recovery succeed.
    await admin.ok('/api/user-self/recover-company')
    await guest.ok('/api/user-self/invite-allow-refuse', accept)
    await former.ok('/api/user-self/recover-company')
    // Founder, guest and returned member.
    expect(await members()).toHaveLength(3)
  })
})

describe('members', () => {
  const lastOne = '400 公司至少要有一位管理员，请先指定其他管理员'

  it('get settings, and keep what a change leaves out', async () => {
    const { userId } = await server.newMember(admin.companyId)
    const change = (fields: object) => admin.ok('/api/user/change-company-user-role', { userId, ...fields })
    await change({ roleId: 3, isAdmin: 0, userAlias: '阿红', isAllowReceiveWxMsg: '{"balance":"1","shouldInc":0}' })
    // Sends only the flag; role 3 and the alias from the call before must survive.
    await change({ isAdmin: 1 })
    const [, member] = await members()
    expect(member).toMatchObject({ roleId: 3, userAlias: '阿红', isAdmin: 1, loginAccount: String(userId), isAvalible: 1, employeeId: 0 })
    // Values come back as strings and a missing switch is filled in: shouldInc 0 becomes '0' and
    // the absent shouldPay becomes '0'. The key is spelled differently in requests and answers.
    expect(JSON.parse(member.isAllowReceiveWxmsg)).toEqual({ balance: '1', shouldInc: '0', shouldPay: '0' })
  })

  it('always have an administrator', async () => {
    const { userId } = admin
    const other = await server.newMember(admin.companyId)
    expect(await admin.refused('/api/user/change-company-user-role', { userId, isAdmin: 0 })).toBe(lastOne)
    expect(await admin.refused('/api/user/remove-company-user', { userId })).toBe(lastOne)
    expect(await admin.refused('/api/user-self/exit-company')).toContain('唯一的管理员')

    await makeAdmin(other.userId)
    // Two administrators remove each other at once. Were both to succeed, nobody would be left;
    // instead the slower one is no longer a member when its turn comes and gets the 403.
    const answers = await Promise.all([
      admin.refused('/api/user/remove-company-user', { userId: other.userId }),
      other.refused('/api/user/remove-company-user', { userId }),
    ])
    expect(answers.toSorted()).toEqual(['200 ', '403 您不是这家公司的成员'])
  })

  it('without the flag neither make administrators nor remove them', async () => {
    // Right 9011 covers managing members, so what is refused here depends on the administrator
    // flag alone.
    const clerk = await server.newMember(admin.companyId, ['9011'])
    const change = { userId: clerk.userId, isAdmin: 1 }
    expect(await clerk.refused('/api/user/change-company-user-role', change)).toBe('403 只有管理员可以指定或取消管理员')
    expect(await clerk.refused('/api/user/remove-company-user', { userId: admin.userId })).toBe('403 只有管理员可以删除管理员')
  })

  it('who are removed are out at once and for good; who removes the own account can come back', async () => {
    // Right 3011 would open the account list, so the 403 below comes from the lost membership and
    // not from a missing right.
    const [removed, manager] = [await server.newMember(admin.companyId, ['3011']), await server.newMember(admin.companyId, ['9011'])]
    await admin.ok('/api/user/remove-company-user', { userId: removed.userId })
    // Removing oneself through the administrators' endpoint counts as leaving, which is why
    // recovery works further down.
    await manager.ok('/api/user/remove-company-user', { userId: manager.userId })
    expect(await members()).toHaveLength(1)
    // What they did still says who it was.
    const people = await admin.ok<DmUser[]>('/app/dm/getUsersByCompanyId')
    const { userName, isFormer } = people.find(({ userId }) => userId === removed.userId)!
    expect([userName, isFormer]).toEqual(['小红', true])
    expect(await removed.refused('/api/account/list-account-ye')).toBe('403 您不是这家公司的成员')
    expect(await removed.refused('/api/user-self/recover-company')).toBe('400 这家公司不能恢复')
    await manager.ok('/api/user-self/recover-company')

    await manager.ok('/api/user-self/exit-company')
    // The manager has already left; removing them now still withdraws the way back.
    await admin.ok('/api/user/remove-company-user', { userId: manager.userId })
    expect(await manager.refused('/api/user-self/recover-company')).toBe('400 这家公司不能恢复')
  })
})

it('founds no company where none is wanted', async () => {
  const newcomer = await server.newUser()
  server.settings.newCompanies = false
  const answer = await newcomer.refused('/api/company/create', { companyName: '小店', companyDomain: '零售' })
  // Restored before the expectation, because the server is shared: a failing expect would
  // otherwise leave it refusing companies to all later tests.
  server.settings.newCompanies = true
  expect(answer).toBe('400 这里不能创建新公司，请向同事要邀请码，申请加入已有公司')
})

it('takes back by itself who has left within the day, once; later an administrator is asked', async () => {
  const member = await server.newMember(admin.companyId, ['3011'])
  const leave = () => member.ok('/api/user-self/exit-company')
  const comeBack = async () => (await member.ok<{ isIn: boolean }>('/api/user-self/recover-company')).isIn
  // Moves the deadline of every membership in the database back by a day instead of waiting; rows
  // without a deadline stay null.
  const letADayPass = () => server.db.update(companyMember).set({ returnEnd: sql`${companyMember.returnEnd} - interval '1 day'` })
  await leave()
  expect(await comeBack()).toBe(true)
  await letADayPass()
  await leave()
  // The second exit does not renew the deadline set by the first, so the return becomes an
  // application and isIn is false.
  expect(await comeBack()).toBe(false)
  expect(await member.refused('/api/account/list-account-ye')).toBe('403 您不是这家公司的成员')
  // That application is still open, so asking again is refused as a duplicate.
  expect(await member.refused('/api/user-self/recover-company')).toBe('400 已有一条等待处理的邀请或申请')

  const [{ inviteId }] = await invites()
  await admin.ok('/api/user/invite-allow-refuse', { inviteId, isAllow: 1, roleId: 3 })
  await leave()
  // Acceptance by an administrator starts afresh: the next exit can again be undone at once.
  expect(await comeBack()).toBe(true)

  await admin.ok('/api/user/remove-company-user', { userId: member.userId })
  await admin.ok('/api/user-self/exit-company')
  await letADayPass()
  expect(await member.refused('/api/user-self/recover-company')).toBe('400 这家公司不能恢复')
  // The last administrator may return even after the day is over, which keeps a company without
  // administrators recoverable.
  expect(await admin.ok('/api/user-self/recover-company')).toEqual({ isIn: true })
})

describe('roles', () => {
  const rights = async (roleId: number) =>
    (await admin.ok<{ rightId: number }[]>('/api/role/get-rights-by-role-id', { roleId })).map(({ rightId }) => rightId)

  it('come with every right that they can hold, the shared ones first', async () => {
    await newRole()
    const { roles, rightTypes, rightsList = [] } = await admin.ok<RolesAndRights>('/api/role/get-role-rights')
    // Seven shared roles carry company 0 and precede the company's own.
    expect(roles.map(({ companyId }) => companyId)).toEqual([0, 0, 0, 0, 0, 0, 0, admin.companyId])
    expect(roles.at(-1)).toMatchObject({ roleName: '店长', lastupdateUserid: admin.userId } satisfies Partial<CompanyRole>)
    // Equal sets mean that no right has an unlisted type and no listed type is without rights.
    expect(new Set(rightsList.map(({ rightTypeName }) => rightTypeName))).toEqual(new Set(rightTypes))
    expect(await rights(7)).toEqual([8531])
  })

  it('grant a right until it is switched off: the next request is refused', async () => {
    // A role of the company's own is needed, as shared ones cannot be changed.
    const { roleId } = await newRole()
    const member = await server.newMember(admin.companyId)
    await admin.ok('/api/user/change-company-user-role', { userId: member.userId, roleId })
    const attempt = () => member.refused('/api/partner/list-for-setting')
    const turn = (status: 0 | 1) => admin.ok('/api/role/change-role-right-status', { roleId, rightId: 9023, status })

    expect(await attempt()).toBe('403 您没有这项操作的权限')
    await turn(1)
    // The member's session is the same throughout, so the change must take effect without a new
    // login.
    expect([await attempt(), await rights(roleId)]).toEqual(['200 ', [9023]])
    await turn(0)
    expect([await attempt(), await rights(roleId)]).toEqual(['403 您没有这项操作的权限', []])
  })

  it('stay as they are while they are shared, in use or of another company', async () => {
    // One role will be held by a member and the other only promised in an open invitation; either
    // is enough to block removal.
    const [held, promised] = [await newRole(), await newRole()]
    const [{ userId }, guest] = [await server.newMember(admin.companyId), await server.newUser()]
    await admin.ok('/api/user/change-company-user-role', { userId, ...held })
    await admin.ok('/api/user/send-invite-user-step2-save', invitation({ inviteCode: guest.mobile, ...promised }))
    const other = await server.newCompany()

    // Role 3 is a shared one. For another company, an existing role reads as nonexistent, so the
    // answer does not reveal it.
    const cases: [action: string, fields: object, answer: string, caller?: Caller][] = [
      ['remove-role', held, '400 还有成员使用该角色，请先为他们更换角色'],
      ['remove-role', promised, '400 还有等待答复的邀请使用该角色，请先撤回邀请'],
      ['remove-role', { roleId: 3 }, '400 平台默认的角色不能修改或删除'],
      ['update-role', { roleId: 3, roleName: '新名' }, '400 平台默认的角色不能修改或删除'],
      ['change-role-right-status', { roleId: 3, rightId: 9011, status: 1 }, '400 平台默认的角色不能修改或删除'],
      ['change-role-right-status', { ...held, rightId: 1234, status: 1 }, '400 没有这项权限'],
      ['create-role', { roleName: ' ' }, '400 角色名称不能为空'],
      ['remove-role', held, '400 角色不存在', other],
      ['get-rights-by-role-id', held, '400 角色不存在', other],
    ]
    for (const [action, fields, answer, caller = admin] of cases)
      expect([action, await caller.refused(`/api/role/${action}`, fields)]).toEqual([action, answer])

    // Removing the member frees the role; the second removal then finds nothing.
    await admin.ok('/api/user/remove-company-user', { userId })
    await admin.ok('/api/role/remove-role', held)
    expect(await admin.refused('/api/role/remove-role', held)).toBe('400 角色不存在')
  })
})
