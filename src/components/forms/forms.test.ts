/*
 * Tests forms through the page or dialog that shows them: buttons are found by their text, and
 * labels, messages, the model and the calls of a mocked `save` are compared. `open` mounts a page
 * around a small model and hands back helpers that read the page anew at each call. Records are
 * plain variables that the `open` part of a form reads through a closure, so giving one a new
 * value plays a change made by somebody else. Promises have to be flushed after each step before
 * anything is compared.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { monthEnd, today } from '@/utils/dateUtil'
import type { FieldConfig } from '@/utils/optionTables'
import { required } from '../records/fieldRules'
import { configured, unfilled, userFieldRows } from './configured'
import FormDialog from './FormDialog.vue'
import FormPage from './FormPage.vue'
import type { FormCards, FormRow } from './formTable'
import { question } from './questions'
import { useForm, type FormParts } from './useForm'

// Pages are attached to the body and searched from the document, so one left behind would offer
// its buttons to the next test.
enableAutoUnmount(afterEach)
// The pages are mounted without the store as a plugin, so the active one is what they find; a new
// one keeps tests apart.
beforeEach(() => setActivePinia(createPinia()))

/**
 * The five user fields are here because `userFieldRows` accepts only a model that has them.
 */
const blank = () => ({
  name: '',
  rent: '',
  note: '',
  month: '',
  userField1: '',
  userField2: '',
  userField3: '',
  userField4: '',
  userField5: '',
})
type Shed = ReturnType<typeof blank>

/**
 * `rent` and `note` have no label, so `configured` gives them the text of their field. Both are
 * optional and carry a required rule, which it drops unless the configuration requires the field.
 */
const rows: FormRow<Shed>[] = [
  { name: 'name', label: '名称', rules: [required('名称不能为空')] },
  { name: 'rent', type: 'number', optional: true, rules: [required('请输入租金')] },
  { name: 'note', type: 'note', optional: true, rules: [required('请输入说明')] },
  { name: 'month', label: '账期', type: 'month', optional: true },
]

/**
 * In use and not required unless `config`, which is spread last, says otherwise.
 */
const field = (field: keyof Shed, text: string, config: Partial<FieldConfig> = {}): FieldConfig => ({
  text,
  field,
  prop: field,
  show: true,
  enable: true,
  disabled: false,
  showNotNull: true,
  isnotnull: '0',
  ...config,
})

/**
 * `parts` come after `blank` and `save`, so a test can replace either.
 */
async function open(parts: Partial<FormParts<Shed, unknown>>, cards: FormCards<Shed>) {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: { template: '<i />' } }] })
  const save = vi.fn(async (_shed: Shed, _sent: { requestKey: string }): Promise<unknown> => ({}))
  // Set while the page is mounted, so it can be read only after `mount`.
  let form!: ReturnType<typeof useForm<Shed>>
  const page = mount(
    {
      components: { FormPage },
      setup: () => ({ cards, form: (form = useForm<Shed>({ blank, save, ...parts })) }),
      template: '<FormPage title="棚屋" :form :cards />',
    },
    { global: { plugins: [router] }, attachTo: document.body },
  )
  await flushPromises()
  const tap = async (text: string) => {
    // The whole document is searched, for dialogs may stand outside the page. The first button
    // that matches by text or by aria-label is clicked, and the test fails if there is none.
    const found = [...document.querySelectorAll<HTMLElement>('button')].find((button) =>
      [button.textContent?.trim(), button.getAttribute('aria-label')].includes(text),
    )
    found!.click()
    await flushPromises()
  }
  return {
    save,
    tap,
    form,
    model: form.model,
    labels: () => page.findAll('.van-field__label').map((label) => label.text()),
    offered: () => page.findAll('.add-chips button').map((button) => button.text()),
    errors: () => page.findAll('.van-field__error-message').map((error) => error.text()),
  }
}

/**
 * The buttons are expected in this order, not in that of the rows.
 */
const more = { buttons: ['month', 'note', 'rent'] } as const

test('a field that is required can not be put away, one that is out of use stands there for its value only', async () => {
  // "1" makes `rent` required, so it is no longer optional and has no button. `note` isn't in use
  // but optional, so its row is kept as unused. `month` has no configuration and passes unchanged.
  const fields = [field('rent', '租金', { isnotnull: '1' }), field('note', '说明', { enable: false })]
  const { labels, offered, errors, tap, model } = await open({}, [configured(fields, rows), more])
  expect([labels(), offered()]).toEqual([['名称', '租金'], ['账期']])
  await tap('保存')
  expect(errors()).toEqual(['名称不能为空', '请输入租金'])
  Object.assign(model, { note: '漏雨', month: '2024-05' })
  await flushPromises()
  // Both got a value, but only `note` appears: a month still waits for its button.
  expect([labels(), offered()]).toEqual([['名称', '租金', '说明'], ['账期']])
})

