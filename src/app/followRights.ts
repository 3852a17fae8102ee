import type { Router } from 'vue-router'
import { onForbidden, onSignedOut } from '@/api/request'
import { isSignedOut, onSignInAgain } from '@/store/kit/signInAgain'
import { useUserStore } from '@/store/session/user'
import { routeTable, routeTo, type Place, type RouteName } from './routeTable'

let reading = false

/** Who has been taken out of the company goes on from the home screen. */
export async function readRights(router: Router) {
  const user = useUserStore()
  if (reading || !user.currentCompanyId) return
  reading = true
  const held = user.currentCompanyId
  await user.loadUserInfo().catch(() => {})
  reading = false
  if (user.currentCompanyId !== held) void router.replace(routeTo('Dashboard'))
}

/** Rights are given and taken while the app is open. */
export function followRights(router: Router) {
  // What is being typed stays; the next screen asks who the user is.
  onSignedOut(() => {
    useUserStore().outdated = true
    isSignedOut.value = true
  })

  onSignInAgain(() => void router.push(routeTo('LoginLanding', { redirect: router.currentRoute.value.fullPath })))

  // The app would not have offered it had it known.
  onForbidden(() => readRights(router))

  // Home offers what the member may do. Who has just signed in has brought that along.
  const isHome = () => router.currentRoute.value.name === 'Dashboard'
  router.afterEach((_, from) => {
    const before: Place | undefined = routeTable[from.name as RouteName]
    if (isHome() && before && !before.open) void readRights(router)
  })
  document.addEventListener('visibilitychange', () => {
    if (isHome() && document.visibilityState === 'visible') void readRights(router)
  })
}
