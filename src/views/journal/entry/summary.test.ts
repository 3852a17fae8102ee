import { enableAutoUnmount, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computed, nextTick, reactive, ref } from 'vue'
import { accountBalanceZyAnalysis, type IncPay, type ZyAnalysis } from '@/api/journal'
import { useRjzStore } from '@/store/journal/rjz'
import type { Entry } from './entry'
import { newEntry } from './entryModel'
import { useProjectRows } from './projectRows'
import { useSummaryAnalysis } from './summary'

vi.mock('@/api/journal', async (original) => ({ ...(await original<object>()), accountBalanceZyAnalysis: vi.fn() }))

enableAutoUnmount(afterEach)

let answers: ((amount: number) => Promise<void>)[]

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  setActivePinia(createPinia())
  answers = []
  const nothing = {
    account: [],
    balanceIncPay: [],
    amount: [],
    date: [],
    km: [],
    partner: [],
    employee: [],
    dept: [],
    project: [],
  } satisfies ZyAnalysis
  vi.mocked(accountBalanceZyAnalysis).mockImplementation(
    () =>
      new Promise((resolve) => {
        answers.push(async (value) => {
          resolve({ code: 200, msg: '', data: { ...nothing, amount: [{ value }] } })
          for (let turn = 0; turn < 5; turn++) await Promise.resolve()
        })
      }),
  )
})
afterEach(() => void vi.useRealTimers())

function form(isLoaded = true) {
  const model = reactive(newEntry())
  const loaded = ref(isLoaded)
  const entry = {
    isNew: true,
    form: { loaded },
    model,
    incPay: ref<IncPay>(-1),
    word: computed(() => '支出'),
    turn: () => {},
    assume: () => {},
  } as unknown as Entry
  useRjzStore().rjzConfig = { companyConfig: { jsonDatas: { unauto_analy_balancezy: '0' } } } as never
  let summary!: ReturnType<typeof useSummaryAnalysis>
  mount({
    setup() {
      summary = useSummaryAnalysis(entry, useProjectRows(model))
      return () => null
    },
  })
  return { model, summary, loaded }
}

test('the newest answer counts, and only for what was not changed meanwhile', async () => {
  const { model, summary } = form()
  model.balanceZy = '运费 20'
  summary.leave()
  vi.advanceTimersByTime(0)
  model.balanceZy = '运费 -30'
  summary.leave()
  expect(answers).toHaveLength(1)
  vi.advanceTimersByTime(2000)
  expect(answers).toHaveLength(2)
  await answers[1](-30)
  await answers[0](20)
  expect(model.balanceJe).toBe('30')

  vi.advanceTimersByTime(2000)
  summary.analyse()
  vi.advanceTimersByTime(0)
  model.balanceJe = '35'
  await answers[2](30)
  expect(model.balanceJe).toBe('35')
})

test('by itself it leaves alone what the user has filled in; asked for, it does not', async () => {
  const { model, summary } = form()
  Object.assign(model, { balanceJe: '5', balanceZy: '运费 20' })
  summary.leave()
  vi.advanceTimersByTime(0)
  await answers[0](20)
  expect(model.balanceJe).toBe('5')
  summary.analyse()
  vi.advanceTimersByTime(2000)
  await answers[1](20)
  expect(model.balanceJe).toBe('20')
})

test('nothing comes into the next entry', async () => {
  const { model, summary } = form()
  summary.analyse()
  vi.advanceTimersByTime(0)
  summary.begin()
  await answers[0](20)
  expect([model.balanceJe, summary.analysing.value]).toEqual(['', false])
})

test('a form that is saved waits for its summary, which may have been typed before all was there', async () => {
  const { model, summary, loaded } = form(false)
  model.balanceZy = '运费 20'
  summary.leave()
  vi.advanceTimersByTime(0)
  expect([answers.length, summary.analysing.value]).toEqual([0, false])
  loaded.value = true
  await nextTick()
  vi.advanceTimersByTime(0)
  model.balanceZy = '运费 30'
  let isFinished = false
  const finished = summary.finished().then(() => (isFinished = true))
  await answers[0](20)
  expect([model.balanceJe, isFinished]).toEqual(['', false])
  vi.advanceTimersByTime(2000)
  await answers[1](30)
  await finished
  expect(model.balanceJe).toBe('30')
})
