import type { GoodsInoutQuery, GoodsItem } from '@/api/goods'

/** What items and documents can be asked for, under the keys that are sent. What is empty asks for nothing. */

export const defaultItemQuery = () => ({ keyWord: '', quantity: '', typeId: '' as string | number, isAvailable: '1' })
export type ItemsAsked = ReturnType<typeof defaultItemQuery>

/** One item, by its id. Its name is said, not sent: lists hold some of the items only. */
export const chosenGoods = (item?: Pick<GoodsItem, 'goodsId' | 'goodsName'>) => ({
  goodsId4query: item?.goodsId ?? ('' as string | number),
  goodsName: item?.goodsName ?? '',
})

/** Documents name other items, too: whoever asks for some of them gets their lines. */
const byLine = (asked: unknown) => (asked ? { inoutListStyle: 'detail' as const } : {})
export const flowOfGoods = (item?: Parameters<typeof chosenGoods>[0]) => ({ ...chosenGoods(item), ...byLine(item) })
export const flowOfCategory = (typeId: string | number = '') => ({ typeId, ...byLine(typeId) })

type Asked = Pick<GoodsInoutQuery, 'isInoutRq1CreateRq2' | 'inoutListStyle'>

export const defaultGoodsFlowQuery = () => ({
  beginRq: '',
  endRq: '',
  inoutZy: '',
  mainCode: '',
  inOrOut: '',
  isAvailable: '1',
  typeId: '' as string | number,
  ...chosenGoods(),
  dmPartnerId: '',
  dmProjectId: '',
  dmDeptId: '',
  employeeId: '',
  isInoutRq1CreateRq2: '' as NonNullable<Asked['isInoutRq1CreateRq2']>,
  inoutListStyle: '' as NonNullable<Asked['inoutListStyle']>,
})
export type GoodsFlowAsked = ReturnType<typeof defaultGoodsFlowQuery>
