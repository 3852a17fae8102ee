import type { FieldRule, FieldTextAlign } from 'vant'
import { computed, inject, type InjectionKey } from 'vue'

export type Model = Record<string, unknown>

export interface FieldEntry {
  comp?: 'CustomField' | 'CustomRadio' | 'CustomCheckbox' | 'CustomPicker' | 'CustomSwitch' | 'CustomDateTime' | 'CustomUpload'
  /** What the component reads itself; the rest goes on to the controls that it wraps. */
  attrs?: {
    /** The member of the model. */
    prop: string
    label?: string
    placeholder?: string
    inputAlign?: FieldTextAlign
    labelAlign?: FieldTextAlign
    required?: boolean
    rules?: FieldRule[]
    [more: string]: unknown
  }
  events?: Record<string, (...values: never[]) => unknown>
  /** Reserved: an entry with a slot in place of a component draws nothing. */
  slot?: string
}

export interface ChoiceOption {
  text: string
  value: unknown
}

export interface FormProps {
  /** The fields read and write it in place. */
  mode: Model
  field?: readonly FieldEntry[]
}

export const formKey: InjectionKey<Required<FormProps>> = Symbol('form')

export function useSharedProps() {
  const form = inject(formKey, null)
  if (!form) throw new Error('useSharedProps must be used within a provider component')
  return form
}

/** The text "18" is the number 18. */
// eslint-disable-next-line eqeqeq
export const isSame = (one: unknown, other: unknown) => one == other

/** What the model holds under `prop`. A value that says the same as the present one leaves it as it is. */
export function useModelValue<Value>(prop: () => string) {
  const form = useSharedProps()
  return computed({
    get: () => form.mode[prop()] as Value,
    set: (value) => {
      if (!isSame(form.mode[prop()], value)) form.mode[prop()] = value
    },
  })
}

/** What only the row takes. It hears the taps on the control, too. */
const ofRow = ['label', 'placeholder', 'inputAlign', 'labelAlign', 'required', 'rules', 'onClick']

/** The attributes of an entry for the control within its row. */
export const controlAttrs = (attrs: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(attrs).filter(([name]) => !ofRow.includes(name)))
