import type { IncPay } from '@/api/journal'

/** What differs between advances received and paid. Those paid have two names, each with places of its own. */
export const sides = {
  1: { side: 1, word: '预收', alias: '预收', mark: '收' },
  [-1]: { side: -1, word: '预付', alias: '预支', mark: '支' },
} as const satisfies Record<IncPay, { side: IncPay } & Record<string, unknown>>

export type Side = (typeof sides)[IncPay]

export const sideOf = (balanceIncPay: unknown): Side => sides[Number(balanceIncPay) === 1 ? 1 : -1]
