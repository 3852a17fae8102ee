import type { DialogOptions } from 'vant'
import type { RouteLocationRaw } from 'vue-router'
import type { InCompany } from '@/api/kit'
import type { IconName } from '@/icons/names'
import { useCompanyStore, type MasterListName } from '@/store/masterData/company'
import type { currentRecord } from '@/store/kit/currentRecord'
import type { FormRow } from '../forms/formTable'
import type { Hurdle } from '../forms/questions'
import type { Condition } from '../lists/conditions'
import type { DetailField, Entries, ItemField, Member, Operation, RowLook } from '../lists/listConfig'

/** Names one record of a company, in requests and in addresses. */
export type One<Id extends string> = InCompany & Record<Id, number>

/** At the right of the title: a button, or a menu. */
export interface PageAction {
  icon: IconName
  label: string
  act?: () => unknown
  menu?: readonly { text: string; act: () => unknown }[]
}

/** What the list and the page of one kind of records have in common. */
export interface RecordKind<Row extends object, Id extends Member<Row>> {
  id: Id
  name: Member<Row>
  remove: (one: One<Id>, row: Row) => Promise<unknown>
  /** The way to the form that changes it. */
  edit: (one: One<Id>) => RouteLocationRaw
  /** Lists of the store `company` that a removal outdates. */
  lists?: readonly MasterListName[]
}

export interface RecordListTable<Row extends object, Id extends Member<Row>>
  extends Omit<RecordKind<Row, Id>, 'name'>, Pick<RowLook<Row>, 'titleFieldClass' | 'titleRight'> {
  name: RowLook<Row>['titleField']
  title: string
  /** What leaving is reported as, if not by the title. */
  leaving?: string
  load: () => Promise<readonly Row[]>
  /** What is known before it is read anew. */
  held?: () => readonly Row[]
  /** Stopped records stand below the others. */
  enabledFirst?: boolean
  /** A keyword finds the records that hold it in one of these. */
  searched?: readonly Member<Row>[]
  /** Or it is asked what they hold: texts in part, anything else as it is. */
  conditions?: Entries<Condition<Row>>
  lines: Entries<ItemField<Row>>
  /** Behind the name of a stopped record. */
  stoppedMark?: string
  /** The way to the form for a new one. Without it the screen's own `add` event tells of the tap. */
  add?: RouteLocationRaw | (() => RouteLocationRaw)
  /** 刷新 reads the list anew, and the quick menu leads to others. */
  working?: boolean
  /** Holding a row ticks it. */
  ticking?: boolean
  /** Hears of the row that is tapped. */
  choose?: (row: Row) => unknown
  sheetTitle?: (row: Row) => string
  /** What is asked before a removal, and said when it is given up. */
  question?: string | DialogOptions
  givenUp?: string
  /** Stands in place of the button for a new one. */
  menu?: PageAction['menu']
  sheet: Entries<DetailField<Row>>
  /** Where a tapped record is read anew. Otherwise the sheet shows the row itself. */
  opened?: () => Pick<ReturnType<typeof currentRecord<number, Partial<Row>>>, 'data' | 'loading' | 'open'>
  canChange?: (row: Row) => boolean
  /** Stands in the place of 删除 and 修改 where they aren't allowed. */
  locked?: Operation<Row>
}

export interface RecordPageTable<Row extends object, Id extends Member<Row>> extends Omit<RecordKind<Row, Id>, 'name'> {
  title: string
  /** Stands above the lines, with the mark of a stopped record. */
  name?: Member<Row>
  find: (one: One<Id>) => Promise<Row | undefined>
  lines: Entries<DetailField<Row>>
  /** Whether to say who changed it last, and when. */
  showChange?: (row: Row) => boolean
}

export interface RecordFormTable<Model extends object, Id extends string = never> {
  title: string
  /** The key in the address that names the record to be changed. A form for a new one has none. */
  id?: Id
  fields: Entries<FormRow<Model>>
  /** On a second card. */
  below?: Entries<FormRow<Model>>
  /** What the form starts with: for a change the record, or nothing when there is none of this id. */
  open: (one: One<Id>) => Promise<Partial<Model> | undefined> | Partial<Model>
  save: (model: Model, one: One<Id>, requestKey: string, changes: Partial<Model>) => Promise<unknown>
  /** Stands in the way of saving what its rules let pass. */
  hurdles?: (model: Model) => readonly Hurdle[]
  /** Lists of the store `company` that are read anew before the screen below is shown. */
  lists?: readonly MasterListName[]
  done?: string
  failed?: string
  /** The request client shows what the server refuses. */
  refusalsShown?: boolean
  /** What a refusal outdates, beside the lists: then the record is read anew. */
  refused?: () => unknown
  /** The server alone decides what can be saved: rules only tell as a row is left. */
  lenient?: boolean
  /** Where the values stand, if not at the right. */
  align?: 'left'
  /** A second button leaves without saving. */
  cancel?: boolean
  /** Or it saves and goes on to another record. */
  next?: { text: string; then: (model: Model) => unknown }
}

type Company = ReturnType<typeof useCompanyStore>
type HeldLists = { [Name in MasterListName]: Company[Name] extends ReadonlyMap<number, infer Row> ? Row : never }

/** For records that the store `company` holds: how their list and one of them are read. */
export const heldIn = <Name extends MasterListName>(name: Name) => {
  type Row = HeldLists[Name]
  /** The hidden ones are held for their names alone. */
  const rowsOf = (company: Company) =>
    new Map([...(company[name] as unknown as ReadonlyMap<number, Row>)].filter(([, row]) => !(row as { isHidden?: boolean }).isHidden))
  return {
    lists: [name] as const,
    held: (): Row[] => [...rowsOf(useCompanyStore()).values()],
    async load(): Promise<Row[]> {
      const company = useCompanyStore()
      await company[`${name}Load`]()
      return [...rowsOf(company).values()]
    },
    async find(id: number): Promise<Row | undefined> {
      const company = useCompanyStore()
      await company.need(name)
      return rowsOf(company).get(id)
    },
  }
}
