import type { FeeType, Jldw, JldwCombine, Sent, StuffAssist, StuffType, Warehouse } from '@/api/catalogue'
import { entries, text, type PickerKeys } from '../masterData/options'

/** The lists of the catalogue as pickers and labels use them, and what a new record of each starts with. */

const named = <Key>(_key: Key, name: string, ...searchedToo: (string | number)[]): PickerKeys<Key> => ({
  _key,
  _label: text`${name}`,
  _show: text`${name}`,
  _search: [...searchedToo, name].join(),
})

export const stuffTypes = (records?: StuffType[]) =>
  entries(records, 'stuffType', ({ stuffType, stuffTypeName, firstSpell }) => named(String(stuffType), stuffTypeName, firstSpell))

export const warehouses = (records?: Warehouse[]) =>
  entries(records, 'storeId', ({ storeId, storeName, firstSpell }) => named(String(storeId), storeName, firstSpell))

export const units = (records?: Jldw[]) =>
  entries(records, 'dmJldwId', ({ dmJldwId, jldwName, firstSpell }) => named(dmJldwId, jldwName, firstSpell))

export const multiUnits = (records?: JldwCombine[]) =>
  entries(records, 'dmJldwCombineId', ({ dmJldwCombineId, jldwCombineName, firstSpell }) =>
    named(dmJldwCombineId, jldwCombineName, firstSpell),
  )

export const assist = (records?: StuffAssist[]) =>
  entries(records, 'dmAssistId', ({ dmAssistId, assistName, firstSpell }) => named(dmAssistId, assistName, dmAssistId, firstSpell))

export const feeMap = (records?: FeeType[]) =>
  entries(records, 'dmFeeTypeId', ({ dmFeeTypeId, feeTypeName, firstSpell }) => named(dmFeeTypeId, feeTypeName, firstSpell))

/** What a form can choose from: what is stopped stays only where it was chosen. */
export const offered = <Row extends { isAvailable: number }>(rows: readonly Row[], key: keyof Row, chosen?: unknown) =>
  rows.filter((row) => row.isAvailable || row[key] === chosen)

/** The order number of records that nobody has moved; a category with another one is pinned to the top. */
export const unpinned = 100000

const placed = { isAvailable: 1, orderby: unpinned }

export const newRecords = {
  currentType: (): Sent<StuffType> => ({
    companyId: 0,
    stuffType: '',
    parentStuffType: 0,
    parentStuffTypeName: '',
    stuffTypeName: '',
    isAvailable: 1,
    nameStuffAssist1: '',
    nameStuffAssist2: '',
    nameStuffAssist3: '',
  }),
  currentWarehouse: (): Sent<Warehouse> => ({ companyId: 0, storeCode: null, storeName: '', storeAddress: '', storeBzu: '', ...placed }),
  /** A unit, or a combination of units. */
  currentUnit: (): Sent<Jldw & JldwCombine> => ({
    jldwName: '',
    jldw1: '',
    jldw2: '',
    jldw3: '',
    jldw1Rate: 1,
    jldw2Rate: 1,
    jldw3Rate: 1,
    jldwCombineName: '',
    ...placed,
  }),
  currentAssist: (): Sent<StuffAssist> => ({ dmAssistId: null, assistName: '', stuffType: '', stuffAssist: '', ...placed }),
  currentFeeType: (): Sent<FeeType> => ({ dmFeeTypeId: null, feeTypeName: '', ...placed }),
}
