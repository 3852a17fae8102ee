/*
 * Defines the book of warehouse documents and links it to stock and to orders. Quantities get
 * their direction here: a line is multiplied by a symbol before the stock helpers see it. A change
 * of lines goes through the changed hook, which checks warehouses and orders and has the orders
 * counted again, but moves no stock. Stock moves only in count, when a document is audited or that
 * is undone.
 */
import { eq, inArray } from 'drizzle-orm'
import { Exact } from '@/utils/decimals'
import { stuffInout, stuffInoutDetail } from '../../db/stock'
import type { Member } from '../../http/access'
import { moveStock, needOpenWarehouses } from './index'
import { inoutScope } from './held'
import { kinds } from '../orders/kinds'
import { countMoved, needOrdered } from '../orders/moved'
import { paperBook, type LineFields, type PaperFields } from '../orders/papers'

/** Documents by which commodities come into warehouses and leave them. */

type Row = typeof stuffInoutDetail.$inferSelect

type InoutFields = PaperFields & Pick<typeof stuffInout.$inferInsert, 'storeId'>
type InoutLine = LineFields & Pick<typeof stuffInoutDetail.$inferInsert, 'storeId' | 'stuffOrderDetailId'>

/**
 * A quantity of 2.5 with symbol -1 becomes "-2.5000"; the line itself stays as it was.
 */
const signed = <Line extends Pick<Row, 'stuffSl'>>(line: Line, symbol: number) => ({
  ...line,
  stuffSl: new Exact(line.stuffSl).times(symbol).toFixed(4),
})

/** From now on they count in what is in stock, or no longer do. */
async function count(member: Member, ids: number[], spStatus: 0 | 1) {
  // The symbol comes from each document's own header, so one call can hold documents of both
  // directions.
  const moved = await member.tx
    .select({ line: stuffInoutDetail, symbol: stuffInout.symbol })
    .from(stuffInoutDetail)
    .innerJoin(stuffInout, eq(stuffInout.stuffInoutId, stuffInoutDetail.stuffInoutId))
    .where(inArray(stuffInoutDetail.stuffInoutId, ids))
  // Undoing reverses the sign: 3 pieces with symbol -1 move -3 when audited and +3 afterwards,
  // which leaves nothing.
  const movements = moved.map(({ line, symbol }) => signed(line, spStatus ? symbol : -symbol))
  // Undoing skips this check, and the check has to pass before anything moves.
  if (spStatus) await needOpenWarehouses(member, movements)
  await moveStock(member, movements)
}

export const inoutBook = paperBook<InoutFields, InoutLine, Row>({
  table: stuffInout,
  id: 'stuffInoutId',
  lines: stuffInoutDetail,
  lineId: 'stuffInoutDetailId',
  // A colleague may have linked it meanwhile.
  keeps: ['stuffOrderDetailId'],
  scope: inoutScope,
  codeOf: (type) => (kinds[type].symbol === 1 ? 'RK' : 'CK'),
  async changed(member, type, { gone, come }) {
    const { symbol } = kinds[type]
    await needOpenWarehouses(
      member,
      come.map((line) => signed(line, symbol)),
    )
    await needOrdered(
      member,
      come.map((line) => ({ ...line, symbol })),
    )
    // Lines that are gone count too, or their order lines would still show them as moved.
    const fulfilled = [...gone, ...come].map(({ stuffOrderDetailId }) => stuffOrderDetailId)
    await countMoved(member, fulfilled)
  },
  audited: count,
})
