import { sql } from 'drizzle-orm'
import type { apply } from '../../db/applications'
import type { baoxiao } from '../../db/claims'

/** Who has paid a claim or an application, if nothing more is to be paid of it. */
export const payerOf = (table: typeof baoxiao | typeof apply) =>
  sql<number | null>`case when ${table.isPaid} then ${table.cnShifuUserid} end`
