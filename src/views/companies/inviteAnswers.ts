import type { DialogOptions } from 'vant'
import { useRouter } from 'vue-router'
import type { CompanyInvite } from '@/api/session'
import { routeTo } from '@/app/routeTable'
import { useAction } from '@/store/kit/action'
import { useUserStore } from '@/store/session/user'

/** Who wants to join has sent it, not the company. */
export const isApplication = ({ userId, inviteUserId }: CompanyInvite) => userId === inviteUserId

export interface InviteAnswer {
  name: string
  callback: () => unknown
}

interface Steps {
  ask?: DialogOptions
  work: () => Promise<unknown>
  done: string
  then?: () => unknown
  leave?: () => unknown
}

/**
 * What can be said to an open invitation or application, by either side: the buttons of its card, or the entries of its sheet.
 * `read` fetches the records anew.
 */
export function useInviteAnswers(read: () => Promise<unknown>) {
  const user = useUserStore()
  const router = useRouter()
  const { working, run } = useAction()
  const answer = (name: string, steps: Steps): InviteAnswer => ({
    name,
    callback: () => run({ failed: '操作失败', refusalsShown: true, otherwise: read, ...steps }),
  })
  /** Who accepts an invitation is in its company from then on. */
  const acceptance = (name: string, { companyId }: CompanyInvite, steps: Steps) =>
    answer(name, {
      ...steps,
      then: () => user.readBack(() => user.changeCurrentCompany(companyId)),
      leave: () => router.replace(routeTo('Dashboard')),
    })
  return { working, answer, acceptance }
}
