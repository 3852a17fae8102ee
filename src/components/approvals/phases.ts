import type { ApprovedType, ShenpiDetail, SpStatus } from '@/api/approvals'
import { routeTo } from '@/app/routeTable'

/** With the submitter, who builds the chain or completes it; with an approver; or at its end. */
export type Phase = 'building' | 'agreed' | 'asked' | 'completed' | 'rejected' | 'cancelled'

const ends: Partial<Record<SpStatus, Phase>> = { 4: 'completed', 8: 'rejected', 9: 'cancelled' }

export function phaseOf({
  record: { spStatus, curOperStepid },
  stepList,
}: {
  record: Pick<ShenpiDetail['record'], 'spStatus' | 'curOperStepid'>
  stepList: readonly Pick<ShenpiDetail['stepList'][number], 'operStatus'>[]
}): Phase {
  if (curOperStepid) return 'asked'
  return ends[spStatus] ?? (stepList.every(({ operStatus }) => operStatus === 4) ? 'agreed' : 'building')
}

/** Where an approver reads the record and decides. */
export const toApproverPage = (ywType: ApprovedType, ywId: number, companyId: number) =>
  ywType === 'BAOXIAO' ? routeTo('ShenpiDetail', { companyId, baoxiaoId: ywId }) : routeTo('ShenpiApply', { companyId, applyId: ywId })
