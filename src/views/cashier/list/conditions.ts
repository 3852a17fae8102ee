/*
 * Lists what the cashier can filter claims and applications by. Claims get their conditions from a
 * function, because the sheet and the full page differ in order and strictness; applications have
 * one fixed list. The keys are those of each query type, so the two name similar things
 * differently, such as cnShiFuStatus and cnSfStatus.
 */
import { choice, days, keyword, record } from '@/components/lists/conditions'
import type { CnfkAsked as ApplicationsAsked } from '@/store/applications/query'
import type { CnfkAsked as ClaimsAsked } from '@/store/claims/query'
import type { OptionItem } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'

/**
 * Common to both lists. Claims spread it into a new array to add '2', which leaves applications
 * with these two.
 */
const states: OptionItem[] = [
  { _key: '-1', _label: '未付款' },
  { _key: '1', _label: '已付款' },
]

/**
 * Works for both queries because each has beginRq and endRq as strings; `date` is the wording that
 * differs.
 */
const period = <Query extends { beginRq: string; endRq: string }>(date: string) =>
  days<Query>(['beginRq', 'endRq'], '查询日期', ['本日', '本周', '昨日', '上周', '3日', '7日'], date)

/** What the cashier's claims can be asked for, in a sheet over the list or on a page of their own. */
export function claimConditions(place: 'sheet' | 'page') {
  // On the page the words are taken as typed; the sheet is the stricter of the two.
  const bad = place === 'sheet' ? 'refused' : 'free'
  const code = keyword<ClaimsAsked>('baoxiaoCode', '请输入报销单号', '报销单号', bad, validateUtil.title)
  const claimant = record<ClaimsAsked>('employeeId', '报销人', 'dmEmployees')
  return [
    period<ClaimsAsked>('报销日期'),
    keyword<ClaimsAsked>('baoxiaoSm', '请输入摘要或票据关键字', '关键字', bad),
    record<ClaimsAsked>('baoxiaoTypeDmId', '报销单类型', 'dmBaoxiaodanTypeNames'),
    ...(place === 'sheet' ? [code, claimant] : [claimant, code]),
    choice<ClaimsAsked>('cnShiFuStatus', '是否付款', [...states, { _key: '2', _label: '已付款未记账' }], { clearable: place === 'page' }),
    record<ClaimsAsked>('dmPartnerId', '对方单位', 'dmPartners'),
    record<ClaimsAsked>('dmProjectId', '归属项目', 'dmProjects'),
    record<ClaimsAsked>('dmDeptId', '归属部门', 'dmDepts'),
  ]
}

export const applicationConditions = [
  period<ApplicationsAsked>('申请日期'),
  keyword<ApplicationsAsked>('applySm', '请输入申请单号、申请说明、或关键字'),
  record<ApplicationsAsked>('applyUserId', '申请人', 'dmUsers'),
  choice<ApplicationsAsked>('cnSfStatus', '是否付款', states),
  record<ApplicationsAsked>('dmPartnerId', '对方单位', 'dmPartners'),
  record<ApplicationsAsked>('dmProjectId', '归属项目', 'dmProjects'),
  record<ApplicationsAsked>('dmDeptId', '归属部门', 'dmDepts'),
  record<ApplicationsAsked>('employeeId', '经办人', 'dmEmployees'),
]
