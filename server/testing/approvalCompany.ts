import type { ApprovedType } from '@/api/approvals'
import type { BaoxiaoRecord } from '@/api/claims'
import { createApplication } from '../books/applications/records'
import { yuanId } from '../db/masterData'
import type { TestMember, TestServer } from './index'

/** A company where A files, B, C and D approve and K pays, with short ways to claims and applications. */
export async function approvalCompany(server: TestServer) {
  const admin = await server.newCompany()
  const { companyId } = admin
  const join = (...rights: string[]) => server.newMember(companyId, rights)
  const people = {
    A: await join('8564'),
    B: await join('502100'),
    C: await join('502100'),
    D: await join('502100'),
    K: await join('8561', '8562'),
  }
  const { A } = people
  const firstOf = async (path: string) => Number(Object.keys(await admin.ok<object>(path))[0])
  const feeTypes = await admin.ok<{ dmId: number }[] | Record<string, { dmId: number }>>('/api/baoxiao/get-bx-fee-types')
  const fee = { feeTypeDmId: Object.values(feeTypes)[0].dmId, feeJe: '100' }
  const claim = { baoxiaoTypeDmId: await firstOf('/api/baoxiao/get-bx-types'), baoxiaoRq: '2026-03-01', feeList: JSON.stringify([fee]) }

  const fileClaim = (fields: object = {}, member: TestMember = A) => member.ok<number>('/api/baoxiao/create', { ...claim, ...fields })

  const fileApplication = async () =>
    createApplication(await server.memberOf(A), { applyRq: '2026-03-01', applyJe: '1234.5', dmMoneyRateId: yuanId })

  return {
    ...people,
    people,
    admin,
    fee,
    claim,
    fileClaim,
    file: (ywType: ApprovedType) => (ywType === 'BAOXIAO' ? fileClaim() : fileApplication()),
    one: async (baoxiaoId: number, member: TestMember = A) =>
      (await member.ok<{ baoxiao: BaoxiaoRecord }>('/api/baoxiao/get-all-by-id', { baoxiaoId })).baoxiao,
  }
}

export type ApprovalCompany = Awaited<ReturnType<typeof approvalCompany>>
