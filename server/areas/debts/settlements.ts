/*
 * Serves the requests that list, show, add, change and remove the settlements of a debt. The
 * handlers that add or change one first take the debt with holdDebt under the right that their
 * route names, then hand it, or its id, to the book functions that write. Three of them also pass
 * the balance that the user saw through needSeen, against the balance of the held debt, before
 * they go on to write. The field groups at the top are shared, so a change there reaches several
 * forms at once.
 */
import { z } from 'zod'
import type { BookedEntry, ShouldIncPayCancelRecord } from '@/api/debts'
import { userFieldsFromNames, userFields } from '../../books/config/userFields'
import { findDebt, holdDebt, toDebts } from '../../books/debts/held'
import {
  changeSettlement,
  findSettlement,
  removeSettlement,
  settleByMoney,
  settleOtherwise,
  settlementsOf,
  settleWith,
} from '../../books/debts/settlements'
import { settlementBook, sources } from '../../books/debts/sources'
import { needReferences } from '../../books/masterData/references'
import { needSeen } from '../../books/writeOffs/amounts'
import { bookedFor } from '../../books/writeOffs/booked'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import { agreed, amount, day, flag, id, pictures, requiredText, text } from '../../http/fields'
import { entryFields } from '../journal/fields'
import { deductionFields, seenYe, shouldIncPayId, writeOffFields } from './fields'

const cancelId = id('核销记录')
const source = z.enum(settlementBook.kinds, '核销方式不正确')

/**
 * The string 'shouldIncPayId' names the body field that the check code belongs to, so renaming the
 * field means changing the string as well.
 */
const debt = { shouldIncPayId, shouldIncPayIdCheckCode: checkCode('shouldIncPay', 'shouldIncPayId') }

/** What the forms send of a settlement. */
const fields = {
  ...debt,
  ...writeOffFields,
  seenShouldYe: seenYe,
}

export const settlements = [
  post('/api/should-inc-pay/cancel-list', { transaction: false, unread: ['shouldIncPay'], body: { shouldIncPayId } }, async (member) => {
    // The debt found isn't used. Waiting for it first means that a failure there ends the request
    // before any settlement is read.
    await findDebt(member, member.body.shouldIncPayId)
    return settlementsOf(member.tx, member.body.shouldIncPayId)
  }),

  post(
    '/api/should-inc-pay/cancel-get-by-id',
    { body: { cancelId } },
    async (member): Promise<ShouldIncPayCancelRecord & { booked?: BookedEntry }> => ({
      ...(await findSettlement(member, member.body.cancelId)),
      booked: await bookedFor(member, member.body.cancelId),
    }),
  ),

  post(
    '/api/should-inc-pay/cancel-by-selected-yw',
    {
      rights: toDebts('settle'),
      unread: ['shouldIncPay'],
      body: {
        ...debt,
        ywType: source,
        ywId: id('业务记录'),
        ywIdCheckCode: checkCode(({ ywType }: { ywType: z.infer<typeof source> }) => sources[ywType].codeKind, 'ywId'),
        ...agreed,
      },
    },
    async (member) => settleWith(member, await holdDebt(member, member.body.shouldIncPayId, 'settle'), member.body),
  ),

  post(
    '/api/should-inc-pay/cancel-other-create',
    { rights: toDebts('settle'), unread: ['shouldIncPay', 'ywType'], body: { ...fields, ywTitle: requiredText('业务标题') } },
    async (member) => {
      // What stays in settlement is passed on as the settlement itself, so the fields that only
      // steer the request are taken out by name. The check code goes to _ for that reason alone.
      const { shouldIncPayId, shouldIncPayIdCheckCode: _, seenShouldYe, ...settlement } = member.body
      const held = await holdDebt(member, shouldIncPayId, 'settle')
      // Compared after holdDebt, so that the balance on the user's screen is measured against the
      // one that the hold returned. A mismatch has to surface before settleOtherwise runs.
      needSeen(seenShouldYe, held.shouldYe)
      await needReferences(member.tx, member.company.companyId, [settlement])
      await settleOtherwise(member, held, settlement)
    },
  ),

  post(
    '/api/should-inc-pay/cancel-update',
    { rights: toDebts('changeSettlement'), unread: ['shouldIncPay', 'ywId', 'ywType'], body: { ...fields, cancelId, withEntry: flag() } },
    async (member) => {
      // A new field that steers the request must be named here too, or it would slip into changes
      // and be handed on as something to change.
      const { cancelId, shouldIncPayId, shouldIncPayIdCheckCode: _, seenShouldYe, withEntry, ...changes } = member.body
      // Only the balance of the held debt is needed: changeSettlement gets the id, where
      // settleOtherwise gets the held debt itself.
      needSeen(seenShouldYe, (await holdDebt(member, shouldIncPayId, 'changeSettlement')).shouldYe)
      await needReferences(member.tx, member.company.companyId, [changes])
      await changeSettlement(member, cancelId, shouldIncPayId, changes, withEntry)
    },
  ),

  post('/api/should-inc-pay/cancel-remove', { rights: toDebts('changeSettlement'), body: { cancelId } }, (member) =>
    removeSettlement(member, member.body.cancelId),
  ),

  post(
    '/api/should-inc-pay/cancel-balance-create',
    {
      rights: toDebts('change'),
      unread: ['shouldIncPay', 'isMultiProject', 'endBj'],
      body: {
        shouldIncPayId,
        accountId: id('账户'),
        balanceRq: day('日期'),
        balanceJe: amount('金额').refine((value) => Number(value) > 0, '金额必须大于0'),
        balanceZy: text('备注'),
        dmBalanceKmId: entryFields.dmBalanceKmId,
        dmProjectId: entryFields.dmProjectId,
        multiProjectJson: entryFields.multiProjectJson,
        balancePics: pictures,
        ...userFields,
        endMdlt: deductionFields.mdlt,
        endKsxf: deductionFields.ksxf,
        endQtfy: deductionFields.qtfy,
        endQtsm: deductionFields.qtsm,
        seenShouldYe: seenYe,
      },
    },
    async (member) => {
      // By now balanceJe is above 0: the refine in the body has turned down '0' and '-5' before
      // the handler starts.
      const { body } = member
      const { accountId, balanceRq, balanceJe, balanceZy, balancePics } = body
      const held = await holdDebt(member, body.shouldIncPayId, 'change')
      needSeen(body.seenShouldYe, held.shouldYe)
      // Built key by key because the body also carries the deductions and the balance seen, which
      // are no part of the entry. The projects change their name on the way, from multiProjectJson
      // to shares.
      const entry = {
        accountId,
        balanceRq,
        balanceJe,
        balanceZy,
        balancePics,
        dmBalanceKmId: body.dmBalanceKmId,
        dmProjectId: body.dmProjectId,
        shares: body.multiProjectJson,
        ...(await userFieldsFromNames(member, 'journal', body)),
      }
      // The form's names change to those of a settlement. Mind the uneven pattern: endKsxf becomes
      // subendJeKsxf, but endQtsm becomes subendQtsm, without Je.
      const letOff = { subendJeMdlt: body.endMdlt, subendJeKsxf: body.endKsxf, subendJeQtfy: body.endQtfy, subendQtsm: body.endQtsm }
      await settleByMoney(member, held, entry, letOff)
    },
  ),
]
