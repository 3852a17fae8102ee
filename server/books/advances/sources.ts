/*
 * Sets out which records can write off an advance, and gives the shared write-off code what it
 * needs for each: how to hold the record, how much it can cover and what to do afterwards. Entries
 * get their source from `entrySource`; claims and assets are described in the table.
 */
import type { Decimal } from 'decimal.js'
import { eq } from 'drizzle-orm'
import type { WrittenOffBy } from '@/api/advances'
import { Exact } from '@/utils/decimals'
import { ysyfyj, ysyfyjCancel } from '../../db/advances'
import { refuse } from '../../http/refusal'
import { assetWorth, holdAssetToWriteOff } from '../assets/records'
import { coverClaim, holdClaimToOffset, mostToOffset, offsetsOf } from '../payments/openClaim'
import { recountPayment } from '../payments/recount'
import { writeOffs, type Source } from '../writeOffs'
import { rateOf } from '../writeOffs/amounts'
import { entrySource } from '../writeOffs/entries'
import { recountAdvances } from './balance'

/** Records that advances are written off with. */

export interface Picked {
  ywTitle: string
  cancelRq: string
  /** What it can write off, in yuan. */
  left: Decimal
}

export const writeOffEntries = entrySource(ysyfyjCancel, 'YSYFYJ_CANCEL', {
  async open({ tx }, { ysyfyjId }) {
    const [advance] = await tx.select().from(ysyfyj).where(eq(ysyfyj.ysyfyjId, ysyfyjId))
    // Turns the open balance into yuan: 100.00 at a rate of 7 gives 700.
    return new Exact(advance.ysyfyjYe).times(await rateOf(tx, advance.dmMoneyRateId))
  },
  recount: (member, { ysyfyjId }) => recountAdvances(member, ysyfyjId),
})

/**
 * The type asks for a source for every kind but OTHER, which has no record behind it, so a new
 * kind won't compile without one.
 */
const sources: Record<Exclude<WrittenOffBy, 'OTHER'>, Source<Picked>> = {
  BALANCE: writeOffEntries.source,
  BAOXIAO: {
    codeKind: 'baoxiao',
    remedy: () => '请先在出纳付款中核对该报销单',
    async hold(member, baoxiaoId) {
      const claim = await holdClaimToOffset(member, baoxiaoId)
      // Looked up once the claim is held. One offset is enough to refuse it, whatever amount is
      // left.
      if ((await offsetsOf(member, baoxiaoId)).length) refuse('该记录已被关联，请先取消关联。')
      return claim
    },
    most: mostToOffset,
    made: coverClaim,
    changed: coverClaim,
    removed: recountPayment.BAOXIAO,
  },
  ASSETS: { codeKind: 'assets', remedy: () => '请先修改资产的价格', hold: holdAssetToWriteOff, most: assetWorth },
}

export const writeOffBook = writeOffs(ysyfyjCancel, sources)
