import { eq } from 'drizzle-orm'
import { smsCredit } from '../../db/salary'
import type { Member } from '../../http/access'
import { beginPay } from './templates'

export async function smsLeft({ tx, company, userId }: Member) {
  await beginPay(tx, company.companyId, userId)
  const [{ credit }] = await tx.select().from(smsCredit).where(eq(smsCredit.companyId, company.companyId))
  return credit
}
