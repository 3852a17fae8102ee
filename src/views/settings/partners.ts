import type { DmPartner } from '@/api/masterData'
import { removeDmPartner } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import { heldIn, type RecordKind } from '@/components/records/recordKind'
import { recordPage } from '@/components/records/recordScreens'

const { find, lists } = heldIn('dmPartners')

const partner: RecordKind<DmPartner, 'dmPartnerId'> = {
  id: 'dmPartnerId',
  name: 'partnerName',
  remove: removeDmPartner,
  edit: (one) => routeTo('SettingDmpartnerEdit', one),
  lists,
}

export const DmpartnerSettingDetail = recordPage({
  ...partner,
  title: '对方单位详情',
  find: ({ dmPartnerId }) => find(dmPartnerId),
  lines: [
    { label: '简称或关键字', value: 'nameKeys' },
    { label: '联系人', value: 'partnerLxr' },
    { label: '电话', value: 'partnerTel' },
    { label: '地址', value: 'partnerAddress' },
    { label: '备注', value: 'partnerBzu' },
  ],
})
