import type { GoodsItem } from '@/api/goods'
import { chosenGoods } from '@/store/goods/query'
import { useCompanyStore } from '@/store/masterData/company'
import type { Condition } from '../lists/conditions'

/** A menu, and what it calls its items. */
export interface GoodsMenuOf {
  menu: number
  title: string
}

/** One item. `inStock`: only what there is something of is offered. */
export const goodsItem = <Query extends ReturnType<typeof chosenGoods>>(menu: GoodsMenuOf, inStock = false): Condition<Query> => ({
  keys: ['goodsId4query', 'goodsName'],
  field: {
    type: 'goodsItem',
    name: 'goodsId4query',
    label: `${menu.title}名称`,
    props: { ...menu, inStock },
    read: ({ goodsId4query: goodsId, goodsName }) => (goodsId ? { goodsId, goodsName } : undefined),
    write: (item) => chosenGoods(item as GoodsItem | undefined) as Partial<Query>,
  },
  says: ({ goodsName }) => goodsName,
})

/** One category, which stands for those below it, too. */
export const goodsCategory = <Query extends { typeId: string | number }>({ menu, title }: GoodsMenuOf): Condition<Query> => ({
  keys: ['typeId'],
  field: { type: 'goodsCategory', name: 'typeId', label: `${title}类别`, props: { menu, placeholder: `点击选择${title}类别` } },
  says: ({ typeId }) => useCompanyStore().dmGoodsType.get(Number(typeId))?._label ?? '',
})
