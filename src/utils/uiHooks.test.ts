/*
 * Exercises the toggle, long-press and resettable hooks directly, with no component mounted. The
 * long-press cases run on fake timers, so the delay passes when a test advances it, and they
 * compare the hook's refs and the touched row as one snapshot. Both resettable variants go through
 * the same table-driven case, which differs in whether nested values are reactive.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { isReactive, watchSyncEffect } from 'vue'
import { useLongPress, useResettable, useResettableShallow, useToggle } from './uiHooks'

test('a toggle takes a value or turns over', () => {
  const [flag, toggle] = useToggle()
  // Passing `undefined` brings in the default parameter, so it turns the flag over: from false to
  // true, then back to false. An explicit value is taken as it is.
  const seen = [false, undefined, undefined, true].map((value) => {
    toggle(value)
    return flag.value
  })
  expect(seen).toEqual([false, true, false, true])
})

describe('useLongPress', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  function press(options?: Parameters<typeof useLongPress>[0]) {
    const hook = useLongPress(options)
    const item = { isChecked: false }
    // A function, not an object, because the refs and the row have to be read anew at every check.
    const state = () => ({ tap: hook.clickShow.value, long: hook.longClickShow.value, checked: item.isChecked })
    return { ...hook, item, state }
  }

  test('a short touch is a tap', () => {
    const { handlerTouchstart, handlerTouchend, item, state } = press()
    expect(handlerTouchstart(item)).toBe(false)
    // One millisecond short of the default delay of 500, so the timer is still pending when the
    // touch ends. Running all timers afterwards proves that the tap cancelled it.
    vi.advanceTimersByTime(499)
    handlerTouchend()
    vi.runAllTimers()
    expect(state()).toEqual({ tap: true, long: false, checked: false })
  })

  test('a long one ticks the row, and selection mode takes no further touches', () => {
    const { handlerTouchstart, handlerTouchend, longClickShow, item, state } = press({ delay: 300 })
    handlerTouchstart(item)
    vi.advanceTimersByTime(300)
    handlerTouchend()
    expect(state()).toEqual({ tap: false, long: true, checked: true })
    // Unticked by hand, so that a second tick would show. `longClickShow` is still true here,
    // which makes the handlers return early.
    item.isChecked = false
    handlerTouchstart(item)
    handlerTouchend()
    vi.runAllTimers()
    expect(state()).toEqual({ tap: false, long: true, checked: false })
    longClickShow.value = false
    handlerTouchstart(item)
    handlerTouchend()
    expect(state()).toEqual({ tap: true, long: false, checked: false })
  })

  test('a touch that moves is a scroll, and a closed hook does nothing', () => {
    const scroll = press()
    scroll.handlerTouchstart(scroll.item)
    scroll.handlerTouchmove()
    const closed = press({ close: true })
    closed.handlerTouchstart(closed.item)
    vi.runAllTimers()
    // The move has already cleared the timer, and without a pending timer the end of a touch is no
    // tap.
    scroll.handlerTouchend()
    closed.handlerTouchend()
    const untouched = { tap: false, long: false, checked: false }
    expect([scroll.state(), closed.state()]).toEqual([untouched, untouched])
  })
})

test.each([
  ['useResettable', useResettable, true],
  ['useResettableShallow', useResettableShallow, false],
])('%s goes back to the initial record in place', (_, use, deep) => {
  const initial: { zy: string; ids: number[]; extra?: string } = { zy: '', ids: [1] }
  const [state, { $reset, $clone }] = use(initial)
  const seen: string[] = []
  // The effect runs synchronously on each change of `zy`, so the three entries seen below are its
  // first run, the assignment and the reset. It would stop following if the reset put another
  // object in place.
  watchSyncEffect(() => seen.push(state.zy))
  expect(isReactive(state.ids)).toBe(deep)

  Object.assign(state, { zy: '房租', extra: 'x' })
  state.ids.push(2)
  expect($clone()).toEqual({ zy: '', ids: [1] })
  $reset()
  expect(state).toEqual({ zy: '', ids: [1] })
  expect('extra' in state).toBe(false)
  expect(seen).toEqual(['', '房租', ''])

  state.ids.push(3)
  expect(initial.ids).toEqual([1])
  // Each reset copies `initial` afresh, so a later change to that record is what the next reset
  // gives.
  initial.zy = '水电'
  $reset()
  expect(state).toEqual({ zy: '水电', ids: [1] })
})
