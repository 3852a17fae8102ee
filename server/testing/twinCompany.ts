import { getTableColumns, sql } from 'drizzle-orm'
import { getTableConfig, type PgTable } from 'drizzle-orm/pg-core'
import type { Db } from '../db/db'
import { companyTables, rowsOf } from '../db/tables'

const shift = 5_000_000

type Row = Record<string, unknown>

/** Also where each company counts its records from 1: the key is then such a number and the company. */
function ownIdOf(table: PgTable) {
  const keys = getTableConfig(table).primaryKeys.map(({ columns }) => columns.map(({ name }) => name))
  const counted = keys.find((names) => names.length === 2 && names[1] === getTableColumns(table).companyId?.name)?.[0]
  return Object.entries(getTableColumns(table)).find(
    ([, column]) => column.name === counted || (column.primary && column.dataType.startsWith('number')),
  )?.[0]
}

/** Whose records a column names: by its foreign key, or by the name that their own id has. */
function recordsNamed(table: PgTable, key: string) {
  if (ownIdOf(table) === key) return table
  const column = getTableColumns(table)[key]
  const reference = getTableConfig(table).foreignKeys.find((foreign) => foreign.reference().columns[0].name === column.name)
  return reference?.reference().foreignTable ?? [...companyTables].find((other) => ownIdOf(other) === key)
}

/**
 * Gives a company a twin with the same records under higher ids, then puts the marker into all words of the first one.
 * Resolves to the twin's id, and to the id of one record in both for each field that names such a record.
 */
export async function twinCompany(db: Db, companyId: number, marker: string) {
  const held = new Map<PgTable, Row[]>()
  const idsOf = new Map<PgTable, number[]>()
  for (const table of companyTables) {
    const found: Row[] = await db.select().from(table).where(rowsOf(table, companyId))
    held.set(table, found)
    idsOf.set(
      table,
      found.map((row) => Number(row[ownIdOf(table) ?? ''])).sort((a, b) => a - b),
    )
  }

  const idsNamed = new Map<string, number[]>()
  for (const [table, found] of held) {
    const columns = Object.entries(getTableColumns(table)).map(([key, { isUnique }]) => {
      const ids = idsOf.get(recordsNamed(table, key)!) ?? []
      if (ids.length) idsNamed.set(key.toLowerCase(), ids)
      // Which records this one names, another column says. 0 names none.
      const isNamed = (value: unknown) => (key === 'ywId' ? value !== 0 : ids.includes(value as number))
      const twinOf = (value: unknown) => (isNamed(value) ? (value as number) + shift : value)
      return { key, twinOf: isUnique ? (value: unknown) => `${value as string}-` : twinOf }
    })
    const twins = found.map((row) => Object.fromEntries(columns.map(({ key, twinOf }) => [key, twinOf(row[key])])))
    for (let start = 0; start < twins.length; start += 500) await db.insert(table).values(twins.slice(start, start + 500))
  }

  for (const table of companyTables) {
    const texts = Object.entries(getTableColumns(table)).filter(([, column]) => column.getSQLType() === 'text')
    // What has no Chinese characters is a code, by which records must go on being found.
    const marked = texts.map(([key, text]) => [
      key,
      sql`case when octet_length(${text}) > length(${text}) then ${text} || ${marker}::text else ${text} end`,
    ])
    if (marked.length) await db.update(table).set(Object.fromEntries(marked)).where(rowsOf(table, companyId))
  }

  return {
    twinId: companyId + shift,
    /** `newAccountId` and `accountIds` name accounts, too. */
    idsFor(field: string) {
      const name = field.toLowerCase().replace(/s$/, '')
      const [, ids = []] = [...idsNamed].sort(([a], [b]) => b.length - a.length).find(([key]) => name.endsWith(key)) ?? []
      const id = ids[Math.floor(ids.length / 4)] ?? 1
      return { foreign: String(id), own: String(id + shift) }
    },
  }
}
