/*
 * Keeps the form rows for analysis fields in one table, from which a form takes those that its
 * model has, with changes of its own. Searching for people starts from the department chosen in
 * the same form.
 */
import { useCompanyStore } from '@/store/masterData/company'
import type { Member } from '../lists/listConfig'
import type { FormRow } from './formTable'

/** By these the records of all areas are looked at later. */
const rows = {
  dmProjectId: { label: '归属项目', type: 'record', list: 'dmProjects' },
  dmPartnerId: { label: '对方单位', type: 'record', list: 'dmPartners' },
  dmDeptId: { label: '归属部门', type: 'record', list: 'dmDepts' },
  employeeId: { label: '经办人', type: 'record', list: 'dmEmployees' },
  dmSalermanId: { label: '业务员', type: 'record', list: 'dmSalermans' },
  balanceHwId: { label: '货物', type: 'record', list: 'dmBalanceHws' },
  balanceSl: { label: '数量', type: 'number', placeholder: '请输入数量' },
  balanceDj: { label: '单价', type: 'number', placeholder: '请输入单价' },
} as const

export type AnalysisField = keyof typeof rows

/**
 * `more` comes last, so a form can replace a label or placeholder of the table.
 */
export const analysisRow = <Model>(name: AnalysisField & Member<Model>, more: Partial<FormRow<Model>> = {}) =>
  ({ name, ...rows[name], ...more }) as FormRow<Model>

/** They come first to mind. */
export const peopleOfDept = {
  // The form holds the id as text, the store looks it up by number. A department that isn't found
  // gives an empty search.
  search: ({ dmDeptId }: { dmDeptId: string }) => useCompanyStore().dmDepts.get(Number(dmDeptId))?.deptName ?? '',
}
