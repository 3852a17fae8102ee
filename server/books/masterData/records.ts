/*
 * Describes the kinds of master records in `kinds` and checks, creates, changes and deletes them
 * by those descriptions, so the functions hold little that is particular to one kind. A change
 * first has its references checked, then locks the row through `lockOwn` and passes it to
 * `needUnchanged`, and only then writes. A deletion locks in the same way before it looks for
 * links and uses. All of this has to run in one transaction, since the row lock ends with it.
 */
import { and, eq, getTableColumns, inArray, sql, type SQL } from 'drizzle-orm'
import type { PgTable } from 'drizzle-orm/pg-core'
import type { InvoicedType } from '@/api/invoices'
import { assistCombine, feeType, goneNumber, jldw, jldwCombine, stuff, stuffAssist, stuffType, warehouse } from '../../db/catalogue'
import { goodsItem } from '../../db/goods'
import { account, balanceKm, companyKmState, dept, dmCommon, employee, goodsType, moneyRate, partner, project } from '../../db/masterData'
import { rows, type Db } from '../../db/db'
import { isNamed } from '../../db/tables'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { needUnlinked } from '../records/linked'
import { outdateAll } from '../reports/outdated'
import { takeBooksTurn } from '../records/turn'
import { needUnchanged, type Changed } from '../records/unchanged'
import { firstSpell } from './firstSpell'

interface KindOfRecord {
  /**
   * Needs a `companyId` column, which the functions below filter by. Several kinds may share one
   * table, told apart by `only`.
   */
  table: PgTable
  /** Its key in tables and requests. */
  id: string
  /** What it is called by, and found by its initials. */
  name: string
  /**
   * Goes into the refusals that the user reads.
   */
  label: string
  isPerson?: boolean
  /** Company 0 has some, which every company sees. */
  isShared?: boolean
  /** Each company has its own first one, second one and so on. */
  isCounted?: boolean
  /** Which rows of the table are of this kind. */
  only?: SQL
  /** Which of its fields name other records. */
  refers?: Record<string, string>
  /** Invoices can be linked to them. */
  invoicedAs?: InvoicedType
  /**
   * A condition on a row of `table`, true where the company has put the record away. `needRecords`
   * then treats the record as missing.
   */
  isHidden?: (companyId: number) => SQL
  /** A field that reports are reckoned by. */
  reckonedBy?: string
}

