/*
 * Times the lists of claims, fee lines, approvals and applications of one company with 100,000 of
 * each. Claims with their fee lines and approvals are planted and measured first, then
 * applications with theirs. An approval finds its document by arithmetic on the ids in the table,
 * so the documents must be inserted before they are approved. The approval lists are measured
 * before the applications come in and so read 100,000 approvals, not 200,000.
 */
import { sql, type SQL } from 'drizzle-orm'
import type { ApprovedType } from '@/api/approvals'
import { demoUserId } from '../server/books/people/users'
import { author, by, openBooks, plantCompany } from './books'

/** The claims of a company with very many, all approved by one member, what that member has approved, and as many applications. */
export async function measureClaims() {
  const { db, compare, stop } = await openBooks()
  const size = 100_000
  const { companyId, partner, project } = await plantCompany(db, `${size} 张报销单`)
  const all = sql`generate_series(1, ${size}::int) i`
  // Takes the entry with the lowest id, or null if the company has none of that type.
  const item = (type: string) => sql`(select min(dm_id) from dm_common where company_id = ${companyId} and dm_type = ${type})`
  // Turns i into the id of a claim: if the lowest id is 501, i = 1 gives 501 and i = 100000 gives
  // 100500. This holds only while the claims of the company have consecutive ids. The subquery
  // looks them up when the statement runs, not here.
  const claim = sql`(select min(baoxiao_id) - 1 from baoxiao where company_id = ${companyId}) + i`
  const application = sql`(select min(apply_id) - 1 from apply where company_id = ${companyId}) + i`
  const day = sql`current_date - ((${size}::bigint - i) * 3650 / ${size}::bigint)::int`
  await db.execute(sql`
    insert into baoxiao (company_id, baoxiao_code, baoxiao_type_dm_id, baoxiao_rq, baoxiao_je, baoxiao_sm, search_text, dm_partner_id,
      dm_project_id, handed_time, ${author})
    select ${companyId}::int, i::text, ${item('BAOXIAODAN_TYPE')}, ${day}, 100 + i % 1000, '第' || i || '次出差', '第' || i || '次出差',
      ${partner}, ${project}, now(), ${by}
    from ${all}`)
  // One fee line for each claim, with the same amount as the claim: i = 1234 gives 100 + 234 = 334
  // in both.
  await db.execute(sql`
    insert into baoxiao_fee (baoxiao_id, fee_type_dm_id, fee_je) select ${claim}, ${item('BAOXIAOFEE_TYPE')}, 100 + i % 1000 from ${all}`)
  async function approve(ywType: ApprovedType, ywId: SQL) {
    await db.execute(sql`
      insert into shenpi (company_id, yw_type, yw_id, yw_title, is_from_tpl, yw_userid, sp_status, pre_oper_userid, pre_oper_status, pre_oper_time)
      select ${companyId}::int, ${ywType}::text, ${ywId}, '差旅费', false, ${demoUserId}::int, 4, ${demoUserId}::int, 4, ${day} from ${all}`)
    // The type in the condition keeps the second call from adding steps and logs to the approvals
    // of the first. One select feeds both inserts, so their column lists must stay in the same
    // order.
    const approvals = sql`select shenpi_id, ${demoUserId}::int, 4 from shenpi where company_id = ${companyId} and yw_type = ${ywType}`
    await db.execute(sql`insert into shenpi_step (shenpi_id, oper_userid, oper_status) ${approvals}`)
    await db.execute(sql`insert into shenpi_log (shenpi_id, oper_userid, oper_status) ${approvals}`)
    // Stands here so that it runs after each round of planting and also covers the claims or
    // applications inserted just before.
    await db.execute(sql`vacuum analyze`)
  }
  await approve('BAOXIAO', claim)

  // is_holder is part of the join and not of a where, so a document without such a step is still
  // shown.
  const namedOf = (ywType: ApprovedType, id: SQL) => sql`
    left join employee on employee.employee_id = found.employee_id
    left join shenpi on yw_type = ${ywType} and yw_id = ${id}
    left join shenpi_step on shenpi_step.shenpi_id = shenpi.shenpi_id and is_holder`
  const named = namedOf('BAOXIAO', sql`found.baoxiao_id`)
  const claims = sql`
    with found as materialized (
      select * from baoxiao where company_id = ${companyId} order by baoxiao_rq desc, baoxiao_id desc limit 11
    )
    select * from found ${named} order by baoxiao_rq desc, baoxiao_id desc`
  await compare(companyId, `${size} claims: own ones`, 300, claims, '/api/baoxiao/query-self', {}, 2)
  await compare(companyId, `${size} claims for statistics: first page`, 300, claims, '/api/baoxiao/tj-bxd', {}, 2)
  // The fee lines are joined inside found because here the limit counts lines, not claims.
  const lines = sql`
    with found as materialized (
      select * from baoxiao join baoxiao_fee using (baoxiao_id) where company_id = ${companyId}
      order by baoxiao_rq desc, baoxiao_id desc, fee_id limit 11
    )
    select * from found ${named} order by baoxiao_rq desc, baoxiao_id desc, fee_id`
  await compare(companyId, `${size} claims at the cashier's: first page`, 300, claims, '/api/baoxiao/cnfk-query', {}, 2)
  await compare(companyId, `${size} fee lines: first page`, 300, lines, '/api/baoxiao/tj-bxf', {}, 2)
  const approvals = sql`select * from shenpi where company_id = ${companyId} order by pre_oper_time desc, shenpi_id desc limit 11`
  await compare(companyId, `${size} approvals: decided ones`, 300, approvals, '/api/shenpi/list-finished', {}, 2)
  await compare(companyId, `${size} approvals: waiting ones`, 300, approvals, '/api/shenpi/list-will-commons', {}, 2)

  await db.execute(sql`
    insert into apply (company_id, apply_code, apply_rq, apply_je, dm_money_rate_id, apply_sm, search_text, dm_partner_id, dm_project_id,
      handed_time, ${author})
    select ${companyId}::int, i::text, ${day}, 100 + i % 1000, 1, '第' || i || '次采购', '第' || i || '次采购', ${partner},
      ${project}, now(), ${by}
    from ${all}`)
  await approve('APPLY_M', application)
  const applications = sql`
    with found as materialized (
      select * from apply where company_id = ${companyId} order by apply_rq desc, apply_id desc limit 11
    )
    select * from found join money_rate using (dm_money_rate_id) ${namedOf('APPLY_M', sql`found.apply_id`)}
    order by apply_rq desc, apply_id desc`
  await compare(companyId, `${size} applications: first page`, 300, applications, '/api/apply/query', {}, 2)
  await stop()
}
