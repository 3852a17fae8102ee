/*
 * Holds the search conditions for projects. `common` serves the assignment screens as it stands,
 * while `projectConditions` weaves the same entries into a longer list that depends on the store's
 * settings.
 */
import { choice, days, keyword, record, type Condition } from '@/components/lists/conditions'
import type { Entries } from '@/components/lists/listConfig'
import type { AssignmentAsked, ProjectsAsked, useProjectStore } from '@/store/projects/project'
import type { OptionItem } from '@/utils/optionTables'
import { validateUtil } from '@/utils/validateUtil'
import { inUse } from '../managers/inUse'

/**
 * Keys come out as strings, and whole-number keys in ascending order however they were written: `{
 * 2: 'b', 1: 'a' }` gives '1' before '2'.
 */
const options = (labels: Record<string, string>): OptionItem[] => Object.entries(labels).map(([_key, _label]) => ({ _key, _label }))

export const kindOptions = options({ 1: '销售', 2: '采购', 3: '自有' })

const orders: OptionItem[] = [
  { _key: '', _label: '全部' },
  { _key: 'qqquery_table_aliasqq.dm_project_id asc', _label: '项目名称：升序' },
  { _key: 'qqquery_table_aliasqq.dm_project_id desc', _label: '登记时间：降序' },
]

const finished: OptionItem[] = [
  { _key: '', _label: '全部' },
  { _key: '1', _label: '标记为完成' },
]

const chosen = { placeholder: '点击选择' }

const common = {
  /** In the sheet alone, not above the rows: without a range all projects are listed. */
  days: { ...days<AssignmentAsked>(['beginRq', 'endRq'], '查询日期', []), days: undefined },
  name: keyword<AssignmentAsked>('projectName', '请输入要查询项目的名称关键字', '项目名称', 'refused', validateUtil.title),
  kind: choice<AssignmentAsked>('saleBuySelf', '项目类型', kindOptions, chosen),
  category: record<AssignmentAsked>('projectTypeId', '项目分类', 'dmProjectTypes', '点击选择'),
  partner: record<AssignmentAsked>('dmPartnerId', '对方单位', 'dmPartners', '点击选择'),
  manager: record<AssignmentAsked>('userId', '管辖人', 'dmUsers', '点击选择'),
  order: choice<AssignmentAsked>('orderByAscDesc', '排序方式', orders, chosen),
}

/**
 * The order of the entries in `common` is the order of the conditions here.
 */
export const assignmentConditions = Object.values(common)

/**
 * The entry for invoices is `false` where invoices aren't used. The maps may be absent, which
 * leaves a choice without options. `projectShouldTypeMap` holds labels by key and needs `options`;
 * the values of `invoiceYeTypeMap` are options already.
 */
export function projectConditions({ conf, projectConfig }: ReturnType<typeof useProjectStore>): Entries<Condition<ProjectsAsked>> {
  // The cast switches off type checking between the two queries: a key used in `common` has to
  // exist in `ProjectsAsked` with the same meaning.
  const own = common as unknown as Record<keyof typeof common, Condition<ProjectsAsked>>
  return [
    own.days,
    own.name,
    own.kind,
    own.category,
    choice('projectShouldType', '应收应付方式', options(projectConfig.projectShouldTypeMap ?? {}), chosen),
    keyword('partnerName', '请输入对方单位关键字', '对方单位关键字', 'refused', validateUtil.title),
    own.partner,
    own.manager,
    conf.useInvoice && choice('invoiceYeType', '发票情况', Object.values(projectConfig.invoiceYeTypeMap ?? {}), chosen),
    choice('projectFinishDate', '完成标记', finished, { ...chosen, all: '-' }),
    inUse(),
    own.order,
  ]
}
