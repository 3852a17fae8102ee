/*
 * Declares the HTTP endpoints under /api/apply as one list of post calls, each with a path, its
 * options and a handler. Nearly all the work happens in the books modules: the body schema checks
 * and fills in the fields, and the handler splits them up and passes them on with the member. One
 * group files and changes applications, while the cnfk group serves the cashier and asks for
 * rights of its own. Names listed under unread have no schema in body, so no handler here uses
 * them.
 */
import { and, isNotNull } from 'drizzle-orm'
import { z } from 'zod'
import type { ApplyBalance, ApplyConfig } from '@/api/applications'
import { right } from '@/utils/rightNames'
import { applicationFilterFields, matchingApplications } from '../books/applications/filter'
import { changeApplication, createApplication, removeApplication } from '../books/applications/records'
import { applicationPage, applicationRow } from '../books/applications/rows'
import { cashierMoves, moveToCashier } from '../books/approvals/cashier'
import { paidOrNot, sumsAtCashier, sumsOfFiled } from '../books/approvals/rows'
import { readConfig } from '../books/config/documents'
import { entriesLinkedTo } from '../books/journal/external'
import { bookApplicationPayment, payApplicationWith } from '../books/payments/applications'
import { letGo } from '../books/payments/entries'
import { openOfApplication } from '../books/payments/recount'
import { apply } from '../db/applications'
import { between, inYuan, outside } from '../db/filters'
import { yuanId } from '../db/masterData'
import { checkCode } from '../http/checkCode'
import { post } from '../http/endpoint'
import {
  agreed,
  amount,
  day,
  id,
  optionalAmount,
  optionalId,
  page,
  pictures,
  reference,
  safeText,
  text,
  whole,
  yesOrNo,
} from '../http/fields'

/**
 * The same field serves every body that names an application, so the checks and the label in error
 * messages agree.
 */
const applyId = id('用款申请单')

/**
 * Approvals and journal entries refer to a document by this pair of type and id. The as const
 * keeps 'APPLY_M' a literal type, where a plain object would widen it to string.
 */
const ofApplication = (applyId: number) => ({ ywType: 'APPLY_M', ywId: applyId }) as const

/**
 * Create and update share these fields, and the defaults apply to both. An update that leaves out
 * applyJe therefore passes on '0', not "unchanged", so a client has to send the whole application
 * each time. The currency uses || where the amounts use ??, so that an id of 0 also becomes
 * yuanId.
 */
const applicationFields = {
  applyRq: day('申请日期'),
  applyJe: optionalAmount('申请金额').transform((value) => value ?? '0'),
  dmMoneyRateId: optionalId('货币单位').transform((value) => value || yuanId),
  applySl: optionalAmount('申请数量', 4).transform((value) => value ?? '0'),
  applySljldw: safeText('数量单位', 20),
  applySm: safeText('申请事由'),
  applyBz: safeText('银行信息'),
  applyPics: pictures.transform((value) => value ?? ''),
  employeeId: reference('经办人'),
  dmPartnerId: reference('对方单位'),
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
}

/**
 * The plain list takes just the two dates from the filter; the cashier's endpoints spread the
 * complete set.
 */
const { beginRq, endRq } = applicationFilterFields
/**
 * A missing value becomes 0 and nothing below -1 is accepted. The two older sums also pass -1 to
 * paidOrNot themselves.
 */
const cnSfStatus = whole('付款状态', { min: -1, fallback: 0 })

/**
 * Options shared by the two cashier reads that need nothing but the application's id. Changing the
 * rights here changes both.
 */
const toPay = { rights: [right.payApplications], unread: ['applyMenu'], body: { applyId } } as const

/** What the cashier knew to be paid, in yuan, and whether the rest isn't to be paid any more. */
const said = { paidBefore: optionalAmount('已付金额'), isEnd: yesOrNo('是否付清') }

/**
 * The check code is tied to the kind 'balance' and to the sibling field balanceId by name, so the
 * two must stay in the same body and keep these names.
 */
const linkedEntry = { applyId, balanceId: id('日记账记录'), balanceIdCheckCode: checkCode('balance', 'balanceId') }

