import type { GoodsInoutQuery } from '@/api/goods'
import { last3MonthsRange } from '@/utils/dateUtil'

/** What items and documents can be asked for, under the keys that are sent. What is empty asks for nothing. */

export const defaultItemQuery = () => ({ keyWord: '', quantity: '', typeId: '' as string | number, isAvailable: '1' })
export type ItemsAsked = ReturnType<typeof defaultItemQuery>

type Asked = Pick<GoodsInoutQuery, 'isInoutRq1CreateRq2' | 'inoutListStyle'>

export function defaultFlowQuery() {
  const { startDate: beginRq, endDate: endRq } = last3MonthsRange()
  return {
    ...{ beginRq, endRq, inoutZy: '', mainCode: '', inOrOut: '', isAvailable: '1' },
    ...{ typeId: '' as string | number, goodsId4query: '' as string | number },
    ...{ dmPartnerId: '', dmProjectId: '', dmDeptId: '', employeeId: '' },
    isInoutRq1CreateRq2: '' as NonNullable<Asked['isInoutRq1CreateRq2']>,
    inoutListStyle: '' as NonNullable<Asked['inoutListStyle']>,
  }
}
export type GoodsFlowAsked = ReturnType<typeof defaultFlowQuery>
