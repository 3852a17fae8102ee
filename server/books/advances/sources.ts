import type { Decimal } from 'decimal.js'
import type { WrittenOffBy } from '@/api/advances'
import { ysyfyjCancel } from '../../db/advances'
import { shouldIncPayCancel } from '../../db/debts'
import { refuse } from '../../http/refusal'
import { holdAssetToWriteOff } from '../assets/records'
import { writeOffs, type Source } from '../writeOffs'
import { entrySource, writtenOffWith } from '../writeOffs/entries'
import { holdClaimToOffset, offsetsOf } from '../payments/claims'
import { recountPayment } from '../payments/recount'
import { advanceLinks } from './entries'

/** Records that advances are written off with. */

export interface Picked {
  ywTitle: string
  cancelRq: string
  /** What it can write off, in yuan. */
  left: Decimal
}

const entries = entrySource(ysyfyjCancel, 'YSYFYJ_CANCEL', advanceLinks)

const sources: Partial<Record<WrittenOffBy, Source<Picked>>> = {
  BALANCE: {
    ...entries,
    async hold(member, balanceId) {
      const { ywTitle, cancelRq, inYuan } = await entries.hold(member, balanceId)
      return { ywTitle, cancelRq, left: inYuan.minus(await writtenOffWith(member.tx, shouldIncPayCancel, balanceId)) }
    },
  },
  BAOXIAO: {
    codeKind: 'baoxiao',
    async hold(member, baoxiaoId) {
      const claim = await holdClaimToOffset(member, baoxiaoId)
      if ((await offsetsOf(member, baoxiaoId)).length) refuse('该记录已被关联，请先取消关联。')
      return claim
    },
    made: recountPayment.BAOXIAO,
    changed: recountPayment.BAOXIAO,
    removed: recountPayment.BAOXIAO,
  },
  ASSETS: { codeKind: 'assets', hold: holdAssetToWriteOff },
}

export const writeOffBook = writeOffs(ysyfyjCancel, sources)
