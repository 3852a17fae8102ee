import { and, eq, gt, or, sql } from 'drizzle-orm'
import type { RightCode } from '@/utils/rights'
import { noteNetwork } from '../books/people/networks'
import { heldUser, signIn } from '../books/people/users'
import { rows, type Db } from '../db/db'
import { refreshToken, session } from '../db/session'
import type { Services } from '../services'
import { forbid, signedOut } from './refusal'
import { randomToken, tokenHash, type CheckCodes } from './secrets'

export interface Caller {
  /** Hash of the session's subject id; empty when none was sent, it has run out or was signed out. */
  sessionHash: string
  userId?: number
  company?: CompanyAccess
  /** How often each list of its master data has changed. */
  lists?: Record<string, number>
}

export class CompanyAccess {
  constructor(
    readonly companyId: number,
    readonly isAdmin: boolean,
    readonly permissions: RightCode[],
  ) {}

  may(...codes: RightCode[]) {
    return this.isAdmin || codes.some((code) => this.permissions.includes(code))
  }

  /** Refuses who holds none of the rights. */
  need(...codes: RightCode[]) {
    if (!this.may(...codes)) forbid()
  }
}

/** Who works in which company: what endpoints for members are given, and what the books ask for. */
export interface Member {
  tx: Db
  company: CompanyAccess
  userId: number
  services: Services
  /** The last change that a form knows of, of the record that it is about. */
  seen?: string
}

export const sessionDays = 30
export const refreshTokenDays = 90
/** How long a code is good for, of a picture or an SMS. */
export const codeMinutes = 10

const secondsNow = () => Math.floor(Date.now() / 1000)

/** It tells when it was made and proves by whom: nothing is kept of a session before somebody signs in. */
export function newSubjectId(codes: CheckCodes) {
  const made = secondsNow().toString(16) + randomToken(16)
  return made + codes.of('session', made)
}

/** Once its row has run out, its time is over, too. */
function isUnused(codes: CheckCodes, subjectId: string) {
  const [made, code] = [subjectId.slice(0, -16), subjectId.slice(-16)]
  return codes.of('session', made) === code && parseInt(made.slice(0, 8), 16) > secondsNow() - sessionDays * 86_400
}

type Found = {
  userId: number | null
  wxUnionId: string | null
  idle: boolean
  /** Whether it is noted already that the user works there today. */
  isNoted: boolean
  isAdmin: boolean | null
  codes: RightCode[] | null
  lists: Record<string, number> | null
} & Record<string, unknown>

interface Sent {
  subjectId: string
  /** The device's refresh token. */
  token?: string
  /** From where, as `networkOf` says it. */
  network: string
  companyId?: number
}

/** One query tells who calls, whether the company is the caller's, and what the caller may do there. */
export async function identify(db: Db, checkCodes: CheckCodes, { subjectId, token, network, companyId }: Sent): Promise<Caller> {
  const sessionHash = subjectId && tokenHash(subjectId)
  const [found] = sessionHash ? await lookUp(db, sessionHash, network, companyId) : []
  if (found?.userId) {
    if (found.idle) await db.update(session).set({ usedTime: new Date() }).where(eq(session.idHash, sessionHash))
    if (!found.isNoted) await noteNetwork(db, found.userId, network)
    return caller(sessionHash, found, companyId)
  }
  const isOpen = found ? found.wxUnionId : isUnused(checkCodes, subjectId)
  const userId = token ? await signInByToken(db, token, isOpen ? sessionHash : '') : undefined
  if (!userId) return { sessionHash: isOpen ? sessionHash : '' }
  if (isOpen) return identify(db, checkCodes, { subjectId, network, companyId })
  return { sessionHash: '', userId, company: companyId ? await identifyMember(db, userId, companyId) : undefined }
}

function caller(sessionHash: string, { userId, isAdmin, codes, lists }: Found, companyId?: number): Caller {
  const company = companyId && isAdmin != null ? new CompanyAccess(companyId, isAdmin, codes ?? []) : undefined
  return { sessionHash, userId: userId ?? undefined, company, lists: lists ?? undefined }
}

const codesOfRole = sql`(select json_agg(r.right_code) from role_right r where r.role_id = m.role_id)`

const lookUp = (db: Db, sessionHash: string, network: string, companyId = 0) =>
  rows<Found>(
    db,
    sql`select s.user_id as "userId", s.wx_union_id as "wxUnionId", s.used_time < now() - interval '1 day' as idle,
          n.user_id is not null as "isNoted", m.is_admin as "isAdmin", ${codesOfRole} as codes,
          (select l.changes from company_lists l where l.of_company = m.company_id) as lists
        from session s
        left join company_member m on m.user_id = s.user_id and m.company_id = ${companyId} and m.state = 'active'
        left join known_network n on n.user_id = s.user_id and n.network = ${network} and n.used_time > now() - interval '1 day'
        where s.id_hash = ${sessionHash} and s.used_time > now() - make_interval(days => ${sessionDays})`,
  )

const membership = (db: Db, userId: number, companyId: number) =>
  rows<Pick<Found, 'isAdmin' | 'codes'>>(
    db,
    sql`select m.is_admin as "isAdmin", ${codesOfRole} as codes from company_member m
        where m.user_id = ${userId} and m.company_id = ${companyId} and m.state = 'active'`,
  )

/** What a user may do in a company; nothing for who is no member. */
export async function identifyMember(db: Db, userId: number, companyId: number) {
  const [member] = await membership(db, userId, companyId)
  return member && new CompanyAccess(companyId, Boolean(member.isAdmin), member.codes ?? [])
}

/** The device goes on in this session, if there is one, and all its tokens with it. */
const signInByToken = (db: Db, token: string, sessionHash: string) =>
  db.transaction(async (tx) => {
    const oldest = new Date(Date.now() - refreshTokenDays * 86_400_000)
    const sent = eq(refreshToken.tokenHash, tokenHash(token))
    const [owner] = await tx.select({ userId: refreshToken.userId }).from(refreshToken).where(sent)
    if (!owner) return undefined
    await heldUser(tx, owner.userId)
    const [found] = await tx
      .update(refreshToken)
      .set({ usedTime: new Date() })
      .where(and(sent, gt(refreshToken.usedTime, oldest)))
      .returning({ userId: refreshToken.userId, before: refreshToken.sessionHash })
    if (!found || !sessionHash) return found?.userId
    await signIn(tx, sessionHash, found.userId)
    await tx
      .update(refreshToken)
      .set({ sessionHash })
      .where(or(sent, found.before ? eq(refreshToken.sessionHash, found.before) : undefined))
    return found.userId
  })

export function needUser(caller: Caller): number {
  return caller.userId ?? signedOut()
}

export function needMember(caller: Caller, rights: readonly RightCode[] = []): CompanyAccess {
  const company = caller.company ?? forbid('您不是这家公司的成员')
  if (rights.length) company.need(...rights)
  return company
}
