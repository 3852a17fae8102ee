/*
 * Writes orders with their payments, invoices and stock movements through the same books that
 * serve real documents. Stories come from two sources, journal entries that paid for goods and the
 * fixed list of open ones, and linesFor finds commodities in stock to match each amount. The work
 * is cut into orderSteps, which have to run in order: five parts of the stories, oldest first,
 * then movements without an order, and at last dateBack, which renumbers and redates what the
 * steps before it have written. The journal, the stock and the master data must be there first.
 */
import dayjs from 'dayjs'
import { and, asc, eq, gte, inArray, isNotNull, ne, sql } from 'drizzle-orm'
import type { StuffKind } from '@/api/orders'
import { addSimpleInvoice, linkInvoice, setInvoiceNeed } from '../../books/invoices/links'
import { fixedSubjects } from '../../books/masterData/subjects'
import { inoutBook } from '../../books/stock/inouts'
import { kinds } from '../../books/orders/kinds'
import { orderBook } from '../../books/orders/orders'
import type { LineFields } from '../../books/orders/papers'
import { settleWith } from '../../books/orders/settlements'
import type { Member } from '../../http/access'
import { timeZone } from '../../time'
import { stuff } from '../catalogue'
import { stuffInout, stuffStoreYe } from '../stock'
import { invoiceRelate } from '../invoices'
import { accountBalance, balanceLink } from '../journal'
import type { Db } from '../db'
import { stuffOrder } from '../orders'
import { planter } from './planter'

/** What was ordered from suppliers and by customers: what the journal says was paid for has been ordered before, and most of it has moved. */

interface Story {
  /**
   * GH is bought from a supplier, XH is sold to a customer.
   */
  type: 'GH' | 'XH'
  /** What it comes to. */
  je: number
  /** Days from today. */
  daysAgo: number
  dmPartnerId: number
  employeeId: number
  /**
   * Also steers the choice of goods: linesFor puts commodities first whose name occurs in this
   * text.
   */
  zy: string
  /** What came in or went out of each line. */
  moved?: 'all' | 'half'
  /**
   * The order is written but not audited, and nothing is settled, billed or moved for it.
   */
  isOpen?: true
  paidBy?: number
  deliverTo?: string
}

/**
 * Employee numbers from masterData.ts: 8 belongs to 采购部, 5 to 销售部.
 */
const [buyer, seller] = [8, 5]

/** What is on its way: not paid, and not all of it here. */
const open: Story[] = [
  { type: 'GH', je: 4860, daysAgo: 9, dmPartnerId: 18, employeeId: buyer, zy: '复印纸补货', moved: 'half' },
  { type: 'XH', je: 3920, daysAgo: 6, dmPartnerId: 9, employeeId: seller, zy: '礼品盒与手提袋', moved: 'half', deliverTo: '许文静' },
  { type: 'GH', je: 6300, daysAgo: 3, dmPartnerId: 22, employeeId: buyer, zy: '玻璃杯补货' },
  { type: 'XH', je: 2750, daysAgo: 2, dmPartnerId: 3, employeeId: seller, zy: '文具一批' },
  { type: 'GH', je: 1980, daysAgo: 1, dmPartnerId: 26, employeeId: buyer, zy: '收纳箱补货', isOpen: true },
  { type: 'XH', je: 1460, daysAgo: 0, dmPartnerId: 2, employeeId: seller, zy: '美术用品', isOpen: true, deliverTo: '陈小满' },
]

