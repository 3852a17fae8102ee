import { and, eq, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { companyMember } from '../../db/companies'
import { employee } from '../../db/masterData'
import type { Db } from '../../db/db'

/** Whose records a member may change beside the own ones: those of the colleagues in the same department, and of who left from there. */
export async function groupUserIds(tx: Db, companyId: number, userId: number): Promise<number[]> {
  const colleague = alias(employee, 'colleague')
  const lastDept = sql`case ${companyMember.state} when 'active' then ${colleague.dmDeptId} else ${companyMember.dmDeptId} end`
  const found = await tx
    .select({ userId: companyMember.userId })
    .from(employee)
    .innerJoin(companyMember, eq(companyMember.companyId, employee.companyId))
    .leftJoin(colleague, and(eq(colleague.companyId, companyMember.companyId), eq(colleague.userId, companyMember.userId)))
    .where(and(eq(employee.companyId, companyId), eq(employee.userId, userId), eq(employee.dmDeptId, lastDept)))
  return [...new Set([userId, ...found.map((member) => member.userId)])]
}
