/*
 * Checks the dialog that splits an amount into three kinds of deductions with a note, and the
 * words that sum them up. `open` mounts it hidden, shows it through its prop and returns helpers
 * that find inputs and buttons in the document by their place. Inputs 0 to 2 are the amounts and
 * input 3 is the note.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deductionsText } from '../deductions'
import DeductionsDialog from './DeductionsDialog.vue'

enableAutoUnmount(afterEach)
beforeEach(() => setActivePinia(createPinia()))

const none = { subendJeMdlt: 0, subendJeKsxf: 0, subendJeQtfy: 0, subendQtsm: '' }

async function open(props: object) {
  const save = vi.fn()
  const dialog = mount(DeductionsDialog, {
    props: { show: false, word: '应付', unit: '元', amount: 100.1, deductions: none, save, ...props },
  })
  await dialog.setProps({ show: true })
  const inputs = () => [...document.querySelectorAll<HTMLInputElement>('.van-dialog input')]
  // `place` tells apart buttons with the same text: 算 at place 1 belongs to the second amount.
  const tap = async (text: string, place = 0) => {
    const found = [...document.querySelectorAll<HTMLElement>('.van-dialog button')].filter((button) => button.textContent?.trim() === text)
    found[place].click()
    await flushPromises()
  }
  const type = (place: number, text: string) => {
    // Setting the value alone goes unnoticed by Vue; the input event makes it known.
    inputs()[place].value = text
    inputs()[place].dispatchEvent(new Event('input'))
  }
  return { dialog, save, tap, type, values: () => inputs().map(({ value }) => value) }
}

test('small buttons give the whole amount, or what the others leave of it', async () => {
  const { tap, type, values, save } = await open({})
  expect(document.querySelector('.van-dialog__header')?.textContent).toBe('应付金额: 100.10元')
  type(0, '2.2')
  await tap('算', 1)
  await tap('全', 2)
  // 算 gives what the others leave, 100.1 − 2.2 = 97.9. 全 then gives the third the whole amount and
  // leaves the second as it is.
  expect(values()).toEqual(['2.2', '97.9', '100.1', ''])
  await tap('算', 1)
  await tap('确认')
  // By now the others come to 2.2 + 100.1 = 102.3, so 算 gives 100.1 − 102.3 = −2.2, and a negative
  // deduction is accepted.
  expect(Object.values(save.mock.calls[0][0]).map(String)).toEqual(['2.2', '-2.2', '100.1', ''])
})

test('where all of the amount has to be let off, it stays open until that is so; what was given up is gone', async () => {
  const { dialog, tap, type, values, save } = await open({ amount: 10, whole: true, deductions: { ...none, subendJeMdlt: 7 } })
  type(1, '2')
  // 7 + 2 = 9 falls short of the 10 that have to be let off.
  await tap('确认')
  expect(document.body.textContent).toContain('合计金额与余额不一致')
  expect([save.mock.calls, dialog.emitted('update:show')]).toEqual([[], undefined])
  await dialog.setProps({ show: false })
  await dialog.setProps({ show: true })
  // Opening again starts from the `deductions` prop: the 2 is gone, and zeros show as empty
  // inputs.
  expect(values()).toEqual(['7', '', '', ''])
})

test('deductions in words name only those that there are', () => {
  expect(deductionsText({ ...none, subendJeKsxf: 3, subendQtsm: '跨行' })).toBe('3.00 扣手续费：3.00，跨行')
  // Typed text is added up as numbers, 0.1 + 0.2 = 0.30, and the kind that is 0 has no part in the
  // words.
  expect(deductionsText({ ...none, subendJeMdlt: '0.1', subendJeQtfy: '0.2' }, '美元')).toBe(
    '0.30美元 抹掉零头：0.10美元 其他费用：0.20美元',
  )
})
