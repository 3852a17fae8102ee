import { eq, sql } from 'drizzle-orm'
import { startCompany } from '../../books/masterData/startCompany'
import { demoCompanyId, demoUserId } from '../../books/people/users'
import { company, companyMember } from '../companies'
import type { Db } from '../open'
import { seedRoles } from '../seed/roles'
import { seedCurrency, seedSubjects } from '../seed/subjects'
import { user } from '../session'
import { plantCheckBank } from './reconciliation'
import { plantJournal } from './journal'
import { plantMasterData } from './masterData'
import { demoInviteCode, plantMembers } from './members'

/** The shared data, and the demonstration user with a company to look around in. */
export async function plantDemo(db: Db) {
  await db.transaction(async (tx) => {
    await tx.execute(sql`lock table schema_migration in exclusive mode`)
    await seedRoles(tx)
    await seedCurrency(tx)
    await seedSubjects(tx)
    await plantCompany(tx)
  })
}

async function plantCompany(tx: Db) {
  const [planted] = await tx.select().from(company).where(eq(company.companyId, demoCompanyId))
  if (planted) return
  // No phone has this number, so nobody can register or sign in with it.
  await tx.insert(user).values({ userId: demoUserId, mobile: '10000000018', userName: '演示账号', currentCompanyId: demoCompanyId })
  await tx.insert(company).values({
    companyId: demoCompanyId,
    companyName: '演示公司',
    companyDomain: '批发、零售',
    inviteCode: demoInviteCode,
    createUserId: demoUserId,
    lastupdateUserId: demoUserId,
  })
  await tx.insert(companyMember).values({ companyId: demoCompanyId, userId: demoUserId, isAdmin: true })
  await startCompany(tx, demoCompanyId, demoUserId)
  await plantMasterData(tx)
  await plantMembers(tx)
  await plantJournal(tx, demoCompanyId)
  await plantCheckBank(tx, demoCompanyId)
}
