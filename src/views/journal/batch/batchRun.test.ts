/*
 * Runs a batch change of 200 entries against a mocked request function that counts how many calls
 * are open at once.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import type { AccountBalance } from '@/api/journal'
import { request, type Answer } from '@/api/request'
import { useUserStore } from '@/store/session/user'
import { batchActions } from './batchActions'
import { useBatchRun } from './useBatchRun'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

test('a browser is never given more requests than it can send before they time out', async () => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  let open = 0
  let most = 0
  vi.mocked(request).mockImplementation(async () => {
    most = Math.max(most, ++open)
    // Keeps a request open until a timer fires, so that those started side by side overlap and
    // `most` sees their peak.
    await new Promise((resolve) => setTimeout(resolve))
    open--
    return { code: 200, msg: '', data: [] } as Answer<never>
  })
  const rows = Array.from({ length: 200 }, (_, at) => ({ entry: { accountId: 1, balanceId: at } as AccountBalance, number: at + 1 }))
  const { run, count, outcomes } = useBatchRun()
  await run(rows, batchActions[2], { dmPartnerId: 5 })
  // Each text carries its row's number, so 200 different texts mean that no row was left out or
  // answered twice.
  expect([count.value, new Set(outcomes.value.map(({ text }) => text)).size, most <= 50]).toEqual([200, 200, true])
})
