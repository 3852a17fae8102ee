/*
 * Builds the edit form and the detail page for items of the type `YSYFYJTYPE`. Both look the item
 * up through `heldIn` by its `dmId`, and both name the same `lists` as affected by a change.
 */
import type { DmCommon } from '@/api/masterData'
import { getMaxYsyfyjTypeOrderById, removeYsyfyjTypeById, updateYsyfyjTypeById } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import { heldIn } from '@/components/records/recordKind'
import { recordForm, recordPage } from '@/components/records/recordScreens'
import { codeChange, codeFields } from './codeForm'

const { find, lists } = heldIn('dmYsyfyjTypeNames')
const dmType = 'YSYFYJTYPE'

export const YsyfyjTypeSettingEdit = recordForm({
  title: '修改',
  id: 'dmId',
  fields: codeFields((companyId) => getMaxYsyfyjTypeOrderById({ companyId, dmType, step: 1 })),
  open: ({ dmId }) => find(dmId),
  // `dmType` is added here because it isn't a field of the form; the changed fields come last and
  // win over the same keys in `one`.
  save: (item, one) => updateYsyfyjTypeById({ ...one, dmType, ...codeChange(item) }),
  lists,
  done: '修改成功',
  failed: '修改失败',
})

export const YsyfyjTypeSettingDetail = recordPage<DmCommon, 'dmId'>({
  title: '预收预付类别详情',
  id: 'dmId',
  name: 'dmName',
  find: ({ dmId }) => find(dmId),
  lines: [
    { label: '说明', value: 'dmBzu' },
    { label: '标记', value: 'dmBj' },
    { label: '排序号', value: 'dmOrderby' },
    { label: '是否启用', value: ({ isAvalible }) => (isAvalible ? '已启用' : '已停用') },
  ],
  // The change is shown only for an item that has a user recorded for its last update.
  showChange: ({ lastupdateUserid }) => Boolean(lastupdateUserid),
  remove: removeYsyfyjTypeById,
  edit: (one) => routeTo('SettingYsyfyjTypeEdit', one),
  lists,
})
