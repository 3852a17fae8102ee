import { advanceFilterFields, matching } from '../../books/advances/filter'
import { advancePage, advanceRow, olderAdvances } from '../../books/advances/rows'
import { readDocument } from '../../books/config/documents'
import { post } from '../../http/endpoint'
import { page } from '../../http/fields'
import { ysyfyjId } from './fields'

const list = (path: string) =>
  post(path, { transaction: false, body: { ...advanceFilterFields, ...page } }, (member) =>
    advancePage(member, matching(member.body), member.body),
  )

export const reading = [
  list('/api/ysyfyj/query'),
  list('/api/ysyfyj/query-from-external'),
  post('/api/ysyfyj/query-older', { transaction: false, body: advanceFilterFields }, (member) => olderAdvances(member, member.body)),
  post('/api/ysyfyj/get-by-id', { body: { ysyfyjId } }, (member) => advanceRow(member, member.body.ysyfyjId)),
  post('/api/ysyfyj/get-config', {}, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_ysyfyj_jsons'),
  })),
]