/** Entries of the last months that settle nothing but orders. */
async function paid(tx: Db, companyId: number): Promise<Story[]> {
  // Links to orders do not rule an entry out. Each part asks this anew after earlier parts have
  // settled entries with their orders, and those entries must stay in the list, or the slices of
  // the later parts would shift.
  const { balanceRq, dmPartnerId, employeeId, dmBalanceKmId, balanceId } = accountBalance
  const found = await tx
    .select()
    .from(accountBalance)
    .where(
      and(
        eq(accountBalance.companyId, companyId),
        gte(balanceRq, dayjs().subtract(60, 'day').format('YYYY-MM-DD')),
        isNotNull(dmPartnerId),
        isNotNull(employeeId),
        inArray(dmBalanceKmId, [fixedSubjects.sales, fixedSubjects.purchase]),
        sql`not exists (select 1 from ${balanceLink} where ${and(eq(balanceLink.balanceId, balanceId), ne(balanceLink.ywType, 'STUFF_ORDER'))})`,
      ),
    )
    .orderBy(asc(balanceRq), asc(balanceId))
  // The order lies three to six days before its payment: an entry of 10 days ago at turn 2 was
  // ordered 10 + 3 + 2 = 15 days ago.
  return found.map((entry, turn) => ({
    type: entry.balanceIncPay === 1 ? 'XH' : 'GH',
    je: Number(entry.balanceJe),
    daysAgo: dayjs().startOf('day').diff(entry.balanceRq, 'day') + 3 + (turn % 4),
    dmPartnerId: entry.dmPartnerId!,
    employeeId: entry.employeeId!,
    zy: entry.balanceZy,
    moved: 'all',
    paidBy: entry.balanceId,
  }))
}

type Stock = Awaited<ReturnType<typeof inStock>>

/**
 * The fixed order matters, since linesFor and plantOthers pick commodities by their place in this
 * list.
 */
const inStock = (tx: Db, companyId: number) =>
  tx
    .select({ row: stuffStoreYe, name: stuff.stuffName, cost: stuff.stuffJldw1Cgdj, price: stuff.stuffJldw1Xsdj })
    .from(stuffStoreYe)
    .innerJoin(stuff, eq(stuff.stuffId, stuffStoreYe.stuffId))
    .where(and(eq(stuffStoreYe.companyId, companyId), eq(stuffStoreYe.storeId, 1), eq(stuff.isAvailable, 1)))
    .orderBy(asc(stuffStoreYe.storeYeId))

/** Many are ordered by the dozens. */
const handy = (quantity: number) => (quantity > 60 ? Math.ceil(quantity / 20) * 20 : Math.ceil(quantity))

/** Commodities that come to the amount or a little more, which is let off; first what the order is about. */
function linesFor({ type, je, zy }: Story, stock: Stock, turn: number) {
  // A purchase for 4860 at a cost of 20 may take ceil(2916 / 20) = 146 of the first commodity,
  // which handy makes 160, worth 3200. Of the 1660 left, a second one at 20 needs 83, made 100,
  // worth 2000. That is 340 too much, which is returned as over.
  const isPurchase = type === 'GH'
  const about = stock.filter(({ name }) => zy.includes(name))
  // Each turn starts 11 places further on, so that orders do not all hold the same goods. The
  // remainder wraps round at the end of the stock.
  const others = stock.slice((turn * 11) % stock.length)
  const lines: (LineFields & { storeId: number })[] = []
  let left = je
  // The set drops rows that come twice and keeps the first place of each, so what the order is
  // about stays in front and each row is tried once at most.
  for (const { row, name, cost, price } of new Set([...about, ...others, ...stock])) {
    if (left <= 0) break
    const dj = Number(isPurchase ? cost : price)
    // Nobody sells more than a third of what there is.
    const most = isPurchase ? Math.ceil((je * 0.6) / dj) : Math.floor(Number(row.stuffSlye) / 3)
    const sl = handy(Math.min(most, left / dj))
    // A sale passes over a commodity of which fewer than three are in stock, as a third of that
    // rounds down to 0.
    if (most < 1) continue
    // Rounding up can take this below zero, which ends the loop on the next turn.
    left -= sl * dj
    const { stuffId, assistCombineId, stuffJldw, storeId } = row
    lines.push({ stuffId, assistCombineId, stuffJldw, storeId, stuffName: name, stuffDj: dj.toFixed(2), stuffSl: String(sl) })
  }
  // If the stock runs out before the amount is reached, the lines come to less and over is 0.
  return { lines, over: Math.max(0, -left) }
}

/**
 * Days to come count as today: an order of yesterday, due three days later, gets today's date.
 */
const dayAgo = (days: number) => dayjs().subtract(Math.max(0, days), 'day').format('YYYY-MM-DD')
/**
 * The store belongs to the lines of a movement and is taken out for those of an order.
 */
