import type { Member } from '../../http/access'
import { Refusal } from '../../http/refusal'
import { timeText } from '../../time'

export interface Changed {
  /** As it is stored, or as it is shown. */
  lastupdateTime: Date | string
}

/** A form sends all that it holds, so it would take back what has been changed since it read the record: by others, or in another window. */
export function needUnchanged({ seen }: Pick<Member, 'seen'>, { lastupdateTime }: Changed) {
  const time = typeof lastupdateTime === 'string' ? lastupdateTime : timeText(lastupdateTime)
  if (seen && time !== seen) throw new Refusal('该记录已有新的修改，请刷新后再试', 409)
}
