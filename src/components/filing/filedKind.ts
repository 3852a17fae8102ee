import type { Destination, LinkedName } from '@/app/routeTable'
import type { OptionItem } from '@/utils/optionTables'
import type { RightCode } from '@/utils/rights'
import type { DetailField, Entries, ItemField, Member } from '../lists/listConfig'
import type { Filed } from './standing'

interface Question {
  label: string
  ask: string
}

/** How members file the records of one kind, and follow them until they are paid. */
export interface FiledKind<Row extends Filed, Query> {
  title: string
  /** What going back by the arrow is reported as. */
  leaving: string
  /** What the day of a record is called. */
  date: string
  /** The condition by which the paid ones are left out, and how its options are called. */
  paid: Member<Query>
  paidOptions: OptionItem[]

  titleField: Member<Row> | ((row: Row) => string)
  lines: Entries<ItemField<Row>>
  detailTitle: (row: Row) => string
  /** Where the record stands comes between the two parts. */
  detailLines: readonly [Entries<DetailField<Row>>, Entries<DetailField<Row>>]
  state: string
  /** Says that the cashier has it. */
  handed: string

  add: LinkedName
  form: (row: Row) => Destination
  approval: (row: Row) => Destination
  remove: (row: Row) => Promise<unknown>
  removal: string
  /** To the cashier without an approval, and back. */
  pass: (row: Row, actionType: 'to' | 'rollback') => Promise<unknown>
  to: Question & { right: RightCode }
  rollback: Question
  /** Makes another one like it. */
  copy?: (row: Row) => Promise<unknown>
}
