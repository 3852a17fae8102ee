import { queryShouldIncPayCancelReport, queryShouldIncPayReport, type CancelReportRow, type DebtReportRow } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import { useUserStore } from '../session/user'
import type { ReportAsked } from './query'

/** What the receivables or payables of one partner come to, in yuan. Not rounded, to be added up. */
export interface PartnerSums {
  /** 0: those without a partner. */
  dmPartnerId: number
  dmPartnerName: string
  shouldIncPay: IncPay
  sum: number
  /** What of that is still open; of what was settled, what journal entries have settled. */
  part: number
}

const inCompany = (query: ReportAsked) => ({ ...query, companyId: useUserStore().getCurrentCompanyId() })

const owed = ({ shouldJe, shouldYe, ...partner }: DebtReportRow): PartnerSums => ({ ...partner, sum: shouldJe, part: shouldYe })
const settled = ({ sumCancelJe, sumCancelJe_balance, ...partner }: CancelReportRow): PartnerSums => ({
  ...partner,
  sum: sumCancelJe,
  part: sumCancelJe_balance,
})

export async function owedByPartner(query: ReportAsked) {
  const { data } = await queryShouldIncPayReport(inCompany(query))
  return [...data.sip_report_month_list_ys, ...data.sip_report_month_list_yf].map(owed)
}

export async function settledByPartner(query: ReportAsked) {
  const { data } = await queryShouldIncPayCancelReport(inCompany(query))
  return [...data.sip_report_month_cancel_ys, ...data.sip_report_month_cancel_yf].map(settled)
}
