import { and, inArray, or } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { RightCode } from '@/utils/rights'
import { dept, project } from '../../db/masterData'
import type { Member } from '../../http/access'
import { deptScope } from '../departments/held'
import { projectScope } from '../projects/held'

/** What names a project or department in requests and tables. */
export const ownerKeys = { project: 'dmProjectId', dept: 'dmDeptId' } as const

export type OwnerKind = keyof typeof ownerKeys

/** The project or department whose records are asked for. */
export interface Owner {
  key: (typeof ownerKeys)[OwnerKind]
  id: number
}

const owners = {
  project: { table: project, id: project.dmProjectId, scope: projectScope },
  dept: { table: dept, id: dept.dmDeptId, scope: deptScope },
}

/**
 * By its check code alone. Whoever names nobody is refused, never answered for all. `likely` are ids sent beside the code: mostly
 * it is theirs, and nobody else's need be tried.
 */
export async function findOwner(member: Member, kind: OwnerKind, checkCode: string, likely: number[] = []): Promise<Owner> {
  const { table, id, scope } = owners[kind]
  const isNamed = (recordId: number) => member.services.checkCodes.of(kind, recordId) === checkCode
  const named = likely.filter(isNamed)
  const { readable } = await scope.of(member)
  const found = await member.tx
    .select({ id })
    .from(table)
    .where(and(readable, named.length ? inArray(id, named) : undefined))
  const owner = found.find((record) => isNamed(record.id))
  return owner ? { key: ownerKeys[kind], id: owner.id } : scope.refuseUnknown()
}

/** By its id, whose check code has been checked. */
export const needOwner = (member: Member, kind: OwnerKind, id: number) => owners[kind].scope.find(member, id)

/** Of records that name projects and departments those that he is shown on the pages of these. The rights are those to see them there. */
export async function onPages(member: Member, named: Record<Owner['key'], PgColumn>, rights: Record<OwnerKind, RightCode>) {
  const kinds = (Object.keys(owners) as OwnerKind[]).filter((kind) => member.company.may(rights[kind]))
  const shown = kinds.map(async (kind) => {
    const { table, id, scope } = owners[kind]
    const { readable } = await scope.of(member)
    return inArray(named[ownerKeys[kind]], member.tx.select({ id }).from(table).where(readable))
  })
  return or(...(await Promise.all(shown)))
}

/** Whether the member may look at any of these projects or departments. */
export async function seesAny(member: Member, kind: OwnerKind, ids: number[]) {
  const { table, id, scope } = owners[kind]
  const { readable } = await scope.of(member)
  return (await member.tx.$count(table, and(readable, inArray(id, ids)))) > 0
}
