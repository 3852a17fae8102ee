/*
 * Defines the list, detail, add and edit screens for projects on top of the store list dmProjects.
 * One record description serves the list and the detail page, and one set of form rows serves both
 * forms. `sent` stands between form and API, so a new field needs a row, a starting value in the
 * add form and a place in `sent`.
 */
import type { DmProject } from '@/api/masterData'
import { createDmProject, removeDmProject, updateDmProject, type ProjectForm, type Sent } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import { wholeForm } from '@/components/forms/formTable'
import { noteRule, required, shortNamesRule, titleRule } from '@/components/records/fieldRules'
import { changeLines } from '@/components/records/lastChange'
import { heldIn, type RecordKind } from '@/components/records/recordKind'
import { recordForm, recordList, recordPage } from '@/components/records/recordScreens'

/**
 * Shared by the four screens, so what one form saves concerns the very list that the others read.
 */
const held = heldIn('dmProjects')

/**
 * `id` and `name` say which properties identify a project and which one names it; the edit route
 * is built from the whole record.
 */
const project: RecordKind<DmProject, 'dmProjectId'> = {
  id: 'dmProjectId',
  name: 'projectName',
  remove: removeDmProject,
  edit: (one) => routeTo('SettingDmprojectEdit', one),
  lists: held.lists,
}

/**
 * `project` and `held` are spread first, so the settings written out below win if a name occurs
 * twice.
 */
export const DmprojectSettingMain = recordList({
  ...project,
  ...held,
  title: '项目信息',
  enabledFirst: true,
  searched: ['projectName', 'nameKeys', 'projectBzu'],
  lines: [
    { label: '简称或关键字', value: 'nameKeys' },
    { label: '备注', value: 'projectBzu', show: ({ projectBzu }) => projectBzu },
  ],
  sheet: [
    { label: '项目名称', value: 'projectName' },
    { label: '简称或关键字', value: 'nameKeys', notSure: true },
    { label: '备注', value: 'projectBzu', notSure: true },
    ...changeLines(),
  ],
  add: routeTo('SettingDmprojectAdd'),
})

/**
 * Shows the note even when it is empty, whereas the list makes that line depend on it.
 */
export const DmprojectSettingDetail = recordPage({
  ...project,
  title: '项目信息详情',
  find: ({ dmProjectId }) => held.find(dmProjectId),
  lines: [
    { label: '简称或关键字', value: 'nameKeys' },
    { label: '备注', value: 'projectBzu' },
  ],
})

/**
 * The first group becomes `fields` and the second `below`, by position. Both forms pass on both,
 * so a row added here appears when adding and when editing.
 */
const [fields, below] = wholeForm<ProjectForm>()([
  [
    {
      name: 'projectName',
      label: '项目名称',
      placeholder: '请输入项目名称',
      maxlength: 16,
      rules: [required('项目名称不能为空'), titleRule],
    },
    { name: 'nameKeys', label: '简称或关键字', placeholder: '请输入简称, 多个用分号间隔', rules: [shortNamesRule] },
  ],
  [
    { name: 'projectBzu', label: '项目备注', type: 'note', rows: 3, placeholder: '备注: 如记录项目信息', rules: [noteRule] },
    { name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，记账时不显示，查询时显示）' },
    {
      name: 'isFromCrm',
      type: 'tick',
      label: '是否纳入项目管理（勾选后将出现在项目管理模块，否则不出现，但记账时仍根据启用标记是否显示）',
    },
  ],
])

/**
 * Respells isAvalible as isAvailable and drops what isn't listed, the id included; an update
 * therefore gets its id from `one`.
 */
const sent = ({ projectName, nameKeys, projectBzu, isAvalible, isFromCrm }: ProjectForm): Sent<ProjectForm> => ({
  projectName,
  projectBzu,
  nameKeys,
  isAvailable: isAvalible,
  isFromCrm,
})

export const DmprojectSettingAdd = recordForm({
  title: '新增项目',
  fields,
  below,
  align: 'left',
  // The values are made anew at each opening. With both ticks at 1, a project is enabled and
  // listed in project management unless the user clears them.
  open: () => ({ projectName: '', nameKeys: '', projectBzu: '', isAvalible: 1, isFromCrm: 1 }),
  // requestKey is supplied by the form and passed through unchanged, after the typed values.
  save: (project, { companyId }, requestKey) => createDmProject({ companyId, ...sent(project), requestKey }),
  lists: held.lists,
})

export const DmprojectSettingEdit = recordForm({
  title: '修改',
  id: 'dmProjectId',
  fields,
  below,
  align: 'left',
  // Looked up by id in the store list, so the form starts from the stored project and not from
  // values in the address.
  open: ({ dmProjectId }) => held.find(dmProjectId),
  // Later spreads win: a changed projectName replaces the one in `one`, while properties that the
  // form doesn't edit are kept.
  save: (project, one) => updateDmProject({ ...one, ...sent(project) }),
  lists: held.lists,
})
