import { defineStore } from 'pinia'
import { getUserList, getUserRoleRights, type CompanyUser, type RoleRight, type RolesAndRights } from '@/api/companies'
import { isEmptyValue } from '@/utils/commonUtil'
import { loadList } from './kit/heldList'
import { useCompanyStore } from './masterData/company'
import { useUserStore } from './session/user'

export type Member = CompanyUser & { employeeName: string }

export interface UserRoleRights extends Required<RolesAndRights> {
  /** The rights by their ids. */
  rights: ReadonlyMap<number, RoleRight>
}

const currentCompany = () => ({ companyId: useUserStore().getCurrentCompanyId() })

async function members(): Promise<Member[]> {
  const asked = currentCompany()
  const company = useCompanyStore()
  await company.need('dmEmployees')
  const { data } = await getUserList(asked)
  // Pickers may lack who has joined since, and offer who has left.
  company.forget('dmUsers')
  return (data ?? []).map((member) => ({ ...member, employeeName: company.getDmEmployeeName(member.employeeId) }))
}

async function rolesAndRights(): Promise<UserRoleRights> {
  const { data } = await getUserRoleRights(currentCompany())
  const rightsList = data.rightsList ?? []
  return { ...data, rightsList, rights: new Map(rightsList.map((right) => [right.rightId, { ...right }])) }
}

/** Who belongs to the current company, and what the roles of its members can allow. Who changes one of them empties it. */
export const useUserManageStore = defineStore('userManage', {
  state: () => ({
    userList: [] as Member[],
    userRoleRightsList: {} as Partial<UserRoleRights>,
  }),
  getters: {
    roleOptions: ({ userRoleRightsList: { roles = [] } }) => [
      ...new Map(roles.map(({ roleId, roleName }) => [roleId, { _key: roleId, _label: roleName }])).values(),
    ],
  },
  actions: {
    userListLoad() {
      return loadList(this, 'userList', members)
    },
    async userRoleRightsListLoad(force = false) {
      if (!force && !isEmptyValue(this.userRoleRightsList)) return this.userRoleRightsList
      return loadList(this, 'userRoleRightsList', rolesAndRights)
    },
  },
})
