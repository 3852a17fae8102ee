/*
 * Opens pages of the mini program set in makerConfig through the WeChat bridge; both callbacks are
 * empty, so callers hear nothing of the outcome.
 */
import { makerConfig } from '@/app/config'
import type { WeChat } from '@/app/weChat'

function open(weChat: WeChat, path: string) {
  const target = { userName: makerConfig.miniProgramId, path, miniprogramType: 0 }
  weChat.openMiniProgram(
    target,
    () => {},
    () => {},
  )
}

export const openMiniProgram = (weChat: WeChat) => open(weChat, '/pages/index/index')
export const openHelpPage = (weChat: WeChat) => open(weChat, '/pages/web/web?url=' + makerConfig.helpAddress)
