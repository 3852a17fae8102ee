import { and, eq, isNull, ne, type SQL } from 'drizzle-orm'
import type { Db } from '../../db/db'
import { refreshToken, session, user } from '../../db/session'
import { refuse } from '../../http/refusal'

export const demoUserId = 18
export const demoCompanyId = 1

export async function userByMobile(tx: Db, mobile: string) {
  const [found] = await tx
    .select()
    .from(user)
    .where(and(eq(user.mobile, mobile), isNull(user.deleteTime)))
  return found as typeof found | undefined
}

type NewUser = Pick<typeof user.$inferInsert, 'mobile' | 'passwordHash' | 'userName' | 'wxUnionId' | 'nickname' | 'fromMsg' | 'inviteCode'>

/** Of two registrations of one number the second is refused. */
export async function createUser(tx: Db, fields: NewUser) {
  const [created] = await tx.insert(user).values(fields).onConflictDoNothing().returning()
  return created ?? refuse('该手机号已经注册，请直接登录')
}

/** From now on the session acts for this user. */
export async function signIn(tx: Db, sessionHash: string, userId: number) {
  if (!sessionHash) refuse('页面已过期，请刷新后重试')
  const signedIn = { userId, wxUnionId: null, usedTime: new Date() }
  await tx
    .insert(session)
    .values({ idHash: sessionHash, ...signedIn })
    .onConflictDoUpdate({ target: session.idHash, set: signedIn })
}

/** A session that has ended stays as a row without a user, so that nobody signs in to it again. */
export const endSession = (tx: Db, which?: SQL) => tx.update(session).set({ userId: null, wxUnionId: null }).where(which)

/**
 * As he is now. Until the transaction ends, nothing ends his sessions: who signs in at that moment is signed out with the others, or
 * finds that what he has proved doesn't hold any more.
 */
export async function heldUser(tx: Db, userId: number) {
  const [found] = await tx.select().from(user).where(eq(user.userId, userId)).for('no key update')
  return found
}

/** Whoever else was signed in as this user no longer is. */
export async function endSessions(tx: Db, userId: number, exceptHash = '') {
  await tx.select({ userId: user.userId }).from(user).where(eq(user.userId, userId)).for('no key update')
  await tx.delete(refreshToken).where(eq(refreshToken.userId, userId))
  await endSession(tx, and(eq(session.userId, userId), ne(session.idHash, exceptHash)))
}
