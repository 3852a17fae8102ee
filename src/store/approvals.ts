import { getAllShenpiListById, getShenpiTplList, type ApprovalOfRecord, type ApprovedType, type ShenpiTemplate } from '@/api/approvals'
import { currentRecord } from './kit/currentRecord'
import { slashName } from './kit/shownNames'
import { useCompanyStore } from './masterData/company'
import { companyId } from './session/user'

/** Who has a record that is being approved, and who had it before. */
export const approvalNames = ({ curOperUserid, preOperUserid }: Pick<ApprovalOfRecord, 'curOperUserid' | 'preOperUserid'>) => {
  const { getUserNameShow } = useCompanyStore()
  return { curOperUserName: getUserNameShow(curOperUserid), preOperUserName: getUserNameShow(preOperUserid) }
}

/** The approval of the record that a screen is about, by its `shenpiId`. */
export const currentApproval = () =>
  currentRecord(async (shenpiId: number) => {
    const [{ data }] = await Promise.all([getAllShenpiListById({ companyId: companyId(), shenpiId }), useCompanyStore().need('dmUsers')])
    const { stepList, ...approval } = data
    const { getUserNameShow } = useCompanyStore()
    return {
      ...approval,
      ...approvalNames(approval.record),
      stepList: stepList.map((step) => ({ ...step, operUserName: getUserNameShow(step.operUserid) })),
    }
  })

export type Approval = NonNullable<ReturnType<typeof currentApproval>['data']>
export type ApprovalStep = Approval['stepList'][number]

interface Opened<Data> {
  id: number | undefined
  renew: (id: number) => Promise<Data | undefined>
  clear: () => void
}

/** A record and its approval. They stay in sight until they are read anew; another record's approval goes at once. */
export async function withApproval<Data extends { shenpiId: number | null }>(record: Opened<Data>, approval: Opened<unknown>, id: number) {
  if (record.id !== id) approval.clear()
  const found = await record.renew(id)
  if (found?.shenpiId) await approval.renew(found.shenpiId)
  else approval.clear()
  return found
}

const namedTemplate = (template: ShenpiTemplate) => ({ ...template, extListUserNames: (template.nodbListUserid ?? []).map(slashName) })

export type NamedTemplate = ReturnType<typeof namedTemplate>

/** The company's templates for this kind of record, the newest first. */
export async function approvalTemplates(ywType: ApprovedType): Promise<NamedTemplate[]> {
  const [{ data }] = await Promise.all([getShenpiTplList({ companyId: companyId(), ywType }), useCompanyStore().need('dmUsers')])
  return data.sort((one, other) => other.tplId - one.tplId).map(namedTemplate)
}
