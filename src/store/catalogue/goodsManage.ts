import { defineStore } from 'pinia'
import { getStuffById, queryStuff, removeStuff, type Sent, type Stuff } from '@/api/catalogue'
import { listStuffStoreYe, type StuffStoreYe } from '@/api/stock'
import type { Page } from '@/api/kit'
import { last3MonthsToTomorrowRange } from '@/utils/dateUtil'
import { currentRecord } from '../kit/currentRecord'
import { pagedList } from '../kit/pagedList'
import { companyId, useUserStore } from '../session/user'
import { unpinned } from './lists'

/** What commodities are asked for: those offered at some time between the days. What is empty asks for nothing. */
function newQuery() {
  const { startDate: beginRq, endDate: endRq } = last3MonthsToTomorrowRange()
  return { stuffType: '' as number | '', stuffBzu: '', beginRq, endRq }
}

export type CommoditiesAsked = ReturnType<typeof newQuery>

const newStuff = (): Sent<Stuff> => ({
  stuffCode: null,
  stuffName: '',
  stuffType: '',
  parentStuffType: null,
  stuffSpec: '',
  stuffWeight: null,
  stuffCapacity: null,
  stuffJldwCombine: null,
  stuffJldw1: null,
  stuffJldw1Cgdj: null,
  stuffJldw1Xsdj: null,
  dmAssistCombineList: [],
  isStuffAssist1: 0,
  isStuffAssist2: 0,
  isStuffAssist3: 0,
  /** The first warehouse of the company. */
  stuffStoreDefault: 1,
  stuffSlyeAlertMin: null,
  stuffSlyeAlertMax: null,
  stuffBzu: '',
  stuffPics: '',
  orderby: unpinned,
  isAvailable: 1,
  isFavorite: 0,
})

const newYe = (): Sent<StuffStoreYe> => ({
  stuffId: null,
  storeId: null,
  assistCombineId: 0,
  stuffJldw: null,
  dmAssistId1: null,
  dmAssistId2: null,
  dmAssistId3: null,
  stuffSlyeAlertMin: null,
  stuffSlyeAlertMax: null,
})

const pageSize = 30

/** The commodities of the company, the one that is open, and what there was of it when the books were opened. */
export const useGoodsManageStore = defineStore('goodsManage', {
  state: () => ({
    /** As it is being edited; `_query` is the one that the list shows. */
    query: newQuery(),
    _query: undefined as CommoditiesAsked | undefined,
    queryData: pagedList(({ startLimit: nextIndex, countLimit }: Page, query: CommoditiesAsked) =>
      queryStuff({ ...query, nextIndex, countLimit, companyId: companyId() }),
    ),
    /** The stored commodity: nothing can be saved before it is there. */
    detailData: currentRecord(async (stuffId: number) => (await getStuffById(companyId(), stuffId)).data),
    storeYeData: currentRecord(async (stuffId: number) => (await listStuffStoreYe(companyId(), stuffId)).data),
    /** What the forms work on. */
    currentItem: newStuff(),
    currentYeItem: newYe(),
  }),

  getters: {
    currentCompanyId: () => useUserStore().currentCompanyId,
    list: ({ queryData }) => queryData.data,
    loading: ({ queryData }) => queryData.loading,
    finished: ({ queryData }) => !queryData.hasMore,
    storeYeList: ({ storeYeData }) => storeYeData.data ?? [],
  },

  actions: {
    /** "reload" begins anew with what is being asked now; else the next page follows. Never fails. */
    async search(mode?: 'reload') {
      if (mode === 'reload' || !this._query) this._query = { ...this.query }
      await this.queryData[mode ?? 'load'](this._query, pageSize).catch(() => {})
    },

    /** Removes the commodity that is open, if it is still as it was read. */
    async deleteById() {
      const { stuffId, lastupdateTime } = this.currentItem
      await removeStuff({ companyId: companyId(), stuffId: Number(stuffId), lastupdateTime })
    },

    async getStuffDetail(stuffId: number) {
      const found = await this.detailData.open(stuffId)
      if (found && this.detailData.id === stuffId) this.setCurrentItem(found)
      return found
    },

    getYeList(stuffId: number) {
      return this.storeYeData.renew(stuffId)
    },

    /** A copy: what is typed and not saved shows nowhere else. */
    setCurrentItem(record: Sent<Stuff>) {
      this.currentItem = { ...record, dmAssistCombineList: record.dmAssistCombineList?.map((combination) => ({ ...combination })) }
    },
    setCurrentYeItem(record: Sent<StuffStoreYe>) {
      this.currentYeItem = { ...record }
    },
    $resetCurrentItem() {
      this.currentItem = newStuff()
    },
    $resetCurrentYeItem() {
      this.currentYeItem = newYe()
    },
    $resetQuery() {
      this.query = newQuery()
    },
  },
})
