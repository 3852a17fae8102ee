/*
 * Maps screen names to their components for the session area. LoginLanding is a static import and
 * so is loaded along with this table, while the others are dynamic imports, fetched when first
 * needed. `satisfies` checks the table against Screens and still leaves importers the exact names
 * as keys.
 */
import type { Screens } from '@/app/areaTable'
import LoginLanding from './LoginLanding.vue'

export const sessionScreens = {
  // Comes with the app: whoever isn't signed in begins here.
  LoginLanding,
  LoginMobile: () => import('./LoginMobile.vue'),
  LoginByWeChatBindMobile: () => import('./LoginByWeChatBindMobile.vue'),
  AgreementView: () => import('./AgreementView.vue'),
  UserLicense: () => import('./UserLicense.vue'),
  RegisterByMobile: () => import('./RegisterByMobile.vue'),
  ForgetPassword: () => import('./ForgetPassword.vue'),
  ForgetPasswordNext: () => import('./ForgetPasswordNext.vue'),
  ChangePassword: () => import('./ChangePassword.vue'),
  ChangeMobile: () => import('./ChangeMobile.vue'),
  MyAccount: () => import('./MyAccount.vue'),
  PersonalInfo: () => import('./PersonalInfo.vue'),
  PrivacySetting: () => import('./PrivacySetting.vue'),
  ContactUs: () => import('./ContactUs.vue'),
  ModuleNotInApp: () => import('./ModuleNotInApp.vue'),
  ServerErrorPage: () => import('./ServerErrorPage.vue'),
  NotFoundPage: () => import('./NotFoundPage.vue'),
} satisfies Screens
