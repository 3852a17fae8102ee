import type { ShouldIncPayConfigAnswer } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import { and, eq } from 'drizzle-orm'
import { readDocument } from '../../books/config/documents'
import { userFieldMap } from '../../books/config/userFields'
import { debtFilterFields, matching, type DebtFilter } from '../../books/debts/filter'
import { debtScopes } from '../../books/debts/held'
import { sortedDebts } from '../../books/debts/rows'
import { shouldIncPay } from '../../db/debts'
import type { Member } from '../../http/access'
import { post } from '../../http/endpoint'
import { direction, optionalId, page } from '../../http/fields'
import type { Page } from '../../http/paging'

async function list(member: Member & { body: DebtFilter & Page }, side: IncPay, creator = 0) {
  const { readable } = await debtScopes[side].of(member)
  const ofCreator = creator ? eq(shouldIncPay.createUserId, creator) : undefined
  return sortedDebts(member, side, and(readable, ofCreator, matching(member.body)), member.body)
}

const body = { ...debtFilterFields, ...page }

export const reading = [
  post('/api/should-inc-pay/inc-query', { transaction: false, body }, (member) => list(member, 1)),
  post('/api/should-inc-pay/pay-query', { transaction: false, body }, (member) => list(member, -1)),
  post(
    '/api/should-inc-pay/query-from-external',
    { transaction: false, body: { ...body, shouldIncPay: direction, userId: optionalId('记账人') } },
    (member) => list(member, member.body.shouldIncPay ?? -1, member.body.userId),
  ),

  post('/api/should-inc-pay/get-config', {}, async (member): Promise<ShouldIncPayConfigAnswer> => {
    const document = await readDocument(member.tx, member.company.companyId, 'ccc_should_inc_pay_jsons')
    return {
      companyConfig: { ...document, jsonDatas: JSON.parse(document.configValue) },
      incUserFieldMap: await userFieldMap(member, 'inc'),
      payUserFieldMap: await userFieldMap(member, 'pay'),
    }
  }),
]
