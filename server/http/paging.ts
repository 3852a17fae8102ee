import { sql, type SQL, type SQLWrapper } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgColumn } from 'drizzle-orm/pg-core'

export interface Page {
  startLimit: number
  countLimit: number
}

/** What the rows of a page may come to: long texts, pictures and lines make some of them a thousand times larger than others. */
const mostBytes = 4_000_000

const bytesRead = (column: PgColumn) => {
  const name = sql.identifier(toSnakeCase(column.name))
  return sql` + coalesce((select sum(octet_length(record_send(part))) from ${column.table} as part where part.${name} = page.${name}), 0)`
}

/**
 * The rows that a query finds, empty from where they come to more than a page may hold; the first one is always whole.
 * `parts` name the row in other tables that are read with it.
 */
export const fitting = (found: SQL, parts: PgColumn[] = []) => sql`
  select fitting.* from (
    select page.*, row_number() over () = 1 or sum(octet_length(record_send(page))${sql.join(parts.map(bytesRead))}) over (rows unbounded preceding) <= ${mostBytes} as fits
    from (${found}) as page
  ) as sized left join lateral (select sized.*) as fitting on sized.fits`

/** `found` counts one row too many when others follow, and those that were left empty. */
export const paged = <Row>(data: Row[], found: number, { startLimit }: Page) => ({
  data,
  hasMore: found > data.length,
  nextIndex: startLimit + data.length,
})

interface Sorted<Row> {
  offset(rows: number): { limit(rows: number): PromiseLike<Row[]> & SQLWrapper }
}

const isEmpty = (value: unknown): boolean => value === null || (typeof value === 'object' && Object.values(value).every(isEmpty))

/** A page of the rows that a query finds. It ends earlier where they are large. */
export async function pageOf<Row>(query: Sorted<Row>, asked: Page, parts?: PgColumn[]) {
  const limited = query.offset(asked.startLimit).limit(asked.countLimit + 1)
  const found = limited.getSQL()
  const rows = await Object.assign(limited, { getSQL: () => fitting(found, parts) })
  const data = rows.slice(0, asked.countLimit).filter((row) => !isEmpty(row))
  return paged(data, rows.length, asked)
}
