/*
 * Declares the endpoints that look up advances: two paged queries, one for older advances, a
 * single advance and the company's configuration document. The paged queries share filter and
 * paging and differ in the rights they ask for.
 */
import { toChangeAdvances, toPickAdvances } from '@/utils/rightNames'
import { advanceFilterFields, matchingAdvances } from '../../books/advances/filter'
import { advancePage, advanceRow, olderAdvances } from '../../books/advances/rows'
import { readDocument } from '../../books/config/documents'
import { post } from '../../http/endpoint'
import { page } from '../../http/fields'
import { ysyfyjId } from './fields'

/**
 * Filter and page fields end up in one flat body, so their names must not clash: a page field
 * would silently replace a filter field of the same name.
 */
const query = { transaction: false, body: { ...advanceFilterFields, ...page } } as const

export const reading = [
  post('/api/ysyfyj/query', { ...query, rights: toChangeAdvances }, (member) =>
    advancePage(member, matchingAdvances(member.body), member.body),
  ),
  post('/api/ysyfyj/query-from-external', { ...query, rights: toPickAdvances }, (member) =>
    advancePage(member, matchingAdvances(member.body), member.body),
  ),
  post('/api/ysyfyj/query-older', { transaction: false, rights: toChangeAdvances, body: advanceFilterFields }, (member) =>
    olderAdvances(member, member.body),
  ),
  post('/api/ysyfyj/get-by-id', { body: { ysyfyjId } }, (member) => advanceRow(member, member.body.ysyfyjId)),
  post('/api/ysyfyj/get-config', {}, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_ysyfyj_jsons'),
  })),
]
