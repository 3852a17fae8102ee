/*
 * Turns the stored head of an order or a stock document into the row that the app gets. Fields
 * inside prefixed carry the prefix in their names, so code becomes stuffOrderCode or
 * stuffInoutCode; the others are named alike for both. Quantities and discounts become numbers,
 * and times go through timeText.
 */
import type { stuffOrder } from '../../db/orders'
import type { stuffInout } from '../../db/stock'
import { timeText } from '../../time'
import { prefixed } from './kinds'

type Order = typeof stuffOrder.$inferSelect
/**
 * Holds only fields that both tables have, so whatever belongs to one of them alone must be added
 * by the caller.
 */
type Paper = Pick<Order, keyof Order & keyof typeof stuffInout.$inferSelect>

/** What orders and stock documents have in common, as the app gets it: some of it stands under names of their own. */
export const paperRow = <Prefix extends 'stuffOrder' | 'stuffInout'>(prefix: Prefix, paper: Paper) => ({
  ...prefixed(prefix, {
    type: paper.type,
    symbol: paper.symbol,
    code: paper.code,
    rq: paper.rq,
    zy: paper.zy,
    pics: paper.pics,
    sl: Number(paper.sl),
    yhrate: Number(paper.yhrate),
    yhje: Number(paper.yhje),
  }),
  companyId: paper.companyId,
  dmPartnerId: paper.dmPartnerId,
  dmProjectId: paper.dmProjectId,
  dmDeptId: paper.dmDeptId,
  employeeId: paper.employeeId,
  dmSalesmanId: paper.dmSalesmanId,
  sendstuffStatus: paper.sendstuffStatus as 0 | 1,
  sendstuffLinkmanName: paper.sendstuffLinkmanName,
  sendstuffLinkmanTel: paper.sendstuffLinkmanTel,
  sendstuffLinkmanAddress: paper.sendstuffLinkmanAddress,
  spStatus: paper.spStatus as 0 | 1,
  spUserId: paper.spUserId,
  spTime: timeText(paper.spTime),
  extOperable: true,
  createUserid: paper.createUserId,
  createTime: timeText(paper.createTime),
  lastupdate_userId: paper.lastupdateUserId,
  lastupdateTime: timeText(paper.lastupdateTime),
})
