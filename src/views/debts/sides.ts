import { useRoute } from 'vue-router'
import type { IncPay } from '@/api/journal'
import { useUserStore } from '@/store/session/user'
import { right, toSettle } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'

/** What differs between receivables and payables. */
export const sides = {
  1: {
    side: 1,
    kind: 'inc',
    /** In the names of its screens. */
    screen: 'Inc',
    /** How the record is called, what money does for it, and what was done. */
    should: '应收',
    pay: '收款',
    paid: '已收',
    lastPaid: '收款日期',
    kmClass: '收入',
    mayChange: right.receivables,
    maySettle: right.settleReceivables,
  },
  [-1]: {
    side: -1,
    kind: 'pay',
    screen: 'Pay',
    should: '应付',
    pay: '付款',
    paid: '已付',
    lastPaid: '最近付款',
    kmClass: '支出',
    mayChange: right.payables,
    maySettle: right.settlePayables,
  },
} as const satisfies Record<IncPay, { side: IncPay; kind: string; mayChange: RightCode; maySettle: RightCode } & Record<string, unknown>>

export type Side = (typeof sides)[IncPay]

export const sideOf = (shouldIncPay: unknown): Side => sides[Number(shouldIncPay) === -1 ? -1 : 1]

/** Those whose records the user may read: one or both. */
export const readableSides = () => [sides[1], sides[-1]].filter(({ side }) => useUserStore().hasPermissionAny(...toSettle[side]))

/** That of the screen, by its name. */
export const useSide = () => sides[String(useRoute().name).startsWith('ShouldPay') ? -1 : 1]
