import { and, eq, gte, inArray, sql } from 'drizzle-orm'
import { Exact } from '@/utils/decimals'
import { goodsInoutDetail, goodsItem, goodsReportMonth } from '../../db/goods'
import type { Member } from '../../http/access'
import { takeBooksTurn } from '../records/turn'
import { refuseRecount } from '../records/unchanged'

type Line = Pick<typeof goodsInoutDetail.$inferSelect, 'goodsId' | 'inOrOut' | 'inoutSl' | 'inoutRq'>

/**
 * The one place that changes what a menu has in stock: whoever writes lines of a document tells it, in the same transaction, which
 * were there and which are there now. Balances, last requisitions and the months that have reports follow. The caller has taken the
 * company's turn, so nobody else is counting.
 */
export async function countGoodsMoved({ tx, company }: Member, menu: number, gone: Line[], come: Line[]) {
  const moved = new Map<number, InstanceType<typeof Exact>>()
  const add = ({ goodsId, inOrOut, inoutSl }: Line, sign: 1 | -1) =>
    moved.set(goodsId, new Exact(inoutSl).times(inOrOut * sign).plus(moved.get(goodsId) ?? 0))
  gone.forEach((line) => add(line, -1))
  come.forEach((line) => add(line, 1))
  if (moved.size === 0) return

  const lastOut = sql`select ${goodsInoutDetail.mainId} from ${goodsInoutDetail}
    where ${and(eq(goodsInoutDetail.goodsId, goodsItem.goodsId), eq(goodsInoutDetail.inOrOut, -1))}
    order by ${goodsInoutDetail.inoutRq} desc, ${goodsInoutDetail.mainId} desc limit 1`
  const rows = [...moved].map(([goodsId, sl]) => sql`(${goodsId}::int, ${sl.toFixed(4)}::numeric)`)
  await tx.execute(sql`update ${goodsItem} set goods_slye = goods_slye + moved.sl, last_out_main_id = (${lastOut})
    from (values ${sql.join(rows, sql`, `)}) as moved (id, sl) where ${goodsItem.goodsId} = moved.id`)

  const [firstDay] = [...gone, ...come].map(({ inoutRq }) => inoutRq).sort()
  await tx
    .update(goodsReportMonth)
    .set({ isneedRebuild: 1 })
    .where(
      and(
        eq(goodsReportMonth.companyId, company.companyId),
        eq(goodsReportMonth.goodsMenu, menu),
        gte(goodsReportMonth.yyyyMm, firstDay.slice(0, 7)),
      ),
    )
}

/** `counted`: how much was there of items when somebody was asked about it. Nobody else changes it until the work is done. */
export async function needGoodsCounted(member: Member, counted: { goodsId: number; sl: string }[] = []) {
  if (counted.length === 0) return
  await takeBooksTurn(member)
  const ofItems = inArray(
    goodsItem.goodsId,
    counted.map(({ goodsId }) => goodsId),
  )
  const found = await member.tx
    .select()
    .from(goodsItem)
    .where(and(eq(goodsItem.companyId, member.company.companyId), ofItems))
  const now = new Map(found.map(({ goodsId, goodsSlye }) => [goodsId, Number(goodsSlye)]))
  if (counted.some(({ goodsId, sl }) => now.get(goodsId) !== Number(sl))) refuseRecount()
}
