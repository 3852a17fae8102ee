/*
 * Lists the debts and the settlements of chosen partners. Both go through `whole`, which adds the
 * company, loads the lookups beside the request and wraps the bare rows as the answer that
 * `wholeList` takes.
 */
import { queryShouldIncPayCancelReportDetail, queryShouldIncPayReportDetail } from '@/api/debts'
import { today } from '@/utils/dateUtil'
import { wholeList } from '../kit/pagedList'
import { debtsShown, withLookups } from './shouldIncPay'
import { settlementsShown } from './statistics'

/** Which records of one or several partners are looked at. */
export interface PartnersAsked {
  beginRq: string
  endRq: string
  rqType: string
  shouldIncPay: string
  dmPartnerId: (string | number)[]
}

const whole = <Sent, Row>(
  ask: (query: PartnersAsked & { companyId: number }) => Promise<Sent[]>,
  shown: (rows: Sent[]) => Row[],
  companyId: number,
) =>
  wholeList(async (query: PartnersAsked) => {
    // An empty `endRq` is sent as today, while an empty `beginRq` goes out as it is. The company
    // comes last, so nothing in the query can replace it.
    const data = await withLookups(ask({ ...query, endRq: query.endRq || today(), companyId }))
    return { code: 200, msg: '', data }
  }, shown)

export const debtsOfPartners = (companyId: number) =>
  whole(async (query) => (await queryShouldIncPayReportDetail(query)).data, debtsShown, companyId)

export const settlementsOfPartners = (companyId: number) =>
  whole(async (query) => (await queryShouldIncPayCancelReportDetail(query)).data.list_cancel, settlementsShown, companyId)
