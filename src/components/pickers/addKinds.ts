/*
 * Describes the master data that can be added from within a form: who may add it, which fields to
 * fill in, which request saves it and which store list it belongs to. `addKindOf` leads from a
 * field's label to the first kind that accepts it. The helper `kind` checks an entry's fields
 * against its own request, then drops the record type so that differing kinds fit in one array.
 */
import type { FieldRule } from 'vant'
import type { Answer } from '@/api/request'
import { createDept, createDmCommon, createDmPartner, createDmProject, createEmployee } from '@/api/settings'
import type { RightCode } from '@/utils/rights'
import { useCompanyStore } from '@/store/masterData/company'
import { masterRows } from '@/store/masterData/maps'
import { right } from '@/utils/rightNames'
import { validateUtil } from '@/utils/validateUtil'
import type { FormRow } from '../forms/formTable'

/** A kind of master data that users add while they fill in a form. */
export interface AddKind {
  isFor: (label: string) => boolean
  /** Beside the one to all settings. */
  right: RightCode
  /**
   * Takes the label because one kind can serve several lists.
   */
  list: (label: string) => 'dmPartners' | 'dmProjects' | 'dmDepts' | 'dmEmployees' | 'dmSalermans' | 'dmBalanceHws'
  /** The name comes first. A tick is set from the start. */
  fields: FormRow<Record<string, string | number>>[]
  /** The list that one of the fields offers. */
  offers?: 'dmDeptTypeNames' | 'dmDepts'
  /**
   * Takes any object once `kind` has dropped the exact type, so the compiler no longer checks what
   * a caller passes.
   */
  create: (record: object) => Promise<Answer>
}

/** The fields are checked against those that the request takes. */
const kind = <Added extends object>(
  kind: Omit<AddKind, 'fields' | 'create'> & { fields: FormRow<Added>[]; create: (record: Added) => Promise<Answer> },
) => kind as unknown as AddKind

const offered = (list: NonNullable<AddKind['offers']>) => ({
  type: 'choice' as const,
  clearable: true,
  // A function, so the store is reached when the options are asked for and not while this module
  // loads.
  options: () => masterRows(useCompanyStore(), list),
})

/**
 * With `validateEmpty: false` an empty value passes, so optional fields may stay blank; a name is
 * kept from being empty by its separate `required` rule.
 */
const pattern = (pattern: RegExp, message = '输入的内容有不合规的字符。'): FieldRule => ({ pattern, message, validateEmpty: false })

const title = pattern(validateUtil.title)
const name = { placeholder: '请输入名称', rules: [{ required: true, message: '名称不能为空' }, title] }
const note = { label: '备注', type: 'note' as const, placeholder: '请输入备注', rules: [pattern(validateUtil.safeText)] }

const kinds = [
  kind({
    // A part of the label is enough here. As the first match wins, a label that also contained
    // 归属项目 would still get this kind.
    isFor: (label) => label.includes('对方单位'),
    right: right.partners,
    list: () => 'dmPartners',
    create: createDmPartner,
    fields: [
      { name: 'partnerName', label: '对方名称', ...name },
      { name: 'partnerLxr', label: '联系人', placeholder: '请输入联系人', rules: [title] },
      { name: 'partnerTel', label: '电话', placeholder: '请输入联系方式', rules: [pattern(validateUtil.mobile, '请输入正确的号码。')] },
      { name: 'isFromCrm', label: '是否纳入客户管理（勾选后将纳入并出现在客户管理模块）', type: 'tick' },
    ],
  }),
  kind({
    isFor: (label) => label.includes('归属项目'),
    right: right.projectRecords,
    list: () => 'dmProjects',
    create: createDmProject,
    fields: [
      { name: 'projectName', label: '项目名称', ...name },
      { name: 'projectBzu', ...note },
      { name: 'isFromCrm', label: '是否纳入项目管理（勾选后将纳入并出现在项目管理模块）', type: 'tick' },
    ],
  }),
  kind({
    isFor: (label) => label.includes('归属部门'),
    right: right.depts,
    list: () => 'dmDepts',
    create: createDept,
    offers: 'dmDeptTypeNames',
    fields: [
      { name: 'deptName', label: '部门名称', ...name },
      { name: 'deptType', label: '类别', ...offered('dmDeptTypeNames') },
      { name: 'deptBzu', ...note },
    ],
  }),
  kind({
    // The whole label has to match one of the three.
    isFor: (label) => ['经办人', '报销人', '业务员'].includes(label),
    right: right.employees,
    // 业务员 leads to `dmSalermans`, the other two labels to `dmEmployees`; all three are saved by
    // the same request.
    list: (label) => (label === '业务员' ? 'dmSalermans' : 'dmEmployees'),
    create: createEmployee,
    offers: 'dmDepts',
    fields: [
      { name: 'employeeName', label: '人员名称', ...name },
      { name: 'dmDeptId', label: '所在部门', ...offered('dmDepts') },
      { name: 'employeeBzu', ...note },
    ],
  }),
  kind({
    isFor: (label) => label === '货物',
    right: right.employees,
    list: () => 'dmBalanceHws',
    // `createDmCommon` needs a `dmType`, which is no field of the form. It is set after the
    // spread, so nothing in the record can replace it.
    create: (hw: Omit<Parameters<typeof createDmCommon>[0], 'dmType'>) => createDmCommon({ ...hw, dmType: 'BALANCEHW' }),
    fields: [
      { name: 'dmName', label: '货物名称', ...name },
      { name: 'dmBzu', ...note },
    ],
  }),
]

/**
 * Gives undefined for a label that no kind accepts.
 */
export const addKindOf = (label: string) => kinds.find(({ isFor }) => isFor(label))
