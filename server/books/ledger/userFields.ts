import { and, eq, sql } from 'drizzle-orm'
import type { DmType } from '@/api/masterData'
import type { Db } from '../../db/db'
import { accountBalance } from '../../db/journal'
import { dmCommon } from '../../db/masterData'

const ids = sql`${dmCommon.dmId}::text`

/** Entries hold the id of an option or a text, as the company's field is: where it changes its kind, it takes them along. */
export const changeKind = (tx: Db, companyId: number, key: `userField${1 | 2 | 3 | 4 | 5}`, options: DmType, isList: boolean) =>
  tx
    .update(accountBalance)
    .set({ [key]: isList ? ids : dmCommon.dmName })
    .from(dmCommon)
    .where(
      and(
        eq(accountBalance.companyId, companyId),
        eq(dmCommon.companyId, companyId),
        eq(dmCommon.dmType, options),
        eq(accountBalance[key], isList ? dmCommon.dmName : ids),
      ),
    )