export const applications = [
  post('/api/apply/get-config', { unread: ['applyMenu'] }, async ({ tx, company }): Promise<ApplyConfig> => {
    // The default covers a configuration without this entry, so the client receives an empty list
    // and not undefined.
    const { applySljldw = [] } = await readConfig(tx, company.companyId, 'ccc_apply_jsons')
    return { applySljldw }
  }),

  post('/api/apply/query', { transaction: false, unread: ['applyMenu'], body: { beginRq, endRq, cnSfStatus, ...page } }, (member) =>
    applicationPage(member, and(matchingApplications(member.body), paidOrNot(apply, member.body.cnSfStatus)), member.body),
  ),

  post('/api/apply/query-older', { transaction: false, unread: ['applyMenu'], body: { beginRq } }, (member) => {
    // between gets a lower bound alone and outside turns it round. With beginRq 2026-03-01 the sum
    // concerns what a list starting on that day leaves out.
    const older = outside(between(apply.applyRq, member.body.beginRq))
    // Applications can be in different currencies, so each amount is converted to yuan before it
    // is added up.
    return sumsOfFiled(member, 'APPLY_M', and(older, paidOrNot(apply, -1)), inYuan(apply.applyJe, apply.dmMoneyRateId))
  }),

  post('/api/apply/get-by-id', { unread: ['applyMenu'], body: { applyId } }, async (member) => ({
    apply: await applicationRow(member, member.body.applyId),
  })),

  post('/api/apply/create', { unread: ['applyMenu', 'applyUserId', 'employeeName'], body: applicationFields }, async (member) => ({
    applyId: await createApplication(member, member.body),
  })),

  post('/api/apply/update', { unread: ['applyMenu', 'applyUserId', 'employeeName'], body: { ...applicationFields, applyId } }, (member) => {
    // The id says which application to change and must not travel among the fields to be written.
    const { applyId, ...fields } = member.body
    return changeApplication(member, applyId, fields)
  }),

  post('/api/apply/remove', { unread: ['applyMenu'], body: { applyId } }, (member) => removeApplication(member, member.body.applyId)),

  post(
    '/api/apply/submit-to-cnfk',
    {
      // The right depends on the requested move: to needs the paying right and back the returning
      // right, while rollback names none here and leaves any further check to moveToCashier. A
      // move added to cashierMoves needs an entry here too.
      rights: ({ actionType }) =>
        ({ to: [right.payApplications] as const, rollback: [], back: [right.returnApplications] as const })[actionType],
      unread: ['applyMenu'],
      body: { applyId, actionType: z.enum(cashierMoves, '操作不正确') },
    },
    (member) => moveToCashier(member, ofApplication(member.body.applyId), member.body.actionType),
  ),

  post(
    '/api/apply/cnfk-query',
    {
      transaction: false,
      rights: [right.payApplications, right.returnApplications],
      unread: ['applyMenu'],
      body: { ...applicationFilterFields, cnSfStatus, ...page },
    },
    (member) =>
      applicationPage(
        member,
        and(isNotNull(apply.handedTime), matchingApplications(member.body), paidOrNot(apply, member.body.cnSfStatus)),
        member.body,
      ),
  ),

  post(
    '/api/apply/cnfk-query-older',
    {
      transaction: false,
      rights: [right.payApplications, right.returnApplications],
      unread: ['applyMenu'],
      body: { ...applicationFilterFields, cnSfStatus },
    },
    (member) => {
      // Both dates have to leave the filter. If beginRq stayed in asked, matchingApplications
      // would want dates from that day on while the condition below wants those outside the range,
      // and the sum would come out empty. endRq is bound to _ merely to drop it.
      const { beginRq, endRq: _, cnSfStatus, ...asked } = member.body
      // The status the cashier picked is combined with the fixed -1, so a choice that contradicts
      // -1 matches nothing instead of widening the sum.
      const isUnpaid = and(paidOrNot(apply, cnSfStatus), paidOrNot(apply, -1))
      const where = and(matchingApplications(asked), isUnpaid, outside(between(apply.applyRq, beginRq)))
      // Adds up what is still open on each application, where query-older adds the full applyJe.
      // An application paid in part counts here with its remainder.
      return sumsAtCashier(member, 'APPLY_M', where, inYuan(openOfApplication, apply.dmMoneyRateId))
    },
  ),

  post('/api/apply/cnfk-read-left-apply-je', toPay, async (member) => (await applicationRow(member, member.body.applyId)).openJe),

  post(
    '/api/apply/cnfk-balance-create',
    {
      rights: [right.payApplications],
      unread: ['applyMenu'],
      body: {
        applyId,
        accountId: id('交易账户'),
        dmBalanceKmId: id('支出科目'),
        balanceRq: day('付款日期'),
        balanceJe: amount('付款金额').refine((value) => Number(value) > 0, '付款金额必须大于0'),
        balanceZy: text('摘要', 500),
        balancePics: pictures,
        ...said,
      },
    },
    (member) => {
      // money keeps just the fields of the new journal entry, whose balanceJe the schema has
      // already required to be above 0. What the cashier believed about earlier payments goes
      // separately, as it describes the application and not the entry.
      const { applyId, paidBefore, isEnd, ...money } = member.body
      return bookApplicationPayment(member, applyId, money, { paidBefore, isEnd })
    },
  ),

  post('/api/apply/cnfk-balance-list', toPay, async (member): Promise<ApplyBalance[]> => {
    // The application is read first because its project is needed for the search, and the id used
    // from here on is the one from the row that was found.
    const { applyId, dmProjectId } = await applicationRow(member, member.body.applyId)
    // An application without a project passes an empty list, not a list holding 0.
    const found = await entriesLinkedTo(member, ofApplication(applyId), dmProjectId ? [dmProjectId] : [])
    // Every entry gets the same balanceType. The client may send that field back when it unlinks
    // an entry, which is why cnfk-remove-from-balance lists it as unread.
    return found.map((entry) => ({ ...entry, balanceType: '实付' }))
  }),

  post(
    '/api/apply/cnfk-selected-from-balance',
    { rights: [right.payApplications], unread: ['applyMenu'], body: { ...linkedEntry, ...agreed, ...said } },
    (member) => {
      // Unlike cnfk-balance-create, this pays with an entry that exists already, so choice carries
      // its id and check code along with the agreed fields.
      const { applyId, paidBefore, isEnd, ...choice } = member.body
      return payApplicationWith(member, applyId, choice, { paidBefore, isEnd })
    },
  ),

  post(
    '/api/apply/cnfk-remove-from-balance',
    { rights: [right.payApplications], unread: ['applyMenu', 'balanceType'], body: linkedEntry },
    (member) => letGo(member, ofApplication(member.body.applyId), member.body.balanceId),
  ),
]
