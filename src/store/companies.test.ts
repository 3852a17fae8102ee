/*
 * Runs the member and role loads of `useUserManageStore` against a mocked `request`. A test puts
 * the next reply into `answer`, calls a load, and reads from `asked` which endpoints were called,
 * which tells a fresh read from a kept one.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useCompanyStore } from './masterData/company'
import { users } from './masterData/options'
import { useUserStore } from './session/user'
import { useUserManageStore } from './companies'

vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

/**
 * Read when a request is sent, whatever its url, so it has to be set before the load.
 */
let answer: unknown
const asked = () => vi.mocked(request).mock.calls.map(([{ url }]) => url)

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3 }
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async (_record: RequestRecord) => ({ code: 200, msg: '', data: answer }) as Answer<never>)
})

test('members bring the name of the employee that they are, and are read anew each time', async () => {
  // With the employees already there, `need('dmEmployees')` sends no request that would show up in
  // `asked`.
  useCompanyStore().dmAllEmployees = [{ employeeId: 5, employeeName: '苏念一' } as never]
  const store = useUserManageStore()
  answer = [{ employeeId: 5 }, { employeeId: 0 }, { employeeId: 9 }]
  expect((await store.userListLoad()).map(({ employeeName }) => employeeName)).toEqual(['苏念一', '', ''])
  // A reply without data becomes an empty list through `data ?? []`.
  answer = undefined
  expect(await store.userListLoad()).toEqual([])
  expect(asked()).toEqual(['/api/user/list', '/api/user/list'])
})

test('pickers ask again who is in the company once the members have been read, and who has left keeps the name', async () => {
  const company = useCompanyStore()
  company.dmAllUsers = users([{ userId: 7, userName: '陈晓' } as never])
  // Answers two requests: the member list, and the users that `need` reads again after
  // `forget('dmUsers')`. User 8 proves that second read, as only 7 was known before.
  answer = [{ userId: 7 }, { userId: 8 }, { userId: 9, userName: '周景行', isFormer: true }]
  await useUserManageStore().userListLoad()
  await company.need('dmUsers')
  expect([...company.dmUsers.keys()]).toEqual([7, 8])
  expect(company.getUserNameShow(9)).toBe('周景行')
})

test('roles and rights are read once, until somebody empties them or insists', async () => {
  const store = useUserManageStore()
  // Role 2 comes twice. The Map behind `roleOptions` keeps one entry per id at its first position,
  // hence 会计 before 店长.
  answer = {
    roles: [
      { roleId: 2, roleName: '会计' },
      { roleId: 1, roleName: '店长' },
      { roleId: 2, roleName: '会计' },
    ],
    rightTypes: ['日记账'],
  }
  expect(await store.userRoleRightsListLoad()).toMatchObject({ rightsList: [], rights: new Map() })
  await store.userRoleRightsListLoad()
  expect(store.roleOptions.map(({ _label }) => _label)).toEqual(['会计', '店长'])
  expect(asked()).toHaveLength(1)

  answer = { roles: [], rightTypes: [], rightsList: [{ rightId: 3011, rightName: '日记账管理', rightTypeName: '日记账' }] }
  await store.userRoleRightsListLoad(true)
  expect(store.userRoleRightsList.rights?.get(3011)?.rightName).toBe('日记账管理')
  // An empty object counts as not loaded, so the next call asks without `force`: one first read,
  // one forced, one after emptying make three.
  store.userRoleRightsList = {}
  await store.userRoleRightsListLoad()
  expect(asked()).toHaveLength(3)
})
