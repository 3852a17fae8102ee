/*
 * Times lists and monthly reports for one company with two menus of 1000 items each. Menu 0 gets
 * 100,000 documents of one line over ten years, menu 1 gets 10,000 documents of ten lines, all in
 * January 2026. The items must exist before the documents, because the lines are joined to them,
 * and the stocks are summed once both menus are planted. The lists are measured on menu 0, the
 * reports on both.
 */
import { sql } from 'drizzle-orm'
import { author, by, openBooks, plantCompany } from './books'
import { median, report } from './kit'

/** A menu with ten years of documents, and one in which everything came and went in a single month. */
export async function measureGoods() {
  const { db, ask, compare, stop } = await openBooks()
  const size = 100_000
  const { companyId, partner } = await plantCompany(db, `${size} 张出入库单`)
  await db.execute(sql`
    insert into goods_item (company_id, goods_menu, goods_name, goods_xsdj, orderby, ${author})
    select ${companyId}::int, menu, '物品' || i, 2, i, ${by} from generate_series(0, 1) menu, generate_series(1, 1000) i`)
  // day is a fragment that reads i, so it works only inside the first insert. The lines copy their
  // date from the document.
  const plant = async (menu: number, documents: number, linesOfEach: number, day: ReturnType<typeof sql>) => {
    await db.execute(sql`
      insert into goods_inout_main (company_id, goods_menu, in_or_out, main_code, inout_rq, main_sl, main_je, detail_msg, search_text, dm_partner_id, ${author})
      select ${companyId}::int, ${menu}::int, case when i % 2 = 0 then 1 else -1 end, i, ${day}, 3, 6, '物品' || i % 1000 || ' 3个', '物品' || i % 1000,
        ${partner}, ${by}
      from generate_series(1, ${documents}::int) i`)
    await db.execute(sql`
      insert into goods_inout_detail (main_id, goods_id, in_or_out, inout_rq, goods_name, goods_xsdj, inout_sl, goods_je)
      select main_id, goods_id, in_or_out, inout_rq, goods_name, 2, 3, 6
      from goods_inout_main m join generate_series(1, ${linesOfEach}::int) line on true
      join goods_item i on i.company_id = m.company_id and i.goods_menu = m.goods_menu and i.orderby = 1 + (main_code * 7 + line * 13) % 1000
      where m.company_id = ${companyId} and m.goods_menu = ${menu}`)
  }
  await plant(0, size, 1, sql`current_date - ((${size}::bigint - i) * 3650 / ${size}::bigint)::int`)
  await plant(1, size / 10, 10, sql`date '2026-01-01' + i % 31`)
  // The lines were inserted past the server, so the stock is worked out here: what came in counts
  // as plus, what went out as minus. Without coalesce an item with no lines would get null.
  await db.execute(sql`
    update goods_item set goods_slye = (select coalesce(sum(in_or_out * inout_sl), 0) from goods_inout_detail d where d.goods_id = goods_item.goods_id)
    where company_id = ${companyId}`)
  await db.execute(sql`vacuum analyze`)

  const page = sql`select * from goods_inout_main where company_id = ${companyId} and goods_menu = 0 order by inout_rq desc, main_id desc limit 31`
  const list = { goodsMenu: 0, countLimit: 30 }
  await compare(companyId, `${size} goods documents: first page`, 200, page, '/api/goods-inout/query', list, 2)
  const lines = sql`
    select * from goods_inout_main join goods_inout_detail using (main_id) join goods_item using (goods_id)
    left join employee on employee.employee_id = goods_inout_main.employee_id left join goods_type on goods_type.goods_type = goods_item.goods_type
    where goods_inout_main.company_id = ${companyId} and goods_inout_main.goods_menu = 0
    order by goods_inout_main.inout_rq desc, main_id desc, inout_id limit 31`
  await compare(
    companyId,
    `${size} goods documents: their lines`,
    200,
    lines,
    '/api/goods-inout/query',
    { ...list, inoutListStyle: 'detail' },
    2,
  )
  const items = sql`select * from goods_item where company_id = ${companyId} and goods_menu = 0 order by orderby desc, goods_id desc limit 31`
  await compare(companyId, `1000 goods items: first page`, 200, items, '/api/goods/query', list, 2)

  const detail = '/api/goods-report/report-month-detail-get'
  const month = await median(20, () => ask(companyId, detail, { goodsMenu: 1, yyyyMM: '2026-01' }))
  report(`a month with ${size} lines in the menu: its report`, month, 'ms', 1000)
  // The range includes January 2026, so all 100,000 lines of menu 1 fall into it.
  const range = { goodsMenu: 1, beginYyyyMm: '2025-06', endYyyyMm: '2026-06', statLevel: 1 }
  const statistics = await median(20, () => ask(companyId, '/api/goods-report/report-month-detail-stat', range))
  report(`the same by category, over a year`, statistics, 'ms', 1000)
  // The lines of menu 0 are dated back from today, so how many lie after January 2019 depends on
  // the day of the run.
  const old = await median(20, () => ask(companyId, detail, { goodsMenu: 0, yyyyMM: '2019-01' }))
  report(`a month with ${size} lines since then: its report`, old, 'ms', 1000)
  await stop()
}
