/** A record as the server sends it: 1 and 0 say whether it is offered. */
interface Listed {
  companyId: number
  isAvailable: number
  orderby: number
}

/** Lists are searched by the initials of names, too. */
interface Spelled extends Listed {
  firstSpell: string
}

type Slot = 1 | 2 | 3

/** A category of commodities, and what its up to three attributes are called. */
export interface StuffType extends Spelled, Record<`nameStuffAssist${Slot}`, string> {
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
export interface Jldw extends Spelled {
  dmJldwId: number
  jldwName: string
}

/** A base unit, and how many of it make one of each larger unit. */
export interface JldwCombine extends Spelled, Record<`jldw${Slot}Rate`, number> {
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

export interface FeeType extends Spelled {
  dmFeeTypeId: number
  feeTypeName: string
}

/** What one of each unit costs when it is bought (`Cgdj`) and sold (`Xsdj`). */
export type UnitPrices = Record<`stuffJldw${Slot}${'Cgdj' | 'Xsdj'}`, number | null>

/** What a commodity of several attributes comes in, such as 红_大. */
export interface AssistCombine extends Listed, UnitPrices, Record<`dmAssistId${Slot}`, number | null> {
  dmAssistCombineId: number
  stuffId: number
  assistCombineName: string
  createTime: string
  updateTime: string
  updateUserId: number
}

/** A commodity. */
export interface Stuff extends Listed, UnitPrices, Record<`isStuffAssist${Slot}`, number> {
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
  extOperable: boolean
  /** Where they are asked for. */
  dmAssistCombineList?: AssistCombine[]
}

/** What is in stock of a commodity: a row for each warehouse, combination of attributes and unit. */
export interface StuffStoreYe extends Record<`dmAssistId${Slot}`, number | null> {
  companyId: number
  stuffId: number
  storeId: number
  storeCode: string
  /** 0: none. */
  assistCombineId: number
  stuffJldw: number
  initStuffSlye: number | null
  initStuffCgdj: number | null
  stuffSlye: number
  stuffSlyeAlertMin: number | null
  stuffSlyeAlertMax: number | null
  orderby: number
  extOperable: boolean
}
