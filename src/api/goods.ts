import { defineApi, post } from './kit'

/** One of a company's ten lists of goods items, each with rights and settings of its own. */
export interface GoodsMenu {
  title: string
  /** 1: in use. */
  is_avalible: number
}

export const { getGoodsMenu } = defineApi({
  GetGoodsMenu: post<[companyId: number], Record<string, GoodsMenu> | undefined>('/api/goods/get-goods-menu', (companyId) => ({
    companyId,
  })),
})
