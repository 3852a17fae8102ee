/*
 * Serves five POST reports on debts and on what settled them, for a span of days and chosen
 * partners. Every handler passes its checked body to a query of the books, with the partner field
 * renamed to `partnerIds`. The two summaries split one result by direction, the two details pass a
 * single list through `complete`, and the grid report pages by the limits in the request.
 */
import { z } from 'zod'
import type { ReportedCancel } from '@/api/debts'
import { toDebts } from '../../books/debts/held'
import { debtsReported, debtsByPartner, settledByPartner, settlementPage } from '../../books/debts/reports'
import { settlementBook } from '../../books/debts/sources'
import { post } from '../../http/endpoint'
import { direction, ids, optionalDay, page, text } from '../../http/fields'
import { complete } from '../../http/paging'

/** Of one side or both: whoever reads but one is told of nothing else. */
const rights = toDebts('settle')

const days = { beginRq: optionalDay('开始日期'), endRq: optionalDay('结束日期') }
/**
 * A field of the three settlement reports; the two debt reports list it under `unread` instead.
 */
const rqType = text('日期类型', 10)
/** 0 stands for records without a partner. */
const partnerIds = ids('对方单位', 0)

/**
 * Keeps the order of the rows. The handlers call it with 1 for the `_ys` list and -1 for the `_yf`
 * list.
 */
const ofSide = <Row extends { shouldIncPay: number }>(rows: Row[], side: 1 | -1) => rows.filter(({ shouldIncPay }) => shouldIncPay === side)

/** What is shown as one list, with its totals. */
const whole = { startLimit: 0, countLimit: 2000 }
/**
 * Goes to `complete` together with a list that was asked for with a limit of 2000 rows.
 */
const advice = '请缩小日期范围或选择对方单位'

export const reports = [
  post(
    '/api/should-inc-pay/report-main',
    { rights, unread: ['rqType'], body: { ...days, dmPartnerIds_or_null: partnerIds } },
    async (member) => {
      const rows = await debtsByPartner(member, { ...member.body, partnerIds: member.body.dmPartnerIds_or_null })
      return { sip_report_month_list_ys: ofSide(rows, 1), sip_report_month_list_yf: ofSide(rows, -1) }
    },
  ),

  post(
    '/api/should-inc-pay/report-detail',
    { rights, unread: ['rqType'], body: { ...days, shouldIncPay: direction, dmPartnerId: partnerIds } },
    async (member) => {
      // A request without a direction gets side -1. The default replaces `undefined` only.
      const { shouldIncPay: side = -1, dmPartnerId, ...asked } = member.body
      return complete(await debtsReported(member, { ...asked, side, partnerIds: dmPartnerId }, whole), advice)
    },
  ),

  post(
    '/api/should-inc-pay/report-cancel-main',
    { rights, body: { ...days, rqType, dmPartnerIds_or_null: partnerIds } },
    async (member) => {
      const rows = await settledByPartner(member, { ...member.body, partnerIds: member.body.dmPartnerIds_or_null })
      return { sip_report_month_cancel_ys: ofSide(rows, 1), sip_report_month_cancel_yf: ofSide(rows, -1) }
    },
  ),

  post(
    '/api/should-inc-pay/report-cancel-detail',
    { rights, body: { ...days, rqType, shouldIncPay: direction, dmPartnerId: partnerIds } },
    async (member): Promise<{ list_cancel: ReportedCancel[] }> => {
      const { shouldIncPay: side = -1, dmPartnerId, ...asked } = member.body
      return { list_cancel: complete(await settlementPage(member, { ...asked, side, partnerIds: dmPartnerId }, whole), advice) }
    },
  ),

  post(
    '/api/should-inc-pay/report-cancel-detail-gridpage',
    {
      rights,
      body: {
        ...days,
        ...page,
        rqType,
        ywType: z.preprocess((way) => way || undefined, z.enum([...settlementBook.kinds, 'OTHER'], '核销方式不正确').optional()),
        shouldIncPay: direction,
        dmPartnerId: partnerIds,
      },
    },
    (member) => {
      // No default here: without a direction `side` stays undefined. An empty `ywType` has already
      // become undefined as well.
      const { shouldIncPay: side, dmPartnerId, ...asked } = member.body
      return settlementPage(member, { ...asked, side, partnerIds: dmPartnerId }, member.body)
    },
  ),
]
