/*
 * Mounts the chart component over a fake chart and checks that it draws when shown, draws again
 * when a value changes, and disposes of the chart when hidden.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import MyChart from './MyChart.vue'

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory needs this object by then.
 */
const chart = vi.hoisted(() => ({ setOption: vi.fn(), resize: vi.fn(), dispose: vi.fn() }))
vi.mock('./charting', () => ({ chartOn: () => chart }))

const option = (value: number) => ({ series: [{ type: 'pie', data: [{ name: '工资', value }] }] })

test('a chart is drawn while it is shown, with the values of the moment', async () => {
  const chartOption = reactive(option(1))
  const wrapper = mount(MyChart, { props: { chartOption, chartId: 'chart2', show: false } })
  await flushPromises()
  expect(chart.setOption).not.toHaveBeenCalled()
  await wrapper.setProps({ show: true })
  await vi.waitFor(() => expect(chart.setOption.mock.lastCall?.[0]).toEqual(option(1)))
  expect(wrapper.find('#chart2').exists()).toBe(true)
  // Changed deep inside the same object, so no prop is replaced; the component has to notice it
  // through reactivity.
  chartOption.series[0].data[0].value = 2
  await vi.waitFor(() => expect(chart.setOption.mock.lastCall?.[0]).toEqual(option(2)))
  await wrapper.setProps({ show: false })
  expect(chart.dispose).toHaveBeenCalled()
})
