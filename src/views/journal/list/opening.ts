import type { JournalDocument } from '@/store/journal/config'
import { useRjzStore } from '@/store/journal/rjz'
import { useCompanyStore } from '@/store/masterData/company'
import { lastNDaysRange } from '@/utils/dateUtil'

/** What lists of the store `rjz` need before their first page. */
export const readJournal = () => Promise.all([useRjzStore().rjzConfigLoad(), useCompanyStore().dmDefaultLoad()])

export const failures = { openingFailed: '获取失败', loadingFailed: '数据加载失败' }

/** What they ask for at first: the days and the order that the company has set. */
export function usualQuery({ list_def_days = 30, list_def_order }: JournalDocument) {
  const { startDate, endDate } = lastNDaysRange(list_def_days)
  return { beginBalanceRq: startDate, endBalanceRq: endDate, isOrderByDesc: list_def_order === 'desc' ? (1 as const) : (0 as const) }
}
