import { appConfig } from '@/app/config'
import type { ConfigDocument } from '@/utils/optionTables'
import type { CompanyConfig } from './kit'
import { defineApi, post, type InCompany } from './kit'
import type { CompanyInvite } from './session'

export interface CompanyFields extends InCompany {
  companyName?: string
  companyAlias?: string
  companyDomain?: string
}

export interface Company extends Required<CompanyFields> {
  /** What is given to those who shall join. */
  inviteCode: string
}

/** The answer to an invitation or an application: 1 accepts it. */
interface InviteAnswer extends Partial<InCompany> {
  inviteId: number
  isAllow: 0 | 1
}

/** Who is invited, by user number or by mobile number. */
export interface Invitee extends InCompany {
  inviteType: 'login_account' | 'user_mobile'
  inviteCode: string
}

/** What a new member gets. */
interface Membership {
  roleId?: number
  userAlias?: string
}

export const {
  createCompany,
  getCompanyById,
  updateCompany,
  getInviteOrJoinCompany,
  allowOrRefuseJoinCompany,
  allowOrRefuseSelfJoinCompany,
  revokeInviteJoinCompany,
  checkJoinCompanyStep1,
  checkJoinCompanyStep2,
  refreshCompanyInviteCode,
  getCompanyConfigById,
  updateCompanyConfig,
} = defineApi({
  CreateCompany: post<[companyName: string, companyDomain: string, fromApp?: string, requestKey?: string], { companyId: number }>()(
    '/api/company/create',
    (companyName, companyDomain, fromApp = appConfig.appId, requestKey) => ({ companyName, companyDomain, fromApp, requestKey }),
  ),
  GetCompanyById: post<[companyId: number], Company>()('/api/company/get-by-id', (companyId) => ({ companyId })),
  UpdateCompany: post<CompanyFields>()('/api/company/update', { catch: true }),
  GetInviteOrJoinCompany: post<InCompany, CompanyInvite[] | undefined>()('/api/user/invite-list'),
  AllowOrRefuseJoinCompany: post<InviteAnswer & Membership>()('/api/user/invite-allow-refuse'),
  AllowOrRefuseSelfJoinCompany: post<InviteAnswer>()('/api/user-self/invite-allow-refuse'),
  revokeInviteJoinCompany: post<InCompany & { inviteId: number }>()('/api/user/revoke-invite-apply'),
  checkJoinCompanyStep1: post<Invitee, string | undefined>()('/api/user/send-invite-user-step1-check-mobile'),
  checkJoinCompanyStep2: post<Invitee & Membership & { inviteSm?: string; requestKey?: string }>()('/api/user/send-invite-user-step2-save'),
  refreshCompanyInviteCode: post<InCompany>()('/api/user/refresh-company-invite-code'),
  getCompanyConfigById: post<InCompany & { configCode: string }, CompanyConfig>()('/api/company/get-company-config'),
  updateCompanyConfig: post<CompanyConfig>()('/api/company/set-company-config'),
})

/** One member of the company. */
export interface CompanyUser {
  userId: number
  userName: string
  /** The number by which the user can be invited. */
  loginAccount: string
  /** With digits masked. */
  mobileShow: string
  email: string
  isAvalible: number
  /** The user's name in this company. */
  userAlias: string
  /** 0: none. */
  roleId: number
  roleName: string
  isAdmin: number
  /** The employee that this member is; 0 when none. */
  employeeId: number
  /** JSON text of the notices that the member may get: `{"balance":"1","shouldInc":"0","shouldPay":"0"}`. */
  isAllowReceiveWxmsg: string
  /** How many claims, applications and pay lists wait for this member's approval. */
  waiting: number
}

export interface CompanyRole {
  roleId: number
  roleName: string
  roleSm: string
  /** 0: a role that all companies share. */
  companyId: number
  /** 0: nobody has changed it. */
  lastupdateUserid: number
  lastupdateTime: string
}

export interface RoleRight {
  rightId: number
  rightName: string
  rightTypeName: string
}

export interface RolesAndRights {
  roles: CompanyRole[]
  /** In the order in which they are shown. */
  rightTypes: string[]
  /** Every right that a role can hold. */
  rightsList?: RoleRight[]
}

type OneRole = InCompany & { roleId: number }
type RoleFields = InCompany & { roleName: string; roleSm?: string }

export const {
  getUserList,
  updateCompanyUserRole,
  removeCompanyUser,
  getUserRoleRights,
  createUserRole,
  updateUserRole,
  removeUserRole,
  getUserRoleRightsById,
  updateUserRoleRightById,
} = defineApi({
  getUserList: post<InCompany, CompanyUser[] | undefined>()('/api/user/list'),
  updateCompanyUserRole: post<
    InCompany & Membership & { userId: number; isAdmin?: number; /** Spelled otherwise than in the record. */ isAllowReceiveWxMsg?: string }
  >()('/api/user/change-company-user-role'),
  removeCompanyUser: post<InCompany & { userId: number }>()('/api/user/remove-company-user'),
  getUserRoleRights: post<InCompany, RolesAndRights>()('/api/role/get-role-rights'),
  createUserRole: post<RoleFields & { roleId: ''; requestKey?: string }>()('/api/role/create-role'),
  updateUserRole: post<Partial<RoleFields> & OneRole>()('/api/role/update-role'),
  removeUserRole: post<OneRole>()('/api/role/remove-role'),
  getUserRoleRightsById: post<OneRole, { rightId: number }[] | undefined>()('/api/role/get-rights-by-role-id'),
  updateUserRoleRightById: post<OneRole & { rightId: number; status: 0 | 1 }>()('/api/role/change-role-right-status'),
})

/** What the company has set. A text that can't be read says nothing. */
export function documentOf(config?: Partial<CompanyConfig>): ConfigDocument {
  try {
    return JSON.parse(config?.configValue ?? '') ?? {}
  } catch {
    return {}
  }
}
