/*
 * Sets up two screens, one that puts departments under a manager and one that takes them back. The
 * shared part picks the store's list and query by name, and each screen adds its own request and
 * messages.
 */
import { updateDeptDistribute, updateDeptUnDistribute } from '@/api/departments'
import { keyword, record } from '@/components/lists/conditions'
import { defaultAssignmentQuery, useDeptStore, type AssignmentAsked } from '@/store/departments/dept'
import { validateUtil } from '@/utils/validateUtil'
import { byManager } from '../managers/assignment'
import { assignmentScreen } from '../managers/assignmentScreen'

const conditions = [
  keyword<AssignmentAsked>('deptName', '请输入要查询部门的名称关键字', '部门名称', 'refused', validateUtil.title),
  record<AssignmentAsked>('userId', '管辖人', 'dmUsers', '点击选择'),
]

type Lists = ReturnType<typeof useDeptStore>

/**
 * 'Distribute' leads to queryDistributeData and queryDistributeParams. The type parameter keeps
 * the row type of each list apart.
 */
const shared = <Name extends 'Distribute' | 'UnDistribute'>(name: Name) => ({
  noun: '部门',
  lists: {
    // The store is fetched inside each function, as Pinia may not be active yet when this module
    // loads.
    list: (): Lists[`query${Name}Data`] => useDeptStore()[`query${name}Data`],
    query: () => useDeptStore()[`query${name}Params`],
    // A patch merges, so a condition is cleared by an empty value, not by leaving out its key.
    setQuery: (query: AssignmentAsked) => useDeptStore().$patch({ [`query${name}Params`]: query }),
    forget: () => useDeptStore().$patch({ [`query${name}Params`]: defaultAssignmentQuery() }),
  },
  lasts: 'visits' as const,
  conditions,
  look: () => ({ titleField: 'deptName' as const }),
})

export const DeptDistribute = assignmentScreen({
  ...shared('Distribute'),
  title: '分配部门管辖',
  // One user gets all ticked departments: ids 3 and 8 are sent as '3,8'.
  give: (companyId, userId, ticked: readonly Lists['queryDistributeData']['data'][number][]) =>
    updateDeptDistribute({ companyId, userId, dmDeptIds: ticked.map(({ dmDeptId }) => dmDeptId).join(',') }),
  done: '分配成功！',
  failed: '分配失败',
})

export const DeptUnDistribute = assignmentScreen({
  ...shared('UnDistribute'),
  title: '收回部门管辖',
  // No user is passed; the ticked rows go to byManager instead.
  takeBack: (companyId, ticked: readonly Lists['queryUnDistributeData']['data'][number][]) =>
    updateDeptUnDistribute(
      companyId,
      byManager(ticked, ({ dmDeptId }) => dmDeptId),
    ),
  done: '修改成功！',
  failed: '收回失败',
})
