import type { FastifyRequest } from 'fastify'
import type { Db } from '../../db/db'
import { countAttempt, networkOf } from '../../http/attempts'
import { passwordMatches, tokenHash } from '../../http/secrets'
import type { Services } from '../../services'

const refusal = '密码错误次数太多，请明天再试，或者通过“忘记密码”重新设置'

interface Owner {
  mobile: string | null
  passwordHash: string | null
}

/**
 * Whether it is the owner's password. Wrong ones are counted a day long: from one address, which closes the account for that
 * address alone, and from everywhere, for those who have many. They count against the password: a new one ends the waiting.
 */
export async function isPasswordOf(db: Db, services: Services, { ip }: FastifyRequest, owner: Owner, given: string) {
  const account = `password ${tokenHash(owner.passwordHash ?? String(owner.mobile))}`
  const takeBack = await countAttempt(
    db,
    services,
    [
      { of: `${account} from ${networkOf(ip)}`, max: 20, hours: 24 },
      { of: account, max: 500, hours: 24 },
    ],
    refusal,
  )
  const isRight = await passwordMatches(given, owner.passwordHash)
  if (isRight) await takeBack()
  return isRight
}
