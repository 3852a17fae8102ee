import { and, asc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { Member } from '../../http/access'
import { pagedResult, pageOf, type Page } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { memberOf } from '../people/members'
import { managed, type ManagedKind } from './managed'

/** Who may change the records: they alone say who looks after them. */
interface Scope {
  holdAllForChange(member: Member, ids: number[]): Promise<unknown>
}

/** Beside those who look after the records already. */
export async function assign(member: Member, kind: ManagedKind, scope: Scope, recordIds: number[], userId: number) {
  const { managers, key } = managed[kind]
  if (recordIds.length === 0) refuse('请至少勾选一条记录进行分配')
  if ((await memberOf(member.tx, member.company.companyId, userId))?.state !== 'active') refuse('只能分配给公司的成员')
  await scope.holdAllForChange(member, recordIds)
  await member.tx
    .insert(managers)
    .values([...new Set(recordIds)].map((id) => ({ [key]: id, userId })))
    .onConflictDoNothing()
}

export async function takeBack(member: Member, kind: ManagedKind, scope: Scope, idsByUser: [userId: number, recordIds: number[]][]) {
  const { managers, ofRecord } = managed[kind]
  const all = idsByUser.flatMap(([, recordIds]) => recordIds)
  if (all.length === 0) refuse('请至少勾选一条记录进行收回')
  await scope.holdAllForChange(member, all)
  for (const [userId, recordIds] of idsByUser)
    await member.tx.delete(managers).where(and(eq(managers.userId, userId), inArray(ofRecord, recordIds)))
}

interface Asked extends Page {
  /** Only what this member looks after. */
  userId?: number
}

interface Records<Row> {
  where: SQL | undefined
  orderBy: SQL[]
  /** The records as their area shows them. */
  rowsOf(ids: number[]): Promise<Row[]>
}

/** One row for each record and member who looks after it. */
export async function assignedPage<Row extends object>(
  { tx }: Member,
  kind: ManagedKind,
  { where, orderBy, rowsOf }: Records<Row>,
  { userId, ...asked }: Asked,
) {
  const { records, managers, key, recordId, ofRecord } = managed[kind]
  const { offset, limit } = pageOf(asked)
  const pairs = await tx
    .select({ recordId: sql<number>`${recordId}`, userId: sql<number>`${managers.userId}` })
    .from(records)
    .innerJoin(managers, eq(ofRecord, recordId))
    .where(and(where, userId ? eq(managers.userId, userId) : undefined))
    .orderBy(...orderBy, asc(recordId), asc(managers.userId))
    .offset(offset)
    .limit(limit)
  const { data, ...more } = pagedResult(pairs, asked)
  const shown = data.length ? await rowsOf([...new Set(data.map(({ recordId }) => recordId))]) : []
  const rowOf = new Map(shown.map((row) => [(row as Record<string, unknown>)[key], row]))
  return { data: data.map(({ recordId, userId }) => ({ ...rowOf.get(recordId)!, belongtoUserId: userId })), ...more }
}
