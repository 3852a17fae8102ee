import { days, keyword, record, type Condition } from '@/components/lists/conditions'
import type { ReportAsked } from '@/store/claims/query'

type Rows = ReportAsked['baoxiaoTjType']

const rowKinds: Rows[] = ['报销单', '费用明细']

/** Claims and their fees are of different types, so that a type asked for doesn't outlast the change. */
const ofRows = (baoxiaoTjType: Rows) => ({ baoxiaoTjType, baoxiaoTypeDmId: '', feeTypeDmId: '' })

const rows: Condition<ReportAsked> = {
  // The title says it, and it leaves no record out.
  keys: [],
  field: {
    type: 'radios',
    name: 'baoxiaoTjType',
    label: '查询方式',
    props: { columns: rowKinds.map((kind) => ({ _key: kind, _label: kind })) },
    write: (kind) => ofRows(kind as Rows),
  },
  says: ({ baoxiaoTjType }) => baoxiaoTjType,
  everything: ofRows('报销单'),
}

function onlyFor(kind: Rows, condition: Condition<ReportAsked>): Condition<ReportAsked> {
  return { ...condition, field: { ...condition.field, show: ({ baoxiaoTjType }: ReportAsked) => baoxiaoTjType === kind } }
}

const claimant = record<ReportAsked>('employeeId', '报销人', 'dmEmployees', '点击选择')
const partner = record<ReportAsked>('dmPartnerId', '对方单位', 'dmPartners', '点击选择')
const project = record<ReportAsked>('dmProjectId', '归属项目', 'dmProjects', '点击选择')
const department = record<ReportAsked>('dmDeptId', '归属部门', 'dmDepts', '点击选择')

/** What claims and their fees can be asked for, in a sheet over the list or on a page of their own. */
export const reportConditions = (place: 'sheet' | 'page') => [
  rows,
  days<ReportAsked>(
    ['beginRq', 'endRq'],
    '查询日期',
    place === 'sheet' ? ['本日', '昨日', '本周', '上周', '3日', '7日'] : undefined,
    '报销日期',
  ),
  place === 'sheet'
    ? keyword<ReportAsked>('baoxiaoSm', '请输入摘要或票据关键字')
    : keyword<ReportAsked>('baoxiaoSm', '请输入摘要或关键字', '关键字', 'markedOnPage'),
  onlyFor('报销单', record('baoxiaoTypeDmId', '报销单类型', 'dmBaoxiaodanTypeNames', '点击选择')),
  onlyFor('费用明细', record('feeTypeDmId', '费用类别', 'dmBxFeeTypeNames', '点击选择')),
  claimant,
  ...(place === 'sheet' ? [partner, project, department] : [department, partner, project]),
]
