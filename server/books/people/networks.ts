import { and, eq, gt, sql } from 'drizzle-orm'
import type { Db } from '../../db/db'
import { knownNetwork } from '../../db/session'
import { demoUserId } from './users'

/** As long as a device stays signed in. */
export const knownDays = 90

/** What strangers try, elsewhere, closes nothing for who comes from a network where he has worked lately. */
export async function isKnownNetwork(db: Db, userId: number, network: string) {
  const isLate = gt(knownNetwork.usedTime, sql`now() - make_interval(days => ${knownDays})`)
  return (await db.$count(knownNetwork, and(eq(knownNetwork.userId, userId), eq(knownNetwork.network, network), isLate))) > 0
}

export async function noteNetwork(db: Db, userId: number, network: string) {
  if (userId === demoUserId) return
  const usedTime = new Date()
  await db
    .insert(knownNetwork)
    .values({ userId, network, usedTime })
    .onConflictDoUpdate({ target: [knownNetwork.userId, knownNetwork.network], set: { usedTime } })
}
