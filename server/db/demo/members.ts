/*
 * Gives the demonstration user colleagues: users, a role of the company's own, memberships and
 * invitations. idOf and employeeIdOf turn a name into its ids, so the lists here and in other demo
 * files can speak of people by name. The employees must have been planted before plantMembers
 * runs, because it only updates their rows to point at the users.
 */
import dayjs from 'dayjs'
import { eq } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { demoCompanyId, demoUserId } from '../../books/people/users'
import { companyInvite, companyMember, role, roleRight } from '../companies'
import { employee } from '../masterData'
import type { Db } from '../db'
import { user } from '../session'
import { timeText } from '../../time'

export const demoInviteCode = '00000018'

/** Nobody can sign in as one of them: no phone has these numbers. Their ids follow that of the demonstration user. */
const people = ['沈知夏', '许清和', '周景行', '苏念一', '叶远航', '何大川', '白露', '宋晚晴', '程小满', '方小禾', '石小山']
export const me = '演示账号'
/**
 * The id comes from the place in people: the first name gets demoUserId + 1. A name must stand in
 * that list, as indexOf gives -1 otherwise and the sum falls back to demoUserId. New names go at
 * the end to keep the other ids.
 */
export const idOf = (name = me) => (name === me ? demoUserId : demoUserId + 1 + people.indexOf(name))

/**
 * Set by hand, so that members can name the role before it is inserted.
 */
const ownRoleId = 101
const ownRole = {
  roleName: '门店店长',
  roleSm: '管理城南店的日常收支、客户和库存',
  codes: [right.accountTypes, right.queryJournal, right.book, right.receivables, '5011', right.customers, right.workLogs],
}

interface Member {
  name: string
  roleId: number
  userAlias?: string
  employeeId?: number
  hasLeft?: boolean
  notices?: string
}

/**
 * employeeId is the employee's number in masterData.ts. Without one, the member is not tied to an
 * employee.
 */
const members: Member[] = [
  { name: '沈知夏', roleId: 1, employeeId: 2, notices: '{"balance":"1","shouldInc":"1","shouldPay":"1"}' },
  { name: '许清和', roleId: 3, employeeId: 3 },
  { name: '周景行', roleId: 4, employeeId: 4, userAlias: '销售部周经理' },
  { name: '苏念一', roleId: ownRoleId, employeeId: 5, userAlias: '城南店' },
  { name: '叶远航', roleId: 5, employeeId: 6 },
  { name: '何大川', roleId: 6, employeeId: 10 },
  { name: '白露', roleId: 7 },
  { name: '宋晚晴', roleId: 5, hasLeft: true },
]

/**
 * Undefined for a member without an employee and for a name that is not a member.
 */
export const employeeIdOf = (name = me) => (name === me ? 1 : members.find((member) => member.name === name)?.employeeId)

/**
 * 570 minutes after midnight, so 09:30 on that day.
 */
const daysAgo = (days: number) => dayjs().startOf('day').subtract(days, 'day').add(570, 'minute')

/** One of each kind that the list of invitations shows. */
const invites = [
  { name: '白露', days: 45, isApplication: true, inviteSm: '我是仓储部的白露', answer: '演示账号 同意了申请' },
  { name: '方小禾', days: 12, inviteSm: '欢迎加入演示公司', answer: '方小禾 拒绝了邀请' },
  { name: '石小山', days: 3, inviteSm: '请帮忙核对上个月的账', roleId: 2 },
  { name: '程小满', days: 1, isApplication: true, inviteSm: '我是采购部新来的小满' },
]

/** The colleagues of the demonstration user. */
export async function plantMembers(tx: Db) {
  const companyId = demoCompanyId
  // Users who exist already are left as they are.
  await tx
    .insert(user)
    .values(people.map((userName) => ({ userId: idOf(userName), mobile: `100000000${idOf(userName)}`, userName })))
    .onConflictDoNothing()

  // The codes are no column of the role: each becomes a row of its own in roleRight.
  const { codes, ...named } = ownRole
  await tx.insert(role).values({ roleId: ownRoleId, companyId, ...named, lastupdateUserid: demoUserId })
  await tx.insert(roleRight).values(codes.map((rightCode) => ({ roleId: ownRoleId, rightCode })))

  // What remains in fields goes into the membership unchanged, so those names must be columns.
  // Somebody who has left gets the state and an exit 20 days ago; for the others neither field is
  // given.
  for (const { name, hasLeft, employeeId, notices, ...fields } of members) {
    const userId = idOf(name)
    await tx
      .insert(companyMember)
      .values({ companyId, userId, ...fields, allowWxmsg: notices, ...(hasLeft && { state: 'left', exitTime: daysAgo(20).toDate() }) })
    if (employeeId) await tx.update(employee).set({ userId }).where(eq(employee.employeeId, employeeId))
  }

  // An answer with 同意 in it counts as 1, another answer as -1, none as 0. The answer is dated a
  // day after the invitation: 12 days ago is answered 11 days ago. Somebody who applies is his own
  // inviter and carries the company's code.
  await tx.insert(companyInvite).values(
    invites.map(({ name, days, isApplication, answer, ...fields }) => ({
      ...fields,
      companyId,
      userId: idOf(name),
      inviteUserId: isApplication ? idOf(name) : demoUserId,
      inviteCode: isApplication ? demoInviteCode : '',
      isAllow: answer ? (answer.includes('同意') ? 1 : -1) : 0,
      allowSm: answer && `${timeText(daysAgo(days - 1).toDate())} ${answer}`,
      inviteRq: daysAgo(days).toDate(),
    })),
  )
}
