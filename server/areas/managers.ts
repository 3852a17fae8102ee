import { and } from 'drizzle-orm'
import { assign, assignedPage, takeBack } from '../books/managers/assignment'
import { partnerScope } from '../books/partners/held'
import { matching, partnerOrder, partnerPage, partnerRows } from '../books/partners/rows'
import { post } from '../http/endpoint'
import { id, ids, idsByUser, optionalId, page, text } from '../http/fields'

const userId = id('管辖人')

const partnerQuery = {
  rights: ['7011'],
  transaction: false,
  body: { partnerName: text('客户名称'), partnerLxr: text('联系人'), partnerLb: text('客户分类'), userId: optionalId('所属销售'), ...page },
} as const

/** Who looks after partners, projects and departments. */
export const managers = [
  post('/api/partner/crm-distribute-query', partnerQuery, (member) =>
    partnerPage(member, matching({ ...member.body, isAvailable: 1 }), member.body),
  ),
  post('/api/partner/crm-distribute-save', { rights: ['7011'], body: { userId, dmPartnerIds: ids('客户') } }, (member) =>
    assign(member, 'partner', partnerScope, member.body.dmPartnerIds, member.body.userId),
  ),
  post('/api/partner/crm-un-distribute-query', partnerQuery, async (member) => {
    const { userId, ...filter } = member.body
    const { readable } = await partnerScope.of(member)
    return assignedPage(
      member,
      'partner',
      {
        where: and(readable, matching({ ...filter, isAvailable: 1 })),
        orderBy: await partnerOrder(member),
        rowsOf: (found) => partnerRows(member, found),
      },
      member.body,
    )
  }),
  post(
    '/api/partner/crm-un-distribute-save',
    { rights: ['7011'], content: 'dmPartnerIds', body: { dmPartnerIds: idsByUser('客户') } },
    (member) => takeBack(member, 'partner', partnerScope, member.body.dmPartnerIds),
  ),
]
