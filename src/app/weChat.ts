import { showFailToast, showToast } from 'vant'
import { getCurrentInstance, type App } from 'vue'
import { phoneShell, type WeChatAnswer, type WeChatSdk } from './shell'

export interface WeChat {
  /** Asks for an authorisation; its answer carries the `code` to sign in with. */
  auth(onSuccess: (answer: WeChatAnswer) => void, onFailure: (message: string) => void): void
  openMiniProgram: WeChatSdk['openMiniProgram']
}

declare module 'vue' {
  interface ComponentCustomProperties {
    $weChat?: WeChat
  }
}

const refusals: Record<number, string> = { [-6]: 'AppId签名错误', [-4]: '用户取消登录' }

function wrap(sdk: WeChatSdk): WeChat {
  let succeed: ((answer: WeChatAnswer) => void) | undefined
  let fail: ((message: string) => void) | undefined
  sdk.onAnswer((answer) => {
    if (answer.pluginType !== 'Auth') return
    if (answer.errCode === 0) {
      const callback = succeed
      succeed = undefined
      callback?.(answer)
    } else if (refusals[answer.errCode]) {
      const callback = fail
      fail = undefined
      callback?.(refusals[answer.errCode])
    }
  })
  return {
    auth(onSuccess, onFailure) {
      succeed = onSuccess
      fail = onFailure
      sdk.sendAuthRequest({ scope: 'snsapi_userinfo', state: String(Date.now()) }, (error) => showFailToast(error?.msg || '登录失败'))
    },
    openMiniProgram: (...args) => sdk.openMiniProgram(...args),
  }
}

/** Gives the app `$weChat`; without the phone's WeChat there is none. */
export const weChatPlugin = {
  install(app: App) {
    const sdk = phoneShell()?.weChat
    if (sdk) app.config.globalProperties.$weChat = wrap(sdk)
  },
}

const needsPhone = '请在手机上的簿朗通App中使用微信功能'

/** Stands in a browser in the place of `$weChat`. */
export const noWeChat: WeChat = {
  auth: (_onSuccess, onFailure) => onFailure(needsPhone),
  openMiniProgram: () => showToast(needsPhone),
}

/** For the screens that need `$weChat`: the first one to open installs it. */
export function useWeChat() {
  const app = getCurrentInstance()?.appContext.app
  if (app && !app.config.globalProperties.$weChat) weChatPlugin.install(app)
  return app?.config.globalProperties.$weChat ?? noWeChat
}
