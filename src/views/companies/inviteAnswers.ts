import type { DialogOptions } from 'vant'
import { useAction } from '@/store/kit/action'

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

/** What can be said to an open invitation or application, by either side: the buttons of its card, or the entries of its sheet. */
export function useInviteAnswers() {
  const { working, run } = useAction()
  const answer = (name: string, steps: Steps): InviteAnswer => ({
    name,
    callback: () => run({ failed: '操作失败', refusalsShown: true, ...steps }),
  })
  return { working, answer }
}
