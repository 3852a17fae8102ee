import { showToast } from 'vant'
import { inject, ref, type App } from 'vue'
import type { Router } from 'vue-router'
import { fetchSubjectId } from '@/api/request'
import { right } from '@/utils/rightNames'
import { uppermostCover } from './covers'

/**
 * What the phone gives the page. The native side sets it as `phoneShell` before the page's scripts run;
 * in a browser there is none, and whatever needs it does without.
 */
export interface PhoneShell {
  on(event: 'ready' | 'resume' | 'backButton', listener: (event?: Event) => void): void
  exitApp?(): void
  setStatusBarColor?(hexColor: string): void
  /** Takes a photo; resolves to JPEG data in Base64. */
  takePhoto?(options: { quality: number; width: number }): Promise<string>
  hasPermission?(name: 'camera' | 'storage'): Promise<boolean>
  /** Asks for a runtime permission; resolves to whether it is granted. */
  requestPermission?(name: 'camera' | 'storage'): Promise<boolean>
  /** Opens the scanner; resolves to its record of the code that was found. */
  scanBarcode?(settings: ScannerSettings): Promise<object>
  weChat?: WeChatSdk
}

interface ScannerSettings {
  camera: 'front' | 'back'
  flipButton: boolean
  torchButton: boolean
  torch: boolean
  /** Keeps the codes that were found. */
  history: boolean
  /** Milliseconds that a found code is shown. */
  resultTime: number
  formats: ('QR' | 'PDF417')[]
  orientation: 'portrait' | 'landscape'
  animations: boolean
  beep: boolean
}

export interface WeChatAnswer {
  pluginType: string
  errCode: number
  code?: string
}

export interface WeChatSdk {
  onAnswer(listener: (answer: WeChatAnswer) => void): void
  sendAuthRequest(request: { scope: string; state: string }, onError: (error?: { msg?: string }) => void): void
  openMiniProgram(target: { userName: string; path: string; miniprogramType: number }, onSuccess: () => void, onFailure: () => void): void
}

declare global {
  interface Window {
    phoneShell?: PhoneShell
    handleOpenURL?: (address?: string) => void
  }
}

export const phoneShell = () => window.phoneShell

const exitPaths = ['/', '/dashboard', '/user/login', '/my/account']
const scheme = 'bolangt://'

let shownColor = ''

/** For a view that covers the screen and gives the status bar its colour back. */
export const statusBarColor = () => shownColor

export function setStatusBarColor(hexColor: string) {
  if (!hexColor) return
  shownColor = hexColor
  phoneShell()?.setStatusBarColor?.(hexColor)
}

/**
 * The back button takes away what lies on the screen; without that it goes back, or leaves the app when it is pressed twice within
 * a second on a first screen.
 */
export function installBackButton(router: Router) {
  const shell = phoneShell()
  let lastPress = 0
  shell?.on('ready', () => {
    if (!shell.exitApp) return
    shell.on('backButton', (event) => {
      event?.preventDefault()
      event?.stopPropagation()
      const cover = uppermostCover()
      if (cover?.close) return cover.close()
      if (!exitPaths.includes(router.currentRoute.value.path)) return cover || router.back()
      if (Date.now() - lastPress < 1000) return shell.exitApp?.()
      lastPress = Date.now()
      showToast('再按一次退出~')
    })
  })
}

/** The screen that an address of the app's own scheme asks for. */
export function deepLinkPath(address?: string) {
  const text = (address || '/dashboard').replace(scheme, '').trim()
  if (text.length < 2) return '/dashboard'
  return text.startsWith('/') ? text : '/' + text
}

export const shellPlugin = {
  install(app: App, router: Router) {
    app.provide('setStatusBarColor', setStatusBarColor)
    const shell = phoneShell()
    shell?.on('ready', () => shell.on('resume', () => void fetchSubjectId().catch(() => {})))
    window.handleOpenURL = (address) => {
      setTimeout(() => router.push(deepLinkPath(address)), 0)
    }
  },
}

/** For lists whose coloured title bar gives way to a light selection bar: the status bar follows it. */
export function useStatusBarColor({ defaultColor = '#0787f5', activeColor = '#f8f8f8' } = {}) {
  const setColor = inject('setStatusBarColor', setStatusBarColor)
  setColor(defaultColor)
  return {
    handleVanNavBarMounted: () => setColor(activeColor),
    handleVanNavBarUnMounted: () => setColor(defaultColor),
  }
}

export function useAppConstants() {
  return { primaryColor: ref('#1989fa'), fieldLength: ref(16), permissionAllData: ref(right.allData) }
}
