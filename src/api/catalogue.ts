import { asJson, asList, defineApi, post, type InCompany, type Page, type PagedResult } from './kit'

export interface Placed {
  companyId: number
  orderby: number
  /** Where it has a form of its own. */
  lastupdateTime?: string
}

interface Listed extends Placed {
  /** 1: offered in forms. 0: only shown where it is named. */
  isAvailable: number
  /** Whether the user may change it. */
  extOperable: boolean
  /** Lists are searched by the initials of names, too. */
  firstSpell: string
}

export type Slot = 1 | 2 | 3

/** A category of commodities, and what its up to three attributes are called. */
export interface StuffType extends Listed, Record<`nameStuffAssist${Slot}`, string> {
  stuffType: number
  /** 0: at the top. */
  parentStuffType: number
  parentStuffTypeName: string
  stuffTypeName: string
}

export interface Warehouse extends Listed {
  storeId: number
  storeCode: string
  storeName: string
  storeAddress: string
  storeBzu: string
}

/** A unit of measure. */
export interface Jldw extends Listed {
  dmJldwId: number
  jldwName: string
}

/** A base unit, and how many of it make one of each larger unit. */
export interface JldwCombine extends Listed, Record<`jldw${Slot}Rate`, number> {
  dmJldwCombineId: number
  jldwCombineName: string
  jldw1: number
  jldw2: number | null
  jldw3: number | null
}

/** What an attribute of a category can be, such as 红 for 颜色. */
export interface StuffAssist extends Listed {
  dmAssistId: number
  assistName: string
  stuffType: number
  stuffAssist: Slot
}

export interface FeeType extends Listed {
  dmFeeTypeId: number
  feeTypeName: string
}

/** What one of each unit costs when it is bought (`Cgdj`) and sold (`Xsdj`). */
export type UnitPrices = Record<`stuffJldw${Slot}${'Cgdj' | 'Xsdj'}`, number | null>

/** What a commodity of several attributes comes in, such as 红_大. */
export interface AssistCombine extends Placed, UnitPrices, Record<`dmAssistId${Slot}`, number | null> {
  /** Null until the commodity is saved with it, as is what only the server knows. */
  dmAssistCombineId: number | null
  stuffId: number | null
  assistCombineName: string
  isAvailable: number
  createTime: string | null
  updateTime: string | null
  updateUserId: number | null
}

/** A commodity. */
export interface Stuff extends Omit<Listed, 'firstSpell'>, UnitPrices, Record<`isStuffAssist${Slot}`, number> {
  stuffId: number
  stuffCode: string
  stuffName: string
  stuffType: number | null
  parentStuffType: number
  stuffSpec: string
  stuffWeight: number | null
  stuffCapacity: number | null
  /** Of a commodity that has several units. */
  stuffJldwCombine: number | null
  stuffJldw1: number | null
  stuffStoreDefault: number | null
  stuffSlyeAlertMin: number | null
  stuffSlyeAlertMax: number | null
  stuffBzu: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  stuffPics: string
  isFavorite: number
  /** Where they are asked for. */
  dmAssistCombineList?: AssistCombine[]
}

/** As a form holds a record: numbers may be texts, and what is empty is none. What isn't sent stays as it is. */
export type Sent<Row> = {
  [K in keyof Row]?: K extends 'lastupdateTime' ? Row[K] : Row[K] extends object | undefined ? Row[K] : Row[K] | string | number | null
}

/** `requestKey` keeps a second tap from making a second record. */
export type Made<Row> = Sent<Row> & InCompany & { requestKey?: string }

export interface StuffQuery extends Sent<Page> {
  stuffType?: number | string
  /** Looked for in code, name and remark. */
  stuffBzu?: string
  beginRq?: string
  endRq?: string
  createUserId?: number | string
  isFavorite?: number | string
  isAvailable?: number | string
  nextIndex?: number
  isQueryDmAssistCombineList?: 0 | 1
}

const ofCompany = (companyId: number) => ({ companyId })
const ofStuff = (companyId: number, stuffId: number) => ({ companyId, stuffId })
const highestOrder = <Name extends string>(name: Name) =>
  post<[companyId: number], number>()(`/api/stuff/get-max-${name}-orderby` as const, ofCompany)
/** `create<Row>()('name')`: see `post`. */
const create =
  <Row>() =>
  <Name extends string>(name: Name) =>
    post<Made<Row>, undefined>()(`/api/stuff/create-${name}` as const)
