import type { FieldRule } from 'vant'
import type { Component, VNode } from 'vue'
import type { Answer } from '@/api/request'
import type { MasterMapName } from '@/store/masterData/maps'
import { today } from '@/utils/dateUtil'
import type { AttachmentItem } from '../files/attachments'
import type { Entries, Member, Per } from '../lists/listConfig'

/** What a row edits: an amount as typed, a date as "YYYY-MM-DD", of a chosen record its id. Empty text: not filled in. */
export type FieldValue = string | number | AttachmentItem[] | undefined

interface RowIcon {
  icon: string
  label: string
  act: () => unknown
}

/** A small button that fills a row in. `failed` is the title of the dialog when it can't. */
export interface RowPick {
  text: string
  value: (now: FieldValue) => FieldValue | Promise<FieldValue>
  failed?: string
}

/** The next number that is free. */
export const nextNumber = (ask: () => Promise<Answer<string | number>>, failed?: string): RowPick => ({
  text: '最大+1',
  value: async () => (await ask()).data,
  failed,
})

/** A number goes up and down by one. */
export const steps: RowPick[] = ([1, -1] as const).map((step) => ({
  text: step > 0 ? '+1' : '-1',
  value: (now) => Number(now || 0) + step,
}))

/** Where a row has no room for more days. */
export const toToday: RowPick = { text: '今天', value: () => today() }

/** One of a few. `key` names the member of an option that the model holds, `text` the one that is shown. */
export interface Options {
  options: () => readonly object[]
  key?: string
  text?: string
}

/** A row of a form. Its name is the member of the form's model that it edits. */
export type FormRow<Model> = {
  name: Member<Model>
  label?: Per<Model, string>
  placeholder?: string
  show?: (model: Model) => unknown
  rules?: readonly FieldRule[]
  /** A mark says that it must be filled in: so it is where a rule requires it, if nothing is said here. */
  marked?: boolean
  readonly?: boolean
  /** An icon empties it. Where nothing is said, a choice among a few has none. */
  clearable?: boolean
  /** The value has the whole width, below its label. */
  above?: boolean
  /** Stands behind the label, which then stands above the value. */
  balance?: (model: Model) => string | undefined
  /** "余额" if it isn't said. */
  balanceLabel?: string
  /** What a question mark behind the label tells. */
  hint?: string
  /** Stands behind the value: a text, or a choice that another member of the model holds. */
  unit?: Per<Model, string> | (Options & { name: Member<Model> })
  /** Of a date they take the place of the last days. */
  picks?: readonly RowPick[]
  /** What is typed is changed on purpose only: a pencil comes first. */
  locked?: boolean
  icons?: Entries<RowIcon>
  /** The user has chosen something else, or is done with typing. */
  changed?: () => unknown
  /** The list of a record was closed without a choice. */
  givenUp?: () => unknown
  /** The user has typed a sign or taken one away. */
  typing?: () => unknown
  /** A small button stands for it until it is wanted: see `FormCard`. */
  optional?: boolean
  /** What its cross asks before it takes away what the row holds. */
  foldQuestion?: string
  /** Has no such button: it is shown only for the value that it holds. */
  unused?: boolean
} & (
  | { type?: 'text' | 'digit' | 'number'; maxlength?: number }
  /** What the record is about, in large figures. */
  | { type: 'amount' }
  /** Grows with its text. */
  | { type: 'note'; rows?: number; maxlength?: number }
  /** 1 or 0. Stands below its card. */
  | { type: 'tick' }
  /** Stopped ones aren't offered. `free`: what is none of them stands there as it is. */
  | ({ type: 'choice'; free?: boolean } & Options)
  /** One of two or three, all in sight. */
  | { type: 'radio'; options: Readonly<Record<string, string>> }
  /**
   * One of the many records of a list. `search` narrows it, `text` names the member that says more of them than their name.
   * `unlisted` is somebody or something that the list lacks and an empty id stands for, and
   * `except` can't be chosen here, nor can stopped ones be but `withStopped`.
   */
  | {
      type: 'record'
      list: MasterMapName
      search?: Per<Model, string>
      text?: string
      unlisted?: string
      except?: string | number
      withStopped?: boolean
    }
  /** An income or expense subject: of one direction, or of both. */
  | { type: 'subject'; direction?: '收入' | '支出' }
  | { type: 'date' }
  /** Counts only while its row is open, whatever it holds. `usual` is shown, and meant, while none is chosen. */
  | { type: 'month'; usual?: string }
  /** `source`: where files can be had from, beside the phone. Off, `recent` keeps the user's latest pictures out of it. */
  | { type: 'files'; source?: MoreButton | false; recent?: false }
  /** A control that an area has of its own. `props` come beside what all are told. */
  | { type: 'control'; control: Component; props?: Per<Model, object> }
  /** 1 or 0, in its card. */
  | { type: 'switch' }
  /** Follows from the others. */
  | { type: 'line'; text: (model: Model) => string | undefined }
)

/** A place that the screen fills itself. */
interface FormSlot {
  slot: string
}

/** A small button below the rows that opens something else. */
export interface MoreButton {
  text: string
  act: () => unknown
}

/** Several rows stand on a card. `buttons` are those of the optional rows above, and others, in this order. */
export type FormCard<Model> =
  | Entries<FormRow<Model> | FormSlot>
  | { title: string | VNode; rows: Entries<FormRow<Model> | FormSlot> }
  | { buttons: Entries<Member<Model> | MoreButton> }
  | FormSlot

export type FormCards<Model> = Entries<FormCard<Model>>

type NamesIn<Part> = Part extends { name: infer Name }
  ? Name
  : Part extends readonly (infer Item)[]
    ? NamesIn<Item>
    : Part extends { rows: infer Rows }
      ? NamesIn<Rows>
      : never

type Lacking<Names> = [Names] extends [never] ? unknown : { lacks: Names }

/**
 * Cards with a row for every member of the model, but for those that slots edit and the record's last change: the compiler names
 * what they lack.
 */
export const wholeForm =
  <Model, InSlots extends keyof Model = never>() =>
  <const Cards extends FormCards<Model>>(
    cards: Cards & Lacking<Exclude<keyof Model, InSlots | NamesIn<Cards> | 'lastupdateTime'>>,
  ): Cards =>
    cards
