/*
 * Declares the endpoints for write-offs of advances and hands the checked body on to the functions
 * that do the bookkeeping. Those that read run without a transaction and name no right; those that
 * write require the right to write off advances. An amount comes either from a chosen business
 * record or from the form, and each way has its own endpoint.
 */
import { z } from 'zod'
import { right } from '@/utils/rightNames'
import { holdAdvance } from '../../books/advances/held'
import { advanceRow } from '../../books/advances/rows'
import { writeOffBook } from '../../books/advances/sources'
import { changeWriteOff, findWriteOff, removeWriteOff, writeOffOtherwise, writeOffsOf, writeOffWith } from '../../books/advances/writeOffs'
import { needReferences } from '../../books/masterData/references'
import { needSeen } from '../../books/writeOffs/amounts'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { agreed, id, optionalId } from '../../http/fields'
import { seenYe, writeOffFields } from '../debts/fields'
import { ysyfyjId } from './fields'

const cancelId = id('核销记录')
/**
 * The accepted kinds come from the book itself, so this check and the lookup of the check code's
 * kind by sourceOf can't drift apart.
 */
const source = z.enum(writeOffBook.kinds, '核销方式不正确')
const rights = [right.writeOffAdvances] as const

/**
 * The rule that an amount must be above 0 is added at the endpoint for typed amounts, not in the
 * shared writeOffFields.
 */
export const writeOffs = [
  post(
    '/api/ysyfyj-cancel/cancel-ysyfyj-list',
    { transaction: false, body: { ysyfyjId, checkCode: checkCode('ysyfyj', 'ysyfyjId') } },
    (member) => writeOffsOf(member, member.body.ysyfyjId),
  ),

  post('/api/ysyfyj-cancel/cancel-get-by-id', { transaction: false, body: { cancelId } }, (member) =>
    findWriteOff(member, member.body.cancelId),
  ),

  post('/api/ysyfyj-cancel/ysysyf-get-by-cancel-id', { transaction: false, body: { cancelId } }, async (member) => {
    // Goes by way of the write-off, for a caller that knows its id but not the advance.
    const { ysyfyjId } = await findWriteOff(member, member.body.cancelId)
    return advanceRow(member, ysyfyjId)
  }),

  post(
    '/api/ysyfyj-cancel/cancel-by-selected-yw',
    {
      rights,
      body: {
        ysyfyjId,
        ysyfyjIdCheckCode: checkCode('ysyfyj', 'ysyfyjId'),
        ywType: source,
        ywId: id('业务记录'),
        ywIdCheckCode: checkCode(({ ywType }: { ywType: z.infer<typeof source> }) => writeOffBook.sourceOf(ywType).codeKind, 'ywId'),
        ...agreed,
      },
    },
    (member) => writeOffWith(member, member.body.ysyfyjId, member.body),
  ),

  post(
    '/api/ysyfyj-cancel/cancel-other-create-or-update',
    {
      rights,
      unread: ['ywType', 'ywId'],
      body: {
        ...writeOffFields,
        cancelJe: writeOffFields.cancelJe.refine((value) => Number(value) > 0, '核销金额必须大于0'),
        ysyfyjId,
        /** None: a new write-off. */
        cancelId: optionalId('核销记录'),
        seenYsyfyjYe: seenYe,
      },
    },
    async (member) => {
      // Separates the ids and the seen balance, so that fields holds nothing but what describes
      // the write-off.
      const { ysyfyjId, cancelId, seenYsyfyjYe, ...fields } = member.body
      // Comes before anything is written: a user who saw 100 while 75 is left gets a refusal, not
      // a write-off.
      needSeen(seenYsyfyjYe, (await holdAdvance(member, ysyfyjId)).ysyfyjYe)
      // Refuses a reference that doesn't exist for this company, such as an unknown currency,
      // before it can be stored.
      await needReferences(member.tx, member.company.companyId, [fields])
      await (cancelId ? changeWriteOff(member, cancelId, ysyfyjId, fields) : writeOffOtherwise(member, ysyfyjId, fields))
    },
  ),

  post('/api/ysyfyj-cancel/cancel-remove', { rights, body: { cancelId } }, (member) => removeWriteOff(member, member.body.cancelId)),
]
