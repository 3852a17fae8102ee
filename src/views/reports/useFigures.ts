import { computed, watch } from 'vue'
import type { RequestError } from '@/api/request'
import { showFailure, useLeft } from '@/store/kit/action'
import { useReading } from '@/store/kit/reading'

/**
 * Figures that follow their question: whoever changes it, here or from another tab, has them read. What the server refuses is told
 * under the title `failed`, if there is one.
 */
export function useFigures<Data>(
  question: () => object,
  held: () => { data?: Data; loading: boolean },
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
      if (failed && !hasLeft() && (error as Partial<RequestError>).response) showFailure(failed, error)
      throw error
    }
  })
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
