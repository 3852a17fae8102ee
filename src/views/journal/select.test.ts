/*
 * Mounts the department chooser over a mocked request and router, and checks what it leaves in the
 * form store and how often it goes back.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { request, type Answer } from '@/api/request'
import { useFormStore } from '@/store/form'
import { useUserStore } from '@/store/user'
import SelectDept from './SelectDept.vue'

/**
 * vi.mock is moved above the imports, so the function its factory uses has to be hoisted as well.
 */
const back = vi.hoisted(() => vi.fn())
vi.mock('vue-router', async (original) => ({ ...(await original<object>()), useRouter: () => ({ back }) }))
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

test('the chosen department replaces the one before, 全部 empties it', async () => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  const depts = [{ dmDeptId: 1, deptName: '销售部', firstSpell: 'xsb' }, { dmDeptId: 2, deptName: '财务部', firstSpell: 'cwb' }]
  vi.mocked(request).mockResolvedValue({ code: 200, msg: '', data: depts } as Answer<never>)
  const form = useFormStore()
  form.dept = { dmDeptId: 9, deptBzu: '旧' }
  const wrapper = mount(SelectDept, { global: { stubs: { PlainNavBar: true } } })
  await flushPromises()
  // 'cw' begins 'cwb', the firstSpell of 财务部, and does not occur in 'xsb'.
  await wrapper.get('input').setValue('cw')
  await wrapper.get('[role=option]').trigger('click')
  expect(form.dept).toEqual({ ...depts[1], _key: '2', _label: '财务部', _show: '财务部', _search: 'cwb,财务部' })
  await wrapper.get('.tree-row').trigger('click')
  // Both choices go back once each, hence 2; {} shows that nothing of the former department
  // remains.
  expect([form.dept, back.mock.calls.length]).toEqual([{}, 2])
})
