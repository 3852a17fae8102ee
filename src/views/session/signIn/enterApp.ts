import { showDialog } from 'vant'
import type { Router } from 'vue-router'
import { CODE_BIZ, type RequestError } from '@/api/request'
import { showFailure } from '@/store/kit/action'
import { useUserStore } from '@/store/session/user'

/** After a sign-in: what the app still holds of whoever was signed in before is none of the new user's business. */
export function enterApp(router: Router, path = '/dashboard') {
  useUserStore().clearAllStore()
  return router.replace(path)
}

/** For sign-ins, whose requests leave their failures to the screen. */
export function showSignInFailure(error: unknown) {
  const { response, globalErrorProcess, name, message } = error as RequestError
  if (!globalErrorProcess) void showDialog({ message: `${name}:${message}` }).catch(() => {})
  else if (response?.data && Number(response.data.code) !== CODE_BIZ) globalErrorProcess().catch(() => {})
  else showFailure('', error)
}
