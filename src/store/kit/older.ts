import type { IncPay } from '@/api/journal'
import type { OlderOpen, Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { numberFormat } from '@/utils/formatUtil'

/** A page of a list that begins on a day and, with the first one, what is open from before it: nothing comes in above the rows later. */
export async function withOlder<Row>(
  list: Promise<Answer<PagedResult<Row>>>,
  { startLimit }: Page,
  begin: string,
  older: () => Promise<Answer<OlderOpen[]>>,
) {
  const [answer, found] = await Promise.all([list, startLimit === 0 && begin ? older().catch(() => undefined) : undefined])
  return { ...answer, data: { ...answer.data, ...(found && { older: found.data }) } }
}

/** A list whose first page tells what is open from before its days. */
export interface TellsOlder {
  readonly result: { hasMore?: boolean; older?: OlderOpen[] }
}

/** In words, with the name of each side: `更早未结清：应收2笔共30.00元`. */
export function olderText({ older = [] }: { older?: readonly OlderOpen[] }, state: string, wordOf: (side: IncPay) => string = () => '') {
  const parts = older.map(({ incPay, count, ye }) => `${incPay ? wordOf(incPay) : ''}${count}笔${ye ? `共${numberFormat(ye)}元` : ''}`)
  return parts.length ? `更早${state}：${parts.join('，')}` : ''
}