test('an optional row opens by its button and goes with its value', async () => {
  const { labels, offered, tap, model } = await open({}, [configured([field('rent', '租金'), field('note', '说明')], rows), more])
  expect(offered()).toEqual(['账期', '说明', '租金'])
  await tap('租金')
  expect(labels()).toEqual(['名称', '租金'])
  // Were the value not emptied with the row, "50" would keep the row open after the cross.
  model.rent = '50'
  await tap('删除')
  expect([model.rent, labels(), offered()]).toEqual(['', ['名称'], ['账期', '说明', '租金']])
})

test('a row is filled in by small buttons, and its unit is chosen behind it', async () => {
  // The keys are the positions: 0 for 元 and 1 for 美元.
  const units = { name: 'note', options: () => ['元', '美元'].map((_label, _key) => ({ _key, _label })) } as const
  const rent: FormRow<Shed> = {
    name: 'rent',
    type: 'number',
    label: '租金',
    unit: units,
    locked: true,
    picks: [{ text: '去年', value: async () => 500 }],
  }
  const { tap, model } = await open({}, [
    [rent, { name: 'month', label: '从', type: 'date', picks: [{ text: '年初', value: () => '2024-01-01' }] }],
  ])
  // This pick gives its value at once, that of the rent through a promise; both have to reach the
  // model.
  await tap('年初')
  // The rent is locked, so its pencil comes before its small button.
  await tap('修改租金')
  await tap('去年')
  // The text "1" finds the option with the number 1. Choosing the first option afterwards stores
  // its key as the number 0.
  model.note = '1'
  await flushPromises()
  expect(document.querySelector('[aria-haspopup]')!.textContent).toBe('美元')
  document.querySelector<HTMLElement>('[aria-haspopup]')!.click()
  await flushPromises()
  document.querySelector<HTMLElement>('.van-popover__action')!.click()
  await flushPromises()
  expect(model).toMatchObject({ month: '2024-01-01', rent: 500, note: 0 })
})

test('saving waits for what the rows need, asks, and sends the same key until the record is stored', async () => {
  // Each call of `before` puts its own resolver here, so `answer()` releases the latest one.
  let answer = () => {}
  const before = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)))
  const { save, tap, errors, model } = await open({ before, hurdles: () => [question('租金太低，是否继续？')] }, [rows.slice(0, 1)])
  await tap('保存')
  // The name is still empty, yet nothing is complained of: the rules wait for `before`. A second
  // tap meanwhile doesn't call it again.
  expect(errors()).toEqual([])
  await tap('保存')
  expect(before).toHaveBeenCalledTimes(1)
  // Filled in before the answer comes, so the rule finds a name and the question is reached;
  // declining it sends nothing.
  model.name = '小屋'
  answer()
  await flushPromises()
  await tap('取消')
  expect(save).not.toHaveBeenCalled()

  // Three rounds are confirmed: the first fails, the second is stored, the third is a new saving.
  // So the first two share a key and the third has another.
  save.mockRejectedValueOnce(new Error('没有收到服务器的答复'))
  for (let round = 0; round < 3; round++) {
    await tap('保存')
    answer()
    await flushPromises()
    await tap('确认')
  }
  const keys = save.mock.calls.map(([, { requestKey }]) => requestKey)
  expect([keys[0] === keys[1], keys[1] === keys[2]]).toEqual([true, false])
})

test('what is saved is what was checked, whatever comes into the form while the user is asked', async () => {
  const { save, tap, model } = await open({ hurdles: () => [question('租金太低，是否继续？')] }, [rows.slice(0, 1)])
  model.name = '小屋'
  await tap('保存')
  // The question is still open here, between the check and the sending, so 大屋 must not get into
  // what is sent.
  model.name = '大屋'
  await tap('确认')
  expect(save.mock.calls).toMatchObject([[{ name: '小屋' }, {}]])
})

