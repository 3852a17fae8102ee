import { and, eq, sql } from 'drizzle-orm'
import { accountBalance, balanceLink } from '../../db/journal'
import { stuffOrder } from '../../db/orders'

/** In a query of orders: what has settled them, in yuan. Money that came back counts the other way. */
export const settled = sql`coalesce((select sum(- ${stuffOrder.symbol} * ${accountBalance.balanceIncPay} * ${balanceLink.je})
  from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
  where ${and(eq(balanceLink.ywType, 'STUFF_ORDER'), eq(balanceLink.ywId, stuffOrder.stuffOrderId))}), 0)`

/** Whether that is all of an order. Looked up once for all orders of the company: one by one, many would take seconds. */
export const isSettled = (
  companyId: number,
) => sql`(${stuffOrder.je} = 0 or (${stuffOrder.stuffOrderId}, ${stuffOrder.symbol} * ${stuffOrder.je}) in (
  select ${balanceLink.ywId}, sum(- ${accountBalance.balanceIncPay} * ${balanceLink.je})
  from ${balanceLink} join ${accountBalance} on ${eq(accountBalance.balanceId, balanceLink.balanceId)}
  where ${and(eq(balanceLink.ywType, 'STUFF_ORDER'), eq(accountBalance.companyId, companyId))} group by ${balanceLink.ywId}))`
