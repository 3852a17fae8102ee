import type { OpenProject } from '@/api/debts'
import type { ProjectSplit, SplitProject } from '@/components/pickers/projectSplit'
import { useCompanyStore } from '@/store/masterData/company'
import { decimalAdd } from '@/utils/decimals'

interface Payable {
  dmProjectId: number
  /** Of those that were merged into it. */
  projects: readonly OpenProject[]
}

/** How a payment is shared by projects at first: as what is open for them. */
export function splitOf({ dmProjectId, projects }: Payable) {
  const company = useCompanyStore()
  const open = projects.filter(({ je }) => je > 0)
  const total = decimalAdd(...open.map(({ je }) => je))
  const shares = open.map(({ dmProjectId: id, je }): SplitProject => ({
    ...company.dmProjects.get(id),
    dmProjectId: id,
    _shouldJe: je,
    _rate: je / total,
  }))
  // Where parts name projects, that of the whole is but the first of them. One that the app doesn't know yet is booked, too.
  const project1: SplitProject = projects.length || !dmProjectId ? {} : { ...company.dmProjects.get(dmProjectId), dmProjectId }
  const split: ProjectSplit = shares.length ? { isMultiProject: true, projects: shares } : { isMultiProject: false, project1 }
  return { split, shares, isNamed: Boolean(shares.length || project1.dmProjectId) }
}
