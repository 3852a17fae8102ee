import { and, eq, sql } from 'drizzle-orm'
import { accountBalance, balanceLink } from '../../db/journal'
import { stuffOrder } from '../../db/orders'

/** In a query of orders: what has settled them, in yuan. Money that came back counts the other way. */
export const settled = sql`coalesce((select sum(- ${stuffOrder.symbol} * ${accountBalance.balanceIncPay} * ${balanceLink.je})
  from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
  where ${and(eq(balanceLink.ywType, 'STUFF_ORDER'), eq(balanceLink.ywId, stuffOrder.stuffOrderId))}), 0)`
