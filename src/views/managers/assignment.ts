import { h } from 'vue'
import type { Condition } from '@/components/lists/conditions'
import type { Entries, ItemField, RowLook } from '@/components/lists/listConfig'
import type { PagedRows } from '@/store/kit/pagedList'

export interface Managed {
  /** The names of those who look after it. */
  managers: string[]
}

/** Which records are given to members, or taken back from them, and how the screen speaks of them. */
export interface Assignment<Row extends Managed, Query extends object> {
  title: string
  noun: string
  lists: {
    list: () => PagedRows<Row, Query>
    query: () => Query
    setQuery: (query: Query) => unknown
    /** Nothing is asked for any more. */
    forget: () => unknown
    prepare?: () => Promise<unknown>
  }
  /** What is asked for lasts for a visit, or for the next ones, too, or is that of another list, which 刷新 leaves alone. */
  lasts: 'visit' | 'visits' | 'shared'
  conditions: Entries<Condition<Query>>
  look: () => RowLook<Row>
  /** One of the two. */
  give?: (companyId: number, userId: string, ticked: readonly Row[]) => Promise<unknown>
  takeBack?: (companyId: number, ticked: readonly Row[]) => Promise<unknown>
  done: string
  /** Titles of what is refused; of what is taken back the request client tells it. */
  failed: string
  /** So it does of what is given. */
  refusalsShown?: boolean
}

/** Who looks after a record, each name by itself. */
export const managersLine: ItemField<Managed> = {
  label: '管辖人',
  value: ({ managers }) =>
    managers.length
      ? h(
          'span',
          { class: 'managers' },
          managers.map((name) => h('span', { class: 'tag' }, name)),
        )
      : '',
}

/** The ticked records by who looks after them, as taking them back is asked for. */
export function byManager<Row extends { belongtoUserId: number }>(ticked: readonly Row[], idOf: (row: Row) => number) {
  const ids: Record<string, number[]> = {}
  for (const row of ticked) (ids[row.belongtoUserId] ??= []).push(idOf(row))
  return ids
}
