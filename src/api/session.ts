import { appConfig } from '@/app/config'
import type { RightCode } from '@/utils/rights'
import { defineApi, get, post } from './kit'
import { subjectIdKey, toApiUrl } from './request'

export interface UserInfo {
  userId: number
  userName: string
  userAlias: string
  userName4Show: string
  mobileShow: string
  loginAccount: string
  nickname: string
  wxUnionId: string
  createTime: string
  json_configJsonSelf: { appStyleId?: string }
}

export interface CurrentCompany {
  companyId: number
  isAdmin: boolean
  /** Codes of the rights that the user's role grants. */
  permissions: RightCode[]
  /** Users whose records this user may change. */
  groupUserIds: number[]
  companyMenuConfig: { configCode: string; configName: string; configValue: string }
}

export interface UserCompany {
  companyId: number
  companyName: string
  companyAlias: string
  companyDomain: string
  userAlias: string
  employeeId: number
  roleName: string
  /** 1: the user is this company's administrator. */
  isAdmin: number
  inviteCode: string
  create_userId: number
  create_time: string
  lastupdate_userId: number
  lastupdate_time: string
  /** JSON texts of the switches that the company offers and the user has set. */
  isAllowReceiveWxmsg: string
  isAgreeReceiveWxmsg: string
  /** 1: the user has left this company, at `lastexitTime`. */
  isLastexit: number
  lastexitTime: string
}

export interface CompanyInvite {
  inviteId: number
  companyId: number
  companyName: string
  /** Who joins. */
  userId: number
  /** Who sent it. */
  inviteUserId: number
  inviteRq: string
  /** Of the company, for an application; empty for an invitation, and for who was a member before. */
  inviteCode: string
  inviteSm: string
  /** Who sent it and who joins, as people are shown who don't know each other yet. */
  inviteUserMsg: string
  userMsg: string
  /** 0 waiting, 1 accepted, -1 closed without a membership; `allowSm` says who did what and when. */
  isAllow: number
  allowSm: string
}

export interface CurrentUserInfo {
  user: UserInfo
  currentCompany: CurrentCompany | Record<string, never>
  companyList: UserCompany[]
  sysConfig: Record<string, string>
}

/** The signed-in user's own affairs. */
export const {
  getCurrentUserInfo,
  getCompanyInviteListWait,
  updateCurrentUserInfo,
  updateCurrentUserJsonConfig,
  updateCurrentUserPassword,
  getMobileUpdateSmsCode,
  updateCurrentUserMobile,
  bindMobileOrMergeUser,
  bindWxUnionId,
  unBindWxUnionId,
  enterCompany,
  exitCompany,
  getCompanyList,
  recoverCompany,
  getCompanyInviteList,
  allowRefuseCompanyInvite,
  createCompanyInvite,
  revokeCompanyInvite,
  logout,
  getRefreshToken,
  selfDelete,
  updateReceiveWxMsg,
  eventReport,
} = defineApi({
  GetCurrentUserInfo: get<CurrentUserInfo>()('/app/userself/currentUserInfo', { catch: true }),
  GetCompanyInviteListWait: get<CompanyInvite[]>()('/api/user-self/get-company-invite-list-wait', { catch: true }),
  UpdateCurrentUserInfo: post<{ userName?: string }>()('/app/userself/ajax/update/info/save'),
  UpdateCurrentUserJsonConfig: post<{ configCode: string; configValue: string }>()('/app/userself/updateUserSelfJsonConfig'),
  UpdateCurrentUserPassword: post<{ passwordOld: string; passwordNew: string }>()('/app/userself/ajax/update/password/save'),
  GetMobileUpdateSmsCode: post<{ mobileOld: string; mobileNew: string; randomCode: string }>()('/app/index/ajax/random/mobile/update'),
  UpdateCurrentUserMobile: post<{ mobileOld: string; password: string; mobileNew: string; mobileCode: string }>()(
    '/app/userself/ajax/update/mobile/save',
  ),
  BindMobileOrMergeUser: post<{ mobile: string; mobileCode: string; password?: string }>()('/app/userself/auto-bind-mobile-or-merge-user'),
  BindWxUnionId: post()('/api/user-self/bind-wx-unionId', (wxCode: string, password = '', fromApp = appConfig.appId) => ({
    wxCode,
    password,
    fromApp,
  })),
  UnBindWxUnionId: post()('/api/user-self/un-bind-wx-unionId'),
  EnterCompany: post()('/app/userself/enterCompany', (companyId: number) => ({ companyId }), { catch: true }),
  ExitCompany: post()('/api/user-self/exit-company', (companyId: number) => ({ companyId })),
  GetCompanyList: post<void, UserCompany[]>()('/api/user-self/get-company-list'),
  /** `isIn`: the user is back already; else an administrator is asked. */
  RecoverCompany: post<[companyId: number], { isIn: boolean }>()('/api/user-self/recover-company', (companyId) => ({ companyId })),
  GetCompanyInviteList: post<void, CompanyInvite[]>()('/api/user-self/get-company-invite-list'),
  AllowRefuseCompanyInvite: post()('/api/user-self/invite-allow-refuse', (inviteId: number, isAllow: 0 | 1) => ({ inviteId, isAllow })),
  CreateCompanyInvite: post()('/api/user-self/create-company-invite', (inviteCode: string, inviteSm: string, requestKey?: string) => ({
    inviteCode,
    inviteSm,
    requestKey,
  })),
  RevokeCompanyInvite: post()('/api/user-self/revoke-company-invite', (inviteId: number) => ({ inviteId })),
  Logout: post()('/app/userself/logout'),
  GetRefreshToken: post<void, { refreshToken: string }>()('/api/user-self/get-refresh-token'),
  SelfDelete: post()('/app/userself/userSelfDelete'),
  UpdateReceiveWxMsg: post<{ companyId: number } & NoticeSwitches>()('/api/user-self/update-is-agree-receive-wx-msg'),
  EventReport: post()('/api/user-self/event-report', (action: string, from?: string) => ({ action, from }), { catch: true }),
})

