import { and, eq, ne } from 'drizzle-orm'
import { companyMember } from '../../db/companies'
import type { Member } from '../../http/access'

/** Whose claims and applications a member brings to an end: his own and, as administrator, those of who has left the company. */
export async function filersFor({ tx, company, userId }: Pick<Member, 'tx' | 'company' | 'userId'>): Promise<number[]> {
  if (!company.isAdmin) return [userId]
  const left = await tx
    .select({ userId: companyMember.userId })
    .from(companyMember)
    .where(and(eq(companyMember.companyId, company.companyId), ne(companyMember.state, 'active')))
  return [userId, ...left.map((one) => one.userId)]
}
