/*
 * Plants 100,000 invoices over ten years and compares the first page of the server's register with
 * the same page fetched by hand.
 */
import { sql } from 'drizzle-orm'
import { author, by, openBooks, plantCompany } from './books'

/** The register of a company that has issued and received very many. */
export async function measureInvoices() {
  const { db, compare, stop } = await openBooks()
  const size = 100_000
  const { companyId, partner } = await plantCompany(db, `${size} 张发票`)
  // Two of three rows have is_output set. The number is padded to 20 digits, so 42 becomes
  // eighteen zeros and 42. The amounts agree with each other: 100 * 0.13 = 13 and 100 + 13 = 113.
  await db.execute(sql`
    insert into invoice (company_id, is_output, invoice_type, invoice_date, dm_partner_id, invoice_number, seller_name, buyer_name, remark,
      invoice_amounts, invoice_rate, invoice_rate_amounts, invoice_total, ${author})
    select ${companyId}::int, i % 3 > 0, 1 + i % 2, current_date - ((${size}::bigint - i) * 3650 / ${size}::bigint)::int, ${partner},
      lpad(i::text, 20, '0'), '卖方' || i, '买方' || i, '第' || i || '张', 100, 0.13, 13, 113, ${by}
    from generate_series(1, ${size}::int) i`)
  await db.execute(sql`vacuum analyze`)
  const bare = sql`select * from invoice where company_id = ${companyId} order by invoice_date desc, invoice_id desc limit 11`
  await compare(companyId, `${size} invoices: first page`, 300, bare, '/api/invoice/query', {}, 2)
  await stop()
}
