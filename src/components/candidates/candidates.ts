import type { DialogOptions } from 'vant'
import type { Component } from 'vue'
import type { UsedElsewhere } from '@/api/debts'
import type { Agreed } from '@/api/kit'
import type { RequestError } from '@/api/request'
import type { PagedRows } from '@/store/kit/pagedList'
import { decimalAdd } from '@/utils/decimals'
import type { Condition } from '../lists/conditions'
import type { Entries, ListLook } from '../lists/listConfig'

/** The records of one kind that can be linked to another record, for `CandidateList` to draw. */
export interface Candidates<Row, Query, Result = unknown> {
  /** What a tap on a row's button does. */
  verb?: string
  list: PagedRows<Row, Query>
  conditions: Entries<Condition<Query>>
  usual?: () => Partial<Query>
  prepare?: () => Promise<unknown>
  pageSize?: number
  /** Title of a toast when they can't be read. */
  loadingFailed?: string
  /** Stands above them: where more may come from. */
  notice?: Component
  /** Stands below the last one. */
  end?: string
  /** At first the days alone are in sight, not all conditions. */
  folded?: boolean
  /** Their cards, and the sheet of the one that is tapped. */
  look: ListLook<Row, Row>
  /** What stands in place of the button on a row that can't be picked. */
  taken: (row: Row) => string | false
  /** Off: a tap on that does nothing. Otherwise it is one on the card. */
  opensTaken?: boolean
  /** A tap on that leads to what the row is linked to. */
  follow?: (row: Row) => unknown
  /** Said in the question before a row is linked that is hardly meant. */
  doubt?: (row: Row) => DialogOptions['message']
  pick: (row: Row, agreed: Agreed) => Promise<Result>
  done?: string
  /** Others can follow: the screen stays. */
  several?: boolean
  /** The request client shows what the server refuses. */
  refusalsShown?: boolean
  /** What the link has outdated. */
  picked: (result: Result) => unknown
}

const marker = '(-1)'

/** A refusal that the user may overrule tells what the picked record is used for. */
export function usedElsewhere(error: unknown): UsedElsewhere | undefined {
  const { msg = '' } = (error as Partial<RequestError>).response?.data ?? {}
  if (!msg.includes(marker)) return undefined
  try {
    return JSON.parse(msg.replace(marker, ''))
  } catch {
    return undefined
  }
}

export const sumUsed = ({ entity }: UsedElsewhere) => decimalAdd(...entity.map(({ cancelJe }) => cancelJe))
