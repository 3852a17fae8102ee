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

/** By its check code alone. Whoever names nobody is refused, never answered for all. */
export async function findOwner(member: Member, kind: OwnerKind, checkCode: string): Promise<Owner> {
  const { table, id, scope } = owners[kind]
  const { readable } = await scope.of(member)
  const found = await member.tx.select({ id }).from(table).where(readable)
  const owner = found.find((record) => member.services.checkCodes.of(kind, record.id) === checkCode)
  return owner ? { key: ownerKeys[kind], id: owner.id } : scope.refuseUnknown()
}
