import type { ShouldIncPayFields } from '@/api/debts'
import type { AttachmentItem } from '@/components/files/attachments'
import { filled } from '@/components/forms/filled'
import type { DebtRow } from '@/store/debts/rows'
import { useCompanyStore } from '@/store/masterData/company'
import { readPics } from '@/utils/picsPreview'
import type { Side } from '../sides'

/** What only the full form asks for. */
export const newDetails = () => ({ dmSalermanId: '', balanceHwId: '', balanceSl: '', balanceDj: '', reportYearMonth: '' })

/** A receivable or payable as the forms hold it: amounts as typed, and of chosen records their ids. What is empty was not filled in. */
export const newDebt = () => ({
  shouldJe: '',
  dmMoneyRateId: '1',
  ywjyRq: '',
  shouldRq: '',
  dmPartnerId: '',
  dmBalanceKmId: '',
  shouldZy: '',
  userField1: '',
  userField2: '',
  userField3: '',
  userField4: '',
  userField5: '',
  dmProjectId: '',
  dmDeptId: '',
  employeeId: '',
  shouldCode: '',
  createUserId: '',
  lastupdateTime: '',
  ...newDetails(),
  pics: [] as AttachmentItem[],
})

export type DebtModel = ReturnType<typeof newDebt>

export const debtOf = (record: DebtRow): DebtModel => ({
  ...filled(newDebt(), { ...record, createUserId: record.createUserid }),
  shouldJe: record.shouldJe.toFixed(2),
  pics: readPics(record.shouldPics, record.companyId),
})

/** What isn't filled in isn't sent. */
export function sentOf({ pics: _, ...model }: DebtModel, { side }: Side, shouldPics: string): ShouldIncPayFields {
  const { currentCompanyId, getDmEmployeeName } = useCompanyStore()
  const { ywjyRq, shouldJe, employeeId } = model
  return {
    ...Object.fromEntries(Object.entries(model).filter(([, value]) => value !== '')),
    ...(employeeId && { employeeName: getDmEmployeeName(Number(employeeId)) }),
    companyId: currentCompanyId,
    shouldIncPay: side,
    ywjyRq,
    shouldJe,
    shouldPics,
  }
}

/** What of a record is gone when the next one begins; the rest is often the same. */
export const forNext = () => ({ ywjyRq: '', shouldJe: '', shouldZy: '', pics: [] })
