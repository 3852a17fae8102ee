import { eq } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { project } from '../../db/masterData'
import type { Member } from '../../http/access'
import { isOn, readConfig } from '../config/documents'
import { managedBy } from '../managers/managed'
import { dataScope } from '../records/dataScope'

export const readProjectConfig = ({ tx, company }: Pick<Member, 'tx' | 'company'>) => readConfig(tx, company.companyId, 'ccc_project_jsons')

/** Where projects are given to members to look after, others than these see none that isn't theirs. */
async function assigned(member: Member) {
  if (member.company.may(right.projects, right.allData)) return undefined
  const { belongtouser } = await readProjectConfig(member)
  if (!isOn(belongtouser)) return undefined
  return managedBy('project', [member.userId])
}

/** Every read of the projects under management goes through it. */
export const projectScope = dataScope(project, {
  id: project.dmProjectId,
  label: '项目',
  switches: readProjectConfig,
  allDataMayChange: false,
  only: eq(project.isFromCrm, 1),
  shown: assigned,
})
