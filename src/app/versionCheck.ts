import { showDialog } from 'vant'
import { h } from 'vue'
import { publishedVersion } from '@/api/version'
import { daysSince, today } from '@/utils/dateUtil'
import { appConfig } from './config'

const shownKey = 'lastVersionUpdateAlertDate'

const partsOf = (version: string) =>
  version
    .replace(/^v/, '')
    .split('.')
    .map((part) => Number(part) || 0)

/** Whether version `a` is above `b`. Parts count as numbers, missing ones as 0. */
export function isNewer(a: string, b: string) {
  const [left, right] = [partsOf(a), partsOf(b)]
  for (let place = 0; place < Math.max(left.length, right.length); place++) {
    const difference = (left[place] ?? 0) - (right[place] ?? 0)
    if (difference) return difference > 0
  }
  return false
}

const notice = (version: string) => () =>
  h('div', [
    h('div', ['检测到有更新版本: ', h('b', version)]),
    h('div', ['您当前的应用版本: ', h('b', `${appConfig.appVersion} `)]),
    h('div', ['请前往', h('b', '应用市场'), '升级更新，或前往', h('b', '簿朗通官网'), '下载最新APP升级更新。']),
  ])

/** Tells of a newer version, at most once a day. Whatever goes wrong, the app is used as it is. */
async function checkAppVersion() {
  try {
    const shown = sessionStorage.getItem(shownKey)
    if (shown && daysSince(shown) < 1) return
    if (!appConfig.appVersionCheckUrl) return
    const { version } = await publishedVersion()
    if (!version || !isNewer(version, appConfig.appVersion)) return
    await showDialog({ title: '升级提示', message: notice(version), messageAlign: 'left', confirmButtonText: '我知道了' })
    sessionStorage.setItem(shownKey, today())
  } catch {
    // No answer, or one that names no version.
  }
}

export const useAppVersionCheck = () => ({ checkAppVersion })