/** The kinds of records that entries and documents name. */
export const kinds = {
  subject: {
    table: balanceKm,
    id: 'dmBalanceKmId',
    name: 'balanceKmName',
    label: '收支科目',
    isShared: true,
    reckonedBy: 'parentDmBalanceKmId',
    // The removal is kept beside the subject and not in it: a subject removed by company 5 stays
    // available to company 6.
    isHidden: (companyId: number) =>
      sql`exists (select 1 from ${companyKmState} where ${and(
        eq(companyKmState.dmBalanceKmId, balanceKm.dmBalanceKmId),
        eq(companyKmState.companyId, companyId),
        companyKmState.isRemoved,
      )})`,
  },
  moneyRate: { table: moneyRate, id: 'dmMoneyRateId', name: 'moneyJldw', label: '货币单位', isShared: true, reckonedBy: 'lastMoneyRate' },
  account: {
    table: account,
    id: 'accountId',
    name: 'accountName',
    label: '账户',
    reckonedBy: 'dmMoneyRateId',
    refers: { dmMoneyRateId: 'moneyRate', dmDeptId: 'dept' },
  },
  partner: { table: partner, id: 'dmPartnerId', name: 'partnerName', label: '对方单位' },
  project: {
    table: project,
    id: 'dmProjectId',
    name: 'projectName',
    label: '项目',
    refers: { projectTypeId: 'projectType', dmPartnerId: 'partner' },
    invoicedAs: 'PROJECT',
  },
  dept: { table: dept, id: 'dmDeptId', name: 'deptName', label: '部门' },
  employee: { table: employee, id: 'employeeId', name: 'employeeName', label: '人员', isPerson: true, refers: { dmDeptId: 'dept' } },
  codeItem: { table: dmCommon, id: 'dmId', name: 'dmName', label: '代码' },
  balanceHw: { table: dmCommon, id: 'dmId', name: 'dmName', label: '货物', only: eq(dmCommon.dmType, 'BALANCEHW') },
  projectType: { table: dmCommon, id: 'dmId', name: 'dmName', label: '项目分类', only: eq(dmCommon.dmType, 'PROJECTTYPE') },
  ysyfyjType: { table: dmCommon, id: 'dmId', name: 'dmName', label: '类别', only: eq(dmCommon.dmType, 'YSYFYJTYPE') },
  claimType: { table: dmCommon, id: 'dmId', name: 'dmName', label: '报销单类型', only: eq(dmCommon.dmType, 'BAOXIAODAN_TYPE') },
  claimFeeType: { table: dmCommon, id: 'dmId', name: 'dmName', label: '费用类别', only: eq(dmCommon.dmType, 'BAOXIAOFEE_TYPE') },
  goodsType: { table: goodsType, id: 'goodsType', name: 'goodsTypeName', label: '类别' },
  goodsItem: { table: goodsItem, id: 'goodsId', name: 'goodsName', label: '物品' },
  stuffType: {
    table: stuffType,
    id: 'stuffType',
    name: 'stuffTypeName',
    label: '商品类别',
    isCounted: true,
    refers: { parentStuffType: 'stuffType' },
  },
  warehouse: { table: warehouse, id: 'storeId', name: 'storeName', label: '仓库', isCounted: true },
  jldw: { table: jldw, id: 'dmJldwId', name: 'jldwName', label: '计量单位' },
  jldwCombine: {
    table: jldwCombine,
    id: 'dmJldwCombineId',
    name: 'jldwCombineName',
    label: '组合单位',
    refers: { jldw1: 'jldw', jldw2: 'jldw', jldw3: 'jldw' },
  },
  stuffAssist: { table: stuffAssist, id: 'dmAssistId', name: 'assistName', label: '辅助属性', refers: { stuffType: 'stuffType' } },
  feeType: { table: feeType, id: 'dmFeeTypeId', name: 'feeTypeName', label: '费用类型' },
  stuff: {
    table: stuff,
    id: 'stuffId',
    name: 'stuffName',
    label: '商品',
    refers: { stuffType: 'stuffType', stuffStoreDefault: 'warehouse', stuffJldwCombine: 'jldwCombine', stuffJldw1: 'jldw' },
  },
  assistCombine: { table: assistCombine, id: 'dmAssistCombineId', name: 'assistCombineName', label: '辅助属性组合' },
} as const satisfies Record<string, KindOfRecord>

export type Kind = keyof typeof kinds

/**
 * Every column is optional, also when creating, so the compiler does not notice a required one
 * that was left out.
 */
export type Values<K extends Kind> = Partial<(typeof kinds)[K]['table']['$inferInsert']>

function partsOf(kind: Kind) {
  // The entries of `kinds` keep their literal types, in which a setting that is not given does not
  // exist. Widening to `KindOfRecord` lets the optional settings be read for whichever kind comes
  // in.
  const parts: KindOfRecord = kinds[kind]
  const columns = getTableColumns(parts.table)
  return { ...parts, columns, idColumn: columns[parts.id] }
}

type Ids = number | null | undefined | (number | null | undefined)[]

/**
 * Refuses ids that are not the company's: `await needRecords(tx, companyId, { account: 5, dept: [7, 8], partner: null })`.
 * 0 and nothing stand for none.
 */
export async function needRecords(tx: Db, companyId: number, named: Partial<Record<Kind, Ids>>) {
  const checks = Object.entries(named).flatMap(([kind, given]) => {
    // Duplicates have to go because the count below counts rows: [7, 7, 8] becomes two ids. If
    // only 7 is found, 1 < 2 reports the kind; with the duplicate kept, even two found rows would
    // fall short of 3.
    const ids = [...new Set([given].flat().filter(Boolean) as number[])]
    if (ids.length === 0) return []
    const { table, columns, idColumn, label, isShared, isHidden, only } = partsOf(kind as Kind)
    // `only` stops an id from passing as another kind of the same table: a code item of type
    // BALANCEHW is no `projectType`, though both are rows of `dmCommon`.
    const own = and(inArray(idColumn, ids), inArray(columns.companyId, isShared ? [0, companyId] : [companyId]), only)
    const shown = isHidden ? sql`${own} and not ${isHidden(companyId)}` : own
    return sql`select ${label}::text as label where (select count(*) from ${table} where ${shown}) < ${ids.length}::int`
  })
  if (checks.length === 0) return
  // Several kinds may come back as missing; the message names just the first.
  const [missing] = await rows<{ label: string }>(tx, sql.join(checks, sql` union all `))
  if (missing) refuse(`所选的${missing.label}不存在，请重新选择`)
}

