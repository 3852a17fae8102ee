/*
 * Runs the real user store against a mocked server. Each test fills `server.me` with the answers
 * that reading the user will get, in order, then checks the rights, the tokens and the current
 * company. The cases cover a change of company, answers that arrive late, and a reading that fails
 * after a change was accepted.
 */
import { defineStore, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { CurrentUserInfo } from '@/api/session'
import { installStores, pinia } from '../kit/registry'
import { useUserStore } from './user'

/**
 * Vitest moves `vi.mock` calls above the imports, so what their factories use has to be hoisted as
 * well.
 */
const server = vi.hoisted(() => ({
  me: [] as unknown[],
  enterCompany: vi.fn(() => Promise.resolve({ code: 200, msg: '', data: 'entered' })),
  createCompany: vi.fn(() => Promise.resolve({ code: 200, msg: '', data: { companyId: 8 } })),
}))

vi.mock('@/api/request', async (original) => ({
  ...(await original<object>()),
  fetchSubjectId: () => Promise.resolve('id'),
  // Renewal fails throughout, so no test can pass by way of it.
  renewSubjectId: () => Promise.reject(new Error('no network')),
}))
vi.mock('@/api/companies', () => ({ createCompany: server.createCompany, updateCompany: vi.fn() }))
vi.mock('@/api/session', () => ({
  selfDelete: () => Promise.resolve({}),
  bindWxUnionId: () => Promise.resolve({}),
  enterCompany: server.enterCompany,
  getRefreshToken: () => Promise.resolve({ data: { refreshToken: 'token' } }),
  getCurrentUserInfo: () => {
    const next = server.me.shift()
    // An entry may be the data, a promise of it that the test settles later, or an error that
    // makes the reading fail.
    return next instanceof Error ? Promise.reject(next) : Promise.resolve(next).then((data) => ({ data }))
  },
}))

const info = (companyId: number, change: object = {}) =>
  ({
    user: { userId: 18, userName: '小明' },
    currentCompany: companyId ? { companyId, isAdmin: false, permissions: ['1012', '3011'], groupUserIds: [18], ...change } : {},
    companyList: [{ companyId }],
    sysConfig: {},
  }) as unknown as CurrentUserInfo

/**
 * Stands for any other store: the user store does not import it, yet its state has to go with the
 * company.
 */
const useNotes = defineStore('notes', { state: () => ({ of: '' }) })

installStores(createApp({}))

beforeEach(() => {
  setActivePinia(pinia)
  // The tests share one pinia, so what one of them loaded would otherwise be there in the next.
  useUserStore().clearAllStore()
  localStorage.clear()
  server.me = []
})

it('passes by the rights of the current company', async () => {
  const user = useUserStore()
  // Asking for no right at all passes, even before a company is loaded.
  expect([user.hasPermissionAny(), user.hasPermissionAny('1012')]).toEqual([true, false])
  expect(() => user.getCurrentCompanyId()).toThrow('invalid companyId: 0')
  // One answer for each loading below: with rights, with none, and an administrator, who passes
  // for '9011' without having it.
  server.me = [info(3), info(3, { permissions: [] }), info(3, { isAdmin: true })]
  await user.loadUserInfo()
  expect([user.hasPermissionAny('9011', '3011'), user.hasPermissionAny('9011')]).toEqual([true, false])
  await user.loadUserInfo()
  expect(user.hasPermissionAny('3011')).toBe(false)
  await user.loadUserInfo()
  expect(user.hasPermissionAny('9011')).toBe(true)
  expect(localStorage.getItem('RefreshToken')).toBe('token')
})

it('reads the user while the session is renewed, and once more when that is another one', async () => {
  const user = useUserStore()
  localStorage.setItem('RefreshToken', 'token')
  // The mocked `fetchSubjectId` gives 'id'. In the first round that is the stored session, so the
  // first answer, company 3, stands. In the second it differs, so the user is read again and
  // company 4 counts.
  for (const [session, companyId] of [
    ['id', 3],
    ['forgotten by the server', 4],
  ] as const) {
    localStorage.setItem('subjectId', session)
    server.me = [info(3), info(4)]
    await user.loadUserInfo()
    expect(user.currentCompanyId).toBe(companyId)
  }
})

it('gets a new refresh token once WeChat is bound, which ends the old ones', async () => {
  localStorage.setItem('RefreshToken', 'old')
  server.me = [info(3)]
  await useUserStore().bindWeChat('code')
  expect(localStorage.getItem('RefreshToken')).toBe('token')
})

describe('another company', () => {
  it('finds nothing of the one before, whoever changed it', async () => {
    const user = useUserStore()
    const notes = useNotes()
    server.me = [info(3), info(4)]
    await user.loadUserInfo()
    notes.of = 'company 3'
    // The user store's own state has to be emptied too, not only that of the others.
    user.powerMenu = [{ text: '日记账' } as never]
    await user.loadUserInfo()
    expect([notes.of, user.powerMenu, user.currentCompanyId]).toEqual(['', [], 4])
  })

  it('is not undone by an answer that was asked for earlier', async () => {
    const user = useUserStore()
    let late = (_data: CurrentUserInfo) => {}
    // The first reading hangs until `late` is called, while the second is answered at once.
    server.me = [new Promise((resolve) => (late = resolve)), info(4)]
    const first = user.loadUserInfo()
    // Lets the first loading get as far as taking its entry. Without this pause the second could
    // take the hanging one.
    await new Promise((resolve) => setTimeout(resolve))
    await user.loadUserInfo()
    late(info(3))
    await first
    expect(user.currentCompanyId).toBe(4)
  })
})

it('takes an accepted change as done when only the reading back fails, and reads again next time', async () => {
  const user = useUserStore()
  // For the first loading, the failed reading after the creation, and the one that makes up for
  // it.
  server.me = [info(3), new Error('no network'), info(8)]
  await user.loadUserInfo()
  // True in spite of the failed reading: were it reported as a failure, the user might create the
  // company twice.
  await expect(user.companyCreate('小店', '零售')).resolves.toBe(true)
  expect(server.createCompany).toHaveBeenCalledTimes(1)
  await user.loadUserInfo(false)
  expect(user.currentCompanyId).toBe(8)
})

it('keeps nothing of a deleted account, not even what was still on its way, and needs no new session for that', async () => {
  const user = useUserStore()
  server.me = [info(3)]
  // Not awaited, so that the deletion overtakes it.
  const loading = user.loadUserInfo()
  await expect(user.userDelete()).resolves.toBe(true)
  // The late answer has to be in before the check, or the test would not show that it is dropped.
  await loading
  expect([user.userInfo, localStorage.getItem('RefreshToken')]).toEqual([{}, null])
})
