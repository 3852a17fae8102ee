import type { StuffKind, StuffOrder, StuffSymbol } from '@/api/orders'
import type { StuffInout } from '@/api/stock'

/** What orders and stock documents are filtered by, and what their kinds and states are called. */

const options = (texts: Record<string, string>) => [
  { _key: '', _label: '全部' },
  ...Object.entries(texts).map(([_key, _label]) => ({ _key, _label })),
]

export const spStatusOptions = options({ 0: '未审批', 1: '已审核' })
export const orderStatusOptions = options({ 0: '未入库', 1: '部分入库', 2: '全部入库', 3: '还可入库', 4: '已关闭', 5: '未完成' })
export const invoiceYeOptions = options({ 1: '余额大于0', 2: '余额不为0', 3: '余额大于等于购货金额', 4: '无需发票' })

/** Whichever way it comes: as a number, or as a text out of an address. */
export const moveWord = (symbol: StuffSymbol | string) => (Number(symbol) === 1 ? '入库' : '出库')

export const kindNames: Partial<Record<StuffKind, string>> = { GH: '购货', XH: '销货', TH: '退货' }

export const symbolOf = (type: StuffKind): StuffSymbol => (type === 'XH' || type === 'CK' ? -1 : 1)

type Moved = Pick<StuffOrder, 'stuffOrderSymbol' | 'inoutDatas' | 'inoutTotalSl' | 'inoutNeedSl'>

/** How much of an order has moved, judged by its documents. */
export function orderInoutStateLabel({ stuffOrderSymbol, inoutDatas, inoutTotalSl, inoutNeedSl }: Moved) {
  const extent = inoutDatas ? (Number(inoutTotalSl) === Number(inoutNeedSl) ? '全部' : '部分') : '未'
  return extent + moveWord(stuffOrderSymbol)
}

export function inoutTypeLabel({ stuffInoutType, stuffInoutSymbol }: Pick<StuffInout, 'stuffInoutType' | 'stuffInoutSymbol'>) {
  if (stuffInoutType === 'CK') return '出库'
  if (stuffInoutType === 'RK') return '入库'
  return `${kindNames[stuffInoutType] ?? ''}${moveWord(stuffInoutSymbol)}单`
}

/** A typed number, its thousands separated or not. Nothing, and what is no number, give the fallback. */
export function toNumberStripComma(value: unknown, fallback = 0) {
  if (value === '' || value == null) return fallback
  const number = Number(typeof value === 'string' ? value.replaceAll(',', '') : value)
  return Number.isFinite(number) ? number : fallback || 0
}
