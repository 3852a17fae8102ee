import { choice, days, keyword, records } from '@/components/lists/conditions'
import { orderStatusOptions, spStatusOptions } from '@/store/orders/options'
import type { InoutsAsked } from '@/store/orders/query'

const ofDays = days<InoutsAsked>(['beginRq', 'endRq'], '日期', ['本日', '本月', '上月', '3日', '7日', '30日'])
const partner = records<InoutsAsked>('dmPartnerId', '对方单位', 'dmPartners')
const project = records<InoutsAsked>('dmProjectId', '归属项目', 'dmProjects')
const dept = records<InoutsAsked>('dmDeptId', '归属部门', 'dmDepts')
const bookedBy = records<InoutsAsked>('createUserId', '记账人', 'dmUsers')
const handler = records<InoutsAsked>('employeeId', '经办人', 'dmEmployees')

/** What stock documents can be asked for in their lists. */
export const inoutConditions = [
  ofDays,
  keyword<InoutsAsked>('stuffInoutZy', '请输入单号', '单号'),
  keyword<InoutsAsked>('stuffName', '请输入商品名称', '商品名称'),
  partner,
  project,
  dept,
  bookedBy,
  handler,
  choice<InoutsAsked>('orderStatus', '订单状态', orderStatusOptions, { placeholder: '请选择订单状态' }),
  choice<InoutsAsked>('spStatus', '审核状态', spStatusOptions, { placeholder: '请选择审核状态' }),
]

/** And where one is looked for that belongs to an order. */
export const linkConditions = [
  { ...days<InoutsAsked>(['beginRq', 'endRq'], '日期', []), atOnce: true },
  keyword<InoutsAsked>('stuffInoutZy', '请输入摘要或备注'),
  partner,
  project,
  dept,
  bookedBy,
  handler,
]
