import { useUserStore } from '@/store/session/user'

/** The user, by the name that the record keeps. */
export function filerName() {
  const { userInfo, currentCompanyInfo } = useUserStore()
  return [userInfo.userName, currentCompanyInfo?.userAlias].filter(Boolean).join('/')
}
