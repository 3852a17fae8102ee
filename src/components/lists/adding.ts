import { computed, inject, onScopeDispose, provide, shallowReactive, type ComputedRef, type InjectionKey } from 'vue'

/** Whether the title bars of the screens that are open have an icon to add a record; the last one is in front. */
const bars = shallowReactive<ComputedRef<boolean>[]>([])

export function tellAdding(offers: () => boolean) {
  const bar = computed(offers)
  bars.push(bar)
  onScopeDispose(() => bars.splice(bars.indexOf(bar), 1))
}

const stepKey: InjectionKey<() => string | undefined> = Symbol('step')

/** A list may know better: nothing is to be done where it is empty because of what somebody looks for. */
export const tellNextStep = (step: () => string | undefined) => provide(stepKey, step)

/** What to do next where there are no records yet. */
export function useNextStep() {
  const step = inject(stepKey, () => undefined)
  return computed(() => step() ?? (bars[bars.length - 1]?.value ? '点右上角的“+”新增' : ''))
}
