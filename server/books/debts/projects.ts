/*
 * Works out in one query how much of a merged record is still open for each project among its
 * parts. What the head's settlements took from the parts is added back first, and then each
 * project is charged with what the entries behind those settlements name for it. Parts without a
 * project are left out.
 */
import { and, eq, isNotNull, sql } from 'drizzle-orm'
import { shouldIncPay, shouldIncPayCancel } from '../../db/debts'
import { accountBalance, accountBalanceDetail, accountBalanceProject } from '../../db/journal'
import { rows, type Db } from '../../db/db'
import type { Debt } from './held'

const [child, paid, entry, share, line] = [shouldIncPay, shouldIncPayCancel, accountBalance, accountBalanceProject, accountBalanceDetail]

/**
 * What is open for each project that a merged record was made of. Its own settlements are spread over all parts alike, while an
 * entry says which projects its money was for.
 */
export async function openProjects(tx: Db, { shouldIncPayId }: Debt) {
  // An entry of 1,000 with 600 for a project, of which 500 counts here, gives it 600 / 1,000 × 500
  // = 300. If its parts have 200 open and 250 settled by the parent, 200 + 250 - 300 = 150 stays
  // open. It never falls below 0.
  return rows<{ dmProjectId: number; je: number }>(
    tx,
    sql`select ${child.dmProjectId} as "dmProjectId",
          greatest(sum(${child.shouldYe} + ${child.settledByParentJe}) - coalesce(given.je, 0), 0)::float8 as je
        from ${child} left join (
          select part.id, round(sum(part.je / nullif(${entry.balanceJe}, 0) * ${paid.countedJe}), 2) as je
          from ${paid}
          join ${entry} on ${eq(entry.balanceId, paid.ywId)}
          cross join lateral (
            select ${entry.dmProjectId} as id, ${entry.balanceJe} as je
            union all select ${share.dmProjectId}, ${share.balanceProjectJe} from ${share} where ${eq(share.balanceId, entry.balanceId)}
            union all select ${line.dmProjectId}, ${line.balanceJe} from ${line} where ${eq(line.balanceId, entry.balanceId)}
          ) as part
          where ${and(eq(paid.ywType, 'BALANCE'), eq(paid.shouldIncPayId, shouldIncPayId))}
          group by part.id
        ) as given on given.id = ${child.dmProjectId}
        where ${and(eq(child.parentId, shouldIncPayId), isNotNull(child.dmProjectId))}
        group by ${child.dmProjectId}, given.je
        order by max(${child.ywjyRq}) desc, max(${child.shouldIncPayId}) desc`,
  )
}
