import type { FieldRule, FieldTextAlign } from 'vant'
import { ref } from 'vue'
import type { PickerRow } from '@/store/masterData/maps'
import { sameValue } from '@/utils/sameValue'

/** What any picker of a list is told about its row in the form. It hands on what it doesn't need itself. */
export interface ListFieldProps {
  label?: string
  placeholder?: string
  name?: string
  required?: boolean
  rules?: FieldRule[]
  isLink?: boolean
  inputAlign?: FieldTextAlign
  /** An icon that empties the field, while there is something in it. */
  clearable?: boolean
  /** In its place a cross. What it takes away is up to the owner. */
  deletable?: boolean
  /** The cross asks first, unless the field is empty. */
  deleteAlertShow?: boolean
  /** The list opens by an icon of its own, not by the row. */
  showEdit?: boolean
  /** The row opens nothing; its icons still act. */
  disabled?: boolean
}

/** What the catalogue's pickers can add to their lists on the spot. */
export type QuickAdd = 'warehouses' | 'units' | 'multiUnits'

export const fieldSlots = ['label', 'input', 'left-icon', 'right-icon', 'error-message'] as const

/** `input` takes the text's place when it draws anything. */
export type ListFieldSlots = { [Name in (typeof fieldSlots)[number]]?: () => unknown }

export const memberText = (record: object | null | undefined, member = '_label') =>
  String((record as Record<string, unknown> | null | undefined)?.[member] ?? '')

/** Names repeat, and a value may hold more than its row: the key decides where there is one. */
export function isSameRow(one?: PickerRow | null, other?: PickerRow | null) {
  return one?._key != null && other?._key != null ? String(one._key) === String(other._key) : sameValue(one, other)
}

/** What a picker of records holds after it was cleared. */
export type Nothing = Record<string, never>

interface RecordProps<Row> {
  modelValue?: Partial<Row> | null
  /** A member that the next value takes over from the one before. */
  additionFields?: string
  /** The list is open from the start. */
  showValue?: boolean
}

interface RecordEvents<Row> {
  (event: 'update:modelValue', value: Row | Nothing): void
  (event: 'change', row: Row | Nothing): void
}

/** A list of which one record is chosen. */
export function useRecordPicker<Row extends object>(props: () => RecordProps<Row>, emit: RecordEvents<Row>) {
  const show = ref(props().showValue ?? false)
  const keyword = ref<string>()

  function choose(row: Row) {
    const { modelValue, additionFields: member } = props()
    if (!sameValue(row, modelValue)) {
      const before = modelValue as Record<string, unknown> | null | undefined
      emit('update:modelValue', member ? { ...row, [member]: before?.[member] ?? '' } : row)
      emit('change', row)
    }
    show.value = false
    keyword.value = ''
  }

  function clear() {
    emit('update:modelValue', {})
    emit('change', {})
  }

  return { show, keyword, choose, clear }
}
