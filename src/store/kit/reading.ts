import { ref } from 'vue'

/**
 * What a screen reads as it opens. `state` is for the place that is empty until then; what is there already stays while
 * it is read again.
 */
export function useReading(read: () => Promise<unknown>) {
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
  return { state, load, retry }
}
