/*
 * Checks the search form's store: its date range, the text of its amount range, and the choice of
 * a subject by id, with `request` mocked.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer } from '@/api/request'
import { useFormStore } from './form'
import { useUserStore } from '../session/user'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  // Forgets earlier calls too, so that "not called" below speaks of one test alone.
  vi.mocked(request).mockReset()
})

test('the range is the month of the last reset', () => {
  // Only `Date` is faked; timers run as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-01-31T12:00') })
  const form = useFormStore()
  // The month has changed, but the state was made in January. `$reset` makes it anew, with 29 days
  // as 2024 is a leap year.
  vi.setSystemTime(new Date('2024-02-01T12:00'))
  expect(form.jyrq).toBe('2024-01-01至2024-01-31')
  form.$reset()
  expect(form.jyrq).toBe('2024-02-01至2024-02-29')
  vi.useRealTimers()
})

test.each([
  [{}, ''],
  [{ begin: '100', end: '500' }, '100 - 500'],
  [{ begin: '100', end: '' }, '100'],
  [{ begin: 0, end: 500 }, '500'],
])('the amount range %j reads "%s"', (jeRange, text) => {
  const form = useFormStore()
  form.jeRange = jeRange
  expect(form.je).toBe(text)
})

test('a subject is chosen by its id, and a failure says which id it was', async () => {
  const form = useFormStore()
  await expect(form.selectBalanceKmById(0)).rejects.toThrow('无效的科目ID：0')
  // An id of 0 is refused before the list is asked for.
  expect(request).not.toHaveBeenCalled()
  vi.mocked(request).mockResolvedValue({
    code: 200,
    msg: '',
    data: { 9: { dmBalanceKmId: 9, balanceKmName: '房租', isAvalible: 1 } },
  } as Answer<never>)
  // The list is loaded here but holds only 9.
  await expect(form.selectBalanceKmById(8)).rejects.toThrow('找不到指定的科目ID：8')
  await form.selectBalanceKmById(9)
  expect(form.balanceKm.balanceKmName).toBe('房租')
})
