import type { DialogOptions } from 'vant'
import { reactive, type VNode } from 'vue'
import type { Destination } from '@/app/routeTable'
import type { IconName } from '@/icons/names'
import type { AttachmentItem } from '../files/attachments'
import type { TotalRow } from '../MyTotalBar.vue'

/** A text, or a small vnode where a text can't do it. Never read as markup. */
export type Content = string | number | VNode | null | undefined

/** One value for all records, or what a function makes of each. */
export type Per<Row, Value> = Value | ((row: Row) => Value)

export type Member<Row> = keyof Row & string
export type StyleClass = string | undefined

/** Lists may hold `condition && entry`. */
export type Entries<Entry> = readonly (Entry | false | null | undefined)[]

interface Line<Row, Value> {
  label?: Per<Row, string>
  labelClass?: Per<Row, StyleClass>
  /** A member of the record by its name, or what the function gives. */
  value?: Member<Row> | ((row: Row) => Value)
  valueClass?: Per<Row, StyleClass>
  onValueClick?: (row: Row) => unknown
  show?: boolean | ((row: Row) => unknown)
}

/** A line on the card of a record. */
export interface ItemField<Row> extends Line<Row, Content> {
  /** Stands after the value. */
  extra?: Member<Row> | ((row: Row) => Content)
  extraClass?: Per<Row, StyleClass>
  onExtraClick?: (row: Row) => unknown
  rightIcon?: Per<Row, IconName | undefined>
  /** An element that leaves room beside it. */
  short?: boolean
  rightIconClass?: Per<Row, StyleClass>
  onRightIconClick?: (row: Row) => unknown
}

/** One of several lines that make up a value. */
export interface ValueLine {
  _label?: string
  _show?: string
  _value?: string | number | null
}

/** A line of the sheet that shows a record whole. */
export interface DetailField<Row> extends Line<Row, Content | readonly ValueLine[] | readonly AttachmentItem[]> {
  /** Left out when the member that `value` names is empty, 0 or false. */
  notSure?: boolean
  /** The value is a record's picture field, or the files read from it. Without files the line is left out. */
  type?: 'file'
}

export interface Operation<Row> {
  label: Per<Row, string>
  labelClass?: Per<Row, StyleClass>
  show?: boolean | ((row: Row) => unknown)
  disabled?: boolean | ((row: Row) => unknown)
  onClick?: (row: Row) => unknown
  /**
   * The screen that it leads to, after `onClick`. Who may not use that one finds the operation grey where it can be `disabled`,
   * and otherwise not at all.
   */
  to?: (row: Row) => Destination
  /** Asked before. */
  asks?: string | DialogOptions
}

/** What can be done with the record in the sheet. Without any, there is no bar. */
export interface Operations<Row> {
  left?: Entries<Operation<Row>>
  right?: Entries<Operation<Row>>
  show?: boolean | ((row: Row) => unknown)
  /** A tap on the bar beside the operations. */
  onClick?: (row: Row) => unknown
}

/** How a list shows a record. */
export interface RowLook<Row> {
  itemClass?: StyleClass | ((row: Row, index: number) => StyleClass)
  showItemIndex?: boolean
  titleField?: Member<Row> | ((row: Row, index: number) => Content)
  titleFieldClass?: StyleClass | ((row: Row) => StyleClass)
  titleRight?: Per<Row, string | undefined>
  titleRightClass?: Per<Row, StyleClass>
  fieldsConfig?: Entries<ItemField<Row>>
  listLabelWidth?: string
  /** Between a label and its value. */
  listColon?: string
  /** Many figures: they line up in two columns. */
  inColumns?: boolean
  /** Marks the records that can't be ticked. Without it their member `disabled` does. */
  disabledField?: Member<Row> | ((row: Row) => unknown)
  /** Behind the title of a stopped record. */
  stoppedMark?: string
  /** Without arrows, taps on items do nothing. */
  showArrow?: Per<Row, boolean>
}

/** How a list shows its records, and the sheet of the one that is tapped. */
export interface ListLook<Row, Detail> extends RowLook<Row> {
  detailTitle?: Per<Row, string>
  detailFieldsConfig?: Entries<DetailField<Detail>>
  detailOperOptions?: Operations<Detail>
  detailLabelWidth?: string
  detailColon?: string
  /** What the tapped row already knows of its record: shown until that is there. */
  knownDetail?: (row: Row) => Detail
  /** Set by whoever hears of the tap; empty until the record is there. */
  detailData?: Partial<Detail> | null
  /** Whether a missing record is still on its way. */
  detailLoading?: boolean
  /** A tap is only reported; no sheet opens. */
  customItemClick?: boolean
  totalConfig?: TotalRow[]
  totalCustomShow?: boolean
}

export interface SelectButton {
  label: string
  class?: string
  disabled?: boolean
  onClick: () => unknown
}

/** What the list itself reads of a record, whatever else that holds. */
interface Marks {
  isChecked?: boolean
  isAvalible?: number
  /** Not the user's to change. */
  isForeign?: boolean
  disabled?: boolean
}

/** Seen by the screen also when its owner holds the rows unobserved. */
export const marksOf = (row: object) => reactive(row) as Marks

/** Can't be ticked. */
export const isLocked = <Row extends object>(row: Row, field?: Member<Row> | ((row: Row) => unknown)) =>
  Boolean(field ? read<Row, unknown>(field, row) : marksOf(row).disabled)

export const present = <Entry>(entries: Entries<Entry>) => entries.filter((entry) => Boolean(entry)) as Entry[]

export function per<Row, Value>(value: Per<Row, Value>, row: Row): Value {
  return typeof value === 'function' ? (value as (row: Row) => Value)(row) : value
}

/** A text names a member of the record. */
export function read<Row, Value>(source: Member<Row> | ((row: Row) => Value) | undefined, row: Row) {
  return typeof source === 'function' ? source(row) : source && (row[source] as Value)
}

export const isShown = <Args extends unknown[]>(show: unknown, ...args: Args) =>
  Boolean(typeof show === 'function' ? show(...args) : (show ?? true))

/** The lines that there are for this record. */
export const linesOf = <Row extends object>(fields: Entries<DetailField<Row>>, row: Row) =>
  present(fields).filter(({ show, notSure, value }) => isShown(show, row) && !(notSure && typeof value === 'string' && !row[value]))
