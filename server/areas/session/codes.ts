import { randomInt } from 'node:crypto'
import { and, eq, lt, sql } from 'drizzle-orm'
import type { FastifyRequest } from 'fastify'
import { isKnownNetwork } from '../../books/people/networks'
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

/** Which code: who has asked for it, what for, and whose number it proves. */
interface Asked {
  sessionHash: string
  purpose: 'register' | 'forget' | 'auto' | 'mobile'
  mobile: string
}

const codeOf = ({ sessionHash, purpose, mobile }: Asked) =>
  and(eq(smsCode.sessionHash, sessionHash), eq(smsCode.purpose, purpose), eq(smsCode.mobile, mobile))

/**
 * One message a minute, and not too many in an hour and a day. What strangers ask for uses up nothing of an owner who asks
 * from where he has worked lately, and what they send to numbers that nobody has registered, nothing of those who have.
 */
export async function sendSmsCode(db: Db, services: Services, { ip }: FastifyRequest, asked: Asked, owner?: { userId: number }) {
  const { settings, sms } = services
  const { mobile } = asked
  const network = networkOf(ip)
  const isKnown = owner && (await isKnownNetwork(db, owner.userId, network))
  // Who changes his number has none yet under the new one.
  const isRegistered = owner && asked.purpose !== 'mobile'
  const receiver = isKnown ? `user ${owner.userId}` : mobile
  const takeBack = await countAttempt(
    db,
    services,
    [
      { of: `sms to ${receiver} a minute`, max: 1, minutes: 1, refusal: '验证码发送太频繁，请一分钟后再试' },
      { of: `sms to ${receiver}`, max: 5, minutes: 60 },
      { of: `sms to ${receiver} a day`, max: 10, minutes: 24 * 60 },
      // Thirty colleagues may begin on the same morning.
      ...(isKnown ? [] : [{ of: `sms from ${network}`, max: 40, minutes: 60 }]),
      ...(isRegistered ? [] : [{ of: 'sms', max: settings.smsPerHour, minutes: 60 }]),
    ],
    owner && !isKnown ? '验证码发送次数太多，请换到您平时使用的网络再试，或者稍后再试' : '验证码发送次数太多，请稍后再试',
  )
  const fresh = { code: settings.testCode ?? digits(6), tries: 0, createTime: new Date() }
  await db
    .insert(smsCode)
    .values({ ...asked, ...fresh })
    .onConflictDoUpdate({ target: [smsCode.sessionHash, smsCode.purpose, smsCode.mobile], set: fresh })
  try {
    await sms.send(mobile, `【簿朗通】验证码${fresh.code}，${codeMinutes}分钟内有效，请勿告诉他人。`)
  } catch (error) {
    await takeBack()
    await db.delete(smsCode).where(codeOf(asked))
    throw error
  }
}

/** A code takes five wrong tries; a right one is not counted. */
export async function checkSmsCode(db: Db, asked: Asked, given: string) {
  const [found] = await db
    .update(smsCode)
    .set({ tries: sql`${smsCode.tries} + 1` })
    .where(and(codeOf(asked), lt(smsCode.tries, 5)))
    .returning()
  if (!found || hasRunOut(found)) refuse('短信验证码已失效，请重新获取')
  if (given.trim() !== found.code) refuse('短信验证码不正确')
  await db
    .update(smsCode)
    .set({ tries: sql`${smsCode.tries} - 1` })
    .where(codeOf(asked))
}

/** The final save uses the code up: of two at a time only one finds it. */
export async function consumeSmsCode(tx: Db, asked: Asked) {
  const [used] = await tx.delete(smsCode).where(codeOf(asked)).returning()
  if (!used) refuse('短信验证码已失效，请重新获取')
}
