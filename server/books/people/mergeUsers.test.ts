/*
 * Runs mergeUsers on the database of a test server, where two users are members of one company,
 * have employee records there and manage the same account. Afterwards the checked rows must name
 * the kept user, with no row twice.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { account, accountManager, employee, partner } from '../../db/masterData'
import { startTestServer } from '../../testing'
import { join } from './members'
import { mergeUsers } from './mergeUsers'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('makes one of two users who have the same places in a company', async () => {
  const { db } = server
  const [kept, merged] = [await server.newCompany(), await server.newUser()]
  await join(db, kept.companyId, merged.userId)
  // Comes after the join, since both users must be members to get an employee record each.
  await kept.post('/api/employee/batch-make-employee-no-bind-user')
  const [{ accountId }] = await db.select().from(account).where(eq(account.companyId, kept.companyId))
  await db.insert(accountManager).values([kept, merged].map(({ userId }) => ({ accountId, userId })))
  await db
    .insert(partner)
    .values({ companyId: kept.companyId, partnerName: '青禾', createUserId: merged.userId, lastupdateUserId: merged.userId })

  await db.transaction((tx) => mergeUsers(tx, merged.userId, kept.userId))

  // Renaming the merged user's row would have repeated the other one, so one of them has to go.
  expect(await db.select().from(accountManager).where(eq(accountManager.accountId, accountId))).toEqual([
    { accountId, userId: kept.userId },
  ])
  const employees = await db.select().from(employee).where(eq(employee.companyId, kept.companyId)).orderBy(employee.employeeId)
  // The second record stays, but bound to nobody: the kept user has one already.
  expect(employees.map(({ userId }) => userId)).toEqual([kept.userId, null])
  expect((await db.select().from(partner).where(eq(partner.companyId, kept.companyId)))[0]).toMatchObject({ createUserId: kept.userId })
})
