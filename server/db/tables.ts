import { and, eq, getTableColumns, is, sql } from 'drizzle-orm'
import { getTableConfig, PgTable, type PgColumn } from 'drizzle-orm/pg-core'
import { rows, type Db } from './open'
import * as schema from './schema'

export const tables = (Object.values(schema) as unknown[]).filter((table): table is PgTable => is(table, PgTable))

/** The columns that hold a record of this table in place, so that it can't be removed while they name it. */
export const columnsNaming = (named: PgTable): PgColumn[] =>
  tables.flatMap((table) =>
    getTableConfig(table)
      .foreignKeys.filter((key) => key.reference().foreignTable === named && (key.onDelete ?? 'no action') === 'no action')
      .map((key) => key.reference().columns[0]),
  )

/** Whether anything names the record; with a company, whether anything of this company does. */
export async function isNamed(tx: Db, named: PgTable, id: number, companyId?: number) {
  const uses = columnsNaming(named).map((column) => {
    const ofCompany = companyId === undefined ? undefined : eq(companyOf(column), companyId)
    return sql`exists (select 1 from ${column.table} where ${and(eq(column, id), ofCompany)})`
  })
  if (uses.length === 0) return false
  const [{ used }] = await rows<{ used: boolean }>(tx, sql`select ${sql.join(uses, sql` or `)} as used`)
  return used
}

function companyOf({ table }: PgColumn): PgColumn {
  const { companyId } = getTableColumns(table)
  if (!companyId) throw new Error('A table that names shared records needs a companyId.')
  return companyId
}
