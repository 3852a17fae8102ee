import { sql } from 'drizzle-orm'
import type { apply } from '../../db/applications'
import type { baoxiao } from '../../db/claims'

/** Who has paid a claim or an application, if anybody. Only a claim can be paid with nothing: while borrowed money covers it. */
export const payerOf = (table: typeof baoxiao | typeof apply) =>
  'cnYujieJe' in table
    ? sql<number | null>`case when ${table.cnShifuJe} <> 0 or ${table.cnYujieJe} >= ${table.baoxiaoJe} then ${table.cnShifuUserid} end`
    : sql<number | null>`case when ${table.cnShifuJe} > 0 then ${table.cnShifuUserid} end`
