import { and, eq, sql, type SQL } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import { deptManager } from '../../db/departments'
import { dept, partner, project } from '../../db/masterData'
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

/** In a select: who looks after the record. */
export function managerIds(kind: ManagedKind) {
  const { managers, recordId, ofRecord } = managed[kind]
  const ids = sql`select json_agg(${managers.userId} order by ${managers.userId}) from ${managers} where ${eq(ofRecord, recordId)}`
  return sql<number[]>`coalesce((${ids}), '[]')`
}

/** The records that this user looks after; without one, all. */
export function managedBy(kind: ManagedKind, userId?: number): SQL | undefined {
  const { managers, recordId, ofRecord } = managed[kind]
  return userId ? sql`exists (select 1 from ${managers} where ${and(eq(ofRecord, recordId), eq(managers.userId, userId))})` : undefined
}