const withoutStore = ({ storeId: _, ...line }: LineFields & { storeId: number }) => line

const parts = 5

/**
 * Each part works out the whole list of stories again and takes its own slice, so nothing is
 * handed from step to step but the database. dateBack has to stay last, because it numbers what
 * all the others have created.
 */
export const orderSteps = [
  ...Array.from({ length: parts }, (_, part) => (tx: Db, companyId: number) => plantPart(tx, companyId, part)),
  async (tx: Db, companyId: number) => {
    await plantOthers(planter(tx, companyId))
    await dateBack(tx, companyId)
  },
]

async function plantPart(tx: Db, companyId: number, part: number) {
  const member = planter(tx, companyId)
  // Oldest first, so that the orders get their ids in the order of their days, on which dateBack
  // relies for its numbers.
  const stories = [...(await paid(tx, companyId)), ...open].sort((a, b) => b.daysAgo - a.daysAgo)

  const size = Math.ceil(stories.length / parts)
  // turn counts through the whole list, not through the slice, so the variation does not start
  // again with each part. With 23 stories the size is 5 and the last part takes the remaining
  // three.
  for (const [turn, story] of [...stories.entries()].slice(part * size, (part + 1) * size)) {
    const { type, je, daysAgo, zy, dmPartnerId, employeeId, deliverTo } = story
    // Read again for every order, because the movements of the one before may have changed what is
    // there.
    const { lines, over } = linesFor(story, await inStock(tx, companyId), turn)
    // je is the amount agreed, yhje what the lines come to beyond it: lines worth 5200 for 4860
    // leave 340 to let off.
    const common = { dmPartnerId, employeeId, je: je.toFixed(2), yhje: over.toFixed(2), zy }
    const delivery = deliverTo ? { sendstuffStatus: 1, sendstuffLinkmanName: deliverTo, sendstuffLinkmanTel: '10000000021' } : {}
    const days = { rq: dayAgo(daysAgo), receiveRq: dayAgo(daysAgo - 3) }
    const stuffOrderId = await orderBook.create(member, type, { ...common, ...delivery, ...days }, lines.map(withoutStore))
    if (story.isOpen) continue
    await orderBook.audit(member, [stuffOrderId], 1)
    if (story.paidBy) await settleWith(member, stuffOrderId, { balanceId: story.paidBy })
    await invoiceFor(member, stuffOrderId, story, turn)
    // An order without a movement has still been audited and, where its turn says so, billed.
    if (!story.moved) continue

    // The ids of the lines exist only after the order is created. They are matched by position, so
    // linesOf must return the lines in the order in which they were passed.
    const ordered = await orderBook.linesOf(tx, stuffOrderId)
    // Half a line is rounded up: of 5 pieces, 3 have moved.
    const share = story.moved === 'half' ? 0.5 : 1
    const moved = lines.map((line, index) => ({
      ...line,
      stuffSl: String(Math.ceil(Number(line.stuffSl) * share)),
      stuffOrderDetailId: ordered[index].stuffOrderDetailId,
    }))
    // Moves two days after the order. The amount here replaces the one in common: half of 4860 is
    // 2430.
    await move(member, type, daysAgo - 2, moved, { ...common, ...delivery, je: (je * share).toFixed(2) })
  }
}

async function move(
  member: Member,
  type: StuffKind,
  daysAgo: number,
  lines: Parameters<typeof inoutBook.create>[3],
  fields: Partial<Parameters<typeof inoutBook.create>[2]>,
  isOpen = false,
) {
  // Counts where the caller gives no amount, as in plantOthers; an amount in fields replaces it.
  // The date and the store come after the spread and cannot be replaced.
  const worth = lines.reduce((sum, { stuffSl, stuffDj }) => sum + Number(stuffSl) * Number(stuffDj), 0)
  const id = await inoutBook.create(member, type, { je: worth.toFixed(2), ...fields, rq: dayAgo(daysAgo), storeId: 1 }, lines)
  if (!isOpen) await inoutBook.audit(member, [id], 1)
}

