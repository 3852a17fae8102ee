/*
 * Checks on a test database that seeding repairs the shared roles, those of company 0, without
 * touching a company's own. The test damages a shared role, seeds, and compares the result with
 * the list in the code.
 */
import { and, eq } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestDatabase } from '../../testing'
import { role, roleRight } from '../companies'
import type { Db } from '../db'
import { seedRoles, sharedRoles } from './roles'

let db: Db
let close: () => Promise<void>
beforeAll(async () => ({ db, close } = await startTestDatabase()))
afterAll(() => close())

const rightsOf = async (roleId: number) => {
  const found = await db.select().from(roleRight).where(eq(roleRight.roleId, roleId))
  return found.map(({ rightCode }) => rightCode).sort()
}

it('brings shared roles up to date and leaves those of companies alone', async () => {
  const [cashier] = sharedRoles.filter(({ roleName }) => roleName === '出纳')
  // It bears the same name as the shared role, so seeding by name alone would hit it.
  const [own] = await db.insert(role).values({ companyId: 1, roleName: '出纳' }).returning()
  await db.insert(roleRight).values({ roleId: own.roleId, rightCode: '9021' })
  await db.update(role).set({ roleName: '旧名' }).where(eq(role.roleId, cashier.roleId))
  await db.insert(roleRight).values({ roleId: cashier.roleId, rightCode: '9021' })
  await db.delete(roleRight).where(and(eq(roleRight.roleId, cashier.roleId), eq(roleRight.rightCode, '3013')))

  await seedRoles(db)
  // A second run must neither fail nor add anything twice.
  await seedRoles(db)

  const shared = await db.select().from(role).where(eq(role.companyId, 0)).orderBy(role.roleId)
  expect(shared.map(({ roleName }) => roleName)).toEqual(sharedRoles.map(({ roleName }) => roleName))
  // Copied first, because `sort` would reorder the shared list itself.
  expect(await rightsOf(cashier.roleId)).toEqual([...cashier.codes].sort())
  expect(await rightsOf(own.roleId)).toEqual(['9021'])
})
