/*
 * Lets a company list its members, change what a member may do and take members out. Both changes
 * run in the same order: takeMembersTurn locks the company and reads the caller's access again,
 * knownMember finds the member concerned, the caller's standing is compared with what is asked,
 * and only then are rows written. needAdmin comes after the write, so it judges the company as the
 * change leaves it.
 */
import { and, eq } from 'drizzle-orm'
import type { CompanyUser } from '@/api/companies'
import { right } from '@/utils/rightNames'
import { maskedMobile, membersOf, people } from '../../books/people/companyUsers'
import { leave, memberOf, needAdmin, needRole, noticeSwitches, releaseUndecided, waitingByApprover } from '../../books/people/members'
import { companyMember } from '../../db/companies'
import type { Db } from '../../db/db'
import { post } from '../../http/endpoint'
import { flag, id, jsonObject, optionalId, safeName } from '../../http/fields'
import { forbid, refuse } from '../../http/refusal'
import { takeMembersTurn } from './turn'

const rights = [right.members] as const
const memberId = id('账号')
const notices = jsonObject('通知设置', 200).transform((value) => noticeSwitches(JSON.parse(value)))

/**
 * Someone found in a state that isn't listed is refused like someone not found: a member who has
 * left passes only if the caller lists 'left' too.
 */
async function knownMember(tx: Db, companyId: number, userId: number, ...states: ('active' | 'left')[]) {
  const found = await memberOf(tx, companyId, userId)
  if (found && states.some((state) => state === found.state)) return found
  return refuse(`${(await people(tx, companyId))(userId).userName}已不是公司成员，请刷新后再试`)
}

const keepOne = (tx: Db, companyId: number) => needAdmin(tx, companyId, '公司至少要有一位管理员，请先指定其他管理员')

export const members = [
  post('/api/user/list', { rights }, async ({ tx, company }): Promise<CompanyUser[]> => {
    // A member without an entry in this map is shown with 0 waiting.
    const waiting = await waitingByApprover(tx, company.companyId)
    return (await membersOf(tx, company.companyId)).map(({ mobile, isAdmin, ...member }) => ({
      ...member,
      loginAccount: String(member.userId),
      mobileShow: maskedMobile(mobile),
      email: '',
      isAvalible: 1,
      isAdmin: Number(isAdmin),
      waiting: waiting.get(member.userId) ?? 0,
    }))
  }),

  post(
    '/api/user/change-company-user-role',
    {
      rights,
      body: {
        userId: memberId,
        roleId: optionalId('角色').optional(),
        isAdmin: flag().optional(),
        userAlias: safeName('别名').optional(),
        isAllowReceiveWxMsg: notices.optional(),
      },
    },
    async ({ tx, userId, company: { companyId }, body: { userId: memberId, isAllowReceiveWxMsg: allowWxmsg, ...fields } }) => {
      const access = await takeMembersTurn(tx, companyId, userId)
      const member = await knownMember(tx, companyId, memberId, 'active')
      // A request without isAdmin compares the stored value with itself, so a caller who isn't an
      // administrator can still change an alias; sending the stored value passes as well.
      if ((fields.isAdmin ?? member.isAdmin) !== member.isAdmin && !access.isAdmin) forbid('只有管理员可以指定或取消管理员')
      await needRole(tx, companyId, fields.roleId ?? 0)
      // Drizzle leaves out fields that are undefined, so what wasn't sent stays as stored.
      // allowWxmsg falls back to the stored value.
      await tx
        .update(companyMember)
        .set({ ...fields, allowWxmsg: allowWxmsg ?? member.allowWxmsg })
        .where(and(eq(companyMember.companyId, companyId), eq(companyMember.userId, memberId)))
      await keepOne(tx, companyId)
      await releaseUndecided(tx, companyId)
    },
  ),

  post(
    '/api/user/remove-company-user',
    { rights, body: { userId: memberId } },
    async ({ tx, userId, company: { companyId }, body: { userId: memberId } }) => {
      const access = await takeMembersTurn(tx, companyId, userId)
      // Whoever was quicker and has left could come back by themselves.
      const member = await knownMember(tx, companyId, memberId, 'active', 'left')
      if (member.isAdmin && !access.isAdmin) forbid('只有管理员可以删除管理员')
      // Who removes the own account can take it back, like everybody who leaves.
      await leave(tx, companyId, memberId, memberId === userId ? 'left' : 'removed')
      await keepOne(tx, companyId)
    },
  ),
]