/** What is stored beside the values given. */
async function completed({ tx, company, userId }: Member, kind: Kind, values: Record<string, unknown>) {
  const { name, columns, isPerson, refers = {} } = partsOf(kind)
  // In a partial update a field that was not given is undefined here and counts as none, so only
  // references that are being set are checked.
  for (const [field, other] of Object.entries(refers)) await needRecords(tx, company.companyId, { [other]: values[field] })
  // The initials follow the name. If the name is not among the values, or the table has no such
  // column, nothing is spread and the stored initials stay.
  const spelled = columns.firstSpell && typeof values[name] === 'string' && { firstSpell: await firstSpell(values[name], { isPerson }) }
  return { ...values, ...spelled, lastupdateUserId: userId, lastupdateTime: new Date() }
}

export async function createRecord<K extends Kind>(member: Member, kind: K, values: Values<K>): Promise<number> {
  const { table, id, idColumn, isCounted } = partsOf(kind)
  const row = await completed(member, kind, values)
  // Spread after the caller's values, so company and creator come from the member whatever those
  // values contain. Taking the time from the row makes creation and last update equal on a new
  // record.
  const made = { companyId: member.company.companyId, createUserId: member.userId, createTime: row.lastupdateTime }
  // Kinds that are not counted spread nothing here, which leaves the id to the values given or to
  // the database.
  const counted = isCounted && { [id]: await nextCount(member, kind) }
  const [created] = await member.tx
    .insert(table)
    .values({ ...row, ...made, ...counted })
    .returning({ id: idColumn })
  return created.id as number
}

/** Of two that are made at once the second waits for the first. */
async function nextCount(member: Member, kind: Kind) {
  const { table, columns, idColumn } = partsOf(kind)
  // Has to come before the query: a maximum read without the turn could be read by another
  // creation too, and both would get the same number.
  await takeBooksTurn(member)
  const { companyId } = member.company
  const gone = sql`select ${goneNumber.highest} from ${goneNumber} where ${and(eq(goneNumber.companyId, companyId), eq(goneNumber.kind, kind))}`
  // Deleted numbers count as well, so none is given out twice: with 1 and 2 left and 3 deleted,
  // greatest(2, 3, 0) gives 3 and the next is 4. For a company's first record both sources are
  // null, which Postgres skips in `greatest`, so 0 remains and the record becomes number 1.
  const [{ last }] = await member.tx
    .select({ last: sql<number>`greatest(max(${idColumn}), (${gone}), 0)` })
    .from(table)
    .where(eq(columns.companyId, companyId))
  return last + 1
}

/**
 * Keeps one row per company and kind, and its number never sinks: after deleting 5 and then 3 it
 * is still 5.
 */
const letGoOf = ({ tx, company: { companyId } }: Member, kind: Kind, highest: number) =>
  tx
    .insert(goneNumber)
    .values({ companyId, kind, highest })
    .onConflictDoUpdate({
      target: [goneNumber.companyId, goneNumber.kind],
      set: { highest: sql`greatest(${goneNumber.highest}, excluded.highest)` },
    })

const isThis = ({ company }: Pick<Member, 'company'>, kind: Kind, id: number) => {
  const { idColumn, columns } = partsOf(kind)
  // The id alone would not do: counted kinds start from 1 in every company, so many warehouses are
  // number 1. Shared records belong to company 0 and therefore do not match for other companies.
  return and(eq(idColumn, id), eq(columns.companyId, company.companyId))
}

