import type { DmProject } from '@/api/masterData'
import { removeDmProject } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import { heldIn, type RecordKind } from '@/components/records/recordKind'
import { recordPage } from '@/components/records/recordScreens'

const { find, lists } = heldIn('dmProjects')

const project: RecordKind<DmProject, 'dmProjectId'> = {
  id: 'dmProjectId',
  name: 'projectName',
  remove: removeDmProject,
  edit: (one) => routeTo('SettingDmprojectEdit', one),
  lists,
}

export const DmprojectSettingDetail = recordPage({
  ...project,
  title: '项目信息详情',
  find: ({ dmProjectId }) => find(dmProjectId),
  lines: [
    { label: '简称或关键字', value: 'nameKeys' },
    { label: '备注', value: 'projectBzu' },
  ],
})
