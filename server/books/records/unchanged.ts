import type { Member } from '../../http/access'
import { text } from '../../http/fields'
import { refuse } from '../../http/refusal'
import { timeText } from '../../time'

/** What forms of stored records send for it. */
export const lastChange = { lastupdateTime: text('更新时间') }

interface Changed {
  lastupdateUserId: number | null
  lastupdateTime: Date
}

/** A form sends all that it holds, so it would take back what somebody else has changed since. `seen`: the last change that it knows of. */
export function needUnchanged({ userId }: Pick<Member, 'userId'>, { lastupdateUserId, lastupdateTime }: Changed, seen: string | undefined) {
  if (seen && lastupdateUserId !== userId && timeText(lastupdateTime) !== seen) refuse('该记录已被他人修改，请刷新后再试')
}
