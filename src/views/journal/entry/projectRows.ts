import { shallowRef } from 'vue'
import type { JournalRecord } from '@/api/journal'
import { excess, type SplitProject, type ProjectSplit } from '@/components/pickers/projectSplit'
import { keepValues } from '@/components/useKept'
import { useCompanyStore } from '@/store/masterData/company'
import { confirmed } from '@/store/kit/action'
import type { EntryModel } from './entryModel'

/** An entry that belongs to several projects: a row for each, or none while it has at most one. */
export function useProjectRows(model: EntryModel) {
  const company = useCompanyStore()
  const rows = shallowRef<SplitProject[]>([])
  keepValues({ rows })
  const recordOf = (id: number | string): SplitProject => ({ ...company.dmProjects.get(Number(id)) })

  function set(projects: SplitProject[]) {
    rows.value = projects.length > 1 ? projects : []
    model.dmProjectId = projects.length === 1 ? (projects[0]._key ?? '') : ''
  }

  return {
    rows,
    set,
    recordOf,
    split: () => set([recordOf(model.dmProjectId), {}]),

    read: ({ accountBalance, projects }: JournalRecord) => {
      if (accountBalance.isMultiProject)
        set((projects ?? []).map((share) => ({ ...share, ...recordOf(share.dmProjectId), balanceProjectJe: share.balanceProjectJe })))
    },

    /** What the rows have been changed to. A row with a project isn't removed by a slip of the thumb. */
    async change({ projects = [] }: ProjectSplit) {
      const removed = projects.length < rows.value.length ? rows.value.findIndex((row, index) => row !== projects[index]) : -1
      if (removed >= 0 && rows.value[removed].dmProjectId && !(await confirmed(`确定要删除归属项目${removed + 1}吗？`))) return
      set(projects)
    },

    /** More is split than the entry comes to. */
    hurdle() {
      const cannot = excess(rows.value, model.balanceJe)
      return cannot && { cannot }
    },

    body: () =>
      rows.value.length > 0 && {
        isMultiProject: 1 as const,
        multiProjectJson: JSON.stringify({
          ...rows.value.map(({ dmProjectId, projectName, balanceProjectJe }, index) => ({
            dmProjectId,
            projectName,
            balanceProjectJe,
            orderby: 101 + index,
          })),
        }),
      },
  }
}

export type ProjectRows = ReturnType<typeof useProjectRows>
