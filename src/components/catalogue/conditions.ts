import { useStuffStore } from '@/store/catalogue/stuff'
import type { Condition } from '../lists/conditions'
import type { Member } from '../lists/listConfig'

/** By which category commodities and what belongs to them are looked for. */
export const category = <Query extends object>(
  key: Member<Query>,
  label = '商品类别',
  /** What other conditions are without a category. */
  alone: Partial<Query> = {},
  /** What becomes of them with another one. */
  others: (code: unknown) => Partial<Query> = (code) => (code ? {} : alone),
  placeholder = '请选择商品类型',
): Condition<Query> => ({
  keys: [key],
  field: {
    type: 'categoryField',
    name: key,
    label,
    props: { placeholder, stoppedToo: true },
    write: (code) => ({ ...others(code), [key]: code }),
  },
  says: (query) => useStuffStore().getStuffTypeLabel(query[key] as string | number),
  everything: alone,
})

export const warehouse = <Query extends object>(key: Member<Query>, label = '仓库名称'): Condition<Query> => ({
  keys: [key],
  field: {
    type: 'searchList',
    name: key,
    label,
    props: () => ({ columns: useStuffStore().warehouseList, mapping: { text: 'storeName', value: 'storeId' }, placeholder: '请选择仓库' }),
  },
  says: (query) => useStuffStore().getWarehouseLabel(query[key] as string | number),
})
