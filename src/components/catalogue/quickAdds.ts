/*
 * Holds what it takes to add a warehouse, a unit or a combination of units: the fields of a form,
 * a blank record, the request and the reloading of the list it belongs to. Each entry is checked
 * against its own record type by `adding`, which then gives all three one common type, so they can
 * be used alike.
 */
import { createJldw, createJldwCombine, createWarehouse, type Sent, type Warehouse, type Jldw, type JldwCombine } from '@/api/catalogue'
import type { Answer } from '@/api/request'
import { newRecords } from '@/store/catalogue/lists'
import { useStuffStore } from '@/store/catalogue/stuff'
import type { FormRow } from '../forms/formTable'
import { needed, required, titleRule } from '../records/fieldRules'
import { nameOfCombination, combinationRows } from './unitCombinations'

interface Adding<Added extends object> {
  title: string
  fields: readonly FormRow<Added>[]
  blank: () => Added
  create: (record: Added & { companyId: number; requestKey: string }) => Promise<Answer>
  /** The list that it comes to, read anew. */
  reload: () => Promise<ReadonlyMap<number, { _label: string }>>
  nameOf: (record: Added) => unknown
}

/**
 * The cast converts nothing at run time. An entry's functions still read only the members of their
 * own kind, so they must be given a record that began as the `blank` of the same entry.
 */
const adding = <Added extends object>(kind: Adding<Added>) => kind as unknown as Adding<Sent<Jldw & JldwCombine & Warehouse>>

export const quickAdds = {
  warehouses: adding<Sent<Warehouse>>({
    title: '添加仓库',
    fields: [
      { name: 'storeName', label: '仓库名称', ...needed('请输入仓库名称', titleRule) },
      { name: 'storeAddress', label: '仓库地址', placeholder: '请输入仓库地址', rules: [titleRule] },
      { name: 'storeBzu', label: '仓库备注', type: 'note', placeholder: '请输入仓库备注', rules: [titleRule] },
    ],
    blank: newRecords.currentWarehouse,
    create: createWarehouse,
    // The store is fetched inside the function, not while the module loads, when Pinia may not be
    // active yet.
    reload: () => useStuffStore().warehousesLoad(),
    nameOf: ({ storeName }) => storeName,
  }),
  units: adding<Sent<Jldw>>({
    title: '添加计量单位',
    fields: [{ name: 'jldwName', label: '单位名称', ...needed('请输入单位名称', titleRule) }],
    blank: newRecords.currentUnit,
    create: createJldw,
    reload: () => useStuffStore().unitsLoad(),
    nameOf: ({ jldwName }) => jldwName,
  }),
  multiUnits: adding<Sent<JldwCombine>>({
    title: '添加计量单位',
    fields: combinationRows(required('请输入单位名称')),
    blank: newRecords.currentUnit,
    // The name is worked out when the record is sent. It stands after the spread, so it replaces a
    // `jldwCombineName` that the record already carries.
    create: (combination) => createJldwCombine({ ...combination, jldwCombineName: nameOfCombination(combination) }),
    reload: () => useStuffStore().multiUnitsLoad(),
    nameOf: nameOfCombination,
  }),
}
