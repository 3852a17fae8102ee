import type { Router } from 'vue-router'
import { onForbidden, onSignedOut } from '@/api/request'
import { isSignedOut, onSignInAgain } from '@/store/kit/signInAgain'
import { useUserStore } from '@/store/session/user'
import { routeTo } from './routeTable'

/**
 * What the server refuses for want of a right, the app would not have offered had it known: it reads the rights again.
 * Who has been taken out of the company goes on from the home screen.
 */
export function followRights(router: Router) {
  // What is being typed stays; the next screen asks who the user is.
  onSignedOut(() => {
    useUserStore().outdated = true
    isSignedOut.value = true
  })

  onSignInAgain(() => void router.push(routeTo('LoginLanding', { redirect: router.currentRoute.value.fullPath })))

  let reading = false
  onForbidden(async () => {
    const user = useUserStore()
    if (reading || !user.currentCompanyId) return
    reading = true
    const held = user.currentCompanyId
    await user.loadUserInfo().catch(() => {})
    reading = false
    if (user.currentCompanyId !== held) void router.replace(routeTo('Dashboard'))
  })
}
