/** What the lists of claims and approvals can be asked for, under the keys that are sent. What is empty asks for nothing. */

export const defaultOwnClaimQuery = () => ({ beginRq: '', endRq: '', cnShiFuStatus: '' })

export type OwnClaimsAsked = ReturnType<typeof defaultOwnClaimQuery>

export const defaultApprovalQuery = () => ({ begRq: '', endRq: '' })

export type ApprovalsAsked = ReturnType<typeof defaultApprovalQuery>

const ofClaims = () => ({
  beginRq: '',
  endRq: '',
  baoxiaoSm: '',
  baoxiaoTypeDmId: '',
  dmPartnerId: '',
  dmProjectId: '',
  dmDeptId: '',
  employeeId: '',
})

export const defaultCnfkQuery = () => ({ ...ofClaims(), baoxiaoCode: '', cnShiFuStatus: '' })

export type CnfkAsked = ReturnType<typeof defaultCnfkQuery>

/** `baoxiaoTjType`: a row for each claim, or for each of their fee lines. */
export const defaultReportQuery = () => ({ ...ofClaims(), baoxiaoTjType: '报销单' as '报销单' | '费用明细', feeTypeDmId: '' })

export type ReportAsked = ReturnType<typeof defaultReportQuery>
