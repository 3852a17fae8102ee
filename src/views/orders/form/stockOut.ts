/*
 * Sets up the form that adds or edits a warehouse record, with a date and a handler beside the
 * warehouse's own fields. The rows depend on whether the record is new, and `catalogueForm`
 * combines them with the titles and the calls that create or update.
 */
import { createWarehouse, getMaxWarehouseOrderby, updateWarehouse, type Sent, type Warehouse } from '@/api/catalogue'
import type { FormRow } from '@/components/forms/formTable'
import type { Entries } from '@/components/lists/listConfig'
import { required } from '@/components/records/fieldRules'
import { useCompanyStore } from '@/store/masterData/company'
import { catalogueForm, enabledRow, orderRow } from '@/views/catalogue/masterData'

type StockOut = Sent<Warehouse & { invoiceRq: string; employee: number }>

/**
 * For a new record the first entry is `false` instead of a row, so the number is listed only while
 * editing.
 */
const rows = (isNew: boolean): Entries<FormRow<StockOut>> => [
  !isNew && { name: 'storeCode', label: '出库编号', type: 'line', text: ({ storeCode }) => String(storeCode) },
  { name: 'invoiceRq', label: '出库日期', type: 'date', clearable: false },
  { name: 'employee', label: '经办人', type: 'record', list: 'dmEmployees', placeholder: '点击选择' },
  { name: 'storeName', label: '仓库名称', placeholder: '请输入仓库名称', rules: [required('请输入仓库名称')] },
  orderRow(getMaxWarehouseOrderby),
  enabledRow,
  { name: 'storeAddress', label: '仓库地址', type: 'note', placeholder: '请输入仓库地址' },
  { name: 'storeBzu', label: '仓库备注', type: 'note', rows: 2, placeholder: '请输入仓库备注' },
]

/** A warehouse, with the day and the handler of what leaves it. */
export const StoreCkdEdit = catalogueForm({
  titles: ['添加出库单', '编辑出库单'],
  record: 'currentWarehouse',
  id: 'storeId',
  lenient: true,
  prepare: () => useCompanyStore().dmDefaultLoad(),
  // The rows are typed with `invoiceRq` and `employee`, the form for a plain warehouse. The cast
  // only bridges the types and checks nothing at run time.
  fields: (isNew) => rows(isNew) as Entries<FormRow<Sent<Warehouse>>>,
  create: createWarehouse,
  update: updateWarehouse,
})
