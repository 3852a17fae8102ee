import { lt, sql } from 'drizzle-orm'
import { refreshTokenDays, sessionDays } from '../http/access'
import type { Db } from './open'
import { pictureCode, refreshToken, requestKey, session, smsCode } from './session'

const daysAgo = (days: number) => sql`now() - make_interval(days => ${days})`

/** What has run out is refused when it is used; this only gives its room back. */
export async function clearOutdated(db: Db) {
  await db.delete(session).where(lt(session.usedTime, daysAgo(sessionDays)))
  await db.delete(refreshToken).where(lt(refreshToken.usedTime, daysAgo(refreshTokenDays)))
  await db.delete(requestKey).where(lt(requestKey.createTime, daysAgo(7)))
  await db.delete(pictureCode).where(lt(pictureCode.createTime, daysAgo(1)))
  await db.delete(smsCode).where(lt(smsCode.createTime, daysAgo(1)))
}
