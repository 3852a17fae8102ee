import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import { deptManager } from '../../db/departments'
import { dept, partner, project } from '../../db/masterData'
import type { Db } from '../../db/db'
import { partnerManager } from '../../db/partners'
import { projectManager } from '../../db/projects'

interface Managed {
  /** The records themselves, and who looks after which. */
  records: PgTable
  managers: PgTable & { userId: PgColumn }
  /** What names a record in both. */
  key: string
  recordId: PgColumn
  ofRecord: PgColumn
}

export type ManagedKind = 'partner' | 'project' | 'dept'

/** What members look after. */
export const managed: Record<ManagedKind, Managed> = {
  partner: {
    records: partner,
    managers: partnerManager,
    key: 'dmPartnerId',
    recordId: partner.dmPartnerId,
    ofRecord: partnerManager.dmPartnerId,
  },
  project: {
    records: project,
    managers: projectManager,
    key: 'dmProjectId',
    recordId: project.dmProjectId,
    ofRecord: projectManager.dmProjectId,
  },
  dept: { records: dept, managers: deptManager, key: 'dmDeptId', recordId: dept.dmDeptId, ofRecord: deptManager.dmDeptId },
}

/** Who looks after these records: `const managersOf = await findManagers(tx, 'dept', ids)`, then `managersOf(7)`. */
export async function findManagers(tx: Db, kind: ManagedKind, recordIds: number[]) {
  const { managers, ofRecord } = managed[kind]
  const found = recordIds.length
    ? await tx
        .select({ recordId: sql<number>`${ofRecord}`, userId: sql<number>`${managers.userId}` })
        .from(managers as PgTable)
        .where(inArray(ofRecord, recordIds))
        .orderBy(asc(managers.userId))
    : []
  return (id: number) => found.filter(({ recordId }) => recordId === id).map(({ userId }) => userId)
}

/** The records that one of these users looks after. No users: all. */
export function managedBy(kind: ManagedKind, userIds: number[] = []) {
  const { managers, recordId, ofRecord } = managed[kind]
  if (userIds.length === 0) return undefined
  return sql`exists (select 1 from ${managers} where ${and(eq(ofRecord, recordId), inArray(managers.userId, userIds))})`
}
