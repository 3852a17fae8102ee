import { option } from '@/components/config/configTable'
import { choice, days, keyword } from '@/components/lists/conditions'
import type { AssetsAsked } from '@/store/assets'
import { validateUtil } from '@/utils/validateUtil'

/** What most want to see: it is suggested, not asked for by itself. */
export const inUse = (): Partial<AssetsAsked> => ({ isScrapped: '0' })

const scrapped = [option('尚未报废', '0'), option('已经报废', '1')]

const period = (...quick: Parameters<typeof days>[2][]) => ({
  ...days<AssetsAsked>(['beginRq', 'endRq'], '查询日期', ...quick),
  days: undefined,
})
const isScrapped = choice<AssetsAsked>('isScrapped', '是否报废', scrapped, { placeholder: '点击选择', clearable: false })
const keeper = ['assetsKeeper', '请输入当前保管人', '当前保管人'] as const

export const assetConditions = [
  period(['本日', '昨日', '本周', '上周', '3日', '7日']),
  keyword<AssetsAsked>('keyWord', '请输入摘要或票据关键字'),
  keyword<AssetsAsked>(...keeper, 'refused', validateUtil.title),
  isScrapped,
]

/** On the page of their own words are taken as they are. */
export const pageConditions = [
  period(),
  keyword<AssetsAsked>('keyWord', '资产名称/型号/编号/图片编号', '关键字', 'free'),
  keyword<AssetsAsked>(...keeper, 'free'),
  isScrapped,
]
