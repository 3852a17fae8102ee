import type { StuffKind } from '@/api/orders'
import type { StuffInout } from '@/api/stock'
import { inoutTypeLabel } from '@/store/orders/options'

/** Documents of what comes in and of what goes out are listed alike. */
export interface Direction {
  title: string
  /** What the list asks for: all that come in, or all that go out. */
  asks: 'RK' | 'CK'
  kindOf: (inout: StuffInout) => string
  /** Which orders a document can be made from, and of what kind it is then. */
  ordered: 'GH' | 'XH'
  made: StuffKind
  /** The first one begins with orders. */
  ways: readonly [string, ...(readonly [text: string, kind: StuffKind])[]]
}

const cameBy: Partial<Record<StuffKind, string>> = { GH: '购货入库单', TH: '退货入库单' }

const directions = {
  StoreRkdManage: {
    title: '入库单',
    asks: 'RK',
    kindOf: ({ stuffInoutType }) => cameBy[stuffInoutType] ?? '未知',
    ordered: 'GH',
    made: 'GH',
    ways: ['购货入库', ['退货入库', 'TH'], ['直接入库', 'GH']],
  },
  StoreCkdManage: {
    title: '出库单',
    asks: 'CK',
    kindOf: inoutTypeLabel,
    ordered: 'XH',
    made: 'CK',
    ways: ['销货出库', ['直接出库', 'CK']],
  },
} satisfies Record<string, Direction>

export const directionOf = (screen: unknown): Direction => directions[screen as keyof typeof directions]
