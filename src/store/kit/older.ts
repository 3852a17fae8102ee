import type { OlderOpen } from '@/api/debts'
import type { PagedResult } from '@/api/kit'
import type { IncPay } from '@/api/journal'
import type { Answer } from '@/api/request'
import { numberFormat } from '@/utils/formatUtil'

/** A page of a list together with what is open from before its days: nothing comes in above the rows later. */
export async function withOlder<Row>(page: Promise<Answer<PagedResult<Row>>>, older: Promise<Answer<OlderOpen[]>> | false) {
  const [answer, found] = await Promise.all([page, older && older.catch(() => undefined)])
  return { ...answer, data: { ...answer.data, ...(found && { older: found.data }) } }
}

/** In words, with the name of each side. */
export const olderText = ({ older = [] }: { older?: readonly OlderOpen[] }, wordOf: (side: IncPay) => string) =>
  older.map(({ incPay, count, ye }) => `${wordOf(incPay)}${count}笔共${numberFormat(ye)}元`).join('，')
