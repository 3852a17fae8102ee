import type { DmAccount } from '@/api/masterData'
import { paragraphs } from '@/components/forms/questions'
import { useCompanyStore } from '@/store/masterData/company'
import { confirmed } from '@/store/kit/action'

/** 初始收入 */
const openingIncome = 3100000

const isUnused = ({ accountYe, lastBalanceRq, lastupdateBalanceTime }: Partial<DmAccount>) =>
  !accountYe && !lastBalanceRq && !lastupdateBalanceTime

/**
 * An account begins with what is on it already. Resolves to the subject of that entry if the user wants to make it now.
 * `changes`: what that does to the form.
 */
export async function openingSubject(account?: Partial<DmAccount>, changes: string[] = []) {
  if (!account || !isUnused(account)) return undefined
  const advice = '当前账户尚未开始记账，如有初始余额，请先记一笔初始收入，交易日期建议录入开始记账的上个月最后一天。'
  if (!(await confirmed(paragraphs([advice], changes)))) return undefined
  const company = useCompanyStore()
  await company.need('dmBalanceKm')
  return company.dmBalanceKm.get(openingIncome)
}
