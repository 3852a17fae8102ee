/*
 * Defines the two screens that give partners to a member and take them back. Both spread what
 * `shared` returns and add their own title, conditions and request. They read and write the one
 * `queryParams` of the partner store, so a change made on either screen holds for the other.
 */
import { updatePartnerDistribute, updatePartnerUnDistribute } from '@/api/partners'
import { defaultPartnerQuery, usePartnerStore } from '@/store/partners/partner'
import { byManager } from '../managers/assignment'
import { assignmentScreen } from '../managers/assignmentScreen'
import { distributeConditions, unDistributeConditions } from './conditions'
import { categoryLines } from './lines'

/** What partners are asked for here counts in their list, too, and the other way round. */
const shared = <List extends 'queryDistributeData' | 'queryUnDistributeData'>(list: List) => ({
  noun: '客户',
  lists: {
    // The store is fetched inside each function, not when the module loads, because Pinia may not
    // be active by then. `List` ties the type of the rows to the list named.
    list: (): ReturnType<typeof usePartnerStore>[List] => usePartnerStore()[list],
    query: () => usePartnerStore().queryParams,
    setQuery: (query: ReturnType<typeof defaultPartnerQuery>) => (usePartnerStore().queryParams = query),
    forget: () => (usePartnerStore().queryParams = defaultPartnerQuery()),
    prepare: () => usePartnerStore().needConfig(),
  },
  // Read at each call, so that the lines follow the categories in the store's current settings.
  look: () => ({ titleField: 'partnerName' as const, fieldsConfig: categoryLines(usePartnerStore().conf) }),
  lasts: 'shared' as const,
  done: '保存成功！',
  failed: '操作失败',
  refusalsShown: true,
})

type Lists = ReturnType<typeof usePartnerStore>
type Distributed = Lists['queryDistributeData']['data'][number]
type Assigned = Lists['queryUnDistributeData']['data'][number]

export const PartnerDistribute = assignmentScreen({
  ...shared('queryDistributeData'),
  title: '分配客户',
  conditions: distributeConditions,
  // The ids travel as one string: ticked partners 4 and 9 are sent as '4,9'.
  give: (companyId, userId, ticked: readonly Distributed[]) =>
    updatePartnerDistribute({ companyId, userId, dmPartnerIds: ticked.map(({ dmPartnerId }) => dmPartnerId).join(',') }),
})

export const PartnerUnDistribute = assignmentScreen({
  ...shared('queryUnDistributeData'),
  title: '收回客户',
  conditions: unDistributeConditions,
  // No member is named here, unlike in `give`: the rows themselves go to `byManager`, along with
  // the way to read their ids.
  takeBack: (companyId, ticked: readonly Assigned[]) =>
    updatePartnerUnDistribute(
      companyId,
      byManager(ticked, ({ dmPartnerId }) => dmPartnerId),
    ),
})
