import { and, eq, getTableColumns, gt, inArray, lt, sql, type SQL } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import type { StuffKind } from '@/api/orders'
import { Exact, total } from '@/utils/decimals'
import { assistCombine } from '../../db/catalogue'
import type { stuffOrder, stuffOrderDetail } from '../../db/orders'
import type { stuffInout, stuffInoutDetail } from '../../db/stock'
import { rows, type Db } from '../../db/db'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import { isOn, readConfig } from '../config/documents'
import { needReferences } from '../masterData/references'
import { takeCodeOfDay } from '../records/codes'
import { searchText } from '../records/searchText'
import { takeBooksTurn } from '../records/turn'
import { needAllUnchanged, needUnchanged } from '../records/unchanged'
import type { orderScope } from './held'
import type { inoutScope } from '../stock/held'
import { kinds } from './kinds'

type Common<A, B> = Pick<A, keyof A & keyof B>
type Head = Common<typeof stuffOrder.$inferInsert, typeof stuffInout.$inferInsert>
type StoredLine = Omit<Common<typeof stuffOrderDetail.$inferSelect, typeof stuffInoutDetail.$inferSelect>, 'stuffOrderDetailId'>

/** An order or a stock document as the forms give it. */
export type PaperFields = Omit<
  Head,
  | 'companyId'
  | 'type'
  | 'symbol'
  | 'code'
  | 'sl'
  | 'searchText'
  | 'spStatus'
  | 'spUserId'
  | 'spTime'
  | 'createUserId'
  | 'createTime'
  | 'lastupdateUserId'
  | 'lastupdateTime'
>

/** `id` names one that is there already. */
export type LineFields = Pick<
  typeof stuffOrderDetail.$inferInsert,
  'stuffId' | 'stuffName' | 'assistCombineId' | 'stuffJldw' | 'stuffDj' | 'stuffSl' | 'stuffYhrate' | 'bzu'
> & { id?: number }

interface Rules<Stored extends StoredLine> {
  table: PgTable & { companyId: PgColumn; code: PgColumn }
  /** What its id is called, in its own table and in that of its lines. */
  id: 'stuffOrderId' | 'stuffInoutId'
  lines: PgTable
  lineId: 'stuffOrderDetailId' | 'stuffInoutDetailId'
  /** What of a line stays as it is when the paper is changed. */
  keeps?: (keyof Stored)[]
  scope: typeof orderScope | typeof inoutScope
  /** What its number begins with. */
  codeOf(type: StuffKind): string
  /** What else follows when lines have come and gone, where it doesn't refuse them. */
  changed?(member: Member, type: StuffKind, lines: { gone: Stored[]; come: Stored[] }): Promise<unknown>
  /** Refuses to audit them or to take that back; else does what follows. */
  audited?(member: Member, ids: number[], spStatus: 0 | 1): Promise<unknown>
  /** Refuses to remove it. */
  removing?(member: Member, id: number): Promise<unknown>
}

/** A commodity doesn't come in the attributes of another one. */
async function needOwnAttributes(tx: Db, lines: LineFields[]) {
  const combined = lines.filter((line) => line.assistCombineId)
  if (combined.length === 0) return
  const ids = combined.map((line) => line.assistCombineId!)
  const found = new Map(
    (await tx.select().from(assistCombine).where(inArray(assistCombine.dmAssistCombineId, ids))).map((row) => [
      row.dmAssistCombineId,
      row.stuffId,
    ]),
  )
  if (combined.some((line) => found.get(line.assistCombineId!) !== line.stuffId)) refuse('请选择属性')
}

/**
 * Orders and stock documents are written in one way. Only unaudited ones are changed and removed; where the company wants no
 * approval, whoever saves one has audited it. `Fields` is what the forms give, `Stored` a line as it is in its table.
 */
