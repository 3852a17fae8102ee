import { eq, inArray, sql, type SQL } from 'drizzle-orm'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { account, moneyRate } from '../../db/masterData'

const { balanceId, accountId, balanceIncPay, balanceRq, dmBalanceKmId } = accountBalance

/** Who bears entries, as a whole or in part. An entry that is divided names nobody itself. */
const bearers = {
  dmProjectId: [
    { table: accountBalance, owner: accountBalance.dmProjectId, subject: dmBalanceKmId, je: accountBalance.balanceJe },
    {
      table: accountBalanceProject,
      owner: accountBalanceProject.dmProjectId,
      subject: dmBalanceKmId,
      je: accountBalanceProject.balanceProjectJe,
    },
    {
      table: accountBalanceDetail,
      owner: accountBalanceDetail.dmProjectId,
      subject: accountBalanceDetail.dmBalanceKmId,
      je: accountBalanceDetail.balanceJe,
    },
  ],
  dmDeptId: [
    { table: accountBalance, owner: accountBalance.dmDeptId, subject: dmBalanceKmId, je: accountBalance.balanceJe },
    {
      table: accountBalanceDetail,
      owner: accountBalanceDetail.dmDeptId,
      subject: accountBalanceDetail.dmBalanceKmId,
      je: accountBalanceDetail.balanceJe,
    },
  ],
}

/**
 * What each of these projects or departments bears of the journal, in yuan: rows of `owner`, `inc_pay`, `subject`, `je` and
 * the latest `day`. `where` is a condition on the entries.
 */
export function borneBy(bearer: keyof typeof bearers, ids: number[], where?: SQL) {
  const parts = bearers[bearer].map(({ table, owner, subject, je }) => {
    const entry = table === accountBalance ? sql`` : sql`join ${accountBalance} on ${eq(balanceId, table.balanceId)}`
    return sql`select ${owner} as owner, ${balanceIncPay} as inc_pay, ${subject} as subject, ${accountId} as account_id, ${balanceRq} as day, ${je} as je
      from ${table} ${entry} where ${inArray(owner, ids)} and ${where ?? sql`true`}`
  })
  return sql`(
    select owner, inc_pay, subject, day, je * ${moneyRate.lastMoneyRate} as je
    from (
      select owner, inc_pay, subject, account_id, max(day) as day, sum(je) as je
      from (${sql.join(parts, sql` union all `)}) as part group by owner, inc_pay, subject, account_id
    ) as borne
    join ${account} using (account_id) join ${moneyRate} using (dm_money_rate_id)
  )`
}
