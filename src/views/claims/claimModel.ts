import type { BaoxiaoFeeLine, BaoxiaoRecord } from '@/api/claims'
import type { AttachmentItem } from '@/components/files/attachments'
import { filled } from '@/components/forms/filled'
import { readPics } from '@/utils/picsPreview'

/** A fee as it is filled in: the amount as typed, of its type the id. */
export const blankFee = () => ({ feeTypeDmId: '', feeJe: '', rqBeg: '', rqEnd: '', dzBeg: '', dzEnd: '', feeSm: '' })

export type FeeModel = ReturnType<typeof blankFee>

/** Of what is chosen, the ids. What is empty was not filled in. */
export const blankClaim = () => ({
  baoxiaoTypeDmId: '',
  employeeId: '',
  baoxiaoRq: '',
  baoxiaoSm: '',
  baoxiaoBz: '',
  dmProjectId: '',
  dmDeptId: '',
  dmPartnerId: '',
  lastupdateTime: '',
  pics: [] as AttachmentItem[],
  feeList: [] as FeeModel[],
})

export type ClaimModel = ReturnType<typeof blankClaim>

type Claim = BaoxiaoRecord & { feeList: BaoxiaoFeeLine[] }

export const modelOf = (claim: Claim): ClaimModel => ({
  ...filled(blankClaim(), claim),
  baoxiaoTypeDmId: String(claim.baoxiaoTypeDmid || ''),
  pics: readPics(claim.baoxiaoPics, claim.companyId),
  feeList: claim.feeList.map((fee) => ({ ...filled(blankFee(), fee), feeTypeDmId: String(fee.feeTypeDmid || '') })),
})

/** What another claim begins with. Whom it is for and which partner and department it belongs to is said anew. */
export function copyOf(claim: Claim): Partial<ClaimModel> {
  const { baoxiaoRq, baoxiaoSm, baoxiaoBz, dmProjectId, pics, feeList } = modelOf(claim)
  return { baoxiaoRq, baoxiaoSm, baoxiaoBz, dmProjectId, pics, feeList }
}
