import { updateProjectDistribute, updateProjectUnDistribute } from '@/api/projects'
import { choice, days, keyword, record } from '@/components/lists/conditions'
import type { ItemField } from '@/components/lists/listConfig'
import { defaultAssignmentQuery, useProjectStore, withTypes, type AssignmentAsked } from '@/store/projects/project'
import type { OptionItem } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'
import { byManager } from '../managers/assignment'
import { assignmentScreen } from '../managers/assignmentScreen'

export const kindOptions: OptionItem[] = [
  { _key: '1', _label: '销售' },
  { _key: '2', _label: '采购' },
  { _key: '3', _label: '自有' },
]

export const orderOptions: OptionItem[] = [
  { _key: '', _label: '全部' },
  { _key: 'qqquery_table_aliasqq.dm_project_id asc', _label: '项目名称：升序' },
  { _key: 'qqquery_table_aliasqq.dm_project_id desc', _label: '登记时间：降序' },
]

const conditions = [
  days<AssignmentAsked>(['beginRq', 'endRq'], '查询日期', []),
  keyword<AssignmentAsked>('projectName', '请输入要查询项目的名称关键字', '项目名称', 'refused', validateUtil.title),
  choice<AssignmentAsked>('saleBuySelf', '项目类型', kindOptions, { placeholder: '点击选择' }),
  record<AssignmentAsked>('projectTypeId', '项目分类', 'dmProjectTypes', '点击选择'),
  record<AssignmentAsked>('dmPartnerId', '对方单位', 'dmPartners', '点击选择'),
  record<AssignmentAsked>('userId', '管辖人', 'dmUsers', '点击选择'),
  choice<AssignmentAsked>('orderByAscDesc', '排序方式', orderOptions, { placeholder: '点击选择' }),
]

type Typed = Parameters<typeof withTypes>[0] & { endRq: string }

/** Of what kind and category it is, and until when it runs. */
export const typeLine: ItemField<Typed> = {
  label: '类型',
  value(row) {
    const { extType1, extType2 } = withTypes(row)
    return [extType1, extType2].filter(Boolean).join(' / ') + (row.endRq && ` (${row.endRq})`)
  },
}

type Lists = ReturnType<typeof useProjectStore>

const shared = <Name extends 'Distribute' | 'UnDistribute'>(name: Name) => ({
  noun: '项目',
  lists: {
    list: (): Lists[`query${Name}Data`] => useProjectStore()[`query${name}Data`],
    query: () => useProjectStore()[`query${name}Params`],
    setQuery: (query: AssignmentAsked) => useProjectStore().$patch({ [`query${name}Params`]: query }),
    forget: () => useProjectStore().$patch({ [`query${name}Params`]: defaultAssignmentQuery() }),
  },
  conditions,
  look: () => ({ titleField: 'projectName' as const, fieldsConfig: [typeLine] }),
})

export const ProjectDistribute = assignmentScreen({
  ...shared('Distribute'),
  title: '分配项目管辖',
  give: (companyId, userId, ticked: readonly Lists['queryDistributeData']['data'][number][]) =>
    updateProjectDistribute({ companyId, userId, dmProjectIds: ticked.map(({ dmProjectId }) => dmProjectId).join(',') }),
  done: '分配成功！',
  failed: '分配失败',
})

export const ProjectUnDistribute = assignmentScreen({
  ...shared('UnDistribute'),
  title: '收回项目管辖',
  takeBack: (companyId, ticked: readonly Lists['queryUnDistributeData']['data'][number][]) =>
    updateProjectUnDistribute(
      companyId,
      byManager(ticked, ({ dmProjectId }) => dmProjectId),
    ),
  done: '修改成功！',
  failed: '收回失败',
})