test('what the user has changed stays when the record is read again, and what was filled in before it was there', async () => {
  let record: Partial<Shed> = { name: '小屋', rent: '50', note: '漏雨' }
  const { form, model } = await open({ open: async () => record }, [rows])
  model.rent = '60'
  record = { name: '大屋', rent: '55', note: '' }
  // Read twice, since the typed "60" must also outlast a reading that follows another. The
  // untouched members follow the record, even where it has become empty, as `note` has.
  await form.refresh()
  await form.refresh()
  expect(model).toMatchObject({ name: '大屋', rent: '60', note: '' })

  // The record's first answer is held back until a name has been typed. That name stays, while the
  // untouched rent is filled in.
  let answer = (_: Partial<Shed>) => {}
  const begun = await open({ isNew: true, open: () => new Promise((resolve) => (answer = resolve)) }, [rows])
  begun.model.name = '新屋'
  answer({ name: '1号', rent: '50' })
  await flushPromises()
  expect(begun.model).toMatchObject({ name: '新屋', rent: '50' })
})

test('a new record that stays open overnight is one of the next day, unless somebody has begun to fill it in', async () => {
  // Only the date is faked, so that waiting for promises goes on as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-31T22:00') })
  // `userField1` gets its day from `open`, not from `blank`. On 31 January the month's end is the
  // same text as today, so `keepOfToday` must compare the blanks first: `month` becomes
  // 2027-02-28, not 2027-02-01, while `userField1`, equal in both blanks, follows the day.
  const parts = { isNew: true, blank: () => ({ ...blank(), note: today(), month: monthEnd() }), open: () => ({ userField1: today() }) }
  const [untouched, begun] = [await open(parts, [rows]), await open(parts, [rows])]
  begun.model.name = '大屋'
  vi.setSystemTime(new Date('2027-02-01T08:00'))
  // The renewal must be done when this returns, for the real clock is put back right after it.
  document.dispatchEvent(new Event('visibilitychange'))
  vi.useRealTimers()
  expect(untouched.model).toMatchObject({ note: '2027-02-01', month: '2027-02-28', userField1: '2027-02-01' })
  expect(begun.model).toMatchObject({ note: '2027-01-31', month: '2027-01-31', userField1: '2027-01-31' })
})

test('after a refusal what has been changed is shown; what leaves the form as it was refuses nothing', async () => {
  const refused = Object.assign(new Error(), { response: { status: 409 } })
  let record = { name: '小屋', rent: '50', note: '漏雨', lastupdateTime: '1' }
  const overruled = vi.fn()
  const { save, tap, model } = await open({ open: async () => record, overruled }, [rows])
  Object.assign(model, { name: '新屋', rent: '60' })
  // Both sides have changed the rent, only the user the name. The record's "55" wins and is
  // reported to `overruled`, the typed name stays, and nothing is sent again before the user has
  // seen it.
  record = { ...record, rent: '55', lastupdateTime: '2' }
  save.mockRejectedValueOnce(refused)
  await tap('保存')
  expect([save.mock.calls.length, model]).toMatchObject([1, { name: '新屋', rent: '55', note: '漏雨' }])
  expect(document.querySelector('.van-dialog__message')?.textContent).toContain('替换了您在同一处填写的内容')
  expect(overruled.mock.calls).toEqual([[record, ['rent']]])

  // The answer to the first one was lost.
  record = { ...record, name: '新屋', lastupdateTime: '3' }
  // The record now has the name that the form holds, so nothing is overruled and one tap is
  // enough: the call with stamp "2" is refused and a repeat goes out with "3".
  save.mockRejectedValueOnce(refused)
  await tap('保存')
  const sent = save.mock.calls.slice(1).map(([shed]) => shed)
  expect(sent).toMatchObject([{ lastupdateTime: '2' }, { name: '新屋', rent: '55', lastupdateTime: '3' }])
})

test('what was sent without an answer is no news to who sent it', async () => {
  let record = { name: '小屋', rent: '50', note: '漏雨', lastupdateTime: '1' }
  const { save, tap, model } = await open({ open: async () => record }, [rows])
  save.mockRejectedValueOnce(new Error('没有收到服务器的答复'))
  Object.assign(model, { name: '新屋', rent: '60' })
  await tap('保存')
  // The unanswered saving did arrive. "60.00" has to count as the "60" that was sent, or it would
  // pass for somebody else's change and overrule the "70".
  record = { ...record, name: '新屋', rent: '60.00', lastupdateTime: '2' }
  save.mockRejectedValueOnce(Object.assign(new Error(), { response: { status: 409 } }))
  Object.assign(model, { name: '小屋', rent: '70' })
  await tap('保存')
  // The third call is the repeat after the refusal. `name` is among the changes though it is back
  // at what was first read, for the record now says 新屋.
  const [shed, { changes }] = save.mock.lastCall as unknown as [Shed, { changes: object }]
  expect([save.mock.calls.length, shed, changes]).toMatchObject([
    3,
    { name: '小屋', rent: '70', lastupdateTime: '2' },
    { name: '小屋', rent: '70' },
  ])
})

