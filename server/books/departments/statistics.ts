import { and, inArray, sql } from 'drizzle-orm'
import type { DeptStatistics } from '@/api/departments'
import { rows } from '../../db/db'
import type { Member } from '../../http/access'
import { noTransfer, postings } from '../reports/postings'

/** What each of these departments took in and paid out on these days, or ever: its entries and its lines of others. Not rounded, to be added up. */
export async function deptStatistics({ tx, company }: Member, ids: number[], beginRq?: string, endRq?: string) {
  if (ids.length === 0) return {}
  const sum = (side: 1 | -1) => sql`coalesce(sum(je) filter (where inc_pay = ${side}::int), 0)::float8`
  const found = await rows<DeptStatistics & { id: number } & Record<string, unknown>>(
    tx,
    sql`select dm_dept_id as id, ${sum(1)} as sum_jf, ${sum(-1)} as sum_df from ${postings(company.companyId, ['balance'])}
        where ${and(inArray(sql`dm_dept_id`, ids), noTransfer, beginRq ? sql`day >= ${beginRq}` : undefined, endRq ? sql`day <= ${endRq}` : undefined)}
        group by dm_dept_id`,
  )
  return Object.fromEntries(found.map(({ id, ...sums }): [number, DeptStatistics] => [id, sums]))
}
