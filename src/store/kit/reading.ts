import { ref, watch, type Ref } from 'vue'

/**
 * What a screen reads as it opens. `state` is for the place that is empty until then; what is there already stays while
 * it is read again. `held`: the record that it shows. A form that was left while it saved empties it late, and it is read anew.
 */
export function useReading(read: () => Promise<unknown>, held?: () => unknown) {
  const state = ref<'loading' | 'failed' | 'empty'>('loading')

  async function load() {
    // What went wrong the request client has told.
    state.value = await read().then(
      () => 'empty',
      () => 'failed',
    )
  }
  void load()

  function retry() {
    state.value = 'loading'
    return load()
  }
  if (held)
    watch(
      () => state.value === 'empty' && !held(),
      (isLost) => isLost && void retry(),
    )
  return { state, load, retry }
}

/** Of a page that is read in several parts: false until each has come or failed. It then stays, whatever is read again. */
export function useArrival(...parts: Readonly<Ref<string>>[]) {
  const arrived = ref(false)
  watch(
    () => parts.every(({ value }) => value !== 'loading'),
    (all) => (arrived.value ||= all),
    { immediate: true },
  )
  return arrived
}
