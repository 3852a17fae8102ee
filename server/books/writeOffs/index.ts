import type { Decimal } from 'decimal.js'
import { eq, sql } from 'drizzle-orm'
import { Exact } from '@/utils/decimals'
import type { ysyfyjCancel } from '../../db/advances'
import { shownTime } from '../../db/columns'
import type { shouldIncPayCancel } from '../../db/debts'
import { moneyRate } from '../../db/masterData'
import type { Member } from '../../http/access'
import { refuse } from '../../http/refusal'
import type { CodeKind } from '../../http/secrets'
import type { Agreed } from '../ledger'
import { needUnchanged } from '../records/unchanged'
import { rateOf } from './amounts'

/** Receivables and payables are written off, and so are advances: what holds for both. */

export type WriteOffTable = typeof shouldIncPayCancel | typeof ysyfyjCancel

/** A kind of record that something is written off with. */
export interface Source<Held> {
  /** Where more of it is to be had than `most`. */
  remedy?(member: Member, ywId: number): string | Promise<string>
  codeKind: CodeKind
  /** The record, if the member may see it. Until the work is done nothing else is written off with it. */
  hold(member: Member, ywId: number, agreed: Agreed): Promise<Held>
  /** What a write-off with it could come to at most, in yuan. */
  most?(member: Member, ywId: number, cancelId: number): Promise<Decimal>
  /**
   * What the record keeps of its write-offs: told of each when it has been made, changed or removed, and what it comes to in yuan, which
   * is never below 0, whatever it writes off.
   */
  made?(member: Member, ywId: number, cancelId: number, inYuan: Decimal): Promise<unknown>
  changed?(member: Member, ywId: number, cancelId: number, inYuan: Decimal): Promise<unknown>
  removed?(member: Member, ywId: number, cancelId: number): Promise<unknown>
}

/** What a write-off is called by the record that it was made with. */
export const titled = (kind: string, ...parts: string[]) => parts.filter(Boolean).join(' ') || kind

/** As the app is told of them, in a query that joins their currencies. */
export const shownWriteOff = <Table extends WriteOffTable>(table: Table) => ({
  cancelId: table.cancelId,
  ywType: table.ywType as Table['ywType'],
  ywId: table.ywId,
  ywTitle: table.ywTitle,
  cancelRq: table.cancelRq,
  cancelJe: sql<number>`${table.cancelJe}::float8`,
  dmMoneyRateId: table.dmMoneyRateId,
  notdbMoneyRate: moneyRate.lastMoneyRate,
  notdbMoneyJldw: moneyRate.moneyJldw,
  cancelBz: table.cancelBz,
  cancelPics: table.cancelPics,
  createTime: shownTime(table.createTime),
  lastupdateUserid: table.lastupdateUserId,
  lastupdateTime: shownTime(table.lastupdateTime),
})

type Row = typeof ysyfyjCancel.$inferInsert

/** What the forms say of one. */
export type WriteOffFields = Pick<Row, 'ywTitle' | 'cancelRq' | 'cancelJe' | 'dmMoneyRateId' | 'cancelBz' | 'cancelPics'>

type Amount = Pick<Row, 'dmMoneyRateId'> & { cancelJe: Decimal.Value }

interface Named<Kind> {
  ywType: Kind
  ywId: number
}

function needTitle(ywType: string, { ywTitle }: Pick<Row, 'ywTitle'>) {
  if (ywType === 'OTHER' && !ywTitle) refuse('核销标题不能为空')
}

/**
 * The write-offs of one table. Whoever calls holds what is written off, and counts it again afterwards.
 * "OTHER" is no record: only the write-off tells of it.
 */
export function writeOffs<Table extends WriteOffTable, Held>(
  given: Table,
  sources: Record<Exclude<Table['$inferSelect']['ywType'], 'OTHER'>, Source<Held>>,
) {
  type Kind = Table['$inferSelect']['ywType']
  type Recorded = Exclude<Kind, 'OTHER'>
  type Owner = Pick<Table['$inferInsert'], Extract<keyof Table['$inferInsert'], 'shouldIncPayId' | 'ysyfyjId'>>
  // All that is done here is the same for both.
  const table = given as typeof ysyfyjCancel
  const sourceOf = (ywType: Kind) => (sources as Partial<Record<Kind, Source<Held>>>)[ywType]
  const inYuan = async ({ tx }: Member, { cancelJe, dmMoneyRateId }: Amount) =>
    new Exact(cancelJe).abs().times(await rateOf(tx, dmMoneyRateId))

  return {
    kinds: Object.keys(sources) as Recorded[],
    sourceOf: (ywType: Recorded) => sources[ywType],

    async make(member: Member, owner: Owner, { ywType, ywId, ...fields }: Named<Kind> & WriteOffFields) {
      const { tx, userId, company } = member
      needTitle(ywType, fields)
      const row = { ...owner, ...fields, ywType, ywId, companyId: company.companyId, createUserId: userId, lastupdateUserId: userId }
      const [{ cancelId }] = await tx
        .insert(table)
        .values(row as unknown as Row)
        .returning({ cancelId: table.cancelId })
      await sourceOf(ywType)?.made?.(member, ywId, cancelId, await inYuan(member, fields))
    },

    /** Another record has its own day and title, and gives no more than it has. `isFitted`: it has just got this amount. */
    async change(
      member: Member,
      { cancelId, ywType, ywId, ...before }: Named<Kind> & Amount & { cancelId: number; lastupdateUserid: number; lastupdateTime: string },
      { ywTitle, cancelRq, ...fields }: WriteOffFields,
      isFitted = false,
    ) {
      needUnchanged(member, before)
      needTitle(ywType, { ywTitle })
      const source = sourceOf(ywType)
      const isChanged = !new Exact(fields.cancelJe).eq(before.cancelJe) || fields.dmMoneyRateId !== before.dmMoneyRateId
      if (isChanged && !isFitted && source?.most) {
        const most = (await source.most(member, ywId, cancelId)).div(await rateOf(member.tx, fields.dmMoneyRateId)).toDP(2)
        if (most.lt(new Exact(fields.cancelJe).abs()))
          refuse([`核销金额不能大于所选记录可核销的${most.toFixed(2)}`, await source.remedy?.(member, ywId)].filter(Boolean).join('，'))
      }
      await member.tx
        .update(table)
        .set({
          ...fields,
          ...(ywType === 'OTHER' && { ywTitle, cancelRq }),
          ...(isChanged && { countedJe: null }),
          lastupdateUserId: member.userId,
          lastupdateTime: new Date(),
        })
        .where(eq(table.cancelId, cancelId))
      if (isChanged) await source?.changed?.(member, ywId, cancelId, await inYuan(member, fields))
    },

    /** The record that it was made with stays, and can write off others. */
    async remove(member: Member, { cancelId, ywType, ywId }: Named<Kind> & { cancelId: number }) {
      await member.tx.delete(table).where(eq(table.cancelId, cancelId))
      await sourceOf(ywType)?.removed?.(member, ywId, cancelId)
    },
  }
}
