/*
 * Serves the roles of a company and the rights they hold. Rows with companyId 0 are shared by the
 * companies and can be read here but not changed; needOwnRole draws that line for updates, removal
 * and rights. Those changes first call takeMembersTurn, so what they check next can't be altered
 * by another change that waits for the same turn. Which rights can be listed or given comes from
 * the company's configuration through rightsIn.
 */
import { and, asc, eq, inArray, ne } from 'drizzle-orm'
import type { CompanyRole, RoleRight } from '@/api/companies'
import { right } from '@/utils/rightNames'
import { readConfig } from '../../books/config/documents'
import { needRole, releaseUndecided } from '../../books/people/members'
import { rightsFor } from '../../books/people/rights'
import { companyInvite, companyMember, role, roleRight } from '../../db/companies'
import type { Db } from '../../db/db'
import { post } from '../../http/endpoint'
import { flag, id, safeName, safeText } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { timeText } from '../../time'
import { takeMembersTurn } from './turn'

const rights = [right.members] as const
const roleId = id('角色')
/**
 * An empty name is refused, in updates too: optional() there lets only a missing name through.
 */
const roleName = safeName('角色名称').refine(Boolean, '角色名称不能为空')

const rightsIn = async (tx: Db, companyId: number) => rightsFor(await readConfig(tx, companyId, 'ccc_goods_menu_jsons'))

/** The shared roles are the same for all companies: nobody changes them. */
async function needOwnRole(tx: Db, companyId: number, roleId: number) {
  // needRole lets shared roles pass; the query after it finds only a row with this very companyId,
  // so a role of company 0 ends in the refusal.
  await needRole(tx, companyId, roleId)
  const [own] = await tx
    .select({ roleId: role.roleId })
    .from(role)
    .where(and(eq(role.roleId, roleId), eq(role.companyId, companyId)))
  if (!own) refuse('平台默认的角色不能修改或删除')
}

const touched = (userId: number) => ({ lastupdateUserid: userId, lastupdateTime: new Date() })

export const roles = [
  post('/api/role/get-role-rights', { rights }, async ({ tx, company: { companyId } }) => {
    // PostgreSQL sorts false before true, so the shared roles come first, then the company's own,
    // both by roleId.
    const found = await tx
      .select()
      .from(role)
      .where(inArray(role.companyId, [0, companyId]))
      .orderBy(ne(role.companyId, 0), asc(role.roleId))
    const { rightTypes, rights } = await rightsIn(tx, companyId)
    // Codes leave as numbers and come back through String when a right is switched, so a code must
    // survive that round trip: '12' does, '012' would not.
    return {
      roles: found.map((role): CompanyRole => ({ ...role, lastupdateTime: timeText(role.lastupdateTime) })),
      rightTypes,
      rightsList: rights.map(({ code, name, type }): RoleRight => ({ rightId: Number(code), rightName: name, rightTypeName: type })),
    }
  }),

  post(
    '/api/role/create-role',
    { rights, unread: ['roleId'], body: { roleName, roleSm: safeText('说明') } },
    async ({ tx, userId, company, body }) => {
      const [created] = await tx
        .insert(role)
        .values({ ...body, companyId: company.companyId, ...touched(userId) })
        .returning({ roleId: role.roleId })
      return created
    },
  ),

  post(
    '/api/role/update-role',
    { rights, body: { roleId, roleName: roleName.optional(), roleSm: safeText('说明').optional() } },
    async ({ tx, userId, company: { companyId }, body: { roleId, ...fields } }) => {
      await takeMembersTurn(tx, companyId, userId)
      await needOwnRole(tx, companyId, roleId)
      await tx
        .update(role)
        .set({ ...fields, ...touched(userId) })
        .where(eq(role.roleId, roleId))
    },
  ),

  post('/api/role/remove-role', { rights, body: { roleId } }, async ({ tx, userId, company: { companyId }, body: { roleId } }) => {
    await takeMembersTurn(tx, companyId, userId)
    await needOwnRole(tx, companyId, roleId)
    // needOwnRole has tied the role to this company, so its holders need no filter by company.
    // Members who have left don't block the removal.
    const [holder] = await tx
      .select({ userId: companyMember.userId })
      .from(companyMember)
      .where(and(eq(companyMember.roleId, roleId), eq(companyMember.state, 'active')))
      .limit(1)
    if (holder) refuse('还有成员使用该角色，请先为他们更换角色')
    const [invited] = await tx
      .select({ inviteId: companyInvite.inviteId })
      .from(companyInvite)
      .where(and(eq(companyInvite.roleId, roleId), eq(companyInvite.isAllow, 0)))
      .limit(1)
    if (invited) refuse('还有等待答复的邀请使用该角色，请先撤回邀请')
    // Whoever has left and comes back has no role then.
    await tx.update(companyMember).set({ roleId: 0 }).where(eq(companyMember.roleId, roleId))
    await tx.delete(role).where(eq(role.roleId, roleId))
  }),

  post('/api/role/get-rights-by-role-id', { rights, body: { roleId } }, async ({ tx, company, body: { roleId } }) => {
    await needRole(tx, company.companyId, roleId)
    const held = await tx.select().from(roleRight).where(eq(roleRight.roleId, roleId))
    return held.map(({ rightCode }) => ({ rightId: Number(rightCode) }))
  }),

  post(
    '/api/role/change-role-right-status',
    { rights, body: { roleId, rightId: id('权限'), status: flag() } },
    async ({ tx, userId, company: { companyId }, body: { roleId, rightId, status } }) => {
      await takeMembersTurn(tx, companyId, userId)
      await needOwnRole(tx, companyId, roleId)
      const rightCode = String(rightId)
      if (!(await rightsIn(tx, companyId)).rights.some(({ code }) => code === rightCode)) refuse('没有这项权限')
      // Giving a right twice or taking away one that isn't held leaves roleRight as it was and is
      // no error.
      if (status) await tx.insert(roleRight).values({ roleId, rightCode }).onConflictDoNothing()
      else await tx.delete(roleRight).where(and(eq(roleRight.roleId, roleId), eq(roleRight.rightCode, rightCode)))
      // Runs after the roleRight write, so that whatever it reads of the rights is current.
      await releaseUndecided(tx, companyId)
      // The rights lie in rows of their own, so the role itself must be stamped to show who
      // changed it last.
      await tx.update(role).set(touched(userId)).where(eq(role.roleId, roleId))
    },
  ),
]
