/*
 * Declares the endpoints that create, change, merge and remove receivables and payables, and the
 * one that reads a record with its relatives. Handlers check the request, gather the fields and
 * leave the writing to the functions under books/debts. Create and update share fieldsOf, which
 * decides what becomes of fields that a form did not send. Where a handler works on a stored
 * record itself, it first fetches it by way of holdDebt or findDebt.
 */
import { and, eq } from 'drizzle-orm'
import type { ShouldIncPayDetail } from '@/api/debts'
import type { IncPay } from '@/api/journal'
import { Exact } from '@/utils/decimals'
import { changedUserFields } from '../../books/config/userFields'
import { deduct, recountDebts } from '../../books/debts/balance'
import { debtScopes, findDebt, holdDebt, toDebts, type Debt } from '../../books/debts/held'
import { mergeDebts, takeOut } from '../../books/debts/merging'
import { openProjects } from '../../books/debts/projects'
import { changeDebt, createDebt, nextDebtCode, removeDebt, type DebtFields } from '../../books/debts/records'
import { debtPage } from '../../books/debts/rows'
import { needSeen } from '../../books/writeOffs/amounts'
import { shouldIncPay } from '../../db/debts'
import type { Member } from '../../http/access'
import { post } from '../../http/endpoint'
import { along, id, ids } from '../../http/fields'
import { allOf } from '../../http/paging'
import { debtFields, deductionFields, detailKeys, seenYe, shouldIncPayId, side, type DebtBody } from './fields'

/**
 * For requests that name their side. Those that give just the id of a record ask for the change
 * right without a side.
 */
const rights = ({ shouldIncPay }: { shouldIncPay: IncPay }) => toDebts('change', shouldIncPay)

/**
 * These serve as the empty values of a new record and also as the list of keys to carry over from
 * a stored one.
 */
const noUserFields = { userField1: '', userField2: '', userField3: '', userField4: '', userField5: '' }

/** What a form leaves out is empty, but for what it doesn't show. */
async function fieldsOf(member: Member, body: DebtBody, before?: Debt): Promise<DebtFields> {
  const { shouldIncPay: given, reportYearMonthShow, shouldPics = '', ...fields } = body
  // On an update the stored side decides which custom fields apply, whatever side the body gives.
  const kind = (before?.shouldIncPay ?? given) === 1 ? 'inc' : 'pay'
  const kept = before ?? { ...noUserFields, reportYearMonthShow: 0 }
  // A form that doesn't send reportYearMonthShow doesn't show the detail fields either, so on an
  // update those it leaves out are taken from the stored record instead of being cleared.
  const isPartial = before && reportYearMonthShow === undefined
  // Later spreads win. The stored custom fields first replace whatever the body holds under those
  // keys, then changedUserFields lays its result on top. If a hidden field 3 holds 丙, it stays,
  // while a shown field that was left out ends up empty.
  return {
    ...fields,
    ...(isPartial && Object.fromEntries(detailKeys.map((key) => [key, fields[key] ?? before[key]]))),
    reportYearMonthShow: Number(reportYearMonthShow ?? kept.reportYearMonthShow),
    shouldPics,
    ...Object.fromEntries(Object.keys(noUserFields).map((key) => [key, kept[key as keyof typeof noUserFields]])),
    ...(await changedUserFields(member, kind, body)),
  }
}

