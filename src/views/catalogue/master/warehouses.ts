/*
 * Builds the list of warehouses and a maker for their form, which other screens can call with
 * titles, a label for the code and rows of their own. The list stores the chosen warehouse, or
 * resets it for a new one, and the form takes it from there. Disabling a warehouse goes through a
 * question about its stock before the update is sent.
 */
import { createWarehouse, getMaxWarehouseOrderby, removeWarehouse, updateWarehouse, type Sent, type Warehouse } from '@/api/catalogue'
import { routeTo } from '@/app/routeTable'
import { agreesToKeep } from '@/components/catalogue/stocked'
import type { FormRow } from '@/components/forms/formTable'
import type { Entries } from '@/components/lists/listConfig'
import { needed } from '@/components/records/fieldRules'
import { recordList } from '@/components/records/recordScreens'
import { useStuffStore } from '@/store/catalogue/stuff'
import { catalogueForm, enabledLine, enabledRow, listed, orderbyRow, sheetEnd } from '../masterData'

const stuff = useStuffStore

export const WarehouseManage = recordList<Warehouse, 'storeId'>({
  ...listed,
  title: '仓库管理',
  leaving: '仓库管理',
  id: 'storeId',
  name: 'storeName',
  held: () => stuff().warehouseList,
  async load() {
    await stuff().warehousesLoad()
    return stuff().warehouseList
  },
  lines: [
    enabledLine,
    { label: '仓库地址', value: 'storeAddress', show: ({ storeAddress }) => storeAddress },
    { label: '仓库备注', value: 'storeBzu', show: ({ storeBzu }) => storeBzu },
  ],
  ticking: true,
  // Shows the code that people know a warehouse by; `storeId` is the key that records are told
  // apart by.
  sheetTitle: ({ storeCode }) => `仓库详情(${storeCode})`,
  sheet: [
    { label: '仓库名称', value: 'storeName', notSure: true },
    { label: '仓库地址', value: 'storeAddress', notSure: true },
    { label: '仓库备注', value: 'storeBzu', notSure: true },
    ...sheetEnd,
  ],
  choose: (warehouse) => stuff().setCurrentWarehouse(warehouse),
  remove: removeWarehouse,
  // Resets the store's record before routing, since the form starts from whatever is held there.
  add() {
    stuff().$resetCurrentWarehose()
    return routeTo('WarehouseEdit', { type: 'add' })
  },
  edit: () => routeTo('WarehouseEdit', { type: 'edit' }),
})

type Rows = Entries<FormRow<Sent<Warehouse>>>

/** `own`: what else is written down, where it stands first. */
export const warehouseForm = (
  titles: readonly [add: string, edit: string],
  code: string,
  own: Rows = [],
  prepare?: () => Promise<unknown>,
) =>
  catalogueForm({
    titles,
    record: 'currentWarehouse',
    id: 'storeId',
    lenient: true,
    prepare,
    // Rows of the caller come after the code, if there is one, and before the name.
    fields: (isNew) => [
      !isNew && { name: 'storeCode', label: code, type: 'line', text: ({ storeCode }) => String(storeCode) },
      ...own,
      { name: 'storeName', label: '仓库名称', ...needed('请输入仓库名称') },
      orderbyRow(getMaxWarehouseOrderby),
      enabledRow,
      { name: 'storeAddress', label: '仓库地址', type: 'note', placeholder: '请输入仓库地址' },
      { name: 'storeBzu', label: '仓库备注', type: 'note', rows: 2, placeholder: '请输入仓库备注' },
    ],
    // Asks only when the switch goes from on to off: 1 to 0 asks, while 0 to 1, or no change,
    // gives `false` and lets the save go on. The stock is looked up by the id of the stored
    // record. New warehouses never get here, as `catalogueForm` skips hurdles for them.
    hurdles: ({ isAvailable }, before) => [
      Boolean(before.isAvailable && !isAvailable) &&
        (() => agreesToKeep('该仓库仍有以下库存，停用后可以出库，不能再入库，确定停用吗？', { storeId: before.storeId })),
    ],
    create: createWarehouse,
    update: updateWarehouse,
  })

/**
 * The plain form: no extra rows, and nothing to load before it opens.
 */
export const WarehouseEdit = warehouseForm(['添加仓库', '编辑仓库'], '仓库编号')
