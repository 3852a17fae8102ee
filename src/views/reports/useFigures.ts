import { computed, ref, watch } from 'vue'
import type { RequestError } from '@/api/request'
import { showFailure, useLeft } from '@/store/kit/action'
import { useReading } from '@/store/kit/reading'

/**
 * Figures that follow their question: whoever changes it, here or from another tab, has them read. What the server refuses is told
 * under the title `failed`, if there is one.
 */
export function useFigures<Data>(
  question: () => object,
  held: () => { data?: Data; loading: boolean; clear(): void },
  load: () => Promise<unknown>,
  failed?: string,
) {
  const hasLeft = useLeft()
  const {
    state,
    load: renew,
    retry,
  } = useReading(async () => {
    try {
      await load()
    } catch (error) {
      // Those of before would pass for new ones.
      if (!held().loading) held().clear()
      if (failed && !hasLeft() && (error as Partial<RequestError>).response) showFailure(failed, error)
      throw error
    }
  })
  watch(question, retry, { deep: true })

  // Those of the question before stay for a blink, so that nothing flickers, and no longer.
  const takesLong = ref(false)
  watch(
    () => held().loading,
    (loading, _, onCleanup) => {
      takesLong.value = false
      const timer = loading ? setTimeout(() => (takesLong.value = true), 150) : 0
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  const data = computed<Data | undefined>((before) => held().data ?? (held().loading && !takesLong.value ? before : undefined))
  return {
    data,
    state: computed(() => (held().loading ? 'loading' : state.value)),
    renew,
    retry,
  }
}
