/*
 * Holds the search conditions for partners: one set for their list and two for assigning them, all
 * built from the same two helpers.
 */
import { keyword, record } from '@/components/lists/conditions'
import type { PartnersAsked } from '@/store/partners/partner'
import { validateUtil } from '@/utils/validateUtil'
import { inUse } from '../managers/inUse'

/**
 * The key is limited to three text fields, which share one validation.
 */
const text = (key: 'partnerName' | 'partnerLxr' | 'partnerLb', label: string, placeholder: string) =>
  keyword<PartnersAsked>(key, placeholder, label, 'refused', validateUtil.title)

const manager = (placeholder = '', text?: string) => record<PartnersAsked>('userId', '所属销售', 'dmUsers', placeholder, text)

export const partnerConditions = [
  text('partnerName', '客户名称', '请输入要查询客户的名称关键字'),
  text('partnerLxr', '联系人', '请输入要查询的联系人关键字'),
  text('partnerLb', '客户分类', '请输入要查询客户的分类'),
  inUse<PartnersAsked>(),
  manager('姓名/备注别名/角色', '_showNameAliasRolename'),
]

/**
 * The assignment screens use the same query as the partner list, so a contact asked for there
 * still counts here; `isSetElsewhere` marks that condition.
 */
const inAssignment = [
  text('partnerName', '客户名称', '请输入要查询客户的名称'),
  text('partnerLb', '客户分类', '请输入要查询客户的分类'),
  { ...text('partnerLxr', '联系人', ''), isSetElsewhere: true },
]

/** Where partners are given to members. */
export const distributeConditions = [...inAssignment, { ...manager(), isSetElsewhere: true }]

/** Where they are taken back. */
export const unDistributeConditions = [...inAssignment, manager('姓名/手机尾号/备注别名/角色', '_showNameMobileAliasRolename')]
