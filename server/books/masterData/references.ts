import { eq, getTableColumns, inArray, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { balanceKm } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import { kinds, needRecords, type Kind } from './records'

/** The fields that name master records, in tables and requests alike. */
const references = {
  accountId: 'account',
  dmMoneyRateId: 'moneyRate',
  dmBalanceKmId: 'subject',
  dmPartnerId: 'partner',
  dmProjectId: 'project',
  dmDeptId: 'dept',
  employeeId: 'employee',
  dmSalermanId: 'employee',
  balanceHwId: 'balanceHw',
  ysyfyjTypeId: 'ysyfyjType',
  baoxiaoTypeDmId: 'claimType',
  feeTypeDmId: 'claimFeeType',
  stuffId: 'stuff',
  storeId: 'warehouse',
  stuffJldw: 'jldw',
  assistCombineId: 'assistCombine',
} as const satisfies Record<string, Kind>

type Field = keyof typeof references

/** Whatever has some of these fields. 0 and nothing stand for none. */
type Referring = Partial<Record<Field, number | null>>

function idsByKind(referring: Referring[], fields: readonly Field[]) {
  const found = new Map<Kind, Set<number>>()
  for (const field of fields) {
    const ids = found.get(references[field]) ?? new Set()
    found.set(references[field], ids)
    for (const { [field]: id } of referring) if (id) ids.add(id)
  }
  return [...found].filter(([, ids]) => ids.size).map(([kind, ids]) => [kind, [...ids]] as [Kind, number[]])
}

const allFields = Object.keys(references) as Field[]

/** Refuses records that name what is not the company's: `await needReferences(tx, companyId, [entry, ...lines])`. */
export const needReferences = (tx: Db, companyId: number, referring: Referring[]) =>
  needRecords(tx, companyId, Object.fromEntries(idsByKind(referring, allFields)))

const parentKm = alias(balanceKm, 'parent_km')

/** A subject is named with the one above it: "行政支出/水电费". */
const subjectNames = (ids: number[]) => sql`
  select 'subject' as kind, ${balanceKm.dmBalanceKmId} as id, concat_ws('/', ${parentKm.balanceKmName}, ${balanceKm.balanceKmName}) as name
  from ${balanceKm} left join ${balanceKm} as ${parentKm} on ${eq(parentKm.dmBalanceKmId, balanceKm.parentDmBalanceKmId)}
  where ${inArray(balanceKm.dmBalanceKmId, ids)}`

function namesOf(kind: Kind, ids: number[]) {
  if (kind === 'subject') return subjectNames(ids)
  const { table, id, name } = kinds[kind]
  const columns: Record<string, ReturnType<typeof getTableColumns>[string]> = getTableColumns(table)
  return sql`select ${sql.raw(`'${kind}'`)} as kind, ${columns[id]} as id, ${columns[name]} as name from ${table} where ${inArray(columns[id], ids)}`
}

/** These are joined where they are needed, for more than their names; and every company has its own first warehouse. */
const joined: Field[] = ['accountId', 'dmMoneyRateId', 'stuffId', 'storeId', 'stuffJldw', 'assistCombineId']
const namedFields = allFields.filter((field) => !joined.includes(field))

/** The names of all that many records refer to, by one query: `const nameOf = await referencedNames(tx, entries)`, then `nameOf('dmDeptId', 7)`. */
export async function referencedNames(tx: Db, referring: Referring[]) {
  const queries = idsByKind(referring, namedFields).map(([kind, ids]) => namesOf(kind, ids))
  const found = queries.length ? await rows<{ kind: Kind; id: number; name: string }>(tx, sql.join(queries, sql` union all `)) : []
  const names = new Map(found.map(({ kind, id, name }) => [`${kind}${id}`, name]))
  return (field: Field, id: number) => names.get(`${references[field]}${id}`) ?? ''
}

/** Several names in one text, each once. */
export const listed = (names: string[]) => [...new Set(names)].filter(Boolean).join('、')
