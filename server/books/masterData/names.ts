/*
 * Turns ids of several kinds into names with a single query. `recordNames` builds one select for
 * each kind that has ids, all with the columns kind, id and name so that `union all` can join
 * them, and returns a lookup over the result.
 */
import { eq, getTableColumns, inArray, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { balanceKm } from '../../db/masterData'
import { rows, type Db } from '../../db/open'
import { kinds } from './records'

/**
 * The table is joined to itself, so the parent's side needs a name of its own.
 */
const parentKm = alias(balanceKm, 'parent_km')

type Kind = 'subject' | 'partner' | 'project' | 'dept' | 'employee' | 'codeItem'

/** A subject is named with the one above it: "行政支出/水电费". */
const subjects = (ids: number[]) => sql`
  select 'subject' as kind, ${balanceKm.dmBalanceKmId} as id, concat_ws('/', ${parentKm.balanceKmName}, ${balanceKm.balanceKmName}) as name
  from ${balanceKm} left join ${balanceKm} as ${parentKm} on ${eq(parentKm.dmBalanceKmId, balanceKm.parentDmBalanceKmId)}
  where ${inArray(balanceKm.dmBalanceKmId, ids)}`

function others(kind: Exclude<Kind, 'subject'>, ids: number[]) {
  const { table, id, name } = kinds[kind]
  const columns: Record<string, ReturnType<typeof getTableColumns>[string]> = getTableColumns(table)
  // The kind is written into the SQL as a literal, so it has to be a key of `kinds`, never free
  // text.
  return sql`select ${sql.raw(`'${kind}'`)} as kind, ${columns[id]} as id, ${columns[name]} as name from ${table} where ${inArray(columns[id], ids)}`
}

/** The names of many records by one query; 0 names none: `const nameOf = await recordNames(tx, { dept: [7, 0, 8] })`. */
export async function recordNames(tx: Db, named: Record<Kind, number[]>) {
  const queries = (Object.entries(named) as [Kind, number[]][]).flatMap(([kind, list]) => {
    const ids = [...new Set(list)].filter(Boolean)
    if (ids.length === 0) return []
    return [kind === 'subject' ? subjects(ids) : others(kind, ids)]
  })
  const found = queries.length ? await rows<{ kind: Kind; id: number; name: string }>(tx, sql.join(queries, sql` union all `)) : []
  // Ids are unique only within a kind: partner 7 and department 7 are kept as `partner7` and
  // `dept7`.
  const names = new Map(found.map(({ kind, id, name }) => [`${kind}${id}`, name]))
  return (kind: Kind, id: number) => names.get(`${kind}${id}`) ?? ''
}
