import { and, eq, getTableColumns, is, sql, type SQL } from 'drizzle-orm'
import { getTableConfig, PgTable, type PgColumn } from 'drizzle-orm/pg-core'
import { rows, type Db } from './db'
import * as schema from './schema'

export const tables = (Object.values(schema) as unknown[]).filter((table): table is PgTable => is(table, PgTable))

/** Which rows of a table are a company's: by their `companyId`, or by what they are part of. None: no company has rows there. */
export function rowsOf(table: PgTable, companyId: number): SQL | undefined {
  const { companyId: column } = getTableColumns(table)
  if (column) return eq(column, companyId)
  for (const { reference } of getTableConfig(table).foreignKeys) {
    const { columns, foreignTable, foreignColumns } = reference()
    const whole = columns[0].notNull && foreignTable !== table ? rowsOf(foreignTable, companyId) : undefined
    if (whole) return sql`${columns[0]} in (select ${foreignColumns[0]} from ${foreignTable} where ${whole})`
  }
}

/** The tables with companies' rows, each after those that its rows name. */
export const companyTables = new Set<PgTable>()

function addInOrder(table: PgTable) {
  if (companyTables.has(table) || !rowsOf(table, 0)) return
  for (const { reference } of getTableConfig(table).foreignKeys)
    if (reference().foreignTable !== table) addInOrder(reference().foreignTable)
  companyTables.add(table)
}
tables.forEach(addInOrder)

/** The columns that hold a record of this table in place, so that it can't be removed while they name it. */
const columnsNaming = (named: PgTable): PgColumn[] =>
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
