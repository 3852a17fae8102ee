/*
 * Runs useMasterData against a mocked request to check where a picker's rows come from, when a
 * list is asked for and what a failure leaves. Each test starts with a new Pinia and company 3,
 * and flushes promises so that the load begun by the immediate watcher can settle.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { request, type Answer } from '@/api/request'
import { useMasterData, type MasterMapName, type PickerRow } from './maps'
import { useUserStore } from '../session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

const answer = (data: unknown) => ({ code: 200, msg: '', data }) as Answer<never>

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  vi.mocked(request).mockReset()
})

/**
 * Outside a component this scope owns the computed values and the watcher; `run` gives undefined
 * only for a stopped scope, hence the `!`.
 */
const use = (columns: Parameters<typeof useMasterData<PickerRow>>[0]) => effectScope(true).run(() => useMasterData(columns))!

test('a named list is loaded once, while its rows are missing', async () => {
  vi.mocked(request).mockResolvedValue(answer([{ dmPartnerId: 5, partnerName: '大成' }]))
  const pickers = [use('dmPartners'), use('dmPartners')]
  // Read before any promise settles: the watcher has already set `loading`, and the rows are still
  // empty.
  expect([pickers[0].loading.value, pickers[0].rows.value]).toEqual([true, []])
  await flushPromises()
  expect(pickers.map(({ rows, loading }) => [rows.value[0]._label, loading.value])).toEqual([
    ['大成', false],
    ['大成', false],
  ])
  use('dmPartners')
  expect(request).toHaveBeenCalledTimes(1)
})

test('rows follow the columns: own records, names of categories, a list that its screen loads', async () => {
  vi.mocked(request).mockResolvedValue(answer({ 1: '管理部门' }))
  const columns = ref<MasterMapName | PickerRow[]>([{ _key: 0, _label: '收入' }])
  const { rows } = use(columns)
  expect(rows.value).toEqual([{ _key: 0, _label: '收入' }])
  columns.value = 'dmDeptTypeNames'
  await flushPromises()
  // The names come as plain strings, so `asRow` makes the name itself the key and the id 1 is
  // dropped.
  expect(rows.value).toEqual([{ _key: '管理部门', _label: '管理部门', _search: '管理部门' }])
  // For a screen's own list `list` is undefined, so nothing is loaded and the count stays at 1.
  columns.value = 'dmGoodsType'
  await flushPromises()
  expect([rows.value, vi.mocked(request).mock.calls.length]).toEqual([[], 1])
})

test('a failed load leaves an empty picker, and the next one tries again', async () => {
  vi.mocked(request)
    .mockRejectedValueOnce(new Error('no answer'))
    .mockResolvedValue(answer([{ dmDeptId: 6, deptName: '销售部' }]))
  const { rows, loading } = use('dmDepts')
  await flushPromises()
  expect([rows.value, loading.value]).toEqual([[], false])
  use('dmDepts')
  await flushPromises()
  expect(rows.value[0]._label).toBe('销售部')
})
