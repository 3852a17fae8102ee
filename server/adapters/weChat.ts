/*
 * Turns a WeChat login code into the account behind it and sends notices addressed by union id.
 * Login takes two requests in order: the code buys an access token and openid, and these two open
 * the profile.
 */
import type { FastifyBaseLogger } from 'fastify'
import { refuse } from '../http/refusal'
import type { Settings } from '../settings'
import { messenger } from './messages'

interface WeChatAccount {
  unionId: string
  nickname: string
}

export interface WeChat {
  /** Whose authorisation this code is. */
  accountOf(code: string): Promise<WeChatAccount>
  notify(unionId: string, text: string): Promise<void>
}

type Answer = { access_token?: string; openid?: string; unionid?: string; nickname?: string }

export const createWeChat = (settings: Settings, log: FastifyBaseLogger): WeChat => ({
  accountOf: accounts(settings),
  notify: messenger(settings, log, { address: 'unionId', file: 'weChat.txt', url: settings.wxNoticeUrl, key: settings.wxNoticeKey }),
})

function accounts({ wxAppId, wxAppSecret }: Settings, address = 'https://api.weixin.qq.com'): WeChat['accountOf'] {
  // Missing credentials refuse the login call itself, so creating the adapter still succeeds
  // without them.
  if (!wxAppId || !wxAppSecret) return async () => refuse('这台服务器没有开通微信登录')
  const ask = async (path: string, query: Record<string, string>): Promise<Answer> => {
    // A network error, or no response within 2.5 seconds, becomes undefined here; the next line
    // turns that, like a non-2xx status, into an empty answer, so the steps below check only for
    // missing fields.
    const answer = await fetch(`${address}${path}?${new URLSearchParams(query)}`, { signal: AbortSignal.timeout(2500) }).catch(
      () => undefined,
    )
    return answer?.ok ? ((await answer.json()) as Answer) : {}
  }
  return async (code) => {
    const token = await ask('/sns/oauth2/access_token', { appid: wxAppId, secret: wxAppSecret, code, grant_type: 'authorization_code' })
    if (!token.access_token || !token.openid) refuse('微信授权已失效，请重新登录')
    const account = await ask('/sns/userinfo', { access_token: token.access_token, openid: token.openid })
    const unionId = account.unionid ?? token.unionid
    if (!unionId) refuse('没有取得微信账号信息，请稍后再试')
    return { unionId, nickname: account.nickname ?? '' }
  }
}
