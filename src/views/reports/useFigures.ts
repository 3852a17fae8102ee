import { computed, watch } from 'vue'
import { useReading } from '@/store/kit/reading'

/** Figures that follow their question: whoever changes it, here or from another tab, has them read. */
export function useFigures<Data>(question: () => object, held: () => { data?: Data; loading: boolean }, load: () => Promise<unknown>) {
  const { state, load: renew, retry } = useReading(load)
  watch(question, retry, { deep: true })

  /** Those of the question before stay in sight, for a moment, until the new ones are there. */
  const data = computed<Data | undefined>((before) => held().data ?? (held().loading ? before : undefined))
  return {
    data,
    state: computed(() => (held().loading ? 'loading' : state.value)),
    renew,
    retry,
  }
}
