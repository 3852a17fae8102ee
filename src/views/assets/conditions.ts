import { choice, days, keyword } from '@/components/lists/conditions'
import type { AssetsAsked } from '@/store/assets'
import { option } from '@/components/config/configTable'
import { validateUtil } from '@/utils/validateUtil'

/** What most want to see: it is suggested, not asked for by itself. */
export const inUse = (): Partial<AssetsAsked> => ({ isScrapped: '0' })

const scrapped = [option('尚未报废', '0'), option('已经报废', '1')]

/** `keyWord`: what its row says can be typed. */
export const assetConditions = (keyWord: string) => [
  { ...days<AssetsAsked>(['beginRq', 'endRq'], '查询日期', ['本日', '昨日', '本周', '上周', '3日', '7日']), days: undefined },
  keyword<AssetsAsked>('keyWord', keyWord),
  keyword<AssetsAsked>('assetsKeeper', '请输入当前保管人', '当前保管人', 'refused', validateUtil.title),
  choice<AssetsAsked>('isScrapped', '是否报废', scrapped, { placeholder: '点击选择', clearable: false }),
]
