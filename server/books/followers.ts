import { followAdvance } from './advances/balance'
import { writeOffEntries } from './advances/sources'
import { settlingEntries } from './debts/sources'
import type { Followers } from './ledger'
import { followOrder } from './orders/settlements'
import { followClaim, recountPayment } from './payments/recount'

/** What becomes of the records that an entry of the journal is linked to when it is corrected. */
export const followers: Followers = {
  SHOULDINCPAY: settlingEntries.follow,
  YSYFYJ: followAdvance,
  YSYFYJ_CANCEL: writeOffEntries.follow,
  BAOXIAO: followClaim,
  APPLY_M: recountPayment.APPLY_M,
  STUFF_ORDER: followOrder,
  // Rows of a pay list know only by which entry they are paid.
  SALARY: undefined,
}
