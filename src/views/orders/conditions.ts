/*
 * Puts together the conditions by which orders and stock documents can be searched. Both lists
 * share one set, orders add the invoice balance, and the search for a document to link takes a
 * shorter set around the same owners.
 */
import { choice, days, keyword, records, type Condition } from '@/components/lists/conditions'
import type { Member } from '@/components/lists/listConfig'
import { invoiceYeOptions, orderStatusOptions, spStatusOptions } from '@/store/orders/options'
import type { InoutsAsked, OrdersAsked } from '@/store/orders/query'

type Asked = InoutsAsked | OrdersAsked

/**
 * A function rather than a constant, because the conditions have to be typed for the query they
 * are used with.
 */
const owners = <Query extends Asked>(): Condition<Query>[] => [
  records<Query>('dmPartnerId', '对方单位', 'dmPartners'),
  records<Query>('dmProjectId', '归属项目', 'dmProjects'),
  records<Query>('dmDeptId', '归属部门', 'dmDepts'),
  records<Query>('createUserId', '记账人', 'dmUsers'),
  records<Query>('employeeId', '经办人', 'dmEmployees'),
]

/**
 * The two queries keep the document number in different fields, so the caller names it:
 * stuffOrderZy for orders, stuffInoutZy for stock documents. Member ties that name to the query
 * type.
 */
const listed = <Query extends Asked>(code: Member<Query>): Condition<Query>[] => [
  days<Query>(['beginRq', 'endRq'], '日期', ['本日', '本月', '上月', '3日', '7日', '30日'], '业务日期'),
  keyword<Query>(code, '请输入单号', '单号'),
  keyword<Query>('stuffName', '请输入商品名称', '商品名称'),
  ...owners<Query>(),
  choice<Query>('orderStatus', '订单状态', orderStatusOptions, { placeholder: '请选择订单状态' }),
  choice<Query>('spStatus', '审核状态', spStatusOptions, { placeholder: '请选择审核状态' }),
]

/** What orders can be asked for in their lists, and what stock documents. */
export const orderConditions = [
  ...listed<OrdersAsked>('stuffOrderZy'),
  choice<OrdersAsked>('orderFpye', '发票余额', invoiceYeOptions, { placeholder: '点击发票余额类型' }),
]
export const inoutConditions = listed<InoutsAsked>('stuffInoutZy')

/** And where a document is looked for that belongs to an order. */
export const linkConditions = [
  { ...days<InoutsAsked>(['beginRq', 'endRq'], '日期', []), atOnce: true },
  keyword<InoutsAsked>('stuffInoutZy', '请输入摘要或备注'),
  ...owners<InoutsAsked>(),
]