/** What WeChat tells a member: "1" or "0". */
export type NoticeSwitches = Partial<Record<'balance' | 'shouldInc' | 'shouldPay', string>>

interface WxLogin {
  /** Set when the WeChat account belongs to no user yet. */
  unionId?: string
  userInfo: { nickname?: string; userId?: number }
}

export interface PublicInfo {
  customerservice_wx_code: string
  customerservice_400_tel: string
  customerservice_400_remark: string
  /** Whether there is a demonstration company to look around in. */
  hasDemo: boolean
  /** Whether people can found companies. */
  hasNewCompanies: boolean
}

/** What needs no signed-in user. */
export const {
  sendMobileRegisterSmsCode,
  registreByMobile,
  sendMobileForgetPasswordSmsCode,
  forgetPasswordNext,
  forgetPasswordReset,
  loginByDemo,
  login,
  loginByWxCode,
  getMobileSmsCode,
  registerByWxAndMobile,
  getPublicInfoMap,
} = defineApi({
  SendMobileRegisterSmsCode: post()('/app/index/ajax/random/mobile/register', smsFields),
  RegistreByMobile: post<{
    mobile: string
    mobileCode: string
    password: string
    fromMsg: string
    userName?: string
    inviteCode?: string
  }>()('/app/index/ajax/register/save'),
  SendMobileForgetPasswordSmsCode: post()('/app/index/ajax/random/mobile/forget', smsFields),
  ForgetPasswordNext: post<[mobile: string, mobileCode: string], number>()('/app/index/ajax/forget/next', (mobile, mobileCode) => ({
    mobile,
    mobileCode,
  })),
  ForgetPasswordReset: post()('/app/index/ajax/forget/save', (mobile: string, mobileCode: string, password: string) => ({
    mobile,
    mobileCode,
    password,
  })),
  LoginByDemo: post()('/api/user-login/loginByDemo', { catch: true }),
  Login: post<{ mobile: string; password: string; randomImgCode: string; isRemember: boolean }>()('/api/user-login/loginByMobile', {
    catch: true,
  }),
  LoginByWxCode: post<[code: string, fromApp?: string], WxLogin>()(
    '/api/user-login/login-by-wx-code',
    (code, fromApp = appConfig.appId) => ({
      code,
      fromApp,
    }),
  ),
  GetMobileSmsCode: post<[mobile: string, randomCode: string, checkWxId: 0 | 1], { userExists: boolean }>()(
    '/app/index/ajax/random/mobile/auto',
    (mobile, randomCode_image, checkWxId) => ({ mobile, randomCode_image, checkWxId }),
  ),
  RegisterByWxAndMobile: post()(
    '/api/user-login/auto-register-login-by-wx-unionId-and-mobile',
    (unionId: string, mobile: string, mobileCode: string, userName: string, password: string, fromMsg: string) => ({
      unionId,
      mobile,
      mobileCode,
      userName,
      password,
      fromMsg,
    }),
  ),
  GetPublicInfoMap: get<PublicInfo>()('/api/public/get-info-map'),
})

function smsFields(mobile: string, randomCode_image: string) {
  return { mobile, randomCode_image }
}

/** The address of a new picture code; the random part makes the browser load a new one. */
export function getRandomCodeImg() {
  return `${toApiUrl('/common/random/ajax/image')}?subjectId=${localStorage.getItem(subjectIdKey) ?? ''}&rc=${Math.random()}`
}
