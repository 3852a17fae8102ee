/*
 * Damages freshly seeded subjects in two ways, adds one that belongs to company 1, seeds again and
 * expects the first state plus that addition.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestDatabase } from '../../testing'
import { balanceKm } from '../masterData'
import type { Db } from '../db'
import { seedSubjects } from './subjects'

let db: Db
let close: () => Promise<void>
beforeAll(async () => ({ db, close } = await startTestDatabase()))
afterAll(() => close())

it('brings shared subjects up to date and leaves those of companies alone', async () => {
  const before = await db.select().from(balanceKm).orderBy(balanceKm.dmBalanceKmId)
  // An altered parent takes the update path of the upsert, the deleted child below the insert
  // path.
  await db.update(balanceKm).set({ balanceKmName: '旧名', firstSpell: 'jm', orderby: 1 }).where(eq(balanceKm.dmBalanceKmId, 5400000))
  await db.delete(balanceKm).where(eq(balanceKm.dmBalanceKmId, 5400002))
  const fields = {
    companyId: 1,
    parentDmBalanceKmId: 5400000,
    balanceKmName: '加班费',
    kmLb: '支出',
    createUserId: 18,
    lastupdateUserId: 18,
  } as const
  const [own] = await db.insert(balanceKm).values(fields).returning()

  await seedSubjects(db)

  // Only these four fields are compared. The company's own subject is expected last, so its
  // generated id must be above the shared ones.
  const known = ({ dmBalanceKmId, balanceKmName, firstSpell, orderby }: typeof own) => [dmBalanceKmId, balanceKmName, firstSpell, orderby]
  const after = await db.select().from(balanceKm).orderBy(balanceKm.dmBalanceKmId)
  expect(after.map(known)).toEqual([...before, own].map(known))
})
