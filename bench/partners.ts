/*
 * Plants 100,000 partners, gives each of them one manager, and sets two lists against bare
 * queries: the partners alone, and the partners joined with who looks after them.
 */
import { sql } from 'drizzle-orm'
import { demoUserId } from '../server/books/people/users'
import { author, by, openBooks, plantCompany } from './books'

/** The partners of a company with very many, each looked after by somebody. */
export async function measurePartners() {
  const { db, compare, stop } = await openBooks()
  const size = 100_000
  const { companyId } = await plantCompany(db, `${size} 个客户`)
  // The dates repeat every 700 partners, so some 143 share each one and the later sort keys have
  // work to do.
  await db.execute(sql`
    insert into partner (company_id, partner_name, first_spell, partner_lb1, last_contact_date, ${author})
    select ${companyId}::int, '客户' || i, 'kh' || i, '客户', current_date - i % 700, ${by} from generate_series(1, ${size}::int) i`)
  await db.execute(sql`
    insert into partner_manager (dm_partner_id, user_id)
    select dm_partner_id, ${demoUserId}::int from partner where company_id = ${companyId}`)
  await db.execute(sql`vacuum analyze`)

  // Both bare queries sort by this. The id makes the order complete; the second adds `user_id`, as
  // a partner may appear there once for each manager.
  const order = sql`last_contact_date nulls first, first_spell, dm_partner_id`
  const partners = sql`select * from partner where company_id = ${companyId} and is_avalible = 1 order by ${order} limit 11`
  await compare(companyId, `${size} partners: first page`, 60, partners, '/api/partner/crm-query', { isAvailable: 1 }, 2)
  const assigned = sql`
    select * from partner join partner_manager using (dm_partner_id)
    where company_id = ${companyId} and is_avalible = 1 order by ${order}, user_id limit 11`
  await compare(
    companyId,
    `${size} partners and who looks after them: first page`,
    30,
    assigned,
    '/api/partner/crm-un-distribute-query',
    {},
    2,
  )
  await stop()
}
