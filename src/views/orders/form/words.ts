/*
 * Works out the wording of the form for an order or a stock document from its type, from which of
 * the two it is, and from the mode. The result also carries the type and the direction word.
 */
import type { StuffKind } from '@/api/orders'
import type { FormMode } from '@/app/routeTable'
import { kindNames, moveWord, symbolOf } from '@/store/orders/options'

const modes: Record<FormMode, string> = { create: '新增', edit: '编辑', readonly: '查看' }

/** What an order and a stock document call the fields that they have in common. */
export function wordsOf(type: StuffKind, isOrder: boolean, mode: FormMode = 'create') {
  const word = moveWord(symbolOf(type))
  const kind = kindNames[type] ?? ''
  // A document that moves goods out is named 出库单 whatever its kind, while one that brings them in
  // puts the kind before 入库单.
  const named = isOrder
    ? { name: `${kind}单`, total: '订单总金额', date: '业务日期', group: '订单信息', link: '关联库单号' }
    : {
        name: word === '出库' ? '出库单' : `${kind}入库单`,
        total: `${word}金额`,
        date: `${word}日期`,
        group: `${word}信息`,
        link: `关联${word}单号`,
      }
  // For a new outgoing document the title is 新增 and 出库单 joined: 新增出库单.
  return { ...named, type, word, isMoved: !isOrder, title: modes[mode] + named.name }
}

export type PaperWords = ReturnType<typeof wordsOf>
