import type { RouteLocationRaw } from 'vue-router'
import type { StuffOrder } from '@/api/orders'
import type { StuffInout } from '@/api/stock'
import type { BatchAction } from '@/components/batch/useBatch'
import type { MoreButton } from '@/components/forms/formTable'
import type { Condition } from '@/components/lists/conditions'
import type { DetailField, ItemField, Member, Operation } from '@/components/lists/listConfig'
import type { Ask } from '@/store/kit/action'
import type { TellsOlder } from '@/store/kit/older'
import type { PagedRows } from '@/store/kit/pagedList'

/** How `PaperList` lists orders or stock documents. */
export interface PaperListTable<Paper extends StuffOrder | StuffInout, Query> {
  title: string
  list: PagedRows<Paper, Query> & TellsOlder
  conditions: readonly Condition<Query>[]
  /** What is asked for at first. */
  usual: () => Query
  id: (paper: Paper) => number
  code: Member<Paper>
  day: Member<Paper>
  pics: Member<Paper>
  /** On the cards, and on the sheet of one, which leaves out what is empty. */
  lines: readonly ItemField<Paper>[]
  sheet: readonly DetailField<Paper>[]
  /** Reads one that is tapped. */
  read: (id: number) => Promise<Paper>
  /** All of them or none. `seen`: their last changes, joined by commas. */
  audit: (ids: number[], spStatus: 0 | 1, seen: string) => Promise<unknown>
  /** It stays audited. */
  isFixed?: (paper: Paper) => boolean
  /** What is asked before they are audited, or aren't any more. */
  ask?: (papers: readonly Paper[], spStatus: 0 | 1) => Ask | undefined
  remove: (paper: Paper) => Promise<unknown>
  edit: (paper: Paper) => RouteLocationRaw
  /** What else can be done with one, and with several. */
  operations: readonly Operation<Paper>[]
  actions?: readonly BatchAction<Paper>[]
  /** To a new one, or the ways to it. */
  add: (() => unknown) | readonly MoreButton[]
}
