/*
 * Mounts the bar with generated rows and checks which captions it shows before and after a tap,
 * and which heights it emits. ResizeObserver is replaced by a stub that measures nothing: it
 * leaves its callback in `resized`, so a test triggers a resize by calling that.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import MyTotalBar from './MyTotalBar.vue'

let resized = () => {}
const disconnect = vi.fn()

beforeEach(() => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(callback: () => void) {
        resized = callback
      }
      observe() {}
      disconnect = disconnect
    },
  )
})

/**
 * `folded` holds row numbers from 1, not indexes. A key is two characters and the number, so
 * cutting two characters off each caption leaves '14' when rows 1 and 4 are in sight.
 */
const rowsOf = (folded: number[], count: number) =>
  Array.from({ length: count }, (_, index) => ({ key: `合计${index + 1}`, value: '1.00', fold: folded.includes(index + 1) }))

// In the last case a tap unfolds row 1 although the bar has no arrow.
test.each([
  { count: 2, folded: [], customShow: false, first: '12', all: '12', tab: false },
  { count: 3, folded: [], customShow: false, first: '12', all: '123', tab: true },
  { count: 6, folded: [2, 3, 5, 6], customShow: true, first: '14', all: '123456', tab: true },
  { count: 2, folded: [1], customShow: true, first: '2', all: '12', tab: false },
])('of $count rows, $folded folded away: $first, after a tap $all', async ({ count, folded, customShow, first, all, tab }) => {
  const bar = mount(MyTotalBar, { props: { data: rowsOf(folded, count), customShow } })
  const shown = () =>
    bar
      .findAll('dt')
      .map((caption) => caption.text().slice(2))
      .join('')
  const arrow = () =>
    bar
      .findAll('.van-icon')
      .flatMap((icon) => icon.classes())
      .filter((name) => name.includes('arrow'))

  expect(shown()).toBe(first)
  expect(arrow()).toEqual(tab ? ['van-icon-arrow-up'] : [])
  await bar.get('.my-total-bar').trigger('click')
  expect(shown()).toBe(all)
  expect(arrow()).toEqual(tab ? ['van-icon-arrow-down'] : [])
  await bar.get('dl').trigger('click')
  expect(shown()).toBe(first)
})

test('the screen hears how high the bar is', async () => {
  const bar = mount(MyTotalBar, { props: { data: [] } })
  expect(bar.find('div').exists()).toBe(false)
  // Mounting without rows reports 65px; 0px comes later, when rows that were shown are taken away.
  expect(bar.emitted('changeHeight')).toEqual([['65px']])

  await bar.setProps({ data: rowsOf([], 3) })
  // The stub does no layout, so the height is supplied here before the callback is run by hand.
  vi.spyOn(bar.get('.my-total-bar').element as HTMLElement, 'offsetHeight', 'get').mockReturnValue(89)
  resized()
  await bar.vm.$nextTick()
  expect(bar.attributes('style')).toContain('height: 89px')

  await bar.setProps({ data: [] })
  expect(bar.emitted('changeHeight')).toEqual([['65px'], ['89px'], ['0px']])
  expect(disconnect).toHaveBeenCalled()
})
