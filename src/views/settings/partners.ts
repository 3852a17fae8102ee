/*
 * Defines the list, detail, add and edit screens for business partners on top of the store list
 * dmPartners. The record description serves the list and the detail page, while the two groups of
 * form rows and `sent` serve both forms. A form's values come from `open`, are edited through the
 * rows, and reach the API through `sent`, which picks the fields and respells one.
 */
import type { DmPartner } from '@/api/masterData'
import { createDmPartner, removeDmPartner, updateDmPartner, type PartnerForm, type Sent } from '@/api/settings'
import { routeTo } from '@/app/routeTable'
import { wholeForm } from '@/components/forms/formTable'
import { mobileRule, noteRule, required, shortNamesRule, titleRule } from '@/components/records/fieldRules'
import { changeLines } from '@/components/records/lastChange'
import { heldIn, type RecordKind } from '@/components/records/recordKind'
import { recordForm, recordList, recordPage } from '@/components/records/recordScreens'

/**
 * One handle for the whole module: reading goes through held.find, and held.lists names what a
 * removal or a save affects.
 */
const held = heldIn('dmPartners')

/**
 * Removal and editing are described once here, so the list and the detail page can't drift apart.
 */
const partner: RecordKind<DmPartner, 'dmPartnerId'> = {
  id: 'dmPartnerId',
  name: 'partnerName',
  remove: removeDmPartner,
  edit: (one) => routeTo('SettingDmpartnerEdit', one),
  lists: held.lists,
}

/**
 * Searching covers more than the rows show: contact, phone and address are searched too, though
 * only the sheet displays them.
 */
export const DmpartnerSettingMain = recordList({
  ...partner,
  ...held,
  title: '对方单位',
  searched: ['partnerName', 'nameKeys', 'partnerLxr', 'partnerTel', 'partnerAddress', 'partnerBzu'],
  lines: [
    { label: '简称或关键字', value: 'nameKeys' },
    { label: '备注', value: 'partnerBzu', show: ({ partnerBzu }) => partnerBzu },
  ],
  sheet: [
    { label: '对方名称', value: 'partnerName' },
    { label: '简称或关键字', value: 'nameKeys', notSure: true },
    { label: '备注', value: 'partnerBzu', notSure: true },
    { label: '联系人', value: 'partnerLxr', notSure: true },
    { label: '电话', value: 'partnerTel', notSure: true },
    { label: '地址', value: 'partnerAddress', notSure: true },
    ...changeLines(),
  ],
  add: routeTo('SettingDmpartnerAdd'),
})

/**
 * Unlike the list, this page gives the note no `show` condition, so its line is there for an empty
 * note as well.
 */
export const DmpartnerSettingDetail = recordPage({
  ...partner,
  title: '对方单位详情',
  // Takes only the id from its argument and gets the partner itself from the store list.
  find: ({ dmPartnerId }) => held.find(dmPartnerId),
  lines: [
    { label: '简称或关键字', value: 'nameKeys' },
    { label: '联系人', value: 'partnerLxr' },
    { label: '电话', value: 'partnerTel' },
    { label: '地址', value: 'partnerAddress' },
    { label: '备注', value: 'partnerBzu' },
  ],
})

/**
 * Called twice because TypeScript can't infer some type arguments while others are given: the
 * first call fixes the form type, the second infers the rows. The groups come back in the order
 * given, so the names on the left must keep that order.
 */
const [fields, below] = wholeForm<PartnerForm>()([
  [
    {
      name: 'partnerName',
      label: '对方单位名称',
      placeholder: '请输入对方单位名称',
      maxlength: 16,
      rules: [required('对方单位名称不能为空'), titleRule],
    },
    { name: 'nameKeys', label: '简称或关键字', placeholder: '请输入简称, 多个用分号间隔', rules: [shortNamesRule] },
    { name: 'partnerLxr', label: '联系人', placeholder: '请输入联系人', rules: [titleRule] },
    { name: 'partnerTel', label: '电话', placeholder: '请输入电话', rules: [mobileRule] },
    { name: 'partnerAddress', label: '地址', placeholder: '请输入地址', rules: [titleRule] },
  ],
  [
    { name: 'partnerBzu', label: '备注', type: 'note', rows: 3, placeholder: '备注: 如记录其开票信息', rules: [noteRule] },
    { name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，记账时不显示，查询时显示）' },
    {
      name: 'isFromCrm',
      type: 'tick',
      label: '是否纳入客户管理（勾选后将出现在客户管理模块，否则不出现，但记账时仍根据启用标记是否显示）',
    },
  ],
])

/**
 * Lists each field by name, so that other properties of a loaded partner don't come along.
 * isAvalible goes out as isAvailable.
 */
const sent = ({
  partnerName,
  nameKeys,
  partnerLxr,
  partnerTel,
  partnerAddress,
  partnerBzu,
  isAvalible,
  isFromCrm,
}: PartnerForm): Sent<PartnerForm> => ({
  partnerName,
  partnerLxr,
  partnerTel,
  nameKeys: nameKeys ?? '',
  partnerAddress,
  partnerBzu,
  isAvailable: isAvalible,
  isFromCrm,
})

/**
 * `below` has to be passed along with `fields`; without it the note and both ticks would be
 * missing from the form.
 */
export const DmpartnerSettingAdd = recordForm({
  title: '新增对方单位',
  fields,
  below,
  align: 'left',
  // Builds a new object at each opening, so one entry's input can't show up in the next. Both
  // ticks start set, which makes a new partner enabled and part of customer management.
  open: () => ({
    partnerName: '',
    nameKeys: '',
    partnerLxr: '',
    partnerTel: '',
    partnerAddress: '',
    partnerBzu: '',
    isAvalible: 1,
    isFromCrm: 1,
  }),
  // companyId comes from the form's context and not from a row, as the user doesn't choose it.
  save: (partner, { companyId }, requestKey) => createDmPartner({ companyId, ...sent(partner), requestKey }),
  lists: held.lists,
})

export const DmpartnerSettingEdit = recordForm({
  title: '修改',
  id: 'dmPartnerId',
  fields,
  below,
  align: 'left',
  // The found partner supplies the starting values; nameKeys may be missing in it, which `sent`
  // turns into ''.
  open: ({ dmPartnerId }) => held.find(dmPartnerId),
  // `one` goes first so that the edited fields replace its values; the other way round the old
  // ones would be sent.
  save: (partner, one) => updateDmPartner({ ...one, ...sent(partner) }),
  lists: held.lists,
})
