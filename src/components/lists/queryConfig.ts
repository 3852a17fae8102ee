import type { Field, FieldProps, Switch } from 'vant'
import type { VNodeProps } from 'vue'
import type { Member, Per } from './listConfig'
import type { QueryControls } from './queryControls'

/** A caption that chooses what its field is about, such as which of a record's dates. */
export interface LabelSelector<Model> {
  /** The condition that receives the chosen column. */
  name: Member<Model>
  /** The first one is taken to be chosen from the start. */
  columns: readonly { text: string; _key?: string }[]
  /** The condition holds the column's key, not the column. */
  keyed?: boolean
  change?: (column: never) => unknown
}

type Controls = QueryControls & { input: typeof Field; switch: typeof Switch }

type AnyProps<Control> = Control extends new (...args: never) => { $props: infer Props }
  ? Props
  : Control extends (props: infer Props, ...args: never) => unknown
    ? Props
    : never

/** Without the index that lets a component take any attribute. */
type AllProps<Control> = { [Key in keyof AnyProps<Control> as string extends Key ? never : Key]: AnyProps<Control>[Key] }

/** Controls that are a row of a form hand on what belongs to Vant's field. */
type OwnProps<Props> = Partial<Omit<Props, 'modelValue' | `on${string}` | keyof VNodeProps>> &
  Partial<Omit<FieldProps, 'modelValue' | keyof Props>>
type Handlers<Props> = { [Key in keyof Props as Key extends `on${infer Event}` ? Uncapitalize<Event> : never]?: Props[Key] }

/** One condition of a query form. */
export type QueryField<Model> = {
  [Type in keyof Controls]: {
    type: Type
    /** The condition that it edits. */
    name: Member<Model>
    label?: string | LabelSelector<Model>
    show?: boolean | ((model: Model, field: QueryField<Model>) => unknown)
    class?: string
    /** What the control is told. A function is given the conditions as they are being edited. */
    props?: Per<Model, OwnProps<AllProps<Controls[Type]>>>
    event?: Handlers<AllProps<Controls[Type]>>
    /** Where the control edits something else than the member `name`, such as both ends of a range. */
    read?: (model: Model) => unknown
    write?(value: unknown, model: Model): Partial<Model>
  }
}[keyof Controls]
