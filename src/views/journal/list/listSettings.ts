import type { JournalDocument } from '@/store/journal/config'
import type { JournalParams } from '@/store/journal/query'
import { lastNDaysRange } from '@/utils/dateUtil'

/** The days that a list begins with. */
export const usualRange = ({ list_def_days = 30 }: JournalDocument) => lastNDaysRange(list_def_days)

/** What the company has set for its lists, where the user hasn't asked for something else. */
export function takeListSettings(params: JournalParams, conf: JournalDocument) {
  params.jyrqRange ??= usualRange(conf)
  params.countLimit ??= conf.list_def_count
  params.isOrderByDesc = conf.list_def_order === 'desc' ? 1 : 0
}
