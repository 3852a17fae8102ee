/*
 * Maps the names of the company screens to loaders that fetch a component when it is asked for.
 */
import type { Screens } from '@/app/areaTable'

export const companyScreens = {
  CompanyCreateOrJoin: () => import('./CompanyCreateOrJoin.vue'),
  CompanyCreate: () => import('./CompanyCreate.vue'),
  CompanyJoin: () => import('./CompanyJoin.vue'),
  CompanyOperate: () => import('./CompanyOperate.vue'),
  CompanySetting: () => import('./CompanySetting.vue'),
  CompanyMessage: () => import('./CompanyMessage.vue'),
  CompanyInvite: () => import('./CompanyInvite.vue'),
  UserManageMain: () => import('./UserManageMain.vue'),
  // This screen is a TypeScript module with a named export, so the component has to be picked out
  // of it; the `.vue` files are handed over as loaded.
  UserManageEdit: () => import('./userManageEdit').then(({ UserManageEdit }) => UserManageEdit),
  UserManageRole: () => import('./UserManageRole.vue'),
  UserManageRolePower: () => import('./UserManageRolePower.vue'),
} satisfies Screens
