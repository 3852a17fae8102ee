/*
 * Plants or removes the demonstration company, and seeds the shared data on each call. plantDemo
 * does everything in one transaction, so a step that fails leaves no half-built company behind.
 * The steps run strictly one after another, because later ones build on rows of earlier ones: the
 * invoices, for example, are made from the journal entries and debts found in the database.
 */
import { eq, sql } from 'drizzle-orm'
import { startCompany } from '../../books/masterData/startCompany'
import { demoCompanyId, demoUserId } from '../../books/people/users'
import { company, companyMember } from '../companies'
import type { Db } from '../db'
import { seedRoles } from '../seed/roles'
import { seedCurrency, seedSubjects } from '../seed/subjects'
import { demoState, user } from '../session'
import { plantAdvances } from './advances'
import { plantApplications } from './applications'
import { datePayments } from './approvals'
import { plantAssets } from './assets'
import { plantCatalogue } from './catalogue'
import { plantClaims } from './claims'
import { plantDebts } from './debts'
import { goodsSteps } from './goods'
import { plantInvoices } from './invoices'
import { plantReports } from './reports'
import { plantCheckBank } from './reconciliation'
import { journalSteps } from './journal'
import { plantManagers } from './managers'
import { plantMasterData } from './masterData'
import { demoInviteCode, plantMembers } from './members'
import { orderSteps } from './orders'
import { plantPartners } from './partners'
import { plantProjects } from './projects'
import { removeDemo } from './remove'
import { plantSalary } from './salary'
import { plantWorkLogs } from './workLogs'

/** What the demonstration company starts with. Each step is short: when the company is restored, others wait for it. */
export const demoSteps: ((tx: Db, companyId: number) => Promise<unknown>)[] = [
  plantCompany,
  (tx, companyId) => startCompany(tx, companyId, demoUserId),
  plantMasterData,
  plantCatalogue,
  plantMembers,
  ...journalSteps,
  plantCheckBank,
  plantDebts,
  plantAdvances,
  plantInvoices,
  plantClaims,
  plantApplications,
  datePayments,
  ...orderSteps,
  plantPartners,
  plantProjects,
  ...goodsSteps,
  plantManagers,
  plantSalary,
  plantAssets,
  plantWorkLogs,
  plantReports,
]

/** The shared data, and the demonstration user with a company to look around in, or no such company. */
export async function plantDemo(db: Db, isWanted = true) {
  await db.transaction(async (tx) => {
    // An exclusive lock conflicts with itself and lasts until the transaction ends. A second
    // process that starts at the same time waits here, and then finds the company already planted
    // instead of planting it twice. Plain reads of the table go on.
    await tx.execute(sql`lock table schema_migration in exclusive mode`)
    // The seeds run even when the company exists, so they must bear being repeated.
    await seedRoles(tx)
    await seedCurrency(tx)
    await seedSubjects(tx)
    await tx.insert(demoState).values({ id: 1 }).onConflictDoNothing()
    const [planted] = await tx.select().from(company).where(eq(company.companyId, demoCompanyId))
    // A company that is already there is left as it is, with whatever was changed in it.
    if (isWanted && !planted) for (const plant of demoSteps) await plant(tx, demoCompanyId)
    if (!isWanted && planted) await removeDemo(tx)
  })
}

/**
 * The user may already exist, and then keeps its row unchanged, its current company included. The
 * company has no such guard, so this step fails if the company is still there.
 */
async function plantCompany(tx: Db, companyId: number) {
  // No phone has this number, so nobody can register or sign in with it.
  await tx
    .insert(user)
    .values({ userId: demoUserId, mobile: '10000000018', userName: '演示账号', currentCompanyId: companyId })
    .onConflictDoNothing()
  await tx.insert(company).values({
    companyId,
    companyName: '演示公司',
    companyDomain: '批发、零售',
    inviteCode: demoInviteCode,
    createUserId: demoUserId,
    lastupdateUserId: demoUserId,
  })
  await tx.insert(companyMember).values({ companyId, userId: demoUserId, isAdmin: true })
}
