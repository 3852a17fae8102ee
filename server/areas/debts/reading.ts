/*
 * Declares the endpoints that read receivables and payables. The three lists end in debtList with
 * side 1 or -1, the summary of older debts ends in olderDebts, and get-config joins the stored
 * settings document with the custom fields of both sides.
 */
import type { ShouldIncPayConfigAnswer } from '@/api/debts'
import { readDocument } from '../../books/config/documents'
import { userFieldMap } from '../../books/config/userFields'
import { debtFilterFields } from '../../books/debts/filter'
import { toDebts } from '../../books/debts/held'
import { debtList, olderDebts } from '../../books/debts/list'
import { post } from '../../http/endpoint'
import { direction, optionalId, page } from '../../http/fields'

const body = { ...debtFilterFields, ...page }

export const reading = [
  post('/api/should-inc-pay/inc-query', { transaction: false, rights: toDebts('settle', 1), body }, (member) =>
    debtList(member, 1, member.body),
  ),
  post('/api/should-inc-pay/pay-query', { transaction: false, rights: toDebts('settle', -1), body }, (member) =>
    debtList(member, -1, member.body),
  ),
  post(
    '/api/should-inc-pay/query-from-external',
    {
      transaction: false,
      // The default side has to match the one in the handler, or rights would be checked for one
      // side and the other one listed.
      rights: ({ shouldIncPay }) => toDebts('settle', shouldIncPay ?? -1),
      body: { ...body, shouldIncPay: direction, userId: optionalId('记账人') },
    },
    (member) => debtList(member, member.body.shouldIncPay ?? -1, member.body),
  ),

  post(
    '/api/should-inc-pay/query-older',
    {
      transaction: false,
      rights: ({ shouldIncPay }) => toDebts('settle', shouldIncPay ?? 1),
      body: { ...debtFilterFields, shouldIncPay: direction },
    },
    (member) => {
      // The default is 1 here, unlike the -1 above, and agrees with the one in rights. Taking the
      // side out leaves asked with filter fields alone.
      const { shouldIncPay = 1, ...asked } = member.body
      return olderDebts(member, shouldIncPay, asked)
    },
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
