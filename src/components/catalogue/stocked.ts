import { queryStuffStock, type StuffStoreYe } from '@/api/stock'
import { useStuffStore } from '@/store/catalogue/stuff'
import { companyId } from '@/store/session/user'
import { doubtful, passes } from '../forms/questions'

type Stocked = Pick<StuffStoreYe, 'storeId' | 'dmAssistId1' | 'dmAssistId2' | 'dmAssistId3' | 'stuffSlye' | 'stuffJldw'>

/** Where something is, what it comes in and how much there is: "默认仓库 红_大 100个". */
export function stockText({ storeId, dmAssistId1, dmAssistId2, dmAssistId3, stuffSlye, stuffJldw }: Stocked, stuffName = '') {
  const { getWarehouseLabel, getStuffAssistNames, getUnitLabel } = useStuffStore()
  const attributes = getStuffAssistNames([dmAssistId1, dmAssistId2, dmAssistId3])
  return [getWarehouseLabel(storeId), stuffName, attributes, `${stuffSlye}${getUnitLabel(stuffJldw)}`].filter(Boolean).join(' ')
}

/** For units and attributes. */
export const keptAsItIs = '以下库存仍按原来的单位和属性存放，修改后可以照此出库，确定保存吗？'

const listedMost = 5

/** Asked before a warehouse, unit or attribute is replaced or switched off of which something is in stock. */
export async function agreesToKeep(
  asked: string,
  query: Pick<Parameters<typeof queryStuffStock>[0], 'storeId' | 'stuffId' | 'stuffJldwCombine'>,
  isMeant: (row: StuffStoreYe) => unknown = () => true,
) {
  const asking = queryStuffStock({ ...query, isStocked: 1, companyId: companyId(), nextIndex: 0, countLimit: 1000 })
  const [{ data }] = await Promise.all([asking, useStuffStore().stuffDefaultLoad()])
  const texts = data.data.filter(isMeant).map((row) => stockText(row, row.notDbStuffName))
  const more = texts.length > listedMost ? [`等${texts.length}项`] : []
  return passes(doubtful(asked, [...texts.slice(0, listedMost), ...more]))
}
