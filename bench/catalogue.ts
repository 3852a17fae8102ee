/*
 * Plants 20,000 commodities and times three searches through the server, each as the median of 50
 * requests with no bare query beside it.
 */
import { sql } from 'drizzle-orm'
import { author, by, openBooks, plantCompany } from './books'
import { median, report } from './kit'

/** A catalogue far larger than a shop's, searched as somebody types. */
export async function measureCatalogue() {
  const { db, ask, stop } = await openBooks()
  const size = 20_000
  const { companyId } = await plantCompany(db, `${size} 种商品`)
  // The search text has the code and the name on two lines: the doubled backslash reaches Postgres
  // as a single one, and the E string makes a line break of it. Only row 20000 contains 商品20000.
  await db.execute(sql`
    insert into stuff (company_id, stuff_code, stuff_name, stuff_store_default, search_text, ${author})
    select ${companyId}::int, i, '商品' || i, 1, i || E'\\n商品' || i, ${by} from generate_series(1, ${size}::int) i`)
  await db.execute(sql`vacuum analyze`)

  for (const [what, stuffBzu] of [
    ['the last one', `商品${size}`],
    ['nothing', '没有的'],
    ['the first page of all', ''],
  ]) {
    const ms = await median(50, () => ask(companyId, '/api/stuff/query-stuff', { stuffBzu }))
    report(`${size} commodities: a search that finds ${what}`, ms, 'ms', 100)
  }
  await stop()
}
