/*
 * Defines the list, detail, add and edit screens for departments on top of the store list dmDepts.
 * Both forms share the basic rows and `sent`, while the edit form adds the order number, the
 * creator and the department management tick. Before either form gets its values, needNames has
 * the store provide the names that the rows look up.
 */
import type { DmDept } from '@/api/masterData'
import { createDept, getMaxDeptOrder, removeDept, updateDept, type DeptForm, type Sent } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import { nextNumber, steps, type FormRow } from '@/components/forms/formTable'
import { noteRule, required, titleRule } from '@/components/records/fieldRules'
import { changeLines } from '@/components/records/lastChange'
import { heldIn, type RecordKind } from '@/components/records/recordKind'
import { recordForm, recordList, recordPage } from '@/components/records/recordScreens'
import { useCompanyStore } from '@/store/masterData/company'

const held = heldIn('dmDepts')

/**
 * Spread into the list and detail screens, so that removing and editing work alike in both.
 */
const dept: RecordKind<DmDept, 'dmDeptId'> = {
  id: 'dmDeptId',
  name: 'deptName',
  remove: removeDept,
  edit: (one) => routeTo('SettingDmdeptEdit', one),
  lists: held.lists,
}

export const DmdeptSettingMain = recordList({
  ...dept,
  ...held,
  title: '部门信息',
  enabledFirst: true,
  searched: ['deptName', 'deptBzu', 'deptType'],
  lines: [
    { label: '部门类型', value: 'deptType' },
    { label: '备注', value: 'deptBzu', show: ({ deptBzu }) => deptBzu },
  ],
  sheet: [
    { label: '部门名称', value: 'deptName' },
    { label: '部门类别', value: 'deptType', notSure: true },
    { label: '备注', value: 'deptBzu', notSure: true },
    ...changeLines(),
  ],
  add: routeTo('SettingDmdeptAdd'),
})

export const DmdeptSettingDetail = recordPage({
  ...dept,
  title: '部门信息详情',
  // Looks the department up by its id alone; the other values in the argument are ignored.
  find: ({ dmDeptId }) => held.find(dmDeptId),
  lines: [
    { label: '部门类型', value: 'deptType' },
    { label: '备注', value: 'deptBzu' },
  ],
})

/**
 * createUserid is added for display only: `creator` reads it, and `sent` doesn't pass it on.
 */
type Dept = DeptForm & Pick<DmDept, 'createUserid'>

const fields: FormRow<Dept>[] = [
  {
    name: 'deptName',
    label: '部门名称',
    placeholder: '请输入部门名称',
    maxlength: 16,
    rules: [required('部门名称名称不能为空'), titleRule],
  },
  {
    name: 'deptType',
    label: '部门类别',
    type: 'choice',
    placeholder: '点击选择',
    // Key and label are both the type's name, so the form holds the name and not an id. The list
    // is read at each call, which lets it follow the store.
    options: () => [...useCompanyStore().dmDeptTypeNames.values()].map((name) => ({ _key: name, _label: name })),
  },
  { name: 'deptBzu', label: '部门备注', type: 'note', rows: 3, placeholder: '备注: 如记录部门信息', rules: [noteRule] },
]

/**
 * Kept apart from `fields` because the edit form puts the order number and the creator before it,
 * while the add form has it straight after them.
 */
const enabled: FormRow<Dept> = { name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，记账时不显示，查询时显示）' }

/**
 * Holds what both forms can fill in. The type leaves out isFromCrm and orderby, which the add form
 * has no rows for; the edit form adds them itself.
 */
const sent = ({ deptName, deptBzu, deptType, isAvalible }: Dept): Sent<Omit<DeptForm, 'isFromCrm' | 'orderby'>> => ({
  deptName,
  deptBzu,
  deptType,
  isAvailable: isAvalible,
})

/**
 * The choice of department type reads dmDeptTypeNames and `creator` reads dmUsers. Neither waits
 * for data, so both lists have to be asked for before the form opens.
 */
const needNames = () => useCompanyStore().need('dmDeptTypeNames', 'dmUsers')

export const DmdeptSettingAdd = recordForm({
  title: '新增部门',
  fields: [...fields, enabled],
  async open(): Promise<Partial<Dept>> {
    await needNames()
    // A new department starts enabled, with its texts empty.
    return { deptName: '', deptType: '', deptBzu: '', isAvalible: 1 }
  },
  // The form's values follow companyId, and requestKey comes last, so neither the company nor the
  // key is taken from what was typed.
  save: (dept: Dept, { companyId }, requestKey) => createDept({ companyId, ...sent(dept), requestKey }),
  lists: held.lists,
})

/**
 * Serves as both the text and the condition of its row: when no user matches createUserid it
 * yields undefined, and the row has nothing to show.
 */
const creator = ({ createUserid }: Dept) => useCompanyStore().userOf(createUserid)?._show

export const DmdeptSettingEdit = recordForm({
  title: '修改',
  id: 'dmDeptId',
  fields: [
    ...fields,
    {
      name: 'orderby',
      label: '排序号',
      // Down to below zero, which a field for digits doesn't show.
      type: 'number',
      hint: '排序号为倒序排列',
      placeholder: '请输入排序号',
      picks: [...steps, nextNumber(() => getMaxDeptOrder({ companyId: useCompanyStore().currentCompanyId }))],
    },
    { name: 'createUserid', label: '记账人', type: 'line', text: creator, show: creator },
    enabled,
    {
      name: 'isFromCrm',
      type: 'tick',
      label: '是否纳入部门管理（勾选后将出现在部门管理模块，否则不出现，但记账时仍根据启用标记是否显示）',
    },
  ],
  // The names come first, so that the type options and the creator can be resolved once the
  // department is returned.
  async open({ dmDeptId }) {
    await needNames()
    return held.find(dmDeptId)
  },
  // Three layers: the values of `one`, then the shared fields over them, then the two that only
  // this form edits. The order number is respelled from orderby to orderBy.
  save: (dept: Dept, one) => updateDept({ ...one, ...sent(dept), isFromCrm: dept.isFromCrm, orderBy: dept.orderby }),
  lists: held.lists,
})
