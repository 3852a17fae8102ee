/*
 * Checks the version comparison and the daily notice with only `request` and the dialog mocked, so
 * that the code between them runs for real. The stored day and the two config values are shared
 * between tests and reset before each one.
 */
import { showDialog } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { render, type VNode } from 'vue'
import { request } from '@/api/request'
import { appConfig } from './config'
import { isNewer, useAppVersionCheck } from './versionCheck'

vi.mock('@/api/request', () => ({ request: vi.fn() }))
vi.mock('vant', () => ({ showDialog: vi.fn(async () => 'confirm') }))

const { checkAppVersion } = useAppVersionCheck()
const publish = (document: object) => vi.mocked(request).mockResolvedValue(document as never)

beforeEach(() => {
  vi.clearAllMocks()
  sessionStorage.clear()
  appConfig.appVersionCheckUrl = 'https://versions.example/app.json'
  appConfig.appVersion = 'v1.0.0'
})

// `1.x.1` is read as 1, 0, 1, because a part that is no number counts as 0; `1.0` and `v1.0.0` are
// equal, so neither is newer.
test.each([
  ['v1.0.10', 'v1.0.9', true],
  ['1.0.9', 'v1.0.10', false],
  ['v2', '1.9.9', true],
  ['1.0', 'v1.0.0', false],
  ['1.0.0.1', '1.0', true],
  ['1.x.1', '1.0.0', true],
])('%s is newer than %s: %s', (a, b, newer) => {
  expect(isNewer(a, b)).toBe(newer)
})

test('a newer version is told once a day, as text', async () => {
  publish({ version: 'v1.1.0<i>' })
  await checkAppVersion()
  const options = vi.mocked(showDialog).mock.lastCall?.[0]
  // The mocked dialog draws nothing, so the message function is rendered here; the tag in the
  // version must come out as plain text.
  const place = document.createElement('div')
  render((options?.message as () => VNode)(), place)
  expect([...(place.firstElementChild?.children ?? [])].map(({ textContent }) => textContent)).toEqual([
    '检测到有更新版本: v1.1.0<i>',
    '您当前的应用版本: v1.0.0 ',
    '请前往应用市场升级更新，或前往簿朗通官网下载最新APP升级更新。',
  ])

  // The day stored after the dialog ends this check before it asks for a version.
  await checkAppVersion()
  expect(request).toHaveBeenCalledOnce()
  vi.useFakeTimers({ now: Date.now() + 24 * 3_600_000, toFake: ['Date'] })
  await checkAppVersion()
  vi.useRealTimers()
  expect(showDialog).toHaveBeenCalledTimes(2)
})

test('nothing is said or kept without a newer version, an answer or an address', async () => {
  publish({ version: 'v1.0.0' })
  await checkAppVersion()
  publish({})
  await checkAppVersion()
  vi.mocked(request).mockRejectedValue(new Error('404'))
  await checkAppVersion()
  // None of the three checks stored a day, so each one asked.
  expect(request).toHaveBeenCalledTimes(3)
  appConfig.appVersionCheckUrl = ''
  await checkAppVersion()
  expect(request).toHaveBeenCalledTimes(3)
  expect(showDialog).not.toHaveBeenCalled()
  expect(sessionStorage).toHaveLength(0)
})
