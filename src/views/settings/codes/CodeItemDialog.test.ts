/*
 * Checks which name stands in the dialog for new code items when it is reopened after a cancel, a
 * refusal and a success. The steps build on each other within one mounted dialog.
 */
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { createDmCommon } from '@/api/settings'
import { pinia } from '@/store/kit/registry'
import CodeItemDialog from './CodeItemDialog.vue'

vi.mock('@/api/settings', async (original) => ({ ...(await original<object>()), createDmCommon: vi.fn() }))

test.each([
  { keepsInput: false, afterwards: '' },
  { keepsInput: true, afterwards: '运费' },
])('a new item that was given up or refused stands there again; after it is added: "$afterwards"', async ({ keepsInput, afterwards }) => {
  // Feeds `update:show` back into the prop as `v-model` would; without it the dialog would never
  // close.
  const dialog = mount(CodeItemDialog, {
    props: { show: false, type: 'PROJECTTYPE' as const, keepsInput, 'onUpdate:show': (show: boolean) => dialog.setProps({ show }) },
    global: { plugins: [pinia] },
  })
  // Opens the dialog to read its input and leaves it open, ready for the next `press`.
  const name = async () => {
    await dialog.setProps({ show: true })
    return document.querySelector<HTMLInputElement>('[aria-labelledby=新增] input')!
  }
  const press = async (button: 'cancel' | 'confirm') => {
    document.querySelector<HTMLElement>(`[aria-labelledby=新增] .van-dialog__${button}`)!.click()
    await flushPromises()
    // Either button closes the dialog, even when the server then refuses.
    expect(dialog.props('show')).toBe(false)
  }
  await new DOMWrapper(await name()).setValue('运费')
  await press('cancel')
  expect((await name()).value).toBe('运费')

  vi.mocked(createDmCommon).mockRejectedValueOnce(new Error('已有同名的代码'))
  await press('confirm')
  expect((await name()).value).toBe('运费')

  vi.mocked(createDmCommon).mockResolvedValueOnce({ code: 200, msg: '', data: {} })
  await press('confirm')
  expect((await name()).value).toBe(afterwards)
  dialog.unmount()
})