/** What moves without an order. */
async function plantOthers(member: Member) {
  // Read once, so the places given to some below all refer to the same list. Each call takes two
  // neighbouring commodities at cost.
  const stock = await inStock(member.tx, member.company.companyId)
  const some = (from: number, sl: number) =>
    stock.slice(from, from + 2).map(({ row: { stuffId, assistCombineId, stuffJldw, storeId }, name, cost }) => ({
      stuffId,
      assistCombineId,
      stuffJldw,
      storeId,
      stuffName: name,
      stuffDj: Number(cost).toFixed(2),
      stuffSl: String(sl),
    }))
  await move(member, 'TH', 13, some(40, 2), { zy: '客户退货：印字有误', dmPartnerId: 13, employeeId: seller })
  await move(member, 'CK', 11, some(20, 4), { zy: '展会样品', employeeId: 4 })
  await move(member, 'GH', 5, some(12, 3), { zy: '盘点多出', employeeId: 9 })
  // This movement and the next are left unaudited, so that there is something still to be dealt
  // with.
  await move(member, 'GH', 1, some(30, 20), { zy: '临时采购', dmPartnerId: 17, employeeId: buyer }, true)
  await move(member, 'CK', 0, some(25, 1), { zy: '办公室领用', employeeId: 1 }, true)
}

/** Billed with what its payment was, unless that invoice is for more; by hand, not at all, or not yet. */
async function invoiceFor(member: Member, ywId: number, { paidBy, je, daysAgo }: Story, turn: number) {
  const record = { ywType: 'STUFF_ORDER', ywId } as const
  const { ywType, ywId: billedId, invoiceId, je: part } = invoiceRelate
  // Looks for an invoice linked to the entry that paid for the order, so the order can be linked
  // to the same one.
  const isSame = and(eq(ywType, 'BALANCE'), eq(billedId, paidBy ?? 0), isNotNull(invoiceId), eq(part, '0'))
  const [billed] = await member.tx.select().from(invoiceRelate).where(isSame)
  // Without such an invoice the turn decides. Of five turns, one gets an invoice for half the
  // amount, dated a day after the order, and one is marked as needing none; the other three stay
  // as they are.
  if (billed) await linkInvoice(member, record, billed.invoiceId!)
  else if (turn % 5 === 1) await addSimpleInvoice(member, record, { rq: dayAgo(daysAgo - 1), je: (je / 2).toFixed(2), bz: '首批发票' })
  else if (turn % 5 === 3) await setInvoiceNeed(member, record, false)
}

/** Everything was noted on its own day, and numbered then. */
async function dateBack(tx: Db, companyId: number) {
  // The kinds with symbol 1 bring goods in. Their movements are numbered with RK, the others with
  // CK, while orders use their type as prefix.
  const incoming = sql.join(
    Object.entries(kinds).flatMap(([type, { symbol }]) => (symbol === 1 ? [sql`${type}`] : [])),
    sql`, `,
  )
  for (const [table, id, prefix] of [
    [stuffOrder, stuffOrder.stuffOrderId, sql`type`],
    [stuffInout, stuffInout.stuffInoutId, sql`case when type in (${incoming}) then 'RK' else 'CK' end`],
  ] as const) {
    // Ten in the morning of the document's day in the company's time zone, but never later than
    // now, which matters for documents of today.
    const noted = sql`least(now(), (rq + interval '10 hours') at time zone ${timeZone})`
    // Numbers start at 001 for each prefix and day, in the order of the ids. Three digits hold up
    // to 999 documents, since lpad cuts off what is longer. The search text holds the code in
    // lower case and has to change with it; the right-hand sides still see the old code, as an
    // update reads the row as it was. The inner select bears the table's name so that the id
    // column resolves there too. A document that is not audited gets no audit time.
    await tx.execute(sql`
      update ${table} set code = numbered.code, search_text = replace(search_text, lower(${table}.code), lower(numbered.code)),
        create_time = ${noted}, lastupdate_time = ${noted}, sp_time = case when sp_status = 1 then ${noted} end
      from (
        select ${id} as id, start || lpad((row_number() over (partition by start order by ${id}))::text, 3, '0') as code
        from (select *, ${prefix} || to_char(rq, 'YYYYMMDD') as start from ${table} where company_id = ${companyId}) as ${table}
      ) as numbered
      where ${id} = numbered.id`)
  }
}
