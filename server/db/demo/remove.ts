import { sql } from 'drizzle-orm'
import { lockCompany } from '../../books/people/members'
import { demoCompanyId, demoUserId, endSessions } from '../../books/people/users'
import type { Db } from '../db'
import { companyTables, rowsOf } from '../tables'

/** Where the company stands ready for the next time that it is restored. */
export const schema = 'demo_start'

export const drop = (name: string) => sql`drop schema if exists ${sql.identifier(name)} cascade`

export async function emptyDemo(tx: Db) {
  await lockCompany(tx, demoCompanyId)
  for (const table of [...companyTables].reverse()) await tx.delete(table).where(rowsOf(table, demoCompanyId))
}

/** Its people stay, as numbers that nobody can sign in with. */
export async function removeDemo(tx: Db) {
  await emptyDemo(tx)
  await endSessions(tx, demoUserId)
  await tx.execute(drop(schema))
}
