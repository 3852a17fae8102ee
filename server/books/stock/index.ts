import { and, eq, inArray, sql } from 'drizzle-orm'
import { warehouse } from '../../db/catalogue'
import { stuffInout, stuffInoutDetail, stuffStoreYe } from '../../db/stock'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { takeBooksTurn } from '../records/turn'

/** What stands in one row of the stock list. Units are never converted into each other. */
export type Place = Pick<typeof stuffStoreYe.$inferInsert, 'storeId' | 'stuffId' | 'assistCombineId' | 'stuffJldw'>

/** How much of something came into a warehouse; what went out is negative. */
interface Movement extends Place {
  stuffSl: string
}

/**
 * The one place that changes what is in stock: whatever brings or takes commodities tells it, in the transaction of its own work.
 *
 *     await moveStock(member, [{ storeId, stuffId, assistCombineId: null, stuffJldw, stuffSl: '-2.5' }])
 *
 * A movement that is taken back is moved the other way. One statement takes all rows in one order.
 */
export async function moveStock(member: Member, movements: Movement[]) {
  if (movements.length === 0) return
  await takeBooksTurn(member)
  const { tx, userId, company } = member
  const rows = movements.map(
    ({ storeId, stuffId, assistCombineId, stuffJldw, stuffSl }) =>
      sql`(${storeId}::int, ${stuffId}::int, ${assistCombineId || null}::int, ${stuffJldw}::int, ${stuffSl}::numeric)`,
  )
  await tx.execute(sql`
    insert into ${stuffStoreYe} (company_id, store_id, stuff_id, assist_combine_id, stuff_jldw, stuff_slye, create_user_id, lastupdate_user_id)
    select ${company.companyId}::int, store_id, stuff_id, assist_combine_id, stuff_jldw, sum(sl), ${userId}::int, ${userId}::int
    from (values ${sql.join(rows, sql`, `)}) as moved (store_id, stuff_id, assist_combine_id, stuff_jldw, sl)
    group by 2, 3, 4, 5
    order by 2, 3, 4, 5
    on conflict (stuff_id, store_id, assist_combine_id, stuff_jldw) do update set stuff_slye = stuff_store_ye.stuff_slye + excluded.stuff_slye`)
}

/** What is left in a closed warehouse can be taken out of it, but nothing comes in. */
export async function needOpenWarehouses({ tx, company }: Member, movements: Pick<Movement, 'storeId' | 'stuffSl'>[]) {
  const storeIds = movements.filter(({ stuffSl }) => Number(stuffSl) > 0).map(({ storeId }) => storeId)
  if (!storeIds.length) return
  const [closed] = await tx
    .select({ storeName: warehouse.storeName })
    .from(warehouse)
    .where(and(eq(warehouse.companyId, company.companyId), inArray(warehouse.storeId, storeIds), eq(warehouse.isAvailable, 0)))
    .limit(1)
  if (closed) refuse(`仓库“${closed.storeName}”已停用，不能入库`)
}

const isAt = ({ storeId, stuffId, assistCombineId, stuffJldw }: Place) =>
  and(
    eq(stuffStoreYe.storeId, storeId),
    eq(stuffStoreYe.stuffId, stuffId),
    eq(stuffStoreYe.stuffJldw, stuffJldw),
    sql`${stuffStoreYe.assistCombineId} is not distinct from ${assistCombineId || null}::int`,
  )

/** Which row of the stock list holds it. */
export const stockAt = ({ company }: Pick<Member, 'company'>, place: Place) =>
  and(eq(stuffStoreYe.companyId, company.companyId), isAt(place))

/** In a query of `stuff_store_ye`: the lines of documents that have moved what stands in its row. */
const movements = sql`from ${stuffInoutDetail} join ${stuffInout} on ${eq(stuffInout.stuffInoutId, stuffInoutDetail.stuffInoutId)}
  where ${and(
    eq(stuffInout.spStatus, 1),
    eq(stuffInoutDetail.stuffId, stuffStoreYe.stuffId),
    eq(stuffInoutDetail.storeId, stuffStoreYe.storeId),
    eq(stuffInoutDetail.stuffJldw, stuffStoreYe.stuffJldw),
    sql`${stuffInoutDetail.assistCombineId} is not distinct from ${stuffStoreYe.assistCombineId}`,
  )}`

/** Adds a row up from its beginning, for whoever doubts it and after its opening quantity has changed. */
export async function recountStock(member: Member, place: Place) {
  await takeBooksTurn(member)
  await member.tx
    .update(stuffStoreYe)
    .set({
      stuffSlye: sql`coalesce(${stuffStoreYe.initStuffSlye}, 0)
        + coalesce((select sum(${stuffInout.symbol} * ${stuffInoutDetail.stuffSl}) ${movements}), 0)`,
    })
    .where(stockAt(member, place))
}
