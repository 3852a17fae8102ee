import { and, eq } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { companyMember } from '../../db/companies'
import { employee } from '../../db/masterData'
import type { Db } from '../../db/db'

/** Whose records a member may change beside the own ones: those of the colleagues in the same department. */
export async function groupUserIds(tx: Db, companyId: number, userId: number): Promise<number[]> {
  const colleague = alias(employee, 'colleague')
  const found = await tx
    .select({ userId: companyMember.userId })
    .from(employee)
    .innerJoin(colleague, and(eq(colleague.companyId, employee.companyId), eq(colleague.dmDeptId, employee.dmDeptId)))
    .innerJoin(companyMember, and(eq(companyMember.companyId, colleague.companyId), eq(companyMember.userId, colleague.userId)))
    .where(and(eq(employee.companyId, companyId), eq(employee.userId, userId), eq(companyMember.state, 'active')))
  return [...new Set([userId, ...found.map((member) => member.userId)])]
}
