/*
 * Mounts an image through the plugin with an observer that the test drives by hand, so the
 * directive's registration and the end of its watch are checked together.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { directivesPlugin } from './directivesPlugin'

test('a file of this directory is a directive of its name; lazyLoad watches until the element is in view', () => {
  let report: (entries: { isIntersecting: boolean }[]) => void = () => {}
  const [observe, disconnect] = [vi.fn(), vi.fn()]
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(callback: typeof report) {
        // Kept so that the test can report entries in the browser's place.
        report = callback
      }
      observe = observe
      disconnect = disconnect
    },
  )
  const { element } = mount({ template: '<img v-lazy-load />' }, { global: { plugins: [directivesPlugin] } })
  expect(observe).toHaveBeenCalledExactlyOnceWith(element)
  report([{ isIntersecting: false }])
  expect(disconnect).not.toHaveBeenCalled()
  report([{ isIntersecting: true }])
  expect(disconnect).toHaveBeenCalledOnce()
})
