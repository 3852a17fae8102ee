import type { Member } from '../../http/access'
import { Refusal } from '../../http/refusal'
import { timeText } from '../../time'

export interface Changed {
  /** As it is stored, or as it is shown. */
  lastupdateTime: Date | string
}

/** Who was asked about quantities has agreed to those of then: where they have changed, he is asked again. */
export function refuseRecount(): never {
  throw new Refusal('数量刚刚有变动，请核对后再提交', 412)
}

const changed = '已有新的修改，请刷新后再试'

const isAsSeen = ({ lastupdateTime }: Changed, seen: string) =>
  seen === (typeof lastupdateTime === 'string' ? lastupdateTime : timeText(lastupdateTime))

/**
 * A form sends all that it holds, so it would take back what has been changed since it read the record: by others, or in another
 * window. Who removes it, or decides on it, has read it, too.
 */
export function needUnchanged({ seen }: Pick<Member, 'seen'>, record: Changed) {
  if (seen && !isAsSeen(record, seen)) throw new Refusal(`该记录${changed}`, 409)
}

/** Of several at once, what is known of their last changes comes in the order of the ids, joined by commas. */
export function needAllUnchanged(
  { seen }: Pick<Member, 'seen'>,
  ids: number[],
  records: readonly (Changed & { id: number; code: string })[],
) {
  const times = seen?.split(',')
  const others = times ? records.filter((record) => !isAsSeen(record, times[ids.indexOf(record.id)])) : []
  if (others.length) throw new Refusal(`${others.map(({ code }) => code).join('、')}${changed}`, 409)
}
