/*
 * Holds what the employee screens share, namely the store handle, the record description and the
 * lookup of an employee's user account, and defines the add and edit forms. The two forms differ
 * in one row: a new employee must have a department, an existing one may be without. Inside the
 * form a missing department is '', and `sent` leaves the key out in that case.
 */
import type { DmEmployee } from '@/api/masterData'
import { createEmployee, removeEmployee, updateEmployee, type EmployeeForm, type Sent } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import { wholeForm, type FormRow } from '@/components/forms/formTable'
import { noteRule, required, titleRule } from '@/components/records/fieldRules'
import { heldIn, type RecordKind } from '@/components/records/recordKind'
import { recordForm } from '@/components/records/recordScreens'
import { resetStore } from '@/store/kit/registry'
import { useCompanyStore } from '@/store/masterData/company'

/**
 * Exported along with `employee`, so that screens outside this module can use the same list and
 * the same way to remove and edit.
 */
export const held = heldIn('dmEmployees')

export const employee: RecordKind<DmEmployee, 'employeeId'> = {
  id: 'employeeId',
  name: 'employeeName',
  remove: removeEmployee,
  edit: (one) => routeTo('SettingEmployeeEdit', one),
  lists: held.lists,
}

/** The member that the employee is. */
export const accountOf = ({ employeeId }: DmEmployee) =>
  [...useCompanyStore().dmUsers.values()].find((user) => user.employeeId && user.employeeId === employeeId)

/**
 * The department may be a string because '' stands for none chosen.
 */
type Employee = Omit<EmployeeForm, 'dmDeptId'> & { dmDeptId: number | string }

/** People of a department that is stopped still belong to it. */
const dept = { name: 'dmDeptId', label: '归属部门', type: 'record', list: 'dmDepts', withStopped: true, placeholder: '点击选择' } as const

/**
 * The department row is a parameter so that each form can set its own rules for it. wholeForm
 * returns a list of groups; there is one group here, hence the [0].
 */
const fields = (dept: FormRow<Employee> & { name: 'dmDeptId' }) =>
  wholeForm<Employee>()([
    [
      {
        name: 'employeeName',
        label: '人员名称',
        placeholder: '请输入人员名称',
        maxlength: 16,
        rules: [required('人员名称不能为空'), titleRule],
      },
      dept,
      { name: 'employeeBzu', label: '人员备注', type: 'note', rows: 3, placeholder: '备注: 如记录人员信息', rules: [noteRule] },
      { name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，记账时不显示，查询时显示）' },
    ],
  ])[0]

/**
 * With dmDeptId 5 the result contains dmDeptId: 5. With '' or 0 the spread adds nothing, and the
 * key is absent rather than empty.
 */
const sent = ({ employeeName, employeeBzu, dmDeptId, isAvalible }: Employee): Sent<Omit<EmployeeForm, 'dmDeptId'>> => ({
  employeeName,
  employeeBzu,
  // Left out, it says that there is none.
  ...(dmDeptId && { dmDeptId }),
  isAvailable: isAvalible,
})

/**
 * Adds the required rule to a copy of the shared row, which leaves `dept` itself without it for
 * the edit form.
 */
export const DmemployeeSettingAdd = recordForm({
  title: '新增人员',
  fields: fields({ ...dept, rules: [required('归属部门不能为空')] }),
  open(): Employee {
    // Runs at each opening, so that nothing left in the `temporary` store by an earlier form
    // reaches this one.
    resetStore('temporary')
    return { employeeName: '', employeeBzu: '', dmDeptId: '', isAvalible: 1 }
  },
  save: (employee, { companyId }, requestKey) => createEmployee({ companyId, ...sent(employee), requestKey }),
  lists: held.lists,
})

export const EmployeeSettingEdit = recordForm({
  title: '修改',
  id: 'employeeId',
  fields: fields(dept),
  async open({ employeeId }): Promise<Employee | undefined> {
    // Done before the lookup is awaited, so the store is cleared even if no employee is found.
    resetStore('temporary')
    const found = await held.find(employeeId)
    // An unknown employee stays undefined. A department of 0, null or undefined becomes '', the
    // same empty value that the add form starts with.
    return found && { ...found, dmDeptId: found.dmDeptId || '' }
  },
  save: (employee, one) => updateEmployee({ ...one, ...sent(employee) }),
  lists: held.lists,
})
