/*
 * Moves what belongs to one user over to another. The columns to rewrite are gathered once, at
 * load, from the table definitions; memberships, employee records and the user rows follow rules
 * of their own. The steps build on each other, so the caller should pass a transaction: a failure
 * halfway would otherwise leave the records split.
 */
import { and, eq, inArray, sql } from 'drizzle-orm'
import { getTableConfig, type PgTable } from 'drizzle-orm/pg-core'
import { companyMember } from '../../db/companies'
import { employee } from '../../db/masterData'
import type { Db } from '../../db/db'
import { user } from '../../db/session'
import { tables } from '../../db/tables'
import { join } from './members'

const keptApart: PgTable[] = [user, companyMember]

/** Every column that names a user, in whatever table: who made a record, who changed it, whom it is for. */
const userColumns = tables
  .filter((table) => !keptApart.includes(table))
  .flatMap((table) => {
    const { columns, primaryKeys } = getTableConfig(table)
    const keys = columns.filter(({ name }) => primaryKeys.some((key) => key.columns.some((column) => column.name === name)))
    // Columns are found by name alone, in any case: one ending in userid, or like user2CheckId. A
    // column named otherwise is not rewritten.
    return columns
      .filter(({ name }) => /userid$|^user\dcheckid$/i.test(name))
      .map((column) => ({ table, column, besides: keys.includes(column) ? keys.filter((key) => key !== column) : [] }))
  })

/** Makes two users one: everything that names the first then names the second. */
export async function mergeUsers(tx: Db, fromId: number, toId: number) {
  const memberships = await tx.select().from(companyMember).where(eq(companyMember.userId, fromId))
  for (const { companyId, isAdmin, roleId, userAlias, state } of memberships) {
    const [known] = await tx
      .select()
      .from(companyMember)
      .where(and(eq(companyMember.companyId, companyId), eq(companyMember.userId, toId)))
    // Where only the first is active, the second takes over his role and alias. Where both are,
    // the second keeps his own and gains at most the administrator's right.
    if (state === 'active' && known?.state !== 'active') await join(tx, companyId, toId, { isAdmin, roleId, userAlias })
    else if (state === 'active' && isAdmin) await join(tx, companyId, toId, { ...known, isAdmin })
  }
  await tx.delete(companyMember).where(eq(companyMember.userId, fromId))

  // Must precede the loop below, which would bind two employee records of one company to the same
  // user.
  const employed = tx.select({ companyId: employee.companyId }).from(employee).where(eq(employee.userId, toId))
  await tx
    .update(employee)
    .set({ userId: null })
    .where(and(eq(employee.userId, fromId), inArray(employee.companyId, employed)))

  for (const { table, column, besides } of userColumns) {
    if (besides.length) {
      // Where both are named for the same thing, once is enough.
      const thing = sql.join(besides, sql`, `)
      // With rows (4, fromId) and (4, toId) the first is deleted, as the update would repeat the
      // key; a lone (5, fromId) stays and is renamed.
      await tx.delete(table).where(and(eq(column, fromId), sql`(${thing}) in (select ${thing} from ${table} where ${eq(column, toId)})`))
    }
    await tx
      .update(table)
      .set({ [keyOf(table, column)]: toId })
      .where(eq(column, fromId))
  }

  const [from] = await tx.select().from(user).where(eq(user.userId, fromId))
  // Read before this, as the next update still needs the old wxUnionId. With deleteTime set,
  // userByMobile no longer finds him.
  await tx.update(user).set({ wxUnionId: null, deleteTime: new Date() }).where(eq(user.userId, fromId))
  await tx
    .update(user)
    .set({
      wxUnionId: sql`coalesce(${user.wxUnionId}, ${from.wxUnionId})`,
      nickname: sql`coalesce(nullif(${user.nickname}, ''), ${from.nickname})`,
      currentCompanyId: sql`coalesce(${user.currentCompanyId}, ${from.currentCompanyId}::int)`,
    })
    .where(eq(user.userId, toId))
}

/**
 * Drizzle's set() wants the property name, so the column object is looked up among the table's
 * own.
 */
const keyOf = (table: PgTable, column: unknown) => Object.entries(table).find(([, value]) => value === column)![0]