/** `only` narrows down which records may be meant. */
export async function updateRecord<K extends Kind>(member: Member, kind: K, id: number, values: Values<K>, only?: SQL) {
  const row = await completed(member, kind, values)
  // The time of the last update is read under the lock, so no other change can slip in between
  // this comparison and the write.
  needUnchanged(member, await lockOwn(member, kind, id, only))
  // Has to precede the update, because it compares the stored value with the new one. Afterwards
  // the two would be equal and the reports would never be marked.
  if (await changesReports(member.tx, kind, id, values)) await outdateAll(member.tx, member.company.companyId)
  await member.tx
    .update(kinds[kind].table)
    .set(row)
    .where(isThis(member, kind, id))
}

async function changesReports(tx: Db, kind: Kind, id: number, values: Record<string, unknown>) {
  const { table, idColumn, columns, reckonedBy = '' } = partsOf(kind)
  // Kinds without `reckonedBy` look up the field '', which is not there, and stop here, as does an
  // update that leaves the field out.
  if (values[reckonedBy] === undefined) return false
  // `is distinct from` counts a step from null to a value as a change, where `<>` would give null
  // and miss it.
  return (await tx.$count(table, and(eq(idColumn, id), sql`${columns[reckonedBy]} is distinct from ${values[reckonedBy]}`))) > 0
}

export async function removeRecord(member: Member, kind: Kind, id: number, only?: SQL) {
  const { table, label, invoicedAs, isCounted } = partsOf(kind)
  needUnchanged(member, await lockOwn(member, kind, id, only))
  if (invoicedAs) await needUnlinked(member.tx, { ywType: invoicedAs, ywId: id })
  // The number of a counted kind means something only within its company, so warehouse 1 being
  // used elsewhere must not block this deletion. For other kinds, uses are looked for without
  // regard to company.
  if (await isUsed(member.tx, kind, id, isCounted ? member.company.companyId : undefined)) refuse(`该${label}已被使用，不能删除，可以停用`)
  await member.tx.delete(table).where(isThis(member, kind, id))
  // Remembers the number for `nextCount`, which could otherwise hand it to a new record that old
  // references would seem to mean.
  if (isCounted) await letGoOf(member, kind, id)
}

/** Holds the record until the change is done: nothing can begin to name it meanwhile. */
export async function lockOwn(member: Pick<Member, 'tx' | 'company'>, kind: Kind, id: number, only?: SQL) {
  const { table, columns } = partsOf(kind)
  // Where a foreign key points at this table, Postgres takes a key-share lock on the row before a
  // new reference is stored. `for update` conflicts with that lock, so the reference has to wait
  // until this transaction ends.
  const [mine] = await member.tx
    .select({ lastupdateTime: columns.lastupdateTime })
    .from(table)
    .where(and(isThis(member, kind, id), only))
    .for('update')
  // Nothing is found if the record is gone, shared, another company's or outside `only`.
  // `refuseUnknown` does not return, so callers can rely on having a row.
  return (mine as Changed | undefined) ?? refuseUnknown(member.tx, kind, id)
}

async function refuseUnknown(tx: Db, kind: Kind, id: number): Promise<never> {
  const { table, columns, idColumn, label } = partsOf(kind)
  // Runs only after `lockOwn` has found nothing, to choose the message: a record of company 0 is
  // called a platform default, and anything else, another company's record included, is reported
  // as not existing.
  const [shared] = await tx
    .select({ id: idColumn })
    .from(table)
    .where(and(eq(idColumn, id), eq(columns.companyId, 0)))
  refuse(shared ? `平台默认的${label}不能修改或删除` : `该${label}不存在，请刷新后再试`)
}

/** Whether anything names the record; with a company, whether anything of this company does. */
export const isUsed = (tx: Db, kind: Kind, id: number, companyId?: number) => isNamed(tx, kinds[kind].table, id, companyId)

/** The order number that puts a record before all others of its list. */
export async function nextOrder(tx: Db, kind: Kind, companyId: number, step: number, only?: SQL) {
  const { table, columns } = partsOf(kind)
  // Lists are sorted by this number in descending order, so the highest plus `step` comes first:
  // 30 with a step of 10 gives 40, and an empty list gives 10. Tables without `orderby` are read
  // by `dmOrderby`.
  const [{ highest }] = await tx
    .select({ highest: sql<number>`coalesce(max(${columns.orderby ?? columns.dmOrderby}), 0)` })
    .from(table)
    .where(and(eq(columns.companyId, companyId), only))
  return highest + step
}
