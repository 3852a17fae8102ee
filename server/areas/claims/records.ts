/*
 * Serves the expense claim endpoints: writing, reading, paged lists and statistics. Each entry
 * declares which body fields it accepts and hands the parsed body to the books modules, so the
 * handlers here only put together conditions. Lists and sums pass transaction: false; create,
 * update, remove and get-all-by-id leave that setting out. The two self queries narrow by the
 * users that filersFor returns, while the cancel and statistics lists name a right instead.
 */
import { and, inArray, isNotNull, sql } from 'drizzle-orm'
import { right } from '@/utils/rightNames'
import { paidOrNot, sumsOfFiled } from '../../books/approvals/rows'
import { claimFilterFields, matchingClaims } from '../../books/claims/filter'
import { changeClaim, createClaim, removeClaim } from '../../books/claims/records'
import { claimPage, claimWithFees, feePage } from '../../books/claims/rows'
import { filersFor } from '../../books/people/filers'
import { shenpi } from '../../db/approvals'
import { baoxiao, baoxiaoFee } from '../../db/claims'
import { among, between, outside } from '../../db/filters'
import { post } from '../../http/endpoint'
import { amount, chosen, day, id, optionalDay, page, pictures, reference, rows, safeText, whole } from '../../http/fields'

const baoxiaoId = id('报销单')

/**
 * An omitted date leaves the parser as null instead of undefined, so rqBeg and rqEnd have one form
 * for "no date".
 */
const nullable = (label: string) => optionalDay(label).transform((value) => value ?? null)

/**
 * Create and update share these fields. Omitted pictures become an empty string and an omitted
 * feeList becomes [], so an update that leaves out feeList passes on an empty list, not
 * "unchanged".
 */
const claimFields = {
  baoxiaoTypeDmId: id('报销单类型'),
  employeeId: reference('报销人'),
  baoxiaoRq: day('报销日期'),
  baoxiaoSm: safeText('报销事由'),
  baoxiaoBz: safeText('备注'),
  dmProjectId: reference('归属项目'),
  dmDeptId: reference('归属部门'),
  dmPartnerId: reference('对方单位'),
  baoxiaoPics: pictures.transform((value) => value ?? ''),
  feeList: rows('费用明细', {
    feeTypeDmId: id('费用类别'),
    feeJe: amount('报销金额'),
    rqBeg: nullable('开始日期'),
    rqEnd: nullable('结束日期'),
    dzBeg: safeText('开始地点'),
    dzEnd: safeText('结束地点'),
    feeSm: safeText('其他说明'),
  }).transform((value) => value ?? []),
}

/**
 * Fee statistics take the claim filter without the claim type; feeTypeDmId is added there instead.
 */
const { baoxiaoTypeDmId: _, ...filterOfFees } = claimFilterFields
const { beginRq, endRq } = claimFilterFields

/** In statistics: neither rejected nor cancelled. */
const isCounted = sql`coalesce(${shenpi.spStatus}, 0) not in (8, 9)`

export const records = [
  post('/api/baoxiao/create', { unread: ['employeeName'], body: claimFields }, (member) => createClaim(member, member.body)),

  post('/api/baoxiao/update', { unread: ['employeeName'], body: { ...claimFields, baoxiaoId } }, (member) => {
    // The id is split off so that fields holds only claim contents.
    const { baoxiaoId, ...fields } = member.body
    return changeClaim(member, baoxiaoId, fields)
  }),

  post('/api/baoxiao/remove', { body: { baoxiaoId } }, (member) => removeClaim(member, member.body.baoxiaoId)),

  post('/api/baoxiao/get-all-by-id', { body: { baoxiaoId } }, (member) => claimWithFees(member, member.body.baoxiaoId)),

  post(
    '/api/baoxiao/query-self',
    {
      transaction: false,
      body: { beginRq, endRq, cnShiFuStatus: whole('付款状态', { min: -1, fallback: 0 }), ...page },
    },
    async (member) => {
      const { body, company } = member
      // Ownership goes by who created the claim, not by employeeId, the person it reimburses.
      const own = inArray(baoxiao.createUserId, await filersFor(member))
      return claimPage(member, and(own, matchingClaims(company.companyId, body), paidOrNot(baoxiao, body.cnShiFuStatus)), body)
    },
  ),

  post('/api/baoxiao/query-self-older', { transaction: false, body: { beginRq } }, async (member) => {
    const own = inArray(baoxiao.createUserId, await filersFor(member))
    // No end date is passed, so beginRq is the only bound.
    const older = outside(between(baoxiao.baoxiaoRq, member.body.beginRq))
    return sumsOfFiled(member, 'BAOXIAO', and(own, older, paidOrNot(baoxiao, -1)), baoxiao.baoxiaoJe)
  }),

  post(
    '/api/baoxiao/query-from-cancel',
    { transaction: false, rights: [right.writeOffAdvances], body: { ...claimFilterFields, ...page } },
    (member) => claimPage(member, and(isNotNull(baoxiao.handedTime), matchingClaims(member.company.companyId, member.body)), member.body),
  ),

  post('/api/baoxiao/tj-bxd', { transaction: false, rights: [right.claimStatistics], body: { ...claimFilterFields, ...page } }, (member) =>
    claimPage(member, and(isCounted, matchingClaims(member.company.companyId, member.body)), member.body),
  ),

  post(
    '/api/baoxiao/tj-bxf',
    { transaction: false, rights: [right.claimStatistics], body: { ...filterOfFees, feeTypeDmId: chosen('费用类别'), ...page } },
    (member) => {
      // Rows with a null spStatus count as 0 and stay in; without the coalesce in isCounted, the
      // SQL comparison would yield null and drop them.
      const { body, company } = member
      return feePage(member, and(isCounted, matchingClaims(company.companyId, body), among(baoxiaoFee.feeTypeDmId, body.feeTypeDmId)), body)
    },
  ),
]
