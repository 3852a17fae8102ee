import { useCompanyStore } from '@/store/masterData/company'
import { converted, decimalAdd } from '@/utils/decimals'
import { question } from '../forms/questions'

/** A receivable, a payable or an advance: its amount, and what is open of it. */
interface Open {
  je: number
  ye: number
}

/** Asked before something takes what is open past 0, where lists of open records don't show it any more. `doing`: "核销". */
export function pastZero(doing: string, { je, ye }: Open, then: number) {
  const sign = je < 0 ? -1 : 1
  return then * sign < Math.min(0, ye * sign) && question(`${doing}后余：${sign > 0 ? '小' : '大'}于0，是否继续保存？`)
}

interface Stored extends Open {
  /** What was let off, which stays in any currency. */
  letOff: number
  rate: number
}

/** Asked before a corrected amount takes what is open past 0, perhaps to one in another currency. */
export function correctedPastZero({ je, ye, letOff, rate }: Stored, corrected: number, dmMoneyRateId: string) {
  const newRate = useCompanyStore().dmMoneyRates.get(Number(dmMoneyRateId))?.lastMoneyRate ?? rate
  const settled = converted(decimalAdd(je, -ye, -letOff), rate, newRate)
  return pastZero('修改', { je, ye }, decimalAdd(corrected, -letOff, -settled))
}
