/*
 * Declares the endpoints that create, change, deduct from, merge and remove advances, suggest the
 * next code and recount a balance. All but the recount ask for the right to change advances. The
 * handlers sort the checked fields into arguments and leave the work to functions of the books.
 */
import { toChangeAdvances as rights } from '@/utils/rightNames'
import { recountAdvances } from '../../books/advances/balance'
import { advanceScope } from '../../books/advances/held'
import { mergeAdvances, removeAdvance } from '../../books/advances/merging'
import { changeAdvance, createOpeningAdvance, deduct, nextAdvanceCode } from '../../books/advances/records'
import { advanceRow } from '../../books/advances/rows'
import { takeBooksTurn } from '../../books/records/turn'
import { post } from '../../http/endpoint'
import { along, ids } from '../../http/fields'
import { deductionFields, seenYe, side } from '../debts/fields'
import { advanceFields, ysyfyjId } from './fields'

/**
 * Fields named under unread may come with a request but never reach the handler, so an update
 * can't turn an advance to the other side.
 */
export const records = [
  post(
    '/api/ysyfyj/create-init',
    { rights, unread: ['ysyfyjId', 'initYsyfyj', 'employeeName'], body: { ...advanceFields, balanceIncPay: side } },
    async (member) => {
      const { balanceIncPay, ...fields } = member.body
      return advanceRow(member, await createOpeningAdvance(member, balanceIncPay, fields))
    },
  ),

  post(
    '/api/ysyfyj/update',
    {
      rights,
      unread: ['balanceIncPay', 'initYsyfyj', 'employeeName'],
      body: { ...advanceFields, ysyfyjId, seenYsyfyjYe: seenYe, along },
    },
    (member) => {
      // What is left in fields goes on as the change itself, so a new body field that isn't part
      // of it must be taken out here.
      const { ysyfyjId, seenYsyfyjYe, along, ...fields } = member.body
      return changeAdvance(member, ysyfyjId, fields, along, seenYsyfyjYe)
    },
  ),

  post('/api/ysyfyj/update-sub-end', { rights, body: { ysyfyjId, ...deductionFields, seenYsyfyjYe: seenYe } }, (member) => {
    const { ysyfyjId, mdlt, ksxf, qtfy, qtsm, seenYsyfyjYe } = member.body
    const letOff = { subendJeMdlt: mdlt, subendJeKsxf: ksxf, subendJeQtfy: qtfy, subendQtsm: qtsm }
    return deduct(member, ysyfyjId, letOff, seenYsyfyjYe)
  }),

  post('/api/ysyfyj/merge', { rights, body: { ysyfyjIds: ids('预收预付记录') } }, (member) => mergeAdvances(member, member.body.ysyfyjIds)),

  post('/api/ysyfyj/remove', { rights, body: { ysyfyjId } }, (member) => removeAdvance(member, member.body.ysyfyjId)),

  post('/api/ysyfyj/get-max-code', { rights, body: { incPay: side } }, (member) => nextAdvanceCode(member, member.body.incPay)),

  post('/api/ysyfyj/refresh-ye', { body: { ysyfyjId } }, async (member) => {
    // The order matters: the turn and the hold come before the recount, and the row is read last,
    // or the answer would still show the old balance.
    await takeBooksTurn(member)
    await advanceScope.hold(member, member.body.ysyfyjId)
    await recountAdvances(member, member.body.ysyfyjId)
    return advanceRow(member, member.body.ysyfyjId)
  }),
]
