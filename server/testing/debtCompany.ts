import type { ShouldIncPayCancelRecord, ShouldIncPayDetail } from '@/api/debts'
import type { TestServer } from './index'
import { journalCompany } from './journalCompany'

/** A company with a journal, and short ways to its receivables and payables and what settles them. */
export async function debtCompany(server: TestServer) {
  const company = await journalCompany(server)
  const { admin } = company
  const { checkCodes } = server.services
  const rates = await admin.ok<{ dmMoneyRateId: number; moneyJldw: string }[]>('/api/money-rate/list-for-setting')
  const inDollars = { dmMoneyRateId: rates.find(({ moneyJldw }) => moneyJldw === '美元')!.dmMoneyRateId }

  const receivable = { shouldIncPay: 1, ywjyRq: '2026-03-01', shouldJe: '100', shouldZy: '三月货款', dmBalanceKmId: 5100003 }
  const payable = { ...receivable, shouldIncPay: -1, dmBalanceKmId: 5500004 }

  async function debt(shouldIncPayId: number, member = admin) {
    const { record, childList, projects } = await member.ok<ShouldIncPayDetail>('/api/should-inc-pay/get-all-by-id', { shouldIncPayId })
    return { ...record, childList, projects }
  }
  const settlements = (shouldIncPayId: number, member = admin) =>
    member.ok<ShouldIncPayCancelRecord[]>('/api/should-inc-pay/cancel-list', { shouldIncPayId })

  const named = (shouldIncPayId: number) => ({
    shouldIncPayId,
    shouldIncPayIdCheckCode: checkCodes.of('shouldIncPay', shouldIncPayId),
  })

  return {
    ...company,
    inDollars,
    receivable,
    payable,
    debt,
    settlements,
    owe: async (fields: object = {}, member = admin) =>
      (await member.ok('/api/should-inc-pay/create', { ...receivable, ...fields })).shouldIncPayId,
    letOff: (shouldIncPayId: number, mdlt: string, qtsm = '') =>
      admin.ok('/api/should-inc-pay/update-sub-end', { shouldIncPayId, mdlt, qtsm }),
    /** What names the debt in requests that settle it. */
    named,
    /** What is sent when an entry of the journal is chosen. */
    choice: (shouldIncPayId: number, ywId: number) => ({
      ...named(shouldIncPayId),
      ywType: 'BALANCE',
      ywId,
      ywIdCheckCode: checkCodes.of('balance', ywId),
      isForce: 0,
    }),
  }
}

export type DebtCompany = Awaited<ReturnType<typeof debtCompany>>
