import { and, eq, like, sql, type SQL } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import type { Member } from '../../http/access'
import { today } from '../../time'
import { takeBooksTurn } from './turn'

/** A table whose records have numbers, with `codeNumber` from `db/columns`. */
type Numbered = PgTable & { companyId: PgColumn; codeNumber: PgColumn }

/** The number that the next record gets: the highest of the company and 1, or that of the records which `among` names. */
export async function nextCode({ tx, company: { companyId } }: Member, table: Numbered, among?: SQL) {
  const [{ next }] = await tx
    .select({ next: sql<string>`(coalesce(max(${table.codeNumber}), 0) + 1)::text` })
    .from(table as PgTable)
    .where(and(eq(table.companyId, companyId), among))
  return next
}

/** The next number, for a record that is made now. Of two at once the second waits until the first is there. */
export async function takeCode(member: Member, table: Numbered, among?: SQL) {
  await takeBooksTurn(member)
  return nextCode(member, table, among)
}

/** Numbers that begin with what they are of and the day on which they were given, such as "GH20260131001". */
export async function takeCodeOfDay(member: Member, table: PgTable & { companyId: PgColumn; code: PgColumn }, kind: string) {
  await takeBooksTurn(member)
  const start = kind + today().replaceAll('-', '')
  const [{ next }] = await member.tx
    .select({ next: sql<number>`coalesce(max(substr(${table.code}, ${start.length + 1}::int)::int), 0) + 1` })
    .from(table as PgTable)
    .where(and(eq(table.companyId, member.company.companyId), like(table.code, `${start}%`)))
  return start + String(next).padStart(3, '0')
}
