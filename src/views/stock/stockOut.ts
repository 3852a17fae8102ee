import type { Sent, Warehouse } from '@/api/catalogue'
import type { FormRow } from '@/components/forms/formTable'
import { useCompanyStore } from '@/store/masterData/company'
import { warehouseForm } from '@/views/catalogue/master/warehouses'

/** The day and the handler of what leaves the warehouse. */
const rows: FormRow<{ invoiceRq: string; employee: number }>[] = [
  { name: 'invoiceRq', label: '出库日期', type: 'date', clearable: false },
  { name: 'employee', label: '经办人', type: 'record', list: 'dmEmployees', placeholder: '点击选择' },
]

/**
 * Whatever its title says, this writes no stock document (`InoutForm` does): it is the form of a warehouse, which notes as well who
 * takes things out of it and when. Only its address leads here, and whoever has that still finds it.
 */
export const StoreCkdEdit = warehouseForm(['添加出库单', '编辑出库单'], '出库编号', rows as unknown as FormRow<Sent<Warehouse>>[], () =>
  useCompanyStore().dmDefaultLoad(),
)
