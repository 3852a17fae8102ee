import { defineStore } from 'pinia'
import type { CompanyConfig } from '@/api/kit'
import {
  createGoodsTypeList,
  getGoodsById,
  getGoodsConfig,
  getGoodsInoutById,
  queryGoods,
  queryGoodsInout,
  queryGoodsInoutFromExternal,
  type GoodsInoutMain,
  type GoodsSection,
  type InMenu,
} from '@/api/goods'
import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { decimalAdd } from '@/utils/decimals'
import { goodsMenusOf, type NumberedGoodsMenu } from './menus'
import { defaultGoodsFlowQuery, defaultItemQuery, type GoodsFlowAsked, type ItemsAsked } from './query'
import { menuReports } from './reports'
import { externalRow, flowRow, flowTotals, itemRow } from './rows'
import { goodsSection } from './section'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { pagedList } from '../kit/pagedList'
import { useCompanyStore } from '../masterData/company'
import { companyId } from '../session/user'

const inMenu = (goodsMenu: number) => ({ companyId: companyId(), goodsMenu })

// Typed, as the store itself is made of what uses them.
const sectionOf = (menu: number): GoodsSection => useGoodsStore().section(menu)
const configured = (): Promise<void> => useGoodsStore().configLoad()

/** Records are shown with the names of what they name, in the way of their menu. */
async function prepared<T>(goodsMenu: number, answer: Promise<T>): Promise<T> {
  const company = useCompanyStore()
  const [result] = await Promise.all([
    answer,
    configured(),
    company.needGoodsType(goodsMenu),
    company.need('dmPartners', 'dmProjects', 'dmDepts', 'dmEmployees', 'dmUsers'),
  ])
  return result
}

/** The categories are asked for only where the menu has them. */
const asked = <Query extends { typeId: string | number; goodsName?: string }>(goodsMenu: number, { goodsName: _, ...query }: Query) => ({
  ...query,
  typeId: Number(sectionOf(goodsMenu).goods_type_valid) ? query.typeId : '',
  ...inMenu(goodsMenu),
})

/** What came in and went out of one menu, for its list and for those of projects and departments. */
export const flowList = <Query extends GoodsFlowAsked>(
  menuOf: (query: Query) => number,
  ask: (query: Omit<Query, 'goodsName'> & Page & InMenu) => Promise<Answer<PagedResult<GoodsInoutMain>>>,
) =>
  pagedList(
    async (page: Page, query: Query) => {
      const menu = menuOf(query)
      await configured()
      return prepared(menu, ask({ ...asked(menu, query), ...page }))
    },
    (rows) => rows.map((row) => flowRow(row, sectionOf(row.goodsMenu))),
  )

/** Items of one menu, for its list and for whoever picks one. */
export const itemList = (goodsMenu: () => number) =>
  pagedList(
    async (page: Page, query: ItemsAsked) => {
      const menu = goodsMenu()
      await configured()
      return prepared(menu, queryGoods({ ...asked(menu, query), ...page }))
    },
    (rows) => rows.map((row) => itemRow(row, sectionOf(goodsMenu()))),
  )

/** What belongs to the menu that is open: another menu begins with none of it. */
const ofMenu = (menu: number) => ({
  menu,
  queryParams: defaultItemQuery(),
  queryData: itemList(() => menu),
  queryInOutParams: defaultGoodsFlowQuery(),
  queryInOutData: flowList<GoodsFlowAsked>(() => menu, queryGoodsInout),
  /** Lines with their documents: where reports lead to. */
  queryExternalInOutParams: defaultGoodsFlowQuery(),
  queryExternalInOutData: pagedList(
    async (page: Page, query: GoodsFlowAsked) => {
      await configured()
      return prepared(menu, queryGoodsInoutFromExternal({ ...asked(menu, query), ...page }))
    },
    (rows) => rows.map((row) => externalRow(row, sectionOf(menu))),
  ),
  detailData: currentRecord(async (goodsId: number) => {
    const { data } = await prepared(menu, getGoodsById({ ...inMenu(menu), goodsId }))
    return itemRow(data, sectionOf(menu))
  }),
  /** A document with its lines. */
  detailInOutData: currentRecord(async (mainId: number) => {
    const { data } = await prepared(menu, getGoodsInoutById({ ...inMenu(menu), mainId }))
    return { inoutMain: flowRow(data.inoutMain, sectionOf(menu)), inoutList: data.inoutList }
  }),
  ...menuReports(menu, configured),
  /** What was filled in of a stock-in or a requisition that wasn't finished. */
  formModel: {} as object,
})

/** The company's goods menus, and what is open of one of them. Screens call `openMenu` before they read. */
export const useGoodsStore = defineStore('goods', {
  state: () => ({
    goodsMenuData: {} as Record<number, NumberedGoodsMenu>,
    /** Empty until it is loaded. Whoever has changed it empties it. */
    goodsConfig: {} as { companyConfig?: CompanyConfig },
    ...ofMenu(-1),
  }),

  getters: {
    section:
      ({ goodsConfig }) =>
      (menu: number) =>
        goodsSection(goodsConfig, menu),

    /** Over the rows that are there. */
    itemTotals: ({ queryData }) => ({
      totalGoodsSlye: decimalAdd(...queryData.data.map(({ goodsSlye }) => goodsSlye)),
      totalGoodsJe: decimalAdd(...queryData.data.map(({ total }) => total)),
    }),
    inOutTotals: ({ queryInOutData }) => flowTotals(queryInOutData.data),
    externalTotals: ({ queryExternalInOutData: { data } }) => ({
      ...flowTotals(data),
      totalGoodsJe: decimalAdd(...data.map(({ goodsJe }) => goodsJe ?? 0)),
    }),
  },

  actions: {
    /** Never fails: without an answer the menus stay as they are. */
    async goodsMenuDataLoad() {
      await loadList(this, 'goodsMenuData', () => goodsMenusOf(companyId())).catch(() => {})
    },

    /** Only while there is none. */
    async configLoad() {
      if (!isHeld(this.goodsConfig)) await this.configRenew()
    },
    async configRenew() {
      await loadList(this, 'goodsConfig', async () => (await getGoodsConfig(companyId())).data)
    },

    openMenu(menu: number) {
      if (menu !== this.menu) Object.assign(this, ofMenu(menu))
    },

    /** Balances follow what comes in and goes out: whoever has changed something has the next screen read anew. */
    outdate() {
      const { queryData, queryInOutData, queryExternalInOutData, detailData, detailInOutData } = this
      const { queryReportData, queryReportDetailData, queryReportStatData, queryReportCompareData } = this
      const lists = [queryData, queryInOutData, queryExternalInOutData, detailData, detailInOutData]
      const reports = [queryReportData, queryReportDetailData, queryReportStatData, queryReportCompareData]
      for (const held of [...lists, ...reports]) held.clear()
    },

    async goodsTypeAdd(goodsMenu: number, typeName: string, parentTypeId?: number) {
      await createGoodsTypeList({ ...inMenu(goodsMenu), typeName, parentTypeId })
      await useCompanyStore()
        .dmGoodsTypeLoad(goodsMenu)
        .catch(() => {})
    },
  },
})
