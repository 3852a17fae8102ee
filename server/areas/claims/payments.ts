/*
 * Serves the cashier's side of expense claims: handing a claim over or back, listing what there is
 * to pay, recording the payment, and tying it to journal entries or advances. The field schemas
 * describe each request; a handler reshapes the body and passes it with the member to helpers from
 * the books modules, where the reading and writing happens. The paged list and the sums of older
 * claims share one filter and one reading of the payment status, so a change to either reaches
 * both.
 */
import { and, eq, isNotNull, isNull, ne } from 'drizzle-orm'
import { z } from 'zod'
import type { CnfkBalances, CnfkRecord } from '@/api/claims'
import type { OlderOpen } from '@/api/kit'
import { right, toChangeEntries } from '@/utils/rightNames'
import { cashierMoves, moveToCashier } from '../../books/approvals/cashier'
import { paidOrNot, sumsAtCashier } from '../../books/approvals/rows'
import { claimFilterFields, matchingClaims } from '../../books/claims/filter'
import { claimPage, claimRow } from '../../books/claims/rows'
import { entriesLinkedTo } from '../../books/journal/external'
import { bookClaimPayment, claimantsOf, openAdvance, savePayment, unreadLoan } from '../../books/payments/claims'
import { letGo, payWith, purposesOf } from '../../books/payments/entries'
import { openOfClaim } from '../../books/payments/recount'
import { offsetAdvance, offsetAdvances, returnAdvance } from '../../books/payments/offsets'
import { nextCode } from '../../books/records/codes'
import { baoxiao } from '../../db/claims'
import { between, outside } from '../../db/filters'
import type { Member } from '../../http/access'
import { checkCode } from '../../http/checkCode'
import { post } from '../../http/endpoint'
import {
  agreed,
  along,
  amount,
  day,
  id,
  onOrOff,
  optionalAmount,
  optionalDay,
  page,
  pictures,
  reference,
  requiredText,
  safeText,
  text,
  whole,
} from '../../http/fields'

/**
 * Shared by the endpoints that pay, book and link, and by the move back from the cashier; a change
 * here reaches them all at once.
 */
const rights = [right.payClaims] as const
const baoxiaoId = id('报销单')

/**
 * Inside, baoxiaoId is the plain number and hides the field schema of the same name. The const
 * assertion keeps ywType as the literal 'BAOXIAO' instead of a wide string.
 */
const ofClaim = (baoxiaoId: number) => ({ ywType: 'BAOXIAO', ywId: baoxiaoId }) as const

/**
 * Linking and unlinking spread the same fields. The check code refers to its neighbour by the name
 * 'balanceId', so rename the two together.
 */
const linkedEntry = {
  baoxiaoId,
  balanceId: id('日记账记录'),
  balanceIdCheckCode: checkCode('balance', 'balanceId'),
  balanceType: z.enum(['实付', '预借'], '关联类型不正确'),
}

/**
 * Two ids, each with its own check code, since the request names both the claim and the advance.
 * Choosing an advance hands the whole body on, while returning one passes just the two ids.
 */
const linkedAdvance = {
  baoxiaoId,
  baoxiaoIdCheckCode: checkCode('baoxiao', 'baoxiaoId'),
  ysyfyjId: id('预收预付记录'),
  ysyfyjIdCheckCode: checkCode('ysyfyj', 'ysyfyjId'),
}

/** In the cashier's list 2 means paid, but not yet in the journal as it should be. */
const paidAs = (status: number) =>
  status === 2
    ? and(paidOrNot(baoxiao, 1), ne(baoxiao.cnShifuJe, '0'), isNull(baoxiao.cnShifuBalanceId), eq(baoxiao.cnShifuBalanceNotneed, 0))
    : paidOrNot(baoxiao, status)

/** What the cashier's list is asked for. */
const listed = {
  ...claimFilterFields,
  baoxiaoCode: text('报销单号', 30),
  cnShiFuStatus: whole('付款状态', { min: -1, fallback: 0 }),
}

