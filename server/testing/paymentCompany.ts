import type { ApplyRecord } from '@/api/applications'
import type { BaoxiaoRecord, CnfkAdvances, CnfkBalances } from '@/api/claims'
import { advanceCompany } from './advanceCompany'
import type { TestServer } from './index'

/** A company whose administrator files claims and applications and pays them, from a journal with advances. */
export async function paymentCompany(server: TestServer) {
  const company = await advanceCompany(server)
  const { admin, ok, spent } = company
  const { checkCodes } = server.services
  const { employeeId } = await ok('/api/employee/create', { employeeName: '老王' })
  const firstOf = async (path: string) => Object.values(await ok<Record<string, { dmId: number }>>(path))[0].dmId
  const [baoxiaoTypeDmId, feeTypeDmId] = [await firstOf('/api/baoxiao/get-bx-types'), await firstOf('/api/baoxiao/get-bx-fee-types')]

  const entry = (balanceId: number) => ({ balanceId, balanceIdCheckCode: checkCodes.of('balance', balanceId), isForce: 0 })

  return {
    ...company,
    employeeId,

    /** A claim of 550.35 that is with the cashier. */
    async claimToPay(fields: object = {}, member = admin) {
      const feeList = JSON.stringify(['300.10', '250.25'].map((feeJe) => ({ feeTypeDmId, feeJe })))
      const claim = { baoxiaoTypeDmId, baoxiaoRq: '2026-03-01', baoxiaoSm: '出差', employeeId, feeList, ...fields }
      const baoxiaoId = await member.ok<number>('/api/baoxiao/create', claim)
      await member.ok('/api/baoxiao/cnfk', { baoxiaoId, actionType: 'to' })
      return baoxiaoId
    },
    payment: (fields: object = {}) => ({ baoxiaoJe: 1, cnShifuJe: '550.35', cnShifuRq: '2026-03-05', cnShifuBalanceNotNeed: 0, ...fields }),
    claim: async (baoxiaoId: number) => (await ok<{ record: BaoxiaoRecord }>('/api/baoxiao/cnfk-record-get', { baoxiaoId })).record,
    entriesOfClaim: (baoxiaoId: number) => ok<CnfkBalances>('/api/baoxiao/cnfk-balance-list', { baoxiaoId }),
    advancesOfClaim: (baoxiaoId: number) => ok<CnfkAdvances>('/api/baoxiao/cnfk-ysyfyj-list', { baoxiaoId }),
    /** What is sent when an entry or an advance is linked to a claim. */
    byMoney: (baoxiaoId: number, balanceId: number, balanceType = '实付') => ({ baoxiaoId, ...entry(balanceId), balanceType }),
    byLoan: (baoxiaoId: number, ysyfyjId: number) => ({
      baoxiaoId,
      ysyfyjId,
      ywType: 'YSYFYJ',
      isForce: 0,
      baoxiaoIdCheckCode: checkCodes.of('baoxiao', baoxiaoId),
      ysyfyjIdCheckCode: checkCodes.of('ysyfyj', ysyfyjId),
    }),
    /** Money paid to the claimant ahead. */
    lend: (balanceJe: string, fields: object = {}) => company.advanceBy({ ...spent, balanceJe, employeeId, ...fields }),

    async applicationToPay(fields: object = {}) {
      await ok('/api/apply/create', { applyRq: '2026-03-01', applyJe: '1234.5', applySm: '采购货架', ...fields })
      const { data } = await ok<{ data: ApplyRecord[] }>('/api/apply/query')
      const { applyId } = data.reduce((latest, row) => (row.applyId > latest.applyId ? row : latest))
      await ok('/api/apply/submit-to-cnfk', { applyId, actionType: 'to' })
      return applyId
    },
    application: async (applyId: number, member = admin) =>
      (await member.ok<{ apply: ApplyRecord }>('/api/apply/get-by-id', { applyId })).apply,
    forApplication: (applyId: number, balanceId: number) => ({ applyId, ...entry(balanceId) }),
  }
}

export type PaymentCompany = Awaited<ReturnType<typeof paymentCompany>>