test('who comes back to a form finds what he has typed, and what has been changed since he left', async () => {
  let record = { name: '小屋', rent: '50', note: '漏雨', lastupdateTime: '1' }
  const parts = { open: async () => record }
  const left = await open(parts, [rows])
  left.model.note = '不漏'
  // What is kept can be given to another form: the second page has read stamp "2" by itself before
  // it takes this back.
  const kept = left.form.keep()
  record = { ...record, rent: '55', lastupdateTime: '2' }
  const { form, model, save } = await open(parts, [rows])
  form.takeBack(kept)
  await flushPromises()
  expect(document.querySelector('.van-dialog__message')?.textContent).toContain('该记录已有新的修改')
  await form.save(false, async () => true)
  // The kept note is joined with the newer rent, and the stamp sent is the newer one, so the
  // change made meanwhile isn't undone.
  expect([model, save.mock.calls]).toMatchObject([{ note: '不漏', rent: '55' }, [[{ lastupdateTime: '2' }, {}]]])
})

test('fields that the company has added are texts or items of a list, and it says which are asked about', () => {
  // The number in a row's name comes from `id`, and `llb` decides between a text and a choice.
  const added = userFieldRows<Shed>({
    1: { id: 1, tlb: '车牌', llb: '0' },
    3: { id: 3, tlb: '等级', llb: '1', lbArr: [{ dmId: 7, dmName: '甲' }] },
  })
  expect(added).toMatchObject([
    { name: 'userField1', type: 'note', placeholder: '请输入车牌' },
    { name: 'userField3', type: 'choice', key: 'dmId' },
  ])
  // Both are to be asked about, but the rent holds "5", so only the empty note is named.
  const fields = [field('note', '说明', { isnotnull: '2' }), field('rent', '租金', { isnotnull: '2' })]
  expect(unfilled(fields, { ...blank(), rent: '5' })).toEqual(['说明'])
})

test('a dialog for a change sends nothing when it is confirmed as it was', async () => {
  const save = vi.fn(async () => ({}))
  let name = '小屋'
  const dialog = mount({
    components: { FormDialog },
    data: () => ({ show: false }),
    // `blank` reads `name` when it is called, so the second opening starts from the emptied one.
    setup: () => ({ cards: [rows.slice(0, 1)], form: useForm({ blank: () => ({ ...blank(), name }), save }) }),
    template: '<FormDialog v-model:show="show" title="改名" :form :cards change />',
  })
  const confirm = async () => {
    await dialog.setData({ show: true })
    document.querySelector<HTMLElement>('[aria-labelledby=改名] .van-dialog__confirm')!.click()
    await flushPromises()
    return dialog.vm.show
  }
  expect([await confirm(), save.mock.calls.length]).toEqual([false, 0])
  name = ''
  // Nothing was changed this time either, but the required rule still holds the dialog open.
  expect([await confirm(), document.querySelector('.van-field__error-message')?.textContent]).toEqual([true, '名称不能为空'])
})

test('where the digits of a phone have no minus sign, a row that allows one has it', async () => {
  // Answers yes to whatever the page asks about CSS support.
  vi.stubGlobal('CSS', { supports: () => true })
  // This pattern accepts a minus sign and that of `note` doesn't, which decides whether the button
  // is offered.
  const signed = { name: 'rent', label: '租金', type: 'number', rules: [{ pattern: /^-?\d+$/ }] } as const
  const { model, tap } = await open({}, [[signed, { name: 'note', label: '数量', type: 'number', rules: [{ pattern: /^\d+$/ }] }]])
  const offers = () => document.querySelectorAll('[aria-label=负数]').length
  const [rent, note] = document.querySelectorAll<HTMLInputElement>('.van-field input')
  note.focus()
  await flushPromises()
  expect(offers()).toBe(0)

  rent.focus()
  await flushPromises()
  await tap('负数')
  expect(model.rent).toBe('-')
  // The same button takes a sign away: "-5" becomes "5", and the focus stays in the input so that
  // typing can go on.
  model.rent = '-5'
  await flushPromises()
  await tap('负数')
  expect([model.rent, document.activeElement]).toEqual(['5', rent])
  vi.unstubAllGlobals()
})
