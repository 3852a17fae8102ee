import { randomInt } from 'node:crypto'
import { and, eq, gte, lt, sql } from 'drizzle-orm'
import type { FastifyRequest } from 'fastify'
import type { Db } from '../../db/db'
import { pictureCode, smsCode } from '../../db/session'
import { codeMinutes } from '../../http/access'
import { countAttempt, networkOf } from '../../http/attempts'
import { refuse } from '../../http/refusal'
import type { Services } from '../../services'

const minutes = (count: number) => count * 60_000
const hasRunOut = ({ createTime }: { createTime: Date }) => Date.now() - createTime.getTime() > minutes(codeMinutes)
const digits = (count: number) => Array.from({ length: count }, () => randomInt(10)).join('')

/** These run outside of a transaction: a refusal must not take back the tries that were counted. */

export async function newPictureCode(db: Db, { settings }: Services, sessionHash: string) {
  const code = settings.testCode ?? digits(4)
  const fresh = { code, uses: 0, createTime: new Date() }
  await db
    .insert(pictureCode)
    .values({ sessionHash, ...fresh })
    .onConflictDoUpdate({ target: pictureCode.sessionHash, set: fresh })
  return code
}

/** Good for ten minutes and ten tries, right or wrong; the next picture replaces it. */
export async function checkPictureCode(db: Db, sessionHash: string, given: string) {
  const [found] = await db
    .update(pictureCode)
    .set({ uses: sql`${pictureCode.uses} + 1` })
    .where(and(eq(pictureCode.sessionHash, sessionHash), lt(pictureCode.uses, 10)))
    .returning()
  if (!found || hasRunOut(found)) refuse('图形验证码已失效，请换一张')
  if (given.trim().toLowerCase() !== found.code.toLowerCase()) refuse('图形验证码不正确')
}

export type Purpose = 'register' | 'forget' | 'auto' | 'mobile'

const codeFor = (purpose: Purpose, mobile: string) => and(eq(smsCode.purpose, purpose), eq(smsCode.mobile, mobile))

/** One message a minute for each number, and not too many for a number, an address and all together. */
export async function sendSmsCode(db: Db, services: Services, { ip }: FastifyRequest, purpose: Purpose, mobile: string) {
  const { settings, sms } = services
  const fresh = { code: settings.testCode ?? digits(6), tries: 0, createTime: new Date() }
  const minuteAgo = new Date(Date.now() - minutes(1))
  const tooSoon = '验证码发送太频繁，请一分钟后再试'
  const ofNumber = and(eq(smsCode.mobile, mobile), gte(smsCode.createTime, minuteAgo))
  if (await db.$count(smsCode, ofNumber)) refuse(tooSoon)
  const takeBack = await countAttempt(
    db,
    services,
    [
      { of: `sms to ${mobile}`, max: 5, hours: 1 },
      { of: `sms to ${mobile} a day`, max: 10, hours: 24 },
      { of: `sms from ${networkOf(ip)}`, max: 20, hours: 1 },
      { of: 'sms', max: settings.smsPerHour, hours: 1 },
    ],
    '验证码发送次数太多，请稍后再试',
  )
  const [taken] = await db
    .insert(smsCode)
    .values({ purpose, mobile, ...fresh })
    .onConflictDoUpdate({ target: [smsCode.purpose, smsCode.mobile], set: fresh, setWhere: lt(smsCode.createTime, minuteAgo) })
    .returning()
  if (!taken) {
    // Two requests at once: the other one has sent it.
    await takeBack()
    refuse(tooSoon)
  }
  try {
    await sms.send(mobile, `【簿朗通】验证码${fresh.code}，${codeMinutes}分钟内有效，请勿告诉他人。`)
  } catch (error) {
    await takeBack()
    await db.delete(smsCode).where(codeFor(purpose, mobile))
    throw error
  }
}

/** A code takes five wrong tries; a right one is not counted. */
export async function checkSmsCode(db: Db, purpose: Purpose, mobile: string, given: string) {
  const mine = codeFor(purpose, mobile)
  const [found] = await db
    .update(smsCode)
    .set({ tries: sql`${smsCode.tries} + 1` })
    .where(and(mine, lt(smsCode.tries, 5)))
    .returning()
  if (!found || hasRunOut(found)) refuse('短信验证码已失效，请重新获取')
  if (given.trim() !== found.code) refuse('短信验证码不正确')
  await db
    .update(smsCode)
    .set({ tries: sql`${smsCode.tries} - 1` })
    .where(mine)
}

/** The final save uses the code up: of two at a time only one finds it. */
export async function consumeSmsCode(tx: Db, purpose: Purpose, mobile: string) {
  const [used] = await tx.delete(smsCode).where(codeFor(purpose, mobile)).returning()
  if (!used) refuse('短信验证码已失效，请重新获取')
}
