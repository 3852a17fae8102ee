import { useRoute } from 'vue-router'
import type { InOrOut } from '@/api/goods'
import { useGoodsMenu } from '../menu'

/** What a form is about: something that comes in, or is handed out, of one goods menu. */
export function useInoutKind() {
  const { name, query } = useRoute()
  const isNew = name === 'GoodsInOutAdd'
  const isOut = query.type === 'out'
  return {
    ...useGoodsMenu(),
    isNew,
    isOut,
    inOrOut: (isOut ? -1 : 1) as InOrOut,
    word: isOut ? '领用' : '入库',
    screen: `${isOut ? '出库领用' : '入库'}${isNew ? '登记' : '修改'}`,
    /** What a new one begins with. */
    goodsId: Number(query.goodsId) || 0,
    mainId: Number(query.mainId) || 0,
  }
}

export type InoutKind = ReturnType<typeof useInoutKind>
