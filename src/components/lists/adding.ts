import { computed, inject, onScopeDispose, provide, shallowReactive, type ComputedRef, type InjectionKey } from 'vue'

/** Whether the title bars of the screens that are open have an icon to add a record; the last one is in front. */
const bars = shallowReactive<ComputedRef<boolean>[]>([])

export function tellAdding(offers: () => boolean) {
  const bar = computed(offers)
  bars.push(bar)
  onScopeDispose(() => bars.splice(bars.indexOf(bar), 1))
}

const searchKey: InjectionKey<() => boolean> = Symbol('search')

/** A list says when it is empty because of what somebody looks for. */
export const tellSearch = (isSearched: () => boolean) => provide(searchKey, isSearched)

/** What to do next where there are no records yet. */
export function useNextStep() {
  const isSearched = inject(searchKey, () => false)
  return computed(() => (bars[bars.length - 1]?.value && !isSearched() ? '点右上角的“+”新增' : ''))
}
