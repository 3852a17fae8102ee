import { sql, type SQL, type SQLWrapper } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { PagedResult } from '@/api/kit'
import { refuse } from './refusal'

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
 * The rows that a query finds, as long as a page can hold them: an empty one takes the place of all others. The first is always whole.
 * `parts` name the row in other tables that are read with it. Counting what doesn't fit lets the database stop there.
 */
export const fitting = (found: SQL, parts: PgColumn[] = []) => sql`
  select fitting.* from (
    select sized.*, count(nullif(fits, true)) over (rows unbounded preceding) as over from (
      select page.*, row_number() over () = 1 or sum(octet_length(record_send(page))${sql.join(parts.map(bytesRead))}) over (rows unbounded preceding) <= ${mostBytes} as fits
      from (${found}) as page
    ) as sized
  ) as counted left join lateral (select counted.*) as fitting on counted.fits where counted.over <= 1`

/** `found` counts one row too many, or an empty one, when others follow. */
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

/** All rows, however many pages they fill. */
export async function allOf<Row>(pageAt: (asked: Page) => Promise<PagedResult<Row>>) {
  const all: Row[] = []
  for (let hasMore = true; hasMore;) {
    const page = await pageAt({ startLimit: all.length, countLimit: 10_000 })
    all.push(...page.data)
    hasMore = page.hasMore
  }
  return all
}

/** What is asked for as a whole: if it doesn't fit, the user is told how to ask for less. */
export const complete = <Row>({ data, hasMore }: PagedResult<Row>, advice: string) => (hasMore ? refuse(`内容太多，${advice}`) : data)