/**
 * The company comes from the member, not from the request. The code and the status are taken out
 * first, so matchingClaims gets only the remaining filter. An empty code gives undefined, which
 * and() drops; a given code must match exactly. A missing status counts as 0.
 */
const matchingAll = ({ company }: Member, { baoxiaoCode, cnShiFuStatus = 0, ...filter }: Partial<z.infer<z.ZodObject<typeof listed>>>) =>
  and(matchingClaims(company.companyId, filter), baoxiaoCode ? eq(baoxiao.baoxiaoCode, baoxiaoCode) : undefined, paidAs(cnShiFuStatus))

export const payments = [
  post(
    '/api/baoxiao/cnfk',
    {
      // The right depends on the move: 'to' needs handOverClaims and 'back' needs payClaims.
      // 'rollback' names none, because it hangs on whose claim it is: a cashier who tries it on
      // another's claim is refused for that reason.
      rights: ({ actionType }) => ({ to: [right.handOverClaims] as const, rollback: [], back: rights })[actionType],
      body: { baoxiaoId, actionType: z.enum(cashierMoves, '操作不正确') },
    },
    (member) => moveToCashier(member, ofClaim(member.body.baoxiaoId), member.body.actionType),
  ),

  post('/api/baoxiao/cnfk-query', { transaction: false, rights, body: { ...listed, ...page } }, (member) =>
    claimPage(member, and(isNotNull(baoxiao.handedTime), matchingAll(member, member.body)), member.body),
  ),
  post('/api/baoxiao/cnfk-query-older', { transaction: false, rights, body: listed }, async (member): Promise<OlderOpen[]> => {
    // Both dates are kept out of the common filter, which would otherwise confine the sums to the
    // very period they must lie outside of. The status asked for stays in, so it narrows both sums
    // below as well.
    const { beginRq, endRq: _, ...asked } = member.body
    const where = and(matchingAll(member, asked), outside(between(baoxiao.baoxiaoRq, beginRq)))
    const unpaid = await sumsAtCashier(member, 'BAOXIAO', and(where, paidAs(-1)), openOfClaim)
    // Unpaid claims are summed by what is still open, these by what was paid, since here the money
    // has gone out and only the journal entry is lacking.
    const unbooked = await sumsAtCashier(member, 'BAOXIAO', and(where, paidAs(2)), baoxiao.cnShifuJe)
    // Only the second group carries isUnbooked, so a caller tells the groups apart by whether the
    // field is there.
    return [...unpaid, ...unbooked.map((sums) => ({ ...sums, isUnbooked: true as const }))]
  }),

  post('/api/baoxiao/cnfk-record-get', { rights, body: { baoxiaoId } }, async (member): Promise<CnfkRecord> => {
    const record = await claimRow(member, member.body.baoxiaoId)
    const claimantIds = await claimantsOf(member, record)
    // The two lookups run one after the other, as the second await starts only when the first is
    // done. Each result says separately whether something exists and whether this member may see
    // it.
    const [advance, loan] = [await openAdvance(member, claimantIds), await unreadLoan(member, claimantIds)]
    return {
      record,
      defaultDmBalanceKmId: 0,
      claimantIds,
      hasYsyfyj: advance.isThere,
      hasUnreadLoan: loan.isThere,
      seesYsyfyj: advance.isShown,
      seesUnreadLoan: loan.isShown,
    }
  }),

  post('/api/baoxiao/cnfk-record-get-max-baoxiao-code', { rights }, (member) => nextCode(member, baoxiao)),

  post(
    '/api/baoxiao/cnfk-record-save',
    {
      rights,
      unread: ['baoxiaoJe'],
      body: {
        baoxiaoId,
        baoxiaoCode: text('报销单号', 30),
        cnShifuRq: day('付款日期'),
        cnShifuJe: amount('实付金额'),
        cnYujieJe: optionalAmount('预借金额').transform((value) => value ?? '0'),
        cnShifuSm: safeText('付款说明'),
        cnShifuPics: pictures.transform((value) => value ?? ''),
        cnShifuBalanceNotNeed: onOrOff(),
        dmPartnerId: reference('对方单位'),
        dmProjectId: reference('归属项目'),
        dmDeptId: reference('归属部门'),
        seenYujieJe: optionalAmount('预借金额'),
        along,
      },
    },
    (member) => {
      // The request spells NotNeed, the column Notneed, hence the renaming. seenYujieJe and along
      // are taken out so that they don't end up among the payment's own values. An omitted
      // cnYujieJe has already become '0', whereas seenYujieJe has no such default.
      const { baoxiaoId, seenYujieJe, along, cnShifuBalanceNotNeed: cnShifuBalanceNotneed, ...payment } = member.body
      return savePayment(member, baoxiaoId, { ...payment, cnShifuBalanceNotneed }, seenYujieJe, along)
    },
  ),

  post(
    '/api/baoxiao/cnfk-record-balance-create',
    {
      rights,
      body: {
        baoxiaoId,
        balanceRq: optionalDay('付款日期'),
        balanceJe: optionalAmount('实付金额'),
        accountId: id('交易账户'),
        dmBalanceKmId: id('支出科目'),
        balanceZy: requiredText('摘要', 500),
        includePics: text('票据', 2),
      },
    },
    (member) => {
      const { baoxiaoId, includePics, balanceRq, balanceJe, ...entry } = member.body
      // One character for each of the two kinds of pictures: '10' gives [true, false]. A short or
      // empty text counts as false for the places it lacks.
      const pictures: [boolean, boolean] = [includePics[0] === '1', includePics[1] === '1']
      return bookClaimPayment(member, baoxiaoId, { ...entry, pictures }, { balanceRq, balanceJe })
    },
  ),

  post('/api/baoxiao/cnfk-balance-list', { rights: toChangeEntries, body: { baoxiaoId } }, async (member): Promise<CnfkBalances> => {
    // The key is built from the row that was found, so the claim is looked up for this member
    // before its entries are read.
    const record = ofClaim((await claimRow(member, member.body.baoxiaoId)).baoxiaoId)
    return {
      balanceList: await entriesLinkedTo(member, record),
      balanceTypeMap: (await purposesOf(member, record)) as CnfkBalances['balanceTypeMap'],
    }
  }),

  post('/api/baoxiao/cnfk-selected-from-balance', { rights, body: { ...linkedEntry, ...agreed } }, (member) => {
    // payWith knows the balanceType of the request as purpose; the rest, with the entry's id and
    // the agreed fields, goes through unchanged.
    const { baoxiaoId, balanceType: purpose, ...choice } = member.body
    return payWith(member, ofClaim(baoxiaoId), { ...choice, purpose })
  }),

  post('/api/baoxiao/cnfk-remove-from-balance', { rights, body: linkedEntry }, (member) =>
    letGo(member, ofClaim(member.body.baoxiaoId), member.body.balanceId),
  ),

  post('/api/baoxiao/cnfk-ysyfyj-list', { rights: [right.readAdvances, right.writeOffAdvances], body: { baoxiaoId } }, async (member) =>
    offsetAdvances(member, (await claimRow(member, member.body.baoxiaoId)).baoxiaoId),
  ),

  post('/api/baoxiao/cnfk-selected-from-ysyfyj', { rights, unread: ['ywType'], body: { ...linkedAdvance, ...agreed } }, (member) =>
    offsetAdvance(member, member.body.baoxiaoId, member.body),
  ),

  post('/api/baoxiao/cnfk-remove-from-ysyfyj', { rights, body: linkedAdvance }, (member) =>
    returnAdvance(member, member.body.baoxiaoId, member.body.ysyfyjId),
  ),
]
