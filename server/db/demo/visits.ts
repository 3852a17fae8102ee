import { sql } from 'drizzle-orm'
import type { Db } from '../open'
import { demoState } from '../session'

const noted = new WeakMap<Db, number>()

/** While the demonstration company is visited it isn't restored. To note it once a minute is enough. */
export async function noteVisit(db: Db) {
  if (Date.now() < (noted.get(db) ?? 0) + 60_000) return
  noted.set(db, Date.now())
  await db.update(demoState).set({ usedTime: sql`now()` })
}
