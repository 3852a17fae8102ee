import { inArray, lt, sql } from 'drizzle-orm'
import { refreshTokenDays, sessionDays } from '../http/access'
import type { Db } from './db'
import { attempts, pictureCode, refreshToken, requestKey, session, smsCode } from './session'

const daysAgo = (days: number) => sql`now() - make_interval(days => ${days})`

/** What has run out is refused when it is used; this only gives its room back. */
export async function clearOutdated(db: Db) {
  await db.delete(session).where(lt(session.usedTime, daysAgo(sessionDays)))
  await db.delete(refreshToken).where(lt(refreshToken.usedTime, daysAgo(refreshTokenDays)))
  await db.delete(requestKey).where(lt(requestKey.createTime, daysAgo(7)))
  await db.delete(pictureCode).where(lt(pictureCode.createTime, daysAgo(1)))
  await db.delete(smsCode).where(lt(smsCode.createTime, daysAgo(1)))
  // Those that somebody is adding to are left for the next time.
  const over = db
    .select({ of: attempts.of })
    .from(attempts)
    .where(lt(attempts.endTime, sql`now()`))
    .for('update', { skipLocked: true })
  await db.delete(attempts).where(inArray(attempts.of, over))
}
