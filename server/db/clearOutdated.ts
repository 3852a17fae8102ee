import { and, eq, inArray, isNotNull, isNull, lt, or, sql } from 'drizzle-orm'
import { knownDays } from '../books/people/networks'
import { codeMinutes, refreshTokenDays, sessionDays } from '../http/access'
import type { Db } from './db'
import { attempts, knownNetwork, pictureCode, refreshToken, requestKey, session, smsCode, usageEvent } from './session'

const daysAgo = (days: number) => sql`now() - make_interval(days => ${days})`
const minutesAgo = (minutes: number) => sql`now() - make_interval(mins => ${minutes})`

/** What has run out is refused when it is used; this only gives its room back. */
export async function clearOutdated(db: Db) {
  // A WeChat account that was to be registered, and wasn't.
  const givenUp = and(isNull(session.userId), isNotNull(session.wxUnionId), lt(session.usedTime, minutesAgo(30)))
  await db.delete(session).where(or(givenUp, lt(session.usedTime, daysAgo(sessionDays))))
  await db.delete(refreshToken).where(lt(refreshToken.usedTime, daysAgo(refreshTokenDays)))
  await db.delete(knownNetwork).where(lt(knownNetwork.usedTime, daysAgo(knownDays)))
  await db.delete(requestKey).where(lt(requestKey.createTime, daysAgo(7)))
  await db.delete(usageEvent).where(lt(usageEvent.createTime, daysAgo(90)))
  await db.delete(pictureCode).where(lt(pictureCode.createTime, minutesAgo(codeMinutes)))
  await db.delete(smsCode).where(lt(smsCode.createTime, minutesAgo(codeMinutes)))
  // Those that somebody is adding to are left for the next time.
  const over = db
    .select({ of: attempts.of })
    .from(attempts)
    .where(or(lt(attempts.endTime, sql`now()`), eq(attempts.count, 0)))
    .for('update', { skipLocked: true })
  await db.delete(attempts).where(inArray(attempts.of, over))
}
