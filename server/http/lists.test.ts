/*
 * Checks the counts that answers carry in their Company-Lists header, by which phones learn which
 * master data to read anew. One server and one company serve all the tests: a case reads the
 * counts, commits its change straight to the database, reads them again and compares the
 * difference. Since the cases run on each other's data, they compare differences and not the
 * counts themselves.
 */
import { eq, sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { roleRight, companyMember } from '../db/companies'
import type { Db } from '../db/db'
import { account, accountManager, employee, partner, project } from '../db/masterData'
import { user } from '../db/session'
import { startTestServer, type TestMember, type TestServer } from '../testing'

let server: TestServer
let admin: TestMember
let companyId: number
let ids: Record<'partner' | 'project' | 'account' | 'role', number>
beforeAll(async () => {
  server = await startTestServer()
  admin = await server.newCompany()
  companyId = admin.companyId
  await admin.ok('/api/partner/create', { partnerName: '大成' })
  await admin.ok('/api/project/create', { projectName: '新厂房' })
  // This member is wanted for his role: the case that adds a right inserts it for his roleId.
  const { userId } = await server.newMember(companyId, ['9021'])
  const [{ roleId }] = await server.db.select().from(companyMember).where(eq(companyMember.userId, userId))
  const [{ dmPartnerId }] = await server.db.select().from(partner).where(eq(partner.companyId, companyId))
  const [{ dmProjectId }] = await server.db.select().from(project).where(eq(project.companyId, companyId))
  // No account is created here, so newCompany must have brought one; without a row the
  // destructuring would throw.
  const [{ accountId }] = await server.db.select().from(account).where(eq(account.companyId, companyId))
  ids = { partner: dmPartnerId, project: dmProjectId, account: accountId, role: roleId }
})
afterAll(() => server.stop())

/** What an answer says, as a refusal does, too. */
async function told(url = '/api/partner/list-for-setting') {
  const { headers } = await server.app.inject({ method: 'POST', url, headers: admin.headers, payload: { companyId } })
  // "7 p12 k3" gives 7 as the company, and { p: 12, k: 3 } as its lists.
  const [of, ...lists] = String(headers['company-lists']).split(' ')
  expect(of).toBe(String(companyId))
  return Object.fromEntries(lists.map((list) => [list[0], Number(list.slice(1))]))
}

const authors = { createUserId: 1, lastupdateUserId: 1 }
const customers = (names: string[]) => names.map((partnerName) => ({ companyId, partnerName, ...authors }))
const ofCompany = (table: typeof partner | typeof project) => eq(table.companyId, companyId)

// The last value of a case says by how much each letter's count must grow. It counts changes and
// not rows, so three customers in one insert make 1, and {} means that no count moved.
it.each<[what: string, change: (tx: Db) => Promise<unknown>, counted: object]>([
  ['many new customers at once', (tx) => tx.insert(partner).values(customers(['甲', '乙', '丙'])), { p: 1 }],
  ['a short name', (tx) => tx.update(partner).set({ nameKeys: 'dcjc' }).where(ofCompany(partner)), { p: 1 }],
  ['a contact', (tx) => tx.update(partner).set({ lastContactDate: '2026-05-01', lastupdateTime: new Date() }), {}],
  ['what a project is worth', (tx) => tx.update(project).set({ projectJe: '5000' }).where(ofCompany(project)), {}],
  ['a manager of an account', (tx) => tx.insert(accountManager).values({ accountId: ids.account, userId: admin.userId }), { a: 1 }],
  ['a right', (tx) => tx.insert(roleRight).values({ roleId: ids.role, rightCode: '9011' }), { u: 1 }],
  ['the name of a user', (tx) => tx.update(user).set({ userName: '小王' }).where(eq(user.userId, admin.userId)), { u: 1 }],
  ['where he works', (tx) => tx.update(user).set({ currentCompanyId: null }).where(eq(user.userId, admin.userId)), {}],
  ['a shared subject', (tx) => tx.execute(sql`update balance_km set orderby = orderby + 1 where company_id = 0`), { k: 1 }],
  [
    'several lists',
    async (tx) => {
      await tx.insert(employee).values({ companyId, employeeName: '李强', ...authors })
      // The project from beforeAll is gone after this. A case that updates it must stand earlier,
      // or it would change no row and prove nothing.
      await tx.delete(project).where(eq(project.dmProjectId, ids.project))
      await tx.insert(partner).values(customers(['丁']))
    },
    { e: 1, j: 1, p: 1 },
  ],
])('tells with its answers that %s changed what phones hold, or did not', async (_, change, counted) => {
  const before = await told()
  await server.db.transaction(change)
  // Only companyId is sent. The frame sets the header before it reads the fields, so the counts
  // come even if the request is refused.
  const after = await told('/api/partner/create')
  const news = Object.entries(after).filter(([list, count]) => count !== before[list])
  // A list that had no count before starts from 0: undefined and then 1 gives 1.
  expect(Object.fromEntries(news.map(([list, count]) => [list, count - (before[list] ?? 0)]))).toEqual(counted)
})

it.runIf(process.env.DATABASE_URL)('keeps nobody waiting who changes the same lists, in whatever order', async () => {
  const before = await told()
  const newProject = { companyId, projectName: '旧仓库', ...authors }
  await server.db.transaction(async (tx) => {
    await tx.insert(partner).values(customers(['戊']))
    // This runs on server.db and not on tx, so it is a second transaction that must commit while
    // the outer one is still open. It takes the lists in the opposite order. If counting held a
    // lock until the commit, it would wait for the outer transaction, which itself waits here, and
    // the test would hang.
    await server.db.transaction(async (other) => {
      await other.insert(project).values(newProject)
      await other.insert(partner).values(customers(['己']))
    })
    await tx.insert(project).values(newProject)
  })
  expect(await told()).toEqual({ ...before, p: before.p + 2, j: before.j + 2 })
})
