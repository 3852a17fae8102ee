import { choice, keyword, record } from '@/components/lists/conditions'
import type { PartnersAsked } from '@/store/partners/partner'
import type { OptionItem } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'

const states: OptionItem[] = [
  { _key: '', _label: '全部' },
  { _key: '1', _label: '启用' },
  { _key: '0', _label: '不启用' },
]

const text = (key: 'partnerName' | 'partnerLxr' | 'partnerLb', label: string, placeholder: string) =>
  keyword<PartnersAsked>(key, placeholder, label, 'refused', validateUtil.title)

const manager = (placeholder: string) => record<PartnersAsked>('userId', '所属销售', 'dmUsers', placeholder)

export const partnerConditions = [
  text('partnerName', '客户名称', '请输入要查询客户的名称关键字'),
  text('partnerLxr', '联系人', '请输入要查询的联系人关键字'),
  text('partnerLb', '客户分类', '请输入要查询客户的分类'),
  choice<PartnersAsked>('isAvailable', '是否启用', states, { placeholder: '点击选择', all: '1', clearable: false }),
  manager('姓名/备注别名/角色'),
]

const inAssignment = [
  text('partnerName', '客户名称', '请输入要查询客户的名称'),
  text('partnerLb', '客户分类', '请输入要查询客户的分类'),
  { ...text('partnerLxr', '联系人', ''), isSetElsewhere: true },
]

/** Where partners are given to members. */
export const distributeConditions = [...inAssignment, { ...manager(''), isSetElsewhere: true }]

/** Where they are taken back. */
export const unDistributeConditions = [...inAssignment, manager('姓名/手机尾号/备注别名/角色')]
