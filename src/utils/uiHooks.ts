import { reactive, ref, shallowReactive } from 'vue'
import { deepCopy, replaceMembers } from './commonUtil'

export { useStatusBarColor } from '@/app/shell'
export { usePicsPreview } from './picsPreview'

export function useToggle(initial = false) {
  const flag = ref(initial)
  const toggle = (value = !flag.value) => {
    flag.value = value
  }
  return [flag, toggle] as const
}

/** Holding a row ticks it and starts the screen's selection mode, which the screen ends by turning `longClickShow` off. */
export function useLongPress({ delay = 500, close = false } = {}) {
  const clickShow = ref(false)
  const longClickShow = ref(false)
  let timer: ReturnType<typeof setTimeout> | 0 = 0

  const off = () => close || longClickShow.value
  function stopTimer() {
    clearTimeout(timer)
    timer = 0
  }

  function handlerTouchstart(item: { isChecked?: boolean }) {
    if (off()) return
    stopTimer()
    timer = setTimeout(() => {
      timer = 0
      clickShow.value = false
      item.isChecked = true
      longClickShow.value = true
    }, delay)
    return false
  }

  function handlerTouchmove() {
    if (!off()) stopTimer()
  }

  function handlerTouchend() {
    if (off() || !timer) return
    stopTimer()
    clickShow.value = true
  }

  return { clickShow, longClickShow, handlerTouchstart, handlerTouchmove, handlerTouchend }
}

function resettable<T extends object>(state: T, initial: T) {
  const $clone = () => deepCopy(initial)
  const $reset = () => replaceMembers(state, $clone())
  return [state, { $reset, $clone }] as const
}

/** A record that goes back to `initial` in place, so that whoever holds it sees the change. */
export const useResettable = <T extends object>(initial: T) => resettable(reactive(deepCopy(initial)) as T, initial)
export const useResettableShallow = <T extends object>(initial: T) => resettable(shallowReactive(deepCopy(initial)) as T, initial)
