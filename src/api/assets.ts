import type { CompanyConfig } from './kit'
import { configDocument, defineApi, post, type InCompany, type Page, type PagedResult, type Typed } from './kit'

/** What stands for no day of scrapping. */
export const notScrapped = '30001231'

/** A fixed asset of the company's register. Amounts are in yuan. */
export interface AssetsRecord {
  assetsId: number
  companyId: number
  assetsCode: string
  assetsName: string
  assetsJe: number
  assetsRq: string
  useYears: number
  /** 0.05: a twentieth is left in the end. */
  leftRate: number
  assetsSm: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  assetsPics: string
  bfRq: string
  bfSm: string
  /** Who has it; empty while nobody does. */
  assetsKeeper: string
  createUserid: number
  createTime: string
  lastupdateUserId: number
  lastupdateTime: string
  checkcode: string
}

/** With the advance that it has written off, if any. */
export interface AssetDetail extends AssetsRecord {
  writtenOff?: { title: string; je: number; moneyJldw: string }
}

/** With the write-off of an advance that it is used by; 0 for none. */
export type ExternalAsset = Omit<AssetsRecord, 'lastupdateUserId'> & {
  ysyfyjId: number
  ysyfyjCancelId: number
  lastupdate_userId: number
}

/** It was lent, or (with an `endRq`) given back. */
export interface AssetsLogRecord {
  assetsId: number
  employeeId: number
  employeeName: string
  beginRq: string
  endRq: string
  logSm: string
  createUserid: number
  lastupdateUserId: number
}

type OneAsset = InCompany & { assetsId: Typed }

export interface AssetsFields {
  assetsName: string
  assetsJe: Typed
  assetsRq: string
  useYears: Typed
  leftRate: Typed
  assetsCode: string
  assetsSm: string
  assetsPics: string
}

interface AssetsQuery {
  beginRq: string
  endRq: string
  keyWord?: string
  assetsKeeper?: string
  /** 1: scrapped ones. */
  isScrapped?: Typed
}

const document = configDocument('ccc_assets_jsons')

export const {
  queryAssets,
  getAssetsById,
  createAssets,
  updateAssets,
  removeAssets,
  getMaxAssetsCode,
  getLastAssetsCode,
  borrowAssets,
  returnAssets,
  queryAssetsLog,
  getAssetsConfig,
  assetsConfigGet,
  assetsConfigSet,
  queryAssetsFromExternal,
} = defineApi({
  queryAssets: post<InCompany & Page & AssetsQuery, PagedResult<AssetsRecord>>()('/api/assets/query'),
  getAssetsById: post<OneAsset, AssetDetail>()('/api/assets/get-by-id'),
  /** `batchMakeCount`: how many more of the same, numbered on. */
  createAssets: post<InCompany & AssetsFields & { batchMakeCount?: number; requestKey?: string }, { assetsId: number }>()(
    '/api/assets/create',
  ),
  updateAssets: post<OneAsset & AssetsFields & { bfRq: string; bfSm: string }, undefined>()('/api/assets/update'),
  removeAssets: post<OneAsset, undefined>()('/api/assets/remove'),
  getMaxAssetsCode: post<InCompany & { step: number }, string>()('/api/assets/get-max-code'),
  getLastAssetsCode: post<InCompany & { step: number }, string>()('/api/assets/get-last-code'),
  borrowAssets: post<
    OneAsset & { logSm: string; employeeName: string; beginRq: string; employeeId?: Typed; requestKey?: string },
    undefined
  >()('/api/assets/log-borrow'),
  returnAssets: post<OneAsset & { logSm: string; endRq: string; requestKey?: string }, undefined>()('/api/assets/log-return'),
  queryAssetsLog: post<OneAsset & Page, PagedResult<AssetsLogRecord>>()('/api/assets/log-query'),
  getAssetsConfig: post<[companyId: number], { companyConfig: CompanyConfig }>()('/api/assets/get-config', (companyId) => ({
    companyId,
    configCode: 'ccc_assets_jsons',
  })),
  assetsConfigGet: document.get,
  assetsConfigSet: document.set,
  queryAssetsFromExternal: post<
    InCompany & Page & { beginRq: string; endRq: string; keyWord?: string; dmPartnerId?: Typed; employeeId?: Typed },
    PagedResult<ExternalAsset>
  >()('/api/assets/query-from-external'),
})
