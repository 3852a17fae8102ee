/*
 * Runs the claim endpoints over a real test server, from filing and editing through the cashier's
 * moves to lists and statistics. One server and one company serve all the tests, so claims left by
 * one test are still there for the next. The last test removes A from the company, so tests that
 * act as A must come before it. Members call through ok, which returns the data, or refused, which
 * returns the status and message as one string.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { BaoxiaoFeeLine, BaoxiaoRecord } from '@/api/claims'
import type { PagedResult } from '@/api/kit'
import { startTestServer, type TestServer } from '../../testing'
import { approvalCompany, type ApprovalCompany } from '../../testing/approvalCompany'

let server: TestServer
let company: ApprovalCompany

beforeAll(async () => {
  server = await startTestServer()
  company = await approvalCompany(server)
})
afterAll(() => server.stop())

const path = (name: string) => `/api/baoxiao/${name}`

it('keeps a claim as it was filed, and only its filer changes it', async () => {
  const { A, B, admin, claim, fee, one } = company
  const trip = { ...fee, feeJe: '0.1', rqBeg: '2026-02-27', rqEnd: '2026-02-28', dzBeg: '上海', dzEnd: '杭州', feeSm: '高铁' }
  // As the app sends it: one document, whose lines are objects.
  const sent = { ...claim, companyId: A.companyId, baoxiaoSm: '出差', feeList: [trip, { ...fee, feeJe: 0.2 }], requestKey: 'one' }
  // Sent by hand instead of through A.ok, with the same requestKey on both calls: the repeat must
  // return the first claim's id and not file a second claim.
  const create = async () => (await server.app.inject({ method: 'POST', url: path('create'), headers: A.headers, payload: sent })).json()
  const { data: baoxiaoId } = await create()
  expect((await create()).data).toBe(baoxiaoId)

  // The line type is sent as feeTypeDmId but read back as feeTypeDmid, so the expected lines need
  // the other spelling.
  const { feeTypeDmId: feeTypeDmid, ...asTyped } = trip
  const found = await A.ok<{ baoxiao: BaoxiaoRecord; feeList: BaoxiaoFeeLine[] }>(path('get-all-by-id'), { baoxiaoId })
  // The lines are '0.1' as text and 0.2 as a number. Adding them as floating point would give
  // 0.30000000000000004 and fail here, so the sum has to be exact.
  expect(found.baoxiao).toMatchObject({ baoxiaoCode: '1', baoxiaoJe: 0.3, employeeId: 0, employeeName: '小红', is_allow_edit: 1 })
  // Before payment the date reads 0 while the amount reads null; the two kinds of empty differ.
  expect(found.baoxiao).toMatchObject({
    baoxiaoSpStatus: 0,
    cnShifuRq: 0,
    cnShifuJe: null,
    shenpiId: null,
    spStatus: null,
    curOperStepid: 0,
  })
  // feeJe comes after the spread to replace the text '0.1' with the number 0.1. Fields the second
  // line left out come back as empty strings.
  expect(found.feeList).toEqual([
    { ...asTyped, feeTypeDmid, feeJe: 0.1 },
    { feeTypeDmid, feeJe: 0.2, rqBeg: '', rqEnd: '', dzBeg: '', dzEnd: '', feeSm: '' },
  ])

  // An update replaces the lines: '[]' brings the sum from 0.3 down to 0, while the code stays
  // '1'. Here the lines go as JSON text, above as an array, and both are accepted.
  await A.ok(path('update'), { ...claim, baoxiaoId, feeList: '[]' })
  expect(await one(baoxiaoId)).toMatchObject({ baoxiaoJe: 0, baoxiaoSm: '', baoxiaoCode: '1' })
  expect(await B.refused(path('update'), { ...claim, baoxiaoId })).toBe('403 只能修改自己的报销单')
  // Even an administrator is refused while the filer is still a member; the last test shows the
  // other case.
  expect(await admin.refused(path('remove'), { baoxiaoId })).toBe('403 只能修改自己的报销单')
  const wrongDays = JSON.stringify([{ ...trip, rqEnd: '2026-01-01' }])
  expect(await A.refused(path('create'), { ...claim, feeList: wrongDays })).toBe('400 开始日期不能晚于结束日期。')
  await A.ok(path('remove'), { baoxiaoId })
  expect(await A.refused(path('get-all-by-id'), { baoxiaoId })).toBe('400 该报销单不存在，请刷新后再试')
})

it('lets administrators claim for others, and members for themselves', async () => {
  const { A, admin, fileClaim, one } = company
  const { employeeId } = await admin.ok('/api/employee/create', { employeeName: '老王' })
  expect(await A.refused(path('create'), { ...company.claim, employeeId })).toBe('403 只有管理员可以替他人报销')
  // The second argument of fileClaim is who files, so the claim is the administrator's but names
  // the employee.
  expect(await one(await fileClaim({ employeeId }, admin), admin)).toMatchObject({ employeeId, employeeName: '老王' })
})

it('goes straight to the cashier and back', async () => {
  const { A, B, K, fileClaim, one } = company
  const baoxiaoId = await fileClaim()
  const to = { baoxiaoId, actionType: 'to' }
  expect(await B.refused(path('cnfk'), to)).toBe('403 您没有这项操作的权限')
  await A.ok(path('cnfk'), to)
  // Handing over sets status 4 and locks the claim, so the removal below must fail.
  expect(await one(baoxiaoId)).toMatchObject({ baoxiaoSpStatus: 4, is_allow_edit: 0 })
  expect(await A.refused(path('remove'), { baoxiaoId })).toBe('400 该报销单已提交，不能再修改或删除')
  // K may send a claim back but not roll it back: that belongs to the filer, and the message
  // differs from the missing right above.
  expect(await K.refused(path('cnfk'), { baoxiaoId, actionType: 'rollback' })).toBe('403 只能撤回自己的报销单')
  await A.ok(path('cnfk'), { baoxiaoId, actionType: 'rollback' })
  expect(await one(baoxiaoId)).toMatchObject({ baoxiaoSpStatus: 0, baoxiaoSpTime: null, is_allow_edit: 1 })
  // The rollback took the claim away from the cashier, so it must be handed over again before K
  // can send it back.
  await A.ok(path('cnfk'), to)
  await K.ok(path('cnfk'), { baoxiaoId, actionType: 'back' })
  expect(await one(baoxiaoId)).toMatchObject({ shenpiId: null, preOperStatus: 2, preOperUserid: K.userId })
  expect(await K.refused(path('cnfk'), { baoxiaoId, actionType: 'back' })).toBe('400 该报销单不在出纳处，请刷新后再试')
})

it('lists own claims by date, and all claims or their lines for statistics', async () => {
  const { B, K, A, fee, fileClaim } = company
  const feeList = JSON.stringify([fee, { ...fee, feeJe: '7' }])
  const march = await fileClaim({ baoxiaoRq: '2025-03-31', baoxiaoSm: 'A%b' }, B)
  const april = await fileClaim({ baoxiaoRq: '2025-04-01', feeList }, B)
  // The filter is spread after the default dates, so a test can narrow the year 2025 by giving
  // just one end.
  const list = async (name: string, filter: object, member = K) =>
    (await member.ok<PagedResult<BaoxiaoRecord & BaoxiaoFeeLine>>(path(name), { beginRq: '2025-01-01', endRq: '2025-12-31', ...filter }))
      .data
  const idsOf = (rows: BaoxiaoRecord[]) => rows.map(({ baoxiaoId }) => baoxiaoId)
  expect(idsOf(await list('query-self', {}, B))).toEqual([april, march])
  expect(idsOf(await list('query-self', { cnShiFuStatus: 1 }, B))).toEqual([])
  expect(idsOf(await list('query-self', { cnShiFuStatus: -1, endRq: '2025-03-31' }, B))).toEqual([march])
  expect(await list('query-self', {}, A)).toEqual([])
  const older = (member = B) => member.ok(path('query-self-older'), { beginRq: '2025-05-01' })
  // March has one line of 100 and April has 100 + 7, together 207. With nothing older the answer
  // is an empty list, not a row of zeros.
  expect([await older(), await older(A)]).toEqual([[{ count: 2, ye: 207 }], []])
  // The text was filed as 'A%b', so the search must ignore case.
  expect(idsOf(await list('tj-bxd', { baoxiaoSm: 'a%B' }))).toEqual([march])
  expect((await list('tj-bxf', { beginRq: '2025-04-01', feeTypeDmId: fee.feeTypeDmId })).map(({ feeJe }) => feeJe)).toEqual([100, 7])

  const { shenpiId } = await approved(april)
  await B.ok('/api/shenpi/cancel-sp', { shenpiId })
  // Cancelling the approval takes the claim out of the statistics; its filer still finds it under
  // status 9, and the older count falls from 2 to 1.
  expect(idsOf(await list('tj-bxd', {}))).toEqual([march])
  expect(idsOf(await list('query-self', { cnShiFuStatus: 9 }, B))).toEqual([april])
  expect(await older()).toMatchObject([{ count: 1 }])
})

it('leaves what a member has filed who left to the administrator, and the money to him', async () => {
  const { A, admin, claim, companyId, fileClaim, one } = { ...company, ...company.admin }
  const baoxiaoId = await fileClaim()
  const listed = async () =>
    (await admin.ok<PagedResult<BaoxiaoRecord>>(path('query-self'))).data.some((claim) => claim.baoxiaoId === baoxiaoId)
  expect(await listed()).toBe(false)
  await admin.ok('/api/user/remove-company-user', { companyId, userId: A.userId })
  expect(await listed()).toBe(true)
  // Read before the update, to show that the administrator's change leaves the name and the filer
  // as they were.
  const { employeeName } = await one(baoxiaoId, admin)
  await admin.ok(path('update'), { ...claim, baoxiaoId, baoxiaoSm: '补发票' })
  expect(await one(baoxiaoId, admin)).toMatchObject({ baoxiaoSm: '补发票', employeeName, baoxiaoUserid: A.userId })
  await admin.ok(path('remove'), { baoxiaoId })
})

/**
 * Starts an approval by adding C as a step, acting as B, and returns the claim read afresh so that
 * its new shenpiId is there. C decides nothing here.
 */
async function approved(ywId: number) {
  const { B, C, one } = company
  await B.ok('/api/shenpi/add-step', { ywType: 'BAOXIAO', ywId, operUserId: C.userId })
  return one(ywId, B)
}
