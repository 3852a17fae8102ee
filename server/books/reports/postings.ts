import { sql, type SQL } from 'drizzle-orm'
import { fixedSubjects } from '../masterData/subjects'

/**
 * What a figure is made of: entries of the journal, receivables and payables, and what entries have settled of these, which
 * counts against them.
 */
export type Source = 'balance' | 'should' | 'cancel'

const head = sql`entry.balance_id, entry.account_id, entry.balance_inc_pay as inc_pay, entry.balance_rq as day, entry.balance_je as whole_je`

/**
 * A row for each subject, project and department of an entry. Lines have their own; several projects share an entry by
 * amounts, and what these leave over belongs to none.
 */
export const entryParts = (companyId: number) => sql`
  select ${head}, entry.report_year_month as month, entry.dm_balance_km_id, entry.dm_dept_id, entry.dm_project_id,
    case when is_multi_project = 0 then balance_je else balance_je - (
      select sum(balance_project_je) from account_balance_project as share where share.balance_id = entry.balance_id
    ) end as je
  from account_balance as entry where entry.company_id = ${companyId} and is_multi_detail = 0
  union all
  select ${head}, entry.report_year_month, entry.dm_balance_km_id, entry.dm_dept_id, share.dm_project_id, balance_project_je
  from account_balance as entry join account_balance_project as share using (balance_id)
  where entry.company_id = ${companyId} and is_multi_project = 1
  union all
  select ${head}, line.report_year_month, line.dm_balance_km_id, line.dm_dept_id, line.dm_project_id, line.balance_je
  from account_balance_detail as line join account_balance as entry using (balance_id) where line.company_id = ${companyId}`

/** What only moves between the company's own accounts is neither earned nor spent. */
export const noTransfer = sql`coalesce(dm_balance_km_id, 0) not in (${fixedSubjects.transferOut}::int, ${fixedSubjects.transferIn}::int)`

const columns = sql`inc_pay, month, day, part.dm_balance_km_id, part.dm_dept_id, part.dm_project_id`

/** Without accounts, on which nothing is owed: neither debts nor what settles them shows in the figures of one. */
const sources: Record<Source, (companyId: number) => SQL> = {
  balance: (companyId) => sql`
    select 'balance', account_id, ${columns}, je * last_money_rate
    from (${entryParts(companyId)}) as part join account using (account_id) join money_rate using (dm_money_rate_id)`,

  // Merged records count through those that they are made of.
  should: (companyId) => sql`
    select 'should', null::int, should_inc_pay, coalesce(nullif(report_year_month, ''), to_char(ywjy_rq, 'YYYY-MM')), ywjy_rq,
      dm_balance_km_id, dm_dept_id, dm_project_id, should_je * last_money_rate
    from should_inc_pay join money_rate using (dm_money_rate_id)
    where should_inc_pay.company_id = ${companyId} and has_child_record = 0`,

  // What is settled by money of the other direction is not what was owed: both count. A debt below 0 is settled by just that. An
  // advance settles through its entries.
  cancel: (companyId) => sql`
    select 'cancel', null::int, ${columns}, coalesce(-abs(counted_je) * last_money_rate * part.je / nullif(whole_je, 0), 0)
    from (${entryParts(companyId)}) as part
    join should_inc_pay_cancel as cancel on cancel.yw_type = 'BALANCE' and cancel.yw_id = part.balance_id
    join should_inc_pay as debt on debt.should_inc_pay_id = cancel.should_inc_pay_id and debt.should_inc_pay * sign(counted_je) = inc_pay
    join money_rate on money_rate.dm_money_rate_id = debt.dm_money_rate_id
    where cancel.company_id = ${companyId}
    union all
    select 'cancel', null::int, ${columns}, coalesce(-abs(counted_je) * last_money_rate
      * part.je / nullif(whole_je, 0) * record_je / nullif(ysyfyj_je, 0), 0)
    from (${entryParts(companyId)}) as part
    join balance_link as link on link.yw_type = 'YSYFYJ' and link.balance_id = part.balance_id
    join ysyfyj as advance on advance.ysyfyj_id = link.yw_id
    join should_inc_pay_cancel as cancel on cancel.yw_type = 'YSYFYJ' and cancel.yw_id = link.yw_id
    join should_inc_pay as debt on debt.should_inc_pay_id = cancel.should_inc_pay_id
    join money_rate on money_rate.dm_money_rate_id = debt.dm_money_rate_id
    where cancel.company_id = ${companyId}`,
}

/**
 * The company's records as reports read them, to be selected from: each with a subject, a project and a department at most.
 * `month` is the one that it counts in ("2026-01"), `je` is in yuan and positive on both sides, but for what counts against others.
 */
export const postings = (companyId: number, of: Source[]) =>
  sql`(${sql.join(
    of.map((source) => sources[source](companyId)),
    sql` union all `,
  )}) as posting (source, account_id, inc_pay, month, day, dm_balance_km_id, dm_dept_id, dm_project_id, je)`
