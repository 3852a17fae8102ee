/*
 * Turns API records into the rows that the claim and approval lists show: the record is spread,
 * and names looked up by its ids are added. The lookups are synchronous, so the store in
 * `baoxiaoShenpi.ts` waits for the name lists before it maps any rows. `reportRow` builds on
 * `claimRow`, and `offsetAdvance` on `advanceRow`; both set the user names last, so that the short
 * form wins.
 */
import type { YsyfyjRecord } from '@/api/advances'
import type { ShenpiPendingItem, SalaryCheckItem } from '@/api/approvals'
import type { BaoxiaoFeeLine, BaoxiaoRecord } from '@/api/claims'
import { advanceRow } from '../advances/rows'
import { approvalNames } from '../approvals'
import { slashName } from '../kit/shownNames'
import { useCompanyStore } from '../masterData/company'

/** A claim with the names of what it names. */
export function claimRow<Row extends BaoxiaoRecord>(row: Row) {
  const { getUserNameShow, getDmProjectName, getDmPartnerName, getDmDeptName, dmBaoxiaodanTypeNames } = useCompanyStore()
  // Later keys win, so a name set here replaces one of the same key from the record.
  return {
    ...row,
    ...approvalNames(row),
    handedTime: row.baoxiaoSpTime,
    dmProjectName: getDmProjectName(row.dmProjectId),
    dmPartnerName: getDmPartnerName(row.dmPartnerId),
    dmDeptName: getDmDeptName(row.dmDeptId),
    dmBaoxiaodanTypeName: dmBaoxiaodanTypeNames.get(row.baoxiaoTypeDmid)?.dmName ?? '',
    createUserName: getUserNameShow(row.createUserid),
    updateUserName: getUserNameShow(row.lastupdate_userId),
    baoxiaoUserName: getUserNameShow(row.baoxiaoUserid),
  }
}

export type ClaimRow = ReturnType<typeof claimRow<BaoxiaoRecord>>

/** In statistics, users are named in short. A row of fee lines is a fee line with its claim. */
export const reportRow = (row: BaoxiaoRecord & Partial<BaoxiaoFeeLine>) => ({
  ...claimRow(row),
  dmFeeTypeName: useCompanyStore().dmBxFeeTypeNames.get(row.feeTypeDmid ?? 0)?.dmName ?? '',
  createUserName: slashName(row.createUserid),
  updateUserName: slashName(row.lastupdate_userId),
  baoxiaoUserName: slashName(row.baoxiaoUserid),
})

export type ReportRow = ReturnType<typeof reportRow>

/**
 * Serves both the waiting and the finished list. `approvalsOf` loads only `dmUsers`, so a lookup
 * in another list would need that one loaded there too.
 */
export const approvalItem = (row: ShenpiPendingItem) => ({ ...row, ywUserName: useCompanyStore().getUserNameShow(row.ywUserid) })

export type ApprovalItem = ReturnType<typeof approvalItem>

export const salaryCheckItem = (row: SalaryCheckItem) => ({
  ...row,
  createUserName: useCompanyStore().getUserNameShow(row.createUserId),
})

export type SalaryItem = ReturnType<typeof salaryCheckItem>

/** An advance that was set off against a claim, by `cancelJe` in its own currency. */
export const offsetAdvance = (row: YsyfyjRecord, cancelJe = 0) => ({
  ...advanceRow(row, false),
  cancelJe,
  createUserName: slashName(row.createUserid),
  updateUserName: slashName(row.lastupdateUserid),
})

/**
 * An advance without an amount in the caller's map gets `cancelJe` 0 through the default.
 */
export type OffsetAdvance = ReturnType<typeof offsetAdvance>
