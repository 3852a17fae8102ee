import { computed, ref, watch } from 'vue'
import type { RequestError } from '@/api/request'
import { showFailure } from '../kit/action'

/**
 * Reads what a picker offers. When that failed it is read again as soon as the picker is opened. `nothing` is what stands
 * there without rows, if not the usual words; `failed` the title under which a refusal is told, in place of the request client's.
 */
export function useOffered(read: () => Promise<unknown>, open: () => boolean, failed = '') {
  const loading = ref(false)
  const unread = ref(false)

  async function load() {
    loading.value = true
    unread.value = false
    try {
      await read()
    } catch (error) {
      unread.value = true
      if (failed && (error as Partial<RequestError>).response) showFailure(failed, error)
    }
    loading.value = false
  }
  watch(open, (isOpen) => isOpen && unread.value && load())

  return { loading, load, nothing: computed(() => (unread.value ? '没有读到内容，请重新打开' : undefined)) }
}
