import { is } from 'drizzle-orm'
import { getTableConfig, PgTable, type PgColumn } from 'drizzle-orm/pg-core'
import * as schema from './schema'

export const tables = (Object.values(schema) as unknown[]).filter((table): table is PgTable => is(table, PgTable))

/** The columns that hold a record of this table in place, so that it can't be removed while they name it. */
export const columnsNaming = (named: PgTable): PgColumn[] =>
  tables.flatMap((table) =>
    getTableConfig(table)
      .foreignKeys.filter((key) => key.reference().foreignTable === named && (key.onDelete ?? 'no action') === 'no action')
      .map((key) => key.reference().columns[0]),
  )
