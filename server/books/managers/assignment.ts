import { and, asc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import { among } from '../../db/filters'
import type { Member } from '../../http/access'
import { pageOf, type Page } from '../../http/paging'
import { refuse } from '../../http/refusal'
import { deptScope } from '../departments/held'
import { partnerScope } from '../partners/held'
import { needMembers } from '../people/companyUsers'
import { projectScope } from '../projects/held'
import { managed, type ManagedKind } from './managed'

interface Scope {
  of(member: Member): Promise<{ changeable: SQL }>
  holdAllForChange(member: Member, ids: number[]): Promise<unknown>
}

/** Who may change a record says who looks after it. */
const scopes: Record<ManagedKind, Scope> = { partner: partnerScope, project: projectScope, dept: deptScope }

/** The records that the member can give to others and take back. */
export const assignable = async (member: Member, kind: ManagedKind) => (await scopes[kind].of(member)).changeable

/** Beside those who look after the records already. */
export async function assign(member: Member, kind: ManagedKind, recordIds: number[], userId: number) {
  const { managers, key } = managed[kind]
  if (recordIds.length === 0) refuse('请至少勾选一条记录进行分配')
  await needMembers(member, userId)
  await scopes[kind].holdAllForChange(member, recordIds)
  await member.tx
    .insert(managers)
    .values([...new Set(recordIds)].map((id) => ({ [key]: id, userId })))
    .onConflictDoNothing()
}

export async function takeBack(member: Member, kind: ManagedKind, idsByUser: [userId: number, recordIds: number[]][]) {
  const { managers, ofRecord } = managed[kind]
  const all = idsByUser.flatMap(([, recordIds]) => recordIds)
  if (all.length === 0) refuse('请至少勾选一条记录进行收回')
  await scopes[kind].holdAllForChange(member, all)
  for (const [userId, recordIds] of idsByUser)
    await member.tx.delete(managers).where(and(eq(managers.userId, userId), inArray(ofRecord, recordIds)))
}

interface Records<Row> {
  where: SQL | undefined
  /** Down to the id. */
  orderBy: SQL[]
  /** Only what these look after. */
  userIds: number[]
  /** The records as their area shows them. */
  rowsOf(ids: number[]): Promise<Row[]>
}

/** One row for each record and member who looks after it. */
export async function assignedPage<Row extends object>(
  member: Member,
  kind: ManagedKind,
  { where, orderBy, userIds, rowsOf }: Records<Row>,
  asked: Page,
) {
  const { records, managers, key, recordId, ofRecord } = managed[kind]
  const pairs = member.tx
    .select({ recordId: sql<number>`${recordId}`, userId: sql<number>`${managers.userId}` })
    .from(records)
    .innerJoin(managers, eq(ofRecord, recordId))
    .where(and(await assignable(member, kind), where, among(managers.userId, userIds)))
    .orderBy(...orderBy, asc(managers.userId))
  const { data, ...more } = await pageOf(pairs, asked, [recordId])
  const shown = data.length ? await rowsOf([...new Set(data.map(({ recordId }) => recordId))]) : []
  const rowOf = new Map(shown.map((row) => [(row as Record<string, unknown>)[key], row]))
  const pairOf = ({ recordId, userId }: (typeof data)[number]) => {
    const row = rowOf.get(recordId)
    // It may have been removed meanwhile.
    return row ? [{ ...row, belongtoUserId: userId }] : []
  }
  return { data: data.flatMap(pairOf), ...more }
}
