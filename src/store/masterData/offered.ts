import { computed, hasInjectionContext, inject, provide, ref, watch, type InjectionKey } from 'vue'
import type { RequestError } from '@/api/request'
import { showFailure } from '../kit/action'

/** What a picker offers, read anew: a colleague may have added what isn't found. */
const rereading: InjectionKey<() => Promise<unknown>> = Symbol('rereading')

export const useRereading = () => (hasInjectionContext() ? inject(rereading, undefined) : undefined)
export const offerRereading = (read: () => Promise<unknown>) => void (hasInjectionContext() && provide(rereading, read))

/**
 * Reads what a picker offers; `anew` where it was read before, and a search has found nothing. When that failed it is read again as
 * soon as the picker is opened. `nothing` is what stands there without rows, if not the usual words; `failed` the title under which a
 * refusal is told, in place of the request client's.
 */
export function useOffered(read: (anew?: boolean) => Promise<unknown>, open: () => boolean, failed = '') {
  const loading = ref(false)
  const unread = ref(false)

  async function load(anew?: boolean) {
    loading.value = true
    unread.value = false
    try {
      await read(anew)
    } catch (error) {
      unread.value = true
      if (failed && (error as Partial<RequestError>).response) showFailure(failed, error)
    }
    loading.value = false
  }
  watch(open, (isOpen) => isOpen && unread.value && load())
  offerRereading(() => load(true))

  return { loading, load, nothing: computed(() => (unread.value ? '没有读到内容，请重新打开' : undefined)) }
}