const update =
  <Row>() =>
  <Name extends string>(name: Name) =>
    post<Sent<Row> & InCompany, undefined>()(`/api/stuff/update-${name}` as const)
const remove =
  <Row>() =>
  <Name extends string>(name: Name) =>
    post<Sent<Row> & InCompany, undefined>()(`/api/stuff/remove-${name}` as const)

export const {
  queryStuff,
  getStuffById,
  getMaxStuffOrderby,
  createStuff,
  updateStuff,
  removeStuff,
  listStuffTypes,
  createStuffType,
  updateStuffType,
  removeStuffType,
  topStuffType,
  listWarehouses,
  getMaxWarehouseOrderby,
  createWarehouse,
  updateWarehouse,
  removeWarehouse,
  listJldws,
  getMaxJldwOrderby,
  createJldw,
  updateJldw,
  removeJldw,
  listJldwCombines,
  getMaxJldwCombineOrderby,
  createJldwCombine,
  updateJldwCombine,
  removeJldwCombine,
  listAssist,
  getMaxAssistOrderby,
  createAssist,
  updateAssist,
  removeAssist,
  listFeeTypes,
  getMaxFeeTypeOrderby,
  createFeeType,
  updateFeeType,
  removeFeeType,
} = defineApi({
  QueryStuff: post<StuffQuery & InCompany, PagedResult<Stuff>>()('/api/stuff/query-stuff'),
  GetStuffById: post<[companyId: number, stuffId: number], Stuff>()('/api/stuff/get-stuff-by-id', ofStuff),
  GetMaxStuffOrderby: highestOrder('stuff'),
  CreateStuff: post<Made<Stuff>, { stuffId: number }>()('/api/stuff/create-stuff', asJson),
  UpdateStuff: post<Sent<Stuff> & InCompany, undefined>()('/api/stuff/update-stuff', asJson),
  RemoveStuff: post<InCompany & { stuffId: number }, undefined>()('/api/stuff/remove-stuff'),

  ListStuffTypes: post<InCompany, StuffType[]>()('/api/stuff/list-stuff-types', asList),
  CreateStuffType: create<StuffType>()('stuff-type'),
  UpdateStuffType: update<StuffType>()('stuff-type'),
  RemoveStuffType: post<InCompany & { stuffType: number }, undefined>()('/api/stuff/remove-stuff-type'),
  TopStuffType: post<InCompany & { stuffType: number; isTop: 0 | 1 }, undefined>()('/api/stuff/top-stuff-type'),

  ListWarehouses: post<InCompany, Warehouse[]>()('/api/stuff/list-warehouses', asList),
  GetMaxWarehouseOrderby: highestOrder('warehouse'),
  CreateWarehouse: create<Warehouse>()('warehouse'),
  UpdateWarehouse: update<Warehouse>()('warehouse'),
  RemoveWarehouse: remove<Warehouse>()('warehouse'),

  ListJldws: post<[companyId: number], Jldw[]>()('/api/stuff/list-jldws', ofCompany, asList),
  GetMaxJldwOrderby: highestOrder('jldw'),
  CreateJldw: create<Jldw>()('jldw'),
  UpdateJldw: update<Jldw>()('jldw'),
  RemoveJldw: remove<Jldw>()('jldw'),

  ListJldwCombines: post<[companyId: number], JldwCombine[]>()('/api/stuff/list-jldw-combines', ofCompany, asList),
  GetMaxJldwCombineOrderby: highestOrder('jldw-combine'),
  CreateJldwCombine: create<JldwCombine>()('jldw-combine'),
  UpdateJldwCombine: update<JldwCombine>()('jldw-combine'),
  RemoveJldwCombine: remove<JldwCombine>()('jldw-combine'),

  ListAssist: post<[companyId: number], StuffAssist[]>()('/api/stuff/list-assist', ofCompany, asList),
  GetMaxAssistOrderby: highestOrder('assist'),
  CreateAssist: create<StuffAssist>()('assist'),
  UpdateAssist: update<StuffAssist>()('assist'),
  RemoveAssist: remove<StuffAssist>()('assist'),

  ListFeeTypes: post<[companyId: number], FeeType[]>()('/api/stuff/list-fee-types', ofCompany, asList),
  GetMaxFeeTypeOrderby: highestOrder('fee-type'),
  CreateFeeType: create<FeeType>()('fee-type'),
  UpdateFeeType: update<FeeType>()('fee-type'),
  RemoveFeeType: remove<FeeType>()('fee-type'),
})