export function paperBook<Fields extends PaperFields, Line extends LineFields, Stored extends StoredLine>(rules: Rules<Stored>) {
  const { table, lines: lineTable, scope, codeOf, changed, audited, removing } = rules
  const idOf = getTableColumns(table)[rules.id]
  const { [rules.id]: headOf, [rules.lineId]: lineIdOf } = getTableColumns(lineTable)

  const linesOf = async (tx: Db, id: number) => (await tx.select().from(lineTable).where(eq(headOf, id)).orderBy(lineIdOf)) as Stored[]

  /** All sums are worked out here, but for the amount of the whole, which may be typed. */
  async function stored(member: Member, code: string, fields: Fields, lines: Line[]) {
    if (lines.length === 0) refuse('至少需要选择一个商品')
    await needReferences(member.tx, member.company.companyId, [{ ...fields, dmSalermanId: fields.dmSalesmanId }, ...lines])
    await needOwnAttributes(member.tx, lines)
    return {
      ...fields,
      sl: total(lines.map(({ stuffSl }) => stuffSl)).toFixed(4),
      searchText: searchText('', code, fields.zy, ...new Set(lines.map(({ stuffName }) => stuffName))),
      lastupdateUserId: member.userId,
      lastupdateTime: new Date(),
    }
  }

  /** Lines that are named stay the same records; those that no longer are go. */
  async function write(member: Member, type: StuffKind, id: number, lines: Line[]) {
    const { tx, company } = member
    const before = await linesOf(tx, id)
    const idsBefore = before.map((line) => (line as unknown as Record<string, number>)[rules.lineId])
    const kept = lines.flatMap((line) => line.id || [])
    if (kept.some((lineId) => !idsBefore.includes(lineId)) || new Set(kept).size < kept.length) refuse('明细已被他人修改，请刷新后再试')
    const gone = idsBefore.filter((lineId) => !kept.includes(lineId))
    if (gone.length) await tx.delete(lineTable).where(inArray(lineIdOf, gone))

    const stays: PropertyKey[] = [rules.lineId, rules.id, 'companyId', ...(rules.keeps ?? [])]
    const changes = Object.keys(getTableColumns(lineTable)).filter((key) => !stays.includes(key))
    await tx
      .insert(lineTable)
      .values(
        lines.map(({ id: lineId, ...line }, orderby) => {
          // Each line is rounded, so that what is added up is what is shown.
          const stuffJe = new Exact(line.stuffSl).times(line.stuffDj).toFixed(2)
          const stuffYhje = new Exact(line.stuffYhrate ?? 0).times(stuffJe).toFixed(2)
          return { ...line, [rules.lineId]: lineId || undefined, [rules.id]: id, companyId: company.companyId, orderby, stuffJe, stuffYhje }
        }),
      )
      .onConflictDoUpdate({
        target: lineIdOf,
        set: Object.fromEntries(changes.map((key) => [key, sql`excluded.${sql.identifier(toSnakeCase(key))}`])),
      })
    await changed?.(member, type, { gone: before, come: await linesOf(tx, id) })
  }

  async function setAudited(member: Member, ids: number[], spStatus: 0 | 1) {
    await audited?.(member, ids, spStatus)
    const by = spStatus ? { spUserId: member.userId, spTime: new Date() } : { spUserId: null, spTime: null }
    await member.tx
      .update(table)
      .set({ spStatus, ...by })
      .where(inArray(idOf, ids))
  }

  async function auditAtOnce(member: Member, id: number) {
    const { need_sp } = await readConfig(member.tx, member.company.companyId, 'ccc_stuff_jsons')
    if (!isOn(need_sp)) await setAudited(member, [id], 1)
  }

  async function holdOpen(member: Member, id: number) {
    await takeBooksTurn(member)
    const found = await scope.hold(member, id)
    if (found.spStatus) refuse('已审核的单据不能修改或删除，请先反审核')
    needUnchanged(member, found)
    return found
  }

  return {
    linesOf,

    async create(member: Member, type: StuffKind, fields: Fields, lines: Line[]) {
      const code = await takeCodeOfDay(member, table, codeOf(type))
      const row = { ...(await stored(member, code, fields, lines)), type, symbol: kinds[type].symbol, code }
      const [{ id }] = (await member.tx
        .insert(table)
        .values({ ...row, companyId: member.company.companyId, createUserId: member.userId })
        .returning({ id: idOf })) as { id: number }[]
      await write(member, type, id, lines)
      await auditAtOnce(member, id)
      return id
    },

    async change(member: Member, id: number, fields: Fields, lines: Line[]) {
      const before = await holdOpen(member, id)
      await member.tx
        .update(table)
        .set(await stored(member, before.code, fields, lines))
        .where(eq(idOf, id))
      await write(member, before.type, id, lines)
      await auditAtOnce(member, id)
    },

    async remove(member: Member, id: number) {
      const { type } = await holdOpen(member, id)
      await removing?.(member, id)
      const gone = await linesOf(member.tx, id)
      await member.tx.delete(table).where(eq(idOf, id))
      await changed?.(member, type, { gone, come: [] })
    },

    /** All of them or none. One that is in that state already stays as it is. */
    async audit(member: Member, ids: number[], spStatus: 0 | 1) {
      await takeBooksTurn(member)
      const found = await scope.holdAll(member, ids)
      const papers = found.map((paper) => ({ ...paper, id: (paper as unknown as Record<string, number>)[rules.id] }))
      needAllUnchanged(member, ids, papers)
      const others = papers.filter((paper) => paper.spStatus !== spStatus).map(({ id }) => id)
      if (others.length) await setAudited(member, others, spStatus)
    },

    /** The ids before and after it, among those that the condition names. */
    async neighbours(tx: Db, id: number, among: SQL | undefined) {
      const [found] = await rows<{ prev: number | null; next: number | null }>(
        tx,
        sql`select (select max(${idOf}) from ${table} where ${and(lt(idOf, id), among)}) as prev,
              (select min(${idOf}) from ${table} where ${and(gt(idOf, id), among)}) as next`,
      )
      return found
    },
  }
}
