/*
 * Defines the two screens that give projects to a member and take them back. `shared` builds the
 * names of the store's fields from 'Distribute' or 'UnDistribute', so each screen has a list and a
 * query of its own.
 */
import { updateProjectDistribute, updateProjectUnDistribute } from '@/api/projects'
import { defaultAssignmentQuery, useProjectStore, type AssignmentAsked } from '@/store/projects/project'
import { byManager } from '../managers/assignment'
import { assignmentScreen } from '../managers/assignmentScreen'
import { assignmentConditions as conditions } from './conditions'
import { typeLine } from './typeLine'

type Lists = ReturnType<typeof useProjectStore>

const shared = <Name extends 'Distribute' | 'UnDistribute'>(name: Name) => ({
  noun: '项目',
  lists: {
    // For 'UnDistribute' this reads `queryUnDistributeData`; renaming a field in the store breaks
    // the pattern.
    list: (): Lists[`query${Name}Data`] => useProjectStore()[`query${name}Data`],
    query: () => useProjectStore()[`query${name}Params`],
    // `$patch` merges a plain object into the one held, and a key that it lacks keeps its old
    // value, so the query has to come whole.
    setQuery: (query: AssignmentAsked) => useProjectStore().$patch({ [`query${name}Params`]: query }),
    forget: () => useProjectStore().$patch({ [`query${name}Params`]: defaultAssignmentQuery() }),
  },
  lasts: 'visit' as const,
  conditions,
  look: () => ({ titleField: 'projectName' as const, fieldsConfig: [typeLine('类型', ' ')] }),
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
  // The ticked rows go to `byManager` whole, since no member is passed in here.
  takeBack: (companyId, ticked: readonly Lists['queryUnDistributeData']['data'][number][]) =>
    updateProjectUnDistribute(
      companyId,
      byManager(ticked, ({ dmProjectId }) => dmProjectId),
    ),
  done: '修改成功！',
  failed: '收回失败',
})
