import { createWarehouse, getMaxWarehouseOrderby, removeWarehouse, updateWarehouse, type Warehouse } from '@/api/catalogue'
import { routeTo } from '@/app/routeTable'
import { needed } from '@/components/records/fieldRules'
import { recordList } from '@/components/records/recordScreens'
import { useStuffStore } from '@/store/catalogue/stuff'
import { catalogueForm, enabledLine, enabledRow, listed, orderRow, sheetEnd } from '../masterData'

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
  sheetTitle: ({ storeCode }) => `仓库详情(${storeCode})`,
  sheet: [
    { label: '仓库名称', value: 'storeName', notSure: true },
    { label: '仓库地址', value: 'storeAddress', notSure: true },
    { label: '仓库备注', value: 'storeBzu', notSure: true },
    ...sheetEnd,
  ],
  choose: (warehouse) => stuff().setCurrentWarehouse(warehouse),
  remove: removeWarehouse,
  add() {
    stuff().$resetCurrentWarehose()
    return routeTo('WarehouseEdit', { type: 'add' })
  },
  edit: () => routeTo('WarehouseEdit', { type: 'edit' }),
})

export const WarehouseEdit = catalogueForm({
  titles: ['添加仓库', '编辑仓库'],
  record: 'currentWarehouse',
  id: 'storeId',
  lenient: true,
  fields: (isNew) => [
    !isNew && { name: 'storeCode', label: '仓库编号', type: 'line', text: ({ storeCode }) => String(storeCode) },
    { name: 'storeName', label: '仓库名称', ...needed('请输入仓库名称') },
    orderRow(getMaxWarehouseOrderby),
    enabledRow,
    { name: 'storeAddress', label: '仓库地址', type: 'note', placeholder: '请输入仓库地址' },
    { name: 'storeBzu', label: '仓库备注', type: 'note', rows: 2, placeholder: '请输入仓库备注' },
  ],
  create: createWarehouse,
  update: updateWarehouse,
})
