import { toChangeAdvances, toPickAdvances } from '@/utils/rightNames'
import type { RightCode } from '@/utils/rights'
import { advanceFilterFields, matching } from '../../books/advances/filter'
import { advancePage, advanceRow, olderAdvances } from '../../books/advances/rows'
import { readDocument } from '../../books/config/documents'
import { post } from '../../http/endpoint'
import { page } from '../../http/fields'
import { ysyfyjId } from './fields'

const list = (path: string, rights: readonly RightCode[]) =>
  post(path, { transaction: false, rights, body: { ...advanceFilterFields, ...page } }, (member) =>
    advancePage(member, matching(member.body), member.body),
  )

export const reading = [
  list('/api/ysyfyj/query', toChangeAdvances),
  list('/api/ysyfyj/query-from-external', toPickAdvances),
  post('/api/ysyfyj/query-older', { transaction: false, rights: toChangeAdvances, body: advanceFilterFields }, (member) =>
    olderAdvances(member, member.body),
  ),
  post('/api/ysyfyj/get-by-id', { body: { ysyfyjId } }, (member) => advanceRow(member, member.body.ysyfyjId)),
  post('/api/ysyfyj/get-config', {}, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_ysyfyj_jsons'),
  })),
]
