/*
 * Tracks which optional rows are open and ties that to the model: a row that is unfolded or folded
 * by name loses its text.
 */
import { reactive, ref, type Ref } from 'vue'
import { isEmptyValue } from '@/utils/commonUtil'
import type { Member } from '../lists/listConfig'
import type { FormRow } from './formTable'

/** Which optional rows of a form are open. */
export function useFolding<Model extends object>(model: Model) {
  const open = reactive(new Set()) as Set<Member<Model>>
  /** The one that was asked for last: its list opens with it. */
  const wanted = ref() as Ref<Member<Model> | undefined>

  // A list is left as it is. Without the emptying, a folded row would stay open by its old value.
  const empty = (name: Member<Model>) => Array.isArray(model[name]) || Object.assign(model, { [name]: '' })

  return {
    open,
    wanted,
    // A month in the model doesn't open its row by itself.
    isOpen: ({ name, type, optional }: FormRow<Model>) => !optional || open.has(name) || (type !== 'month' && !isEmptyValue(model[name])),

    unfold(name: Member<Model>) {
      wanted.value = name
      open.add(name)
      empty(name)
    },
    fold(name: Member<Model>) {
      if (wanted.value === name) wanted.value = undefined
      open.delete(name)
      empty(name)
    },
    // Empties nothing, so a row that still holds a value can remain in sight.
    foldAll(but: readonly Member<Model>[] = []) {
      wanted.value = undefined
      open.clear()
      but.forEach((name) => open.add(name))
    },
  }
}

export type Folding<Model extends object> = ReturnType<typeof useFolding<Model>>
