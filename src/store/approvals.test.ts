/*
 * Runs the real stores against a fake `request`, so that a test only sets what is answered for an
 * address. `beforeEach` gives each test new stores, company 3 and the lookup in `answers`. One
 * test opens records one after another and looks at the approval left behind; the other adds up
 * the rows of a paged list.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useApplyStore } from './applications/apply'
import { useBaoxiaoShenpiStore } from './claims/baoxiaoShenpi'
import { useUserStore } from './session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/** By their ids; the third one can't be read. */
const shenpiIds: Record<number, number | null> = { 1: 7, 2: null }

const answers: Record<string, (sent: Record<string, number>) => unknown> = {
  '/api/baoxiao/get-all-by-id': ({ baoxiaoId }) => baoxiaoId in shenpiIds && { baoxiao: { shenpiId: shenpiIds[baoxiaoId] }, feeList: [] },
  '/api/apply/get-by-id': ({ applyId }) => applyId in shenpiIds && { apply: { shenpiId: shenpiIds[applyId] } },
  '/api/shenpi/get-all-by-id': ({ shenpiId }) => ({ record: { shenpiId }, stepList: [{ operUserid: 8 }] }),
  '/app/dm/getUsersByCompanyId': () => [{ userId: 8, userName: '王明' }],
}

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  vi.mocked(request).mockImplementation(async ({ url, data }: RequestRecord) => {
    const answer = answers[url] ? answers[url](data as Record<string, number>) : []
    // Id 3 is not in `shenpiIds`, so its answer is false and the read fails. The empty array for
    // unlisted addresses is truthy and passes.
    if (!answer) throw new Error('no answer')
    return { code: 200, msg: '', data: answer } as Answer<never>
  })
})

test.each([
  ['a claim', () => [useBaoxiaoShenpiStore(), useBaoxiaoShenpiStore().claimLoad] as const],
  ['an application', () => [useApplyStore(), useApplyStore().applicationLoad] as const],
])('the approval of %s is never that of the one before', async (_, open) => {
  // Called only here, because the table above is built before `beforeEach` has set a pinia.
  const [store, load] = open()
  for (const next of [2, 3]) {
    await load(1)
    expect(store.shenpiData.data).toMatchObject({ record: { shenpiId: 7 }, stepList: [{ operUserName: '王明' }] })
    await load(next).catch(() => {})
    // Record 2 is read but has no approval, hence null; record 3 can't be read, hence undefined.
    // Approval 7 has to be gone in both cases.
    expect([store.detailData.data?.shenpiId, store.shenpiData.data]).toEqual([next === 2 ? null : undefined, undefined])
  }
})

test('what is applied for adds up over all pages, to the cent', async () => {
  const applications = useApplyStore()
  answers['/api/apply/query'] = () => ({ data: [{ applyJe: 0.1 }], hasMore: true, nextIndex: 1 })
  await applications.queryData.load(applications.queryParams)
  // This answer holds the first row again and takes its place. The sum is 0.1 + 0.2, which plain
  // floating point makes 0.30000000000000004.
  answers['/api/apply/query'] = () => ({ data: [{ applyJe: 0.1 }, { applyJe: 0.2 }], hasMore: false, nextIndex: 2 })
  await applications.queryData.load(applications.queryParams)
  expect(applications.totalApplyJe).toBe(0.3)
})
