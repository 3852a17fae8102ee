/*
 * Registers the parts of ECharts that charts here can use, and gives an element its chart.
 */
import { BarChart, LineChart, PieChart } from 'echarts/charts'
import { DataZoomComponent, GridComponent, LegendComponent, TitleComponent, TooltipComponent } from 'echarts/components'
import { getInstanceByDom, init, use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'
import { themeRed } from '@/utils/optionTables'

// The core build knows only what is registered: another chart type or component has to be added
// here first.
use([BarChart, LineChart, PieChart, DataZoomComponent, GridComponent, LegendComponent, TitleComponent, TooltipComponent, CanvasRenderer])

const colours = ['#1989fa', '#07a35a', '#f0a020', themeRed, '#7a6ff0', '#2bb8c4', '#8f959e']

/**
 * `init` runs only for an element without a chart.
 */
export const chartOn = (element: HTMLElement) => getInstanceByDom(element) ?? init(element, { color: colours })
