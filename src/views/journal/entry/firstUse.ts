import type { DmAccount } from '@/api/masterData'
import { useCompanyStore } from '@/store/company'
import { confirmed } from '@/store/kit/action'
import { paragraphs } from './questions'

/** 初始收入 */
const openingIncome = 3100000

const isUnused = ({ accountYe, lastBalanceRq, lastupdateBalanceTime }: Partial<DmAccount>) => !accountYe && !lastBalanceRq && !lastupdateBalanceTime

/** An account begins with what is on it already. Resolves to the subject of that entry if the user wants to make it now. */
export async function openingSubject(account?: Partial<DmAccount>) {
  if (!account || !isUnused(account)) return undefined
  const advice = '当前账户尚未开始记账，如有初始余额，请先记一笔初始收入，交易日期建议录入开始记账的上个月最后一天。'
  if (!(await confirmed(paragraphs([advice], ['确认后有以下改变：', '收支方向: [收入]、科目：[初始收入]'])))) return undefined
  const company = useCompanyStore()
  await company.need('dmBalanceKm')
  return company.dmBalanceKm.get(openingIncome)
}
