import type { FastifyRequest } from 'fastify'
import type { Db } from '../../db/db'
import { isKnownNetwork } from '../../books/people/networks'
import { heldUser } from '../../books/people/users'
import { countAttempt, networkOf } from '../../http/attempts'
import { refuse } from '../../http/refusal'
import { passwordMatches, tokenHash } from '../../http/secrets'
import type { Services } from '../../services'

const refusal = '密码错误次数太多，请明天再试，或者通过“忘记密码”重新设置'

interface Owner {
  /** None: nobody has this number. */
  userId?: number
  mobile: string | null
  passwordHash: string | null
}

/**
 * Whether it is the owner's password. Wrong ones are counted a day long: from one network, which closes the account for that
 * network alone, and from all those together where the owner hasn't been lately. They count against the password: a new one
 * ends the waiting.
 */
export async function isPasswordOf(db: Db, services: Services, { ip }: FastifyRequest, owner: Owner, given: string) {
  const { userId, mobile, passwordHash } = owner
  const account = `password ${tokenHash(passwordHash ?? String(mobile))}`
  const network = networkOf(ip)
  const isStranger = !userId || !(await isKnownNetwork(db, userId, network))
  const minutes = userId ? 24 * 60 : 60
  const takeBack = await countAttempt(
    db,
    services,
    [{ of: `${account} from ${network}`, max: 20, minutes }, ...(isStranger ? [{ of: account, max: 500, minutes }] : [])],
    refusal,
  )
  const isRight = await passwordMatches(given, passwordHash)
  if (isRight) await takeBack()
  return isRight
}

/** To look at a password takes a moment, in which its owner may have set a new one: what the old one opened is closed by then. */
export async function needSamePassword(tx: Db, { userId, passwordHash }: { userId: number; passwordHash: string | null }, refusal: string) {
  if ((await heldUser(tx, userId)).passwordHash !== passwordHash) refuse(refusal)
}
