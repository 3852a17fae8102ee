import { defineStore } from 'pinia'
import { getAssetsById, getAssetsConfig, queryAssets, queryAssetsLog, type AssetsRecord } from '@/api/assets'
import type { CompanyConfig } from '@/api/kit'
import type { Page } from '@/api/kit'
import { documentOf, isOn } from '@/utils/optionTables'
import { currentRecord } from './kit/currentRecord'
import { isOperable } from './kit/dataScope'
import { isHeld, loadList } from './kit/heldList'
import { pagedList } from './kit/pagedList'
import { slashName } from './kit/shownNames'
import { useCompanyStore } from './masterData/company'
import { companyId } from './session/user'

/** What the register can be asked for, under the keys that are sent. What is empty asks for nothing. */
const assetsQuery = () => ({ beginRq: '', endRq: '', keyWord: '', assetsKeeper: '', isScrapped: '' })
export type AssetsAsked = ReturnType<typeof assetsQuery>

/** Who wrote them, and what the company lets its members change. */
async function prepared<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, useCompanyStore().need('dmUsers'), configured()])
  return result
}

const asset = <Asset extends AssetsRecord>(record: Asset) => ({
  ...record,
  createUserName: slashName(record.createUserid),
  updateUserName: slashName(record.lastupdateUserId),
  extOperable: isOperable(record.createUserid, ownOnly(), false),
})
export type AssetsRow = ReturnType<typeof asset>

// Typed, as the store itself is made of what uses them.
const configured = (): Promise<void> => useAssetsStore().assetsConfigLoad()
const ownOnly = (): boolean => isOn(documentOf(useAssetsStore().assetsConfig.companyConfig?.configValue).edit_self)

/** The register of fixed assets, and who has had the one that is open. Whoever changes an asset calls `outdate`. */
export const useAssetsStore = defineStore('assets', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    assetsConfig: {} as { companyConfig?: CompanyConfig },
    queryParams: assetsQuery(),
    queryData: pagedList(
      (page: Page, query: AssetsAsked) => prepared(queryAssets({ ...query, ...page, companyId: companyId() })),
      (rows) => rows.map(asset),
    ),
    detailData: currentRecord(async (assetsId: number) =>
      asset((await prepared(getAssetsById({ companyId: companyId(), assetsId }))).data),
    ),
    logData: pagedList((page: Page, query: { assetsId: number }) => queryAssetsLog({ ...query, ...page, companyId: companyId() })),
  }),

  actions: {
    /** Only while there is none. */
    async assetsConfigLoad() {
      if (!isHeld(this.assetsConfig)) await loadList(this, 'assetsConfig', async () => (await getAssetsConfig(companyId())).data)
    },
    outdate() {
      for (const held of [this.queryData, this.detailData, this.logData]) held.clear()
    },
  },
})
