import { choice, days, keyword, records } from '@/components/lists/conditions'
import { invoiceYeOptions, orderStatusOptions, spStatusOptions } from '@/store/orders/options'
import type { OrdersAsked } from '@/store/orders/query'

/** What purchase and sales orders can be asked for. */
export const orderConditions = [
  days<OrdersAsked>(['beginRq', 'endRq'], '日期', ['本日', '本月', '上月', '3日', '7日', '30日']),
  keyword<OrdersAsked>('stuffOrderZy', '请输入单号', '单号'),
  keyword<OrdersAsked>('stuffName', '请输入商品名称', '商品名称'),
  records<OrdersAsked>('dmPartnerId', '对方单位', 'dmPartners'),
  records<OrdersAsked>('dmProjectId', '归属项目', 'dmProjects'),
  records<OrdersAsked>('dmDeptId', '归属部门', 'dmDepts'),
  records<OrdersAsked>('createUserId', '记账人', 'dmUsers'),
  records<OrdersAsked>('employeeId', '经办人', 'dmEmployees'),
  choice<OrdersAsked>('orderStatus', '订单状态', orderStatusOptions, { placeholder: '请选择订单状态' }),
  choice<OrdersAsked>('spStatus', '审核状态', spStatusOptions, { placeholder: '请选择审核状态' }),
  choice<OrdersAsked>('orderFpye', '发票余额', invoiceYeOptions, { placeholder: '点击发票余额类型' }),
]
