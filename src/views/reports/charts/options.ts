import { numberFormat } from '@/utils/formatUtil'

const units = [
  [1e8, '亿'],
  [1e4, '万'],
] as const

/** Amounts beside an axis are short: 120000 is 12万. */
function short(value: number) {
  const [size, name] = units.find(([size]) => Math.abs(value) >= size) ?? [1, '']
  return `${value / size}${name}`
}

/** Amounts by month, as a phone can show them: moved and zoomed with a finger, the page still scrolls. */
export const byMonth = (months: readonly string[], decimals = 2) => ({
  animationDuration: 300,
  tooltip: { trigger: 'axis', confine: true, valueFormatter: (value: number) => numberFormat(value, decimals) },
  grid: { top: 16, right: 12, bottom: 44, left: 8, containLabel: true },
  xAxis: { type: 'category', data: months, axisLabel: { hideOverlap: true } },
  yAxis: { type: 'value', axisLabel: { formatter: short } },
  ...(months.length > 1 && {
    dataZoom: [
      { type: 'inside', preventDefaultMouseMove: false },
      { type: 'slider', start: 0, end: 100, height: 20, bottom: 8, showDetail: false, brushSelect: false },
    ],
  }),
})
