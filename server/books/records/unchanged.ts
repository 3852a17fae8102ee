import type { Member } from '../../http/access'
import { Refusal } from '../../http/refusal'
import { timeText } from '../../time'

export interface Changed {
  lastupdateUserId: number | null
  /** As it is stored, or as it is shown. */
  lastupdateTime: Date | string
}

/** A form sends all that it holds, so it would take back what somebody else has changed since it read the record. */
export function needUnchanged({ userId, seen }: Pick<Member, 'userId' | 'seen'>, { lastupdateUserId, lastupdateTime }: Changed) {
  const time = typeof lastupdateTime === 'string' ? lastupdateTime : timeText(lastupdateTime)
  if (seen && lastupdateUserId !== userId && time !== seen) throw new Refusal('该记录已被他人修改，请刷新后再试', 409)
}