export const records = [
  post('/api/should-inc-pay/create', { rights, unread: ['employeeName'], body: debtFields }, async (member) => ({
    shouldIncPayId: await createDebt(member, member.body.shouldIncPay, await fieldsOf(member, member.body)),
  })),

  post(
    '/api/should-inc-pay/update',
    { rights, unread: ['employeeName'], body: { ...debtFields, shouldIncPayId, seenShouldYe: seenYe, along } },
    (member) => {
      const { shouldIncPayId, seenShouldYe, along, ...body } = member.body
      // The fields are worked out in a callback because they depend on the record as changeDebt
      // finds it.
      return changeDebt(member, shouldIncPayId, (before) => fieldsOf(member, body, before), along, seenShouldYe)
    },
  ),

  post(
    '/api/should-inc-pay/update-sub-end',
    { rights: toDebts('change'), body: { shouldIncPayId, ...deductionFields, seenShouldYe: seenYe } },
    async (member) => {
      const { shouldIncPayId, mdlt, ksxf, qtfy, qtsm, seenShouldYe } = member.body
      const debt = await holdDebt(member, shouldIncPayId, 'change')
      // Compares the balance that the caller had in view with that of the held record before
      // anything is deducted.
      needSeen(seenShouldYe, debt.shouldYe)
      // It makes a credit note smaller, too.
      const letOff = (je: string) => (Number(debt.shouldJe) < 0 ? new Exact(je).abs().neg().toFixed(2) : je)
      // The sign follows the debt: on one of -100, both 5 and -5 are passed on as -5.00, which
      // brings the balance nearer to zero. On a positive debt the amounts go through as sent.
      await deduct(member, debt, { subendJeMdlt: letOff(mdlt), subendJeKsxf: letOff(ksxf), subendJeQtfy: letOff(qtfy), subendQtsm: qtsm })
    },
  ),

  post('/api/should-inc-pay/remove', { rights: toDebts('change'), body: { shouldIncPayId } }, (member) =>
    removeDebt(member, member.body.shouldIncPayId),
  ),

  post('/api/should-inc-pay/get-max-code', { rights, body: { shouldIncPay: side } }, (member) =>
    nextDebtCode(member, member.body.shouldIncPay),
  ),

  post('/api/should-inc-pay/merge', { rights, body: { shouldIncPay: side, shouldIncPayIds: ids('应收应付账') } }, async (member) => ({
    shouldIncPayId: await mergeDebts(member, member.body.shouldIncPay, member.body.shouldIncPayIds),
  })),

  post('/api/should-inc-pay/un-merge', { rights: toDebts('change'), unread: ['shouldIncPay'], body: { shouldIncPayId } }, (member) =>
    takeOut(member, member.body.shouldIncPayId),
  ),

  post(
    '/api/should-inc-pay/remove-merge-item',
    {
      rights: toDebts('change'),
      unread: ['shouldIncPay'],
      body: { parentShouldIncPayId: id('合并记录'), shouldIncPayIds: ids('应收应付账') },
    },
    (member) => takeOut(member, member.body.parentShouldIncPayId, member.body.shouldIncPayIds),
  ),

  post(
    '/api/should-inc-pay/refresh-je',
    { rights: toDebts('change'), unread: ['shouldIncPay'], body: { shouldIncPayId } },
    async (member) => {
      const debt = await holdDebt(member, member.body.shouldIncPayId, 'change')
      await recountDebts(member.tx, debt.shouldIncPayId)
    },
  ),

  post(
    '/api/should-inc-pay/get-all-by-id',
    { unread: ['shouldIncPay'], body: { shouldIncPayId } },
    async (member): Promise<ShouldIncPayDetail> => {
      const debt = await findDebt(member, member.body.shouldIncPayId)
      const { readable } = await debtScopes[debt.shouldIncPay].of(member)
      // Every row is read within the member's scope for this side. A parent or part that the
      // member may not see is therefore left out without an error.
      const of = (column: 'shouldIncPayId' | 'parentId', id: number) =>
        allOf((page) => debtPage(member, and(readable, eq(shouldIncPay[column], id)), page))
      const [record] = await of('shouldIncPayId', debt.shouldIncPayId)
      // parent is null both when the record belongs to no merged one and when that one is out of
      // the member's sight. Parts and projects are looked up for merged records alone.
      return {
        record,
        parent: (debt.parentId && (await of('shouldIncPayId', debt.parentId))[0]) || null,
        childList: debt.hasChildRecord ? await of('parentId', debt.shouldIncPayId) : [],
        projects: debt.hasChildRecord ? await openProjects(member.tx, debt) : [],
      }
    },
  ),
]
