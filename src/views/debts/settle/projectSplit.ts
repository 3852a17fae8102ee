import type { ShouldIncPayRecord } from '@/api/debts'
import type { ProjectSplit, SplitProject } from '@/components/pickers/projectSplit'
import { useCompanyStore } from '@/store/masterData/company'
import { decimalAdd } from '@/utils/decimals'

type Part = Pick<ShouldIncPayRecord, 'dmProjectId' | 'shouldJe'>

/** What each project has in the records that were merged, and its weight among them. */
function sharesOf(children: readonly Part[]): SplitProject[] {
  const company = useCompanyStore()
  const named = children.filter(({ dmProjectId }) => dmProjectId > 0)
  const total = decimalAdd(...named.map(({ shouldJe }) => shouldJe))
  return [...new Set(named.map(({ dmProjectId }) => dmProjectId))].map((id) => {
    const _shouldJe = decimalAdd(...named.filter(({ dmProjectId }) => dmProjectId === id).map(({ shouldJe }) => shouldJe))
    return { ...company.dmProjects.get(id), dmProjectId: id, _shouldJe, _rate: total && _shouldJe / total }
  })
}

/** How a payment is shared by projects at first: as what it is for. */
export function splitOf({ dmProjectId, childList }: Part & { childList: readonly Part[] }) {
  const project1 = { ...useCompanyStore().dmProjects.get(dmProjectId) }
  const shares = sharesOf(childList)
  const split: ProjectSplit = shares.length ? { isMultiProject: true, projects: shares } : { isMultiProject: false, project1 }
  return { split, shares, isNamed: Boolean(shares.length || project1.dmProjectId) }
}
