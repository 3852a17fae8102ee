/*
 * Checks that a change or removal sent with an outdated last-change time is refused with 409, and
 * that a change sent with the current time goes through. The table pairs an update path with a
 * function that makes a record and returns what its form would send; the paths for removing and
 * reading are derived from the update path. The cases share one server and two companies that are
 * set up once, so records of earlier cases are still there in later ones. The last test asks the
 * database itself which tables lack the trigger that keeps close changes apart.
 */
import { and, eq, sql } from 'drizzle-orm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { companyMember } from '../../db/companies'
import { rows } from '../../db/db'
import { startTestServer, type TestMember, type TestServer } from '../../testing'
import { advanceCompany, type AdvanceCompany } from '../../testing/advanceCompany'
import { approvalCompany, type ApprovalCompany } from '../../testing/approvalCompany'

let server: TestServer
let books: AdvanceCompany
let filed: ApprovalCompany

beforeAll(async () => {
  server = await startTestServer()
  books = await advanceCompany(server)
  filed = await approvalCompany(server)
})
afterAll(() => server.stop())

/**
 * The new member joins the same company and is made admin directly in the table, so a refusal can
 * come from the record's time and not from a lack of rights.
 */
async function secondAdmin({ companyId }: TestMember) {
  const other = await server.newMember(companyId)
  const isThis = and(eq(companyMember.companyId, companyId), eq(companyMember.userId, other.userId))
  await server.db.update(companyMember).set({ isAdmin: true }).where(isThis)
  return other
}

/** A record that is made by what its form sends, and changed by the same with its id. */
const stored = (path: string, fields: object) => async () => ({ ...fields, ...(await books.ok<object>(`${path}create`, fields)) })

/** A record whose id only the list tells. */
const listed = (name: string, list: string, fields: object) => async () => {
  await books.ok(`/api/stuff/create-${name}`, fields)
  const rows = await books.ok<object[]>(`/api/stuff/${list}`)
  // The last row is taken for the one just made, so this relies on the list ending with the
  // newest.
  return { ...rows.at(-1), ...fields }
}

async function noted(kind: 'contact' | 'linkman', fields: object) {
  const { dmPartnerId } = await books.ok('/api/partner/crm-create', { partnerName: '宏远' })
  const made = await books.ok<object | undefined>(`/api/partner/crm-${kind}-create`, { dmPartnerId, ...fields })
  const checkCode = server.services.checkCodes.of('partner', dmPartnerId)
  // Where creating answers with nothing, the row is read from the list instead. The partner is
  // new, so its first linkman is the one just made.
  const [row] = made ? [made] : await books.ok<object[]>('/api/partner/crm-linkman-list', { dmPartnerId, checkCode })
  return { ...row, ...fields }
}

async function settled() {
  const shouldIncPayId = await books.owe()
  const fields = { ...books.named(shouldIncPayId), cancelJe: '30', ywTitle: '抵账', cancelRq: '2026-03-01' }
  await books.ok('/api/should-inc-pay/cancel-other-create', fields)
  // The id comes from the settlements of the debt. The debt is new, so its first settlement is
  // this one.
  const [{ cancelId }] = await books.settlements(shouldIncPayId)
  return { ...fields, cancelId }
}

const asset = {
  assetsName: '车',
  assetsJe: '100',
  assetsRq: '2026-03-01',
  useYears: '5',
  leftRate: '0.05',
  assetsCode: '1',
  bfRq: '',
  bfSm: '',
}

// The makers run only inside the test: `books` and `filed` are still unset when this table is
// read, before `beforeAll`.
it.each<[path: string, make: () => Promise<object>]>([
  ['/api/partner/update', stored('/api/partner/', { partnerName: '宏远' })],
  ['/api/partner/crm-update', stored('/api/partner/crm-', { partnerName: '宏远' })],
  ['/api/partner/crm-contact-update', () => noted('contact', { contactWords: '电话' })],
  ['/api/partner/crm-linkman-update', () => noted('linkman', { linkmanName: '王五' })],
  ['/api/project/update', stored('/api/project/', { projectName: '新楼' })],
  ['/api/project/pm-update', stored('/api/project/pm-', { projectName: '新楼' })],
  ['/api/dept/update', stored('/api/dept/', { deptName: '车间' })],
  ['/api/employee/update', stored('/api/employee/', { employeeName: '王五' })],
  ['/api/account/update', stored('/api/account/', { accountName: '备用金', accountType: 'CASH', dmMoneyRateId: 1 })],
  ['/api/setting/dm-commons-update', stored('/api/setting/dm-commons-', { dmType: 'PROJECTTYPE', dmName: '工程' })],
  ['/api/stuff/update-warehouse', listed('warehouse', 'list-warehouses', { storeName: '二号仓' })],
  ['/api/assets/update', stored('/api/assets/', asset)],
  ['/api/should-inc-pay/update', async () => ({ ...books.receivable, shouldIncPayId: await books.owe() })],
  ['/api/should-inc-pay/cancel-update', settled],
  ['/api/ysyfyj/update', async () => ({ ysyfyjId: await books.advanceBy(), ywjyRq: '2026-03-01' })],
  ['/api/baoxiao/update', async () => ({ ...filed.claim, baoxiaoId: await filed.fileClaim({}, filed.admin) })],
])('%s takes nothing back that has been changed since the form was opened, by others or in another window', async (path, make) => {
  const fields = { ...(await make()), lastupdateTime: '2026-01-01 08:00:00' }
  const admin = path.includes('baoxiao') ? filed.admin : books.admin
  const other = await secondAdmin(admin)
  // Whoever made the record is refused like the other admin. Since removal is refused as well, the
  // record is still there for the steps below.
  for (const member of [other, admin])
    for (const action of ['update', 'remove'])
      expect(await member.refused(path.replace('update', action), fields)).toBe('409 该记录已有新的修改，请刷新后再试')
  // Not every kind has a request of its own for one record.
  const { status, data } = await admin.post(path.replace('update', 'get-by-id'), fields)
  // Answers spell the time in one of two ways, depending on the kind.
  const seen = { ...fields, lastupdateTime: data?.lastupdateTime ?? data?.lastupdate_time }
  // Without a time to compare, `needUnchanged` lets the change pass. Kinds that can't be read
  // singly end with this check.
  if (status !== 200) return admin.ok(path, { ...fields, lastupdateTime: '' })
  await other.ok(path, seen)
  // Within the same second.
  expect(await admin.refused(path, seen)).toBe('409 该记录已有新的修改，请刷新后再试')
})

it('tells changes within one second apart in every table that notes the last one', async () => {
  // Tables with the column, minus those with the trigger: what remains is named in the failure.
  const lacking = sql`select table_name from information_schema.columns where table_schema = 'public' and column_name = 'lastupdate_time'
    except select event_object_table from information_schema.triggers where trigger_name = 'changes_apart'`
  expect(await rows(server.db, lacking), 'tables that need the trigger in their migration').toEqual([])
})
