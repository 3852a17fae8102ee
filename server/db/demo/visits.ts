import { sql } from 'drizzle-orm'
import { countAttempt, networkOf } from '../../http/attempts'
import type { Services } from '../../services'
import { hasChanged, type Db } from '../db'
import { demoState } from '../session'

const noted = new WeakMap<Db, number>()

/** While the demonstration company is visited it isn't restored. To note it once a minute is enough. */
export async function noteVisit(db: Db) {
  if (Math.abs(Date.now() - (noted.get(db) ?? 0)) < 60_000) return
  noted.set(db, Date.now())
  await db.update(demoState).set({ usedTime: sql`now()` })
}

const changesPerHour = 500

/** Who needs no account to write must not be able to fill the disk. To be called at the end of a visitor's transaction. */
export async function countChange(tx: Db, services: Services, address: string) {
  if (!(await hasChanged(tx))) return
  const changes = { of: `demo changes from ${networkOf(address)}`, max: changesPerHour, minutes: 60 }
  await countAttempt(tx, services, [changes], `演示公司一小时内最多修改${changesPerHour}次，请稍后再试`)
}
