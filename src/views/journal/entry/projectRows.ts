import { toRef } from 'vue'
import type { JournalRecord } from '@/api/journal'
import { excess, type SplitProject, type ProjectSplit } from '@/components/pickers/projectSplit'
import { useCompanyStore } from '@/store/masterData/company'
import { confirmed, forGood } from '@/store/kit/action'
import type { EntryModel } from './entryModel'

/** An entry that belongs to several projects, or to one in part: a row for each. Otherwise there are none. */
export function useProjectRows(model: EntryModel) {
  const company = useCompanyStore()
  const rows = toRef(model, 'projects')
  const recordOf = (id: number | string): SplitProject =>
    id ? { dmProjectId: Number(id), _key: String(id), ...company.dmProjects.get(Number(id)) } : {}

  /** `least`: so many rows stay rows. */
  function set(projects: SplitProject[], least = 2) {
    rows.value = projects.length >= least ? projects : []
    model.dmProjectId = rows.value.length === 0 && projects.length ? (projects[0]._key ?? '') : ''
  }

  return {
    rows,
    set,
    recordOf,
    split: () => set([recordOf(model.dmProjectId), {}]),

    read: ({ accountBalance, projects }: JournalRecord): Partial<EntryModel> => {
      if (!accountBalance.isMultiProject) return { projects: [] }
      const rowOf = (share: NonNullable<typeof projects>[number]) => ({
        ...share,
        ...recordOf(share.dmProjectId),
        balanceProjectJe: share.balanceProjectJe,
      })
      return { projects: (projects ?? []).map(rowOf), dmProjectId: '' }
    },

    /** What the rows have been changed to. A row with a project isn't removed by a slip of the thumb. */
    async change({ projects = [] }: ProjectSplit) {
      const removed = projects.length < rows.value.length ? rows.value.findIndex((row, index) => row !== projects[index]) : -1
      if (removed >= 0 && rows.value[removed].dmProjectId && !(await confirmed(forGood(`确定要删除归属项目${removed + 1}吗？`)))) return
      set(projects, rows.value.length === 1 ? 1 : 2)
    },

    /** More is split than the entry comes to. */
    hurdle() {
      const cannot = rows.value.length > 0 && excess(rows.value, model.balanceJe)
      return cannot && { cannot }
    },

    body: ({ projects }: EntryModel) =>
      projects.length > 0 && {
        isMultiProject: 1 as const,
        multiProjectJson: JSON.stringify({
          ...projects.map(({ dmProjectId, projectName, balanceProjectJe }, index) => ({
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
