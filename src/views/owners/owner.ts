import { useRoute } from 'vue-router'
import { cameBack } from '@/app/arrival'
import type { Condition } from '@/components/lists/conditions'
import { present, type Entries } from '@/components/lists/listConfig'
import { useDeptStore } from '@/store/departments/dept'
import type { Owned } from '@/store/owners/ownerTabs'
import { useProjectStore } from '@/store/projects/project'

export type OwnerKind = 'project' | 'dept'

/** What names a project or department in addresses and queries. */
const keys = { project: 'dmProjectId', dept: 'dmDeptId' } as const

/** The project or department that a page is about, for the tabs with what other areas have of it. */
export function useOwner(kind: OwnerKind) {
  const { query } = useRoute()
  const key = keys[kind]
  const id = Number(query[key]) || 0
  const checkCode = String(query.checkCode ?? '')

  return {
    id,
    checkCode,
    store: kind === 'project' ? useProjectStore() : useDeptStore(),

    /**
     * What the tab asks for as it opens: `anew` takes the place of what was asked for before, and no row of another owner
     * stays. Whoever comes back to it finds it as it was left.
     */
    begin<Query extends Owned & Partial<Record<typeof key, unknown>>>(list: { clear(): void }, held: Query, anew: Partial<Query>): Query {
      if (cameBack() && held.checkCode === checkCode) return held
      list.clear()
      return { ...held, ...anew, [key]: id || '', checkCode }
    },

    /** All records listed are its own: there is nothing to ask. */
    others: <Query>(conditions: Entries<Condition<Query>>) =>
      present(conditions).filter(({ keys: asked }) => !asked.includes(key as keyof Query & string)),
  }
}
