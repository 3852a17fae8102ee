import type { Prefixed, StuffKind, StuffSymbol } from '@/api/orders'

/** What kinds of orders and stock documents there are, and which way each moves. */
export const kinds = {
  GH: { title: '购货', symbol: 1 },
  XH: { title: '销货', symbol: -1 },
  TH: { title: '退货', symbol: 1 },
  RK: { title: '入库', symbol: 1 },
  CK: { title: '出库', symbol: -1 },
} as const satisfies Record<StuffKind, { title: string; symbol: StuffSymbol }>

/** Orders and stock documents have the same fields under names of their own: `prefixed('stuffOrder', { code })` is `{ stuffOrderCode: code }`. */
export const prefixed = <Prefix extends string, Fields extends object>(prefix: Prefix, fields: Fields) =>
  Object.fromEntries(Object.entries(fields).map(([key, value]) => [prefix + key[0].toUpperCase() + key.slice(1), value])) as Prefixed<
    Prefix,
    Fields
  >

type Unprefixed<Prefix extends string, Fields> = {
  [Key in keyof Fields as Key extends `${Prefix}${infer Rest}` ? Uncapitalize<Rest> : Key]: Fields[Key]
}

/** The other way round. Fields that don't begin so keep their names. */
export const unprefixed = <Prefix extends string, Fields extends object>(prefix: Prefix, fields: Fields) =>
  Object.fromEntries(
    Object.entries(fields).map(([key, value]) => {
      const name = key.slice(prefix.length)
      return [key.startsWith(prefix) ? name[0].toLowerCase() + name.slice(1) : key, value]
    }),
  ) as Unprefixed<Prefix, Fields>
