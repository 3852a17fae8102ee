import { createHash, createHmac, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { eq } from 'drizzle-orm'
import type { Db } from '../db/db'
import { serverSecret } from '../db/session'
import { refuse } from './refusal'
import { Turns } from './turns'

const derive = promisify(scrypt) as (
  password: string,
  salt: Buffer,
  length: number,
  cost: { N: number; r: number; p: number },
) => Promise<Buffer>
const cost = { N: 16384, r: 8, p: 1 }

/** Two at a time: files and compression share the four threads, and must not wait until everybody has signed in. */
const turns = new Turns({ all: 2 })

const stretch = (password: string, salt: Buffer, length: number) => turns.take({ sender: '' }, () => derive(password, salt, length, cost))

export const randomToken = (bytes = 24) => randomBytes(bytes).toString('hex')

/** For ids and tokens: long random texts, which need no slow hash. */
export const tokenHash = (token: string) => createHash('sha256').update(token).digest('hex')

export async function hashPassword(password: string) {
  const salt = randomBytes(16)
  const hash = await stretch(password, salt, 32)
  return `${salt.toString('hex')}:${hash.toString('hex')}`
}

/** Takes as long for a user who doesn't exist, so that the time tells nobody which numbers have accounts. */
export async function passwordMatches(password: string, stored: string | null | undefined) {
  const [salt, hash] = (stored ?? `${'0'.repeat(32)}:${'0'.repeat(64)}`).split(':').map((part) => Buffer.from(part, 'hex'))
  const given = await stretch(password, salt, hash.length)
  return timingSafeEqual(given, hash) && Boolean(stored)
}

/** What has check codes: records, and sessions that nobody has signed in to. */
export type CodeKind =
  | 'account'
  | 'apply'
  | 'assets'
  | 'balance'
  | 'baoxiao'
  | 'dept'
  | 'invoice'
  | 'partner'
  | 'project'
  | 'salaryDetail'
  | 'salaryTemplate'
  | 'session'
  | 'shenpi'
  | 'shenpiStep'
  | 'shouldIncPay'
  | 'stuffOrder'
  | 'user'
  | 'ysyfyj'

/**
 * The check code of a record: stable for its life, and proof that whoever sends it has been shown the record.
 */
export class CheckCodes {
  private constructor(private key: string) {}

  static async load(db: Db) {
    await db
      .insert(serverSecret)
      .values({ name: 'checkCode', value: randomToken(32) })
      .onConflictDoNothing()
    const [{ value }] = await db.select().from(serverSecret).where(eq(serverSecret.name, 'checkCode'))
    return new CheckCodes(value)
  }

  of(kind: CodeKind, id: number | string) {
    return createHmac('sha256', this.key).update(`${kind}:${id}`).digest('hex').slice(0, 16)
  }

  check(kind: CodeKind, id: number, given: unknown) {
    if (given !== this.of(kind, id)) refuse('校验码不正确，请返回列表重新打开')
  }
}
