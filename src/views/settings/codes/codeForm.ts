/*
 * Describes the editable fields of a code item as form rows, and turns the filled-in fields into
 * the object that carries a change. The caller supplies the lookup of the next order number, so
 * the rows aren't tied to one list.
 */
import type { DmCommon } from '@/api/masterData'
import type { Answer } from '@/api/request'
import { noteRule, required, titleRule } from '@/components/records/fieldRules'
import { useCompanyStore } from '@/store/masterData/company'
import { nextNumber, type FormRow } from '@/components/forms/formTable'

/** What can be changed of an item. */
export type CodeFields = Pick<DmCommon, 'dmName' | 'dmBzu' | 'dmBj' | 'dmOrderby' | 'isAvalible'>

/**
 * The company id is read when the number is asked for, not when the rows are built, so a switch of
 * company in between counts.
 */
export const codeFields = (nextOrder: (companyId: number) => Promise<Answer<number>>, orderFailed?: string): FormRow<CodeFields>[] => [
  { name: 'dmName', label: '名称', placeholder: '请输入名称', maxlength: 16, rules: [required('名称不能为空'), titleRule] },
  { name: 'dmBzu', label: '说明', placeholder: '请输入说明', rules: [noteRule] },
  { name: 'dmBj', label: '标记', placeholder: '请输入标记', rules: [titleRule] },
  {
    name: 'dmOrderby',
    label: '排序号',
    placeholder: '请输入排序号',
    rules: [required('排序号不能为空'), titleRule],
    picks: [nextNumber(() => nextOrder(useCompanyStore().currentCompanyId), orderFailed)],
  },
  { name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，登记时不显示，查询时显示）' },
]

/**
 * Picks the five fields and respells two: dmOrderby becomes dmOrderBy, isAvalible becomes
 * isAvailable.
 */
export const codeChange = ({ dmName, dmBzu, dmBj, dmOrderby, isAvalible }: CodeFields) => ({
  dmName,
  dmOrderBy: dmOrderby,
  dmBzu,
  dmBj,
  isAvailable: isAvalible,
})
