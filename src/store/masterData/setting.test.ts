/*
 * Drives the setting store with requests that stay open until the test answers them, so that the
 * state between asking and answering can be checked. This shows which items stay or go while a
 * list is read, besides their order, their search text and the reading of one item.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer } from '@/api/request'
import { useSettingStore } from './setting'
import { useUserStore } from '../session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/**
 * One resolver for each request, in the order they were made: `answers[1]` settles the second one
 * of a test.
 */
let answers: ((data: unknown) => void)[]

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  answers = []
  vi.mocked(request)
    .mockReset()
    .mockImplementation(() => new Promise((resolve) => answers.push((data) => resolve({ code: 200, msg: '', data } as Answer<never>))))
})

const item = (dmId: number, dmName: string) => ({ dmId, dmName, dmBzu: '', firstSpell: 'a' })
const names = () => useSettingStore().dmCommonData.map(({ dmName }) => dmName)

test('a code list keeps the order it was sent in, and is searched by name, remark and initials', async () => {
  const setting = useSettingStore()
  const load = setting.dmCommonListLoad('PROJECTTYPE')
  // Keys like i12 keep the order they are written in; plain integer keys would be listed
  // ascending, 9 before 12. The empty `dmBzu` leaves two commas side by side.
  answers[0]({ dmTypeData: { i12: item(12, '工程类'), i9: item(9, '服务类') } })
  expect((await load).map(({ _search }) => _search)).toEqual(['工程类,,a', '服务类,,a'])
  expect(request).toHaveBeenCalledWith(expect.objectContaining({ data: { companyId: 3, dmType: 'PROJECTTYPE' } }))

  const again = setting.dmCommonListLoad('PROJECTTYPE')
  expect(names()).toEqual(['工程类', '服务类'])
  // Without `dmTypeData` the answer counts as an empty list, which replaces the items kept until
  // now.
  answers[1]({})
  await again
  expect(names()).toEqual([])
})

test('one list never shows the items of another', async () => {
  const setting = useSettingStore()
  const first = setting.dmCommonListLoad('PROJECTTYPE')
  answers[0]({ dmTypeData: { i1: item(1, '工程类') } })
  await first
  const loads = [setting.dmCommonListLoad('BAOXIAODAN_TYPE'), setting.dmCommonListLoad('BALANCEHW')]
  expect(names()).toEqual([])
  // This answers the earlier of two open loads: the other list has been asked for since, so item 2
  // must not appear.
  answers[1]({ dmTypeData: { i2: item(2, '差旅费') } })
  await loads[0]
  expect(names()).toEqual([])
  answers[2]({ dmTypeData: { i3: item(3, '钢材') } })
  await loads[1]
  expect(names()).toEqual(['钢材'])
})

test('an item is read by its id', async () => {
  const setting = useSettingStore()
  const load = setting.detailDataLoad(2)
  answers[0](item(2, '差旅费'))
  expect((await load)?.dmName).toBe('差旅费')
  expect(request).toHaveBeenCalledWith(expect.objectContaining({ data: { companyId: 3, dmId: 2 } }))
})
