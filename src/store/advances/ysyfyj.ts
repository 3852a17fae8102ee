import { defineStore } from 'pinia'
import {
  countBalanceYsyfyj,
  getBalanceContactYsyf,
  getBalanceYsyfyj,
  getCancelYsyfyj,
  getYsyfyjById,
  getYsyfyjConfig,
  queryOlderAdvances,
  queryYsyf,
  type YsyfyjRecord,
} from '@/api/advances'
import type { CompanyConfig } from '@/api/kit'
import type { ExternalBalance } from '@/api/journal'
import type { Page, PagedResult } from '@/api/kit'
import type { Answer } from '@/api/request'
import { advanceSettings } from './config'
import { defaultAdvanceQuery, defaultCandidateQuery, type AdvanceAsked } from './query'
import { advanceRow, advanceTotals, cancelRow, type CancelRow } from './rows'
import { externalRow } from '../journal/rows'
import { journalTotals } from '../journal/totals'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { withOlder } from '../kit/older'
import { pagedList } from '../kit/pagedList'
import { sumsOf } from '../kit/sums'
import { useCompanyStore } from '../masterData/company'
import { companyId } from '../session/user'

/** Records are shown as the company has configured it, with the names of users and categories. */
async function withLookups<T>(answer: Promise<T>): Promise<T> {
  const lookups = [useYsyfyjStore().needConfig(), useCompanyStore().need('dmUsers', 'dmYsyfyjTypeNames')]
  const [result] = await Promise.all([answer, ...lookups])
  return result
}

const ownOnly = (): boolean => useYsyfyjStore().conf.ownOnly

/** A list of advances, whoever is asked for them. */
export const advanceList = <Query extends object, More = unknown>(
  ask: (query: Query & Page) => Promise<Answer<More & PagedResult<YsyfyjRecord>>>,
) =>
  pagedList(
    (page: Page, query: Query) => withLookups(ask({ ...query, ...page })),
    (rows) => rows.map((row) => advanceRow(row, ownOnly())),
  )

const entryRow = (row: ExternalBalance) => externalRow(row, {})

/** An entry that waits to become an advance. */
export type UnreadEntry = ReturnType<typeof entryRow> & { isChecked: boolean }

/**
 * Advances received and paid. `detailData`, `rjzList` and `cancelList` are asked for by the id of an advance, and hold
 * nothing of another one. Whoever changes an advance, its entries or its write-offs calls `outdate`, or reads them anew.
 */
export const useYsyfyjStore = defineStore('ysyfyj', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    ysyfyjConfig: {} as { companyConfig?: CompanyConfig },
    queryParams: defaultAdvanceQuery(),
    queryData: advanceList(({ startLimit, countLimit, ...query }: AdvanceAsked & Page) => {
      const [page, asked] = [
        { startLimit, countLimit },
        { ...query, companyId: companyId() },
      ]
      return withOlder(queryYsyf({ ...asked, ...page }), page, query.beginYwjyRq, () => queryOlderAdvances(asked))
    }),
    detailData: currentRecord(async (ysyfyjId: number) => {
      const { data } = await withLookups(getYsyfyjById({ companyId: companyId(), ysyfyjId }))
      return advanceRow(data, ownOnly())
    }),
    /** The entries that an advance is made of. */
    rjzList: currentRecord(async (ysyfyjId: number) => {
      const { data } = await withLookups(getBalanceContactYsyf({ companyId: companyId(), ysyfyjId }))
      return data.map(entryRow)
    }),
    /** What an advance was written off against. */
    cancelList: currentRecord(async (ysyfyjId: number): Promise<CancelRow[]> => {
      const advance = await useYsyfyjStore().detailData.need(ysyfyjId)
      const { data } = await getCancelYsyfyj({ companyId: companyId(), ysyfyjId, checkCode: advance?.checkcode ?? '' })
      return data.map(cancelRow)
    }),
    /** The entries that are marked as advances and belong to none yet. All are ticked at first. */
    rjzData: [] as UnreadEntry[],
    /** What the records are asked for that can be linked to an advance. */
    queryCancelParams: defaultCandidateQuery(),
  }),

  getters: {
    conf: ({ ysyfyjConfig }) => advanceSettings(ysyfyjConfig),

    /** In yuan, over the rows that are there. */
    totalYs: ({ queryData }) => advanceTotals(queryData.data, 1),
    totalYf: ({ queryData }) => advanceTotals(queryData.data, -1),
    /** In yuan, of the entries that the advance is made of. */
    totalBalance: ({ rjzList }) => journalTotals(rjzList.data ?? []),
    /** In yuan, of what the advance was written off against. */
    totalCancel: ({ cancelList }) => sumsOf(cancelList.data).inYuan(({ cancelJe }) => cancelJe),
  },

  actions: {
    ysyfyjConfigLoad() {
      return loadList(this, 'ysyfyjConfig', async () => (await getYsyfyjConfig(companyId())).data)
    },

    /** Loads the configuration only while there is none. */
    async needConfig() {
      return isHeld(this.ysyfyjConfig) ? this.ysyfyjConfig : this.ysyfyjConfigLoad()
    },

    /** How many entries wait to become advances. */
    async countBalanceYsyfyjLoad() {
      return (await countBalanceYsyfyj(companyId())).data
    },

    getBalanceYsyfyjLoad() {
      return loadList(this, 'rjzData', async () => {
        const { data } = await withLookups(getBalanceYsyfyj(companyId()))
        return data.map((row) => ({ ...entryRow(row), isChecked: true }))
      })
    },

    /** The next page of `queryParams`, or the first one of another query. */
    queryDataLoad() {
      return this.queryData.load(this.queryParams, this.conf.listPageSize)
    },

    /** `detailData` shows nothing until this advance is there. */
    detailDataLoad(ysyfyjId: number) {
      return this.detailData.open(ysyfyjId)
    },

    /** An advance with its entries and its write-offs. If they are there already, they stay in sight until the new ones are. */
    advanceLoad(ysyfyjId: number) {
      return Promise.all([this.detailData.renew(ysyfyjId), this.rjzList.renew(ysyfyjId), this.cancelList.renew(ysyfyjId)])
    },

    /** The next screen reads them anew. Lists do so whenever they are shown. */
    outdate() {
      this.detailData.clear()
      this.rjzList.clear()
      this.cancelList.clear()
    },
  },
})
