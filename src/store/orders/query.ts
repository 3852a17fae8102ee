/*
 * Builds the starting filters for the order, stock document and stock flow lists. Each call
 * returns a new object, so two lists never share one. The types are derived from what the
 * functions return, so a key added here is at once part of what the lists can be asked for.
 */
import type { StuffKind } from '@/api/orders'
import { last3MonthsRange, last3MonthsToTomorrowRange } from '@/utils/dateUtil'

/** What orders and stock documents can be asked for, under the keys that are sent. What is empty asks for nothing. */

const common = () => {
  // The range is worked out when the function is called: a query that is kept overnight keeps its
  // dates until it is built anew.
  const { startDate: beginRq, endDate: endRq } = last3MonthsRange()
  return {
    beginRq,
    endRq,
    stuffName: '',
    orderStatus: '',
    spStatus: '',
    dmPartnerId: '',
    dmProjectId: '',
    dmDeptId: '',
    employeeId: '',
    createUserId: '',
  }
}

export const defaultOrderQuery = (stuffOrderType: StuffKind | '' = '') => ({ stuffOrderType, stuffOrderZy: '', orderFpye: '', ...common() })
export type OrdersAsked = ReturnType<typeof defaultOrderQuery>

export const defaultInoutQuery = (stuffInoutType: StuffKind | '' = '') => ({ stuffInoutType, stuffInoutZy: '', ...common() })
export type InoutsAsked = ReturnType<typeof defaultInoutQuery>

export function defaultFlowQuery() {
  const { startDate: beginRq, endDate: endRq } = last3MonthsToTomorrowRange()
  return { storeId: '', stuffInoutDetailBzu: '', beginRq, endRq }
}
export type FlowAsked = ReturnType<typeof defaultFlowQuery>
