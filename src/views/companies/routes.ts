import type { Screens } from '@/app/screens'

export const companyScreens = {
  CompanyCreateOrJoin: () => import('./CompanyCreateOrJoin.vue'),
  CompanyCreate: () => import('./CompanyCreate.vue'),
  CompanyJoin: () => import('./CompanyJoin.vue'),
  CompanyOperate: () => import('./CompanyOperate.vue'),
} satisfies Screens
