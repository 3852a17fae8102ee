import { sql } from 'drizzle-orm'
import { demoUserId } from '../books/people/users'
import type { Db } from '../db/db'
import { attempts } from '../db/session'
import type { Settings } from '../settings'
import { refuse } from './refusal'

/** Trials and tests come from one address, all at once: they have more room. */
export const roomOf = ({ testCode }: Settings) => (testCode ? 100 : 1)

interface Allowance {
  /** Whose it is, and of what: `sms to 13800000000`. */
  of: string
  max: number
  minutes: number
  /** Said in the place of the common refusal. */
  refusal?: string
}

/**
 * Counts one more attempt on each allowance, on all servers that share the database together, or refuses when one of them
 * is used up. Answers how to take it back, for what turns out not to be an attempt.
 */
export async function countAttempt(db: Db, { settings }: { settings: Settings }, allowances: Allowance[], refusal: string) {
  const add = (count: number) => {
    // An end that is further away than it can be was counted while the clock was ahead.
    const isOver = sql`(${attempts.endTime} <= now() or ${attempts.endTime} > excluded.end_time + interval '1 minute')`
    return db
      .insert(attempts)
      .values(allowances.map(({ of, minutes }) => ({ of, count, endTime: sql`now() + make_interval(mins => ${minutes})` })))
      .onConflictDoUpdate({
        target: attempts.of,
        set: {
          count: sql`excluded.count + case when ${isOver} then 0 else ${attempts.count} end`,
          endTime: sql`case when ${isOver} then excluded.end_time else ${attempts.endTime} end`,
        },
      })
      .returning({ of: attempts.of, count: attempts.count })
  }
  const counted = new Map((await add(1)).map(({ of, count }) => [of, count]))
  const takeBack = async () => void (await add(-1))
  const usedUp = allowances.find(({ of, max }) => counted.get(of)! > max * roomOf(settings))
  if (usedUp) {
    await takeBack()
    refuse(usedUp.refusal ?? refusal)
  }
  return takeBack
}

/** Who has one IPv6 address has up to a /56 of them, as a home or a rented server gets it: all of it counts as one. */
export function networkOf(address: string) {
  if (!address.includes(':') || address.includes('.')) return address
  const [head, tail] = address.split('::').map((part) => part.split(':').filter(Boolean))
  const groups = tail ? [...head, ...Array<string>(8 - head.length - tail.length).fill('0'), ...tail] : head
  return [...groups.slice(0, 3), (parseInt(groups[3], 16) >> 8).toString(16)].join(':')
}

/** Whose turn or share it is: the user's, wherever he is. Visitors of the demonstration share one user, not their turns. */
export const senderOf = (userId: number, address: string) => (userId === demoUserId ? networkOf(address) : String(userId))
