/*
 * Runs the summary analysis in a mounted component, with the server call mocked and the clock
 * faked, so that a test decides when a request leaves and when its answer comes. Requests put
 * their answering functions into `answers` in the order they were sent. A test writes into the
 * model as a user would, leaves the summary or asks for the analysis, moves the timers on,
 * answers, and then looks at the form or the toast. Stores and answers are new for each test.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computed, nextTick, reactive, ref } from 'vue'
import { accountBalanceZyAnalysis, type IncPay, type ZyAnalysis } from '@/api/journal'
import { useCompanyStore } from '@/store/masterData/company'
import { useRjzStore } from '@/store/journal/rjz'
import type { Entry } from './entry'
import { newEntry } from './entryModel'
import { useProjectRows } from './projectRows'
import { useSummaryAnalysis } from './summary'

vi.mock('@/api/journal', async (original) => ({ ...(await original<object>()), accountBalanceZyAnalysis: vi.fn() }))

// Unmounting takes the pointerdown listener off the document and stops a waiting timer, which
// would otherwise reach into the next test.
enableAutoUnmount(afterEach)

let answers: ((amount: number, more?: Partial<ZyAnalysis>) => Promise<void>)[]

beforeEach(() => {
  // The pause between runs is reckoned from Date.now and kept by setTimeout, so both have to move
  // together.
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
        answers.push(async (value, more) => {
          resolve({ code: 200, msg: '', data: { ...nothing, amount: [{ value }], ...more } })
          // Resolving only queues what `run` does next; a few microtask turns let it fill the form
          // before the test looks.
          for (let turn = 0; turn < 5; turn++) await Promise.resolve()
        })
      }),
  )
})
afterEach(() => void vi.useRealTimers())

function open(isLoaded = true) {
  const model = reactive(newEntry())
  const loaded = ref(isLoaded)
  const incPay = ref<IncPay>(-1)
  const turn = (direction: IncPay) => (incPay.value = direction)
  const entry = {
    isNew: true,
    form: { loaded },
    model,
    incPay,
    word: computed(() => (incPay.value === 1 ? '收入' : '支出')),
    unit: ref(),
    turn,
    // Called after each filling; here it adds nothing, so what changes in the form comes from the
    // summary.
    assume: () => {},
  } as unknown as Entry
  // Subject 5 is for expenses, 6 and 7 are for income: of the subjects found, the first that fits
  // the direction is taken.
  useCompanyStore().dmBalanceAllKm = new Map(
    [5, 6, 7].map((id) => [id, { _key: String(id), kmLb: id === 5 ? '支出' : '收入', isAvalible: 1 }]),
  ) as never
  // Only with '0' is the analysis offered; otherwise `leave` would just wait.
  useRjzStore().rjzConfig = { companyConfig: { jsonDatas: { unauto_analy_balancezy: '0' } } } as never
  let summary!: ReturnType<typeof useSummaryAnalysis>
  mount({
    setup() {
      summary = useSummaryAnalysis(entry, useProjectRows(model))
      return () => null
    },
  })
  return { model, summary, loaded, incPay, turn }
}

test('the newest answer counts, and only for what was not changed meanwhile', async () => {
  const { model, summary } = open()
  model.balanceZy = '运费 20'
  summary.leave()
  vi.advanceTimersByTime(0)
  model.balanceZy = '运费 -30'
  summary.leave()
  // The second run waits until 2000 ms have passed since the first was sent.
  expect(answers).toHaveLength(1)
  vi.advanceTimersByTime(2000)
  expect(answers).toHaveLength(2)
  await answers[1](-30)
  // The older answer comes last and is dropped, because its run is no longer the latest.
  await answers[0](20)
  expect(model.balanceJe).toBe('30')

  vi.advanceTimersByTime(2000)
  summary.analyse()
  vi.advanceTimersByTime(0)
  // Changed between request and answer, so it stays even though the user asked for the analysis.
  model.balanceJe = '35'
  await answers[2](30)
  expect(model.balanceJe).toBe('35')
})

test('by itself it leaves alone what the user has filled in; asked for, it does not', async () => {
  const { model, summary } = open()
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
  const { model, summary } = open()
  summary.analyse()
  vi.advanceTimersByTime(0)
  // `begin` replaces the latest run, so the answer that is still on its way finds itself outdated.
  summary.begin()
  await answers[0](20)
  expect([model.balanceJe, summary.analysing.value]).toEqual(['', false])
})

test('a form that is saved waits for its summary, which may have been typed before all was there', async () => {
  const { model, summary, loaded } = open(false)
  model.balanceZy = '运费 20'
  summary.leave()
  vi.advanceTimersByTime(0)
  // Before the form is loaded, leaving the summary is only remembered; the watcher sends it once
  // loading is done, hence the nextTick below.
  expect([answers.length, summary.analysing.value]).toEqual([0, false])
  loaded.value = true
  await nextTick()
  vi.advanceTimersByTime(0)
  model.balanceZy = '运费 30'
  let isFinished = false
  // The text has changed since the request, so `finished` starts a second run and waits for that
  // one. The answer to the first neither fills the form nor ends the waiting.
  const finished = summary.finished().finally(() => (isFinished = true))
  await answers[0](20)
  expect([model.balanceJe, isFinished]).toEqual(['', false])
  vi.advanceTimersByTime(2000)
  await answers[1](30)
  expect([await finished, model.balanceJe]).toEqual([false, '30'])
  // By now the user has seen it.
  expect(await summary.finished()).toBe(true)
})

const both: Partial<ZyAnalysis> = { balanceIncPay: [{ value: -1 }, { value: 1 }], km: [{ value: 5 }, { value: 6 }] }
const spent: Partial<ZyAnalysis> = { balanceIncPay: [{ value: -1 }], km: [{ value: 5 }] }

// Direction, subject or advance, once chosen, bars the summary from turning the direction. `begin`
// keeps the direction as the user's choice. With income chosen and only subject 5 found, no
// subject fits and the field stays empty.
test.each<[chosen: string, (form: ReturnType<typeof open>) => unknown, found: Partial<ZyAnalysis>, IncPay, subject: string]>([
  ['nothing', () => {}, both, -1, '5'],
  ['the direction', ({ turn }) => turn(1), both, 1, '6'],
  ['the direction, for the last entry', ({ turn, summary }) => [turn(1), summary.begin()], spent, 1, ''],
  ['a subject', ({ turn, model }) => [turn(1), (model.dmBalanceKmId = '7')], both, 1, '7'],
  ['an advance', ({ turn, model, summary }) => [turn(1), summary.begin(), (model.ysyfBj = 1)], spent, 1, ''],
])('where %s was chosen, the summary turns no income into an expense', async (_, choose, found, direction, subject) => {
  const form = open()
  choose(form)
  form.model.balanceZy = '学校第二批货款'
  form.summary.leave()
  vi.advanceTimersByTime(0)
  await answers[0](300, found)
  expect([form.incPay.value, form.model.dmBalanceKmId]).toEqual([direction, subject])
})

test('a direction left from the last entry is doubted where the summary says the other', async () => {
  const { model, summary, turn } = open()
  turn(1)
  summary.begin()
  model.balanceZy = '买文具'
  summary.leave()
  vi.advanceTimersByTime(0)
  await answers[0](300, spent)
  await nextTick()
  expect(document.querySelector('.van-toast__text')?.textContent).toBe('当前为收入，摘要像是支出，请核对')
})

test('a tick that comes before the answer says which way the money went', async () => {
  const { model, summary, incPay } = open()
  model.balanceZy = '收到定金'
  summary.leave()
  vi.advanceTimersByTime(0)
  // The tick differs from what it was when the request left, so it counts as the user's word and
  // the income found doesn't turn the direction.
  model.ysyfBj = 1
  await answers[0](300, { balanceIncPay: [{ value: 1 }] })
  expect(incPay.value).toBe(-1)
})

// No direction and two directions are equally undecided, so both leave the expense and say so. An
// empty `amount` overrides the 1300 of the answer.
test.each<[said: string, Partial<ZyAnalysis>, hint: string, chosen?: IncPay]>([
  ['an income', { balanceIncPay: [{ value: 1 }] }, '收入 1,300.00元'],
  ['no direction', {}, '支出 1,300.00元（方向未识别）'],
  ['either direction', both, '支出 1,300.00元（方向未识别）'],
  ['no amount', { ...spent, amount: [] }, '支出 金额未填'],
  ['that there are other sums', { ...spent, isAmountUnsure: true }, '支出 1,300.00元（摘要中还有其他金额）'],
  ['another day', { ...spent, date: [{ value: '2020-12-05' }] }, '支出 1,300.00元\n日期 2020-12-05'],
  ['an expense, and the user an income', spent, '收入 1,300.00元（摘要像是支出）', 1],
])('where the summary says %s, the hint does, too', async (_, found, hint, chosen) => {
  const { model, summary, turn } = open()
  if (chosen) turn(chosen)
  model.balanceZy = '货款'
  // Nobody left the summary here: `finished` starts the run itself, and returns false so that the
  // user sees the hint first.
  const finished = summary.finished()
  vi.advanceTimersByTime(0)
  await answers[0](1300, found)
  expect(await finished).toBe(false)
  await nextTick()
  expect(document.querySelector('.van-toast__text')?.textContent).toBe(`已按摘要填写，请核对后再保存\n${hint}`)
})

test('a day in another month is named before it is stored, though other fields were tapped since', async () => {
  const { model, summary } = open()
  model.balanceZy = '上月5号买电池'
  summary.leave()
  vi.advanceTimersByTime(0)
  await answers[0](18, { ...spent, date: [{ value: '2020-12-05' }] })
  // The tap marks the filled fields as seen, so the untold day alone holds up the first saving.
  // Telling it clears it, and the second goes through.
  document.dispatchEvent(new Event('pointerdown'))
  expect([await summary.finished(), await summary.finished()]).toEqual([false, true])
})
