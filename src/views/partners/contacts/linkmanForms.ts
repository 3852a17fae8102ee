/*
 * Defines the forms that add and change a contact of a partner. Both show the same fields and pass
 * through `sent`, which turns the form's record into what the requests take, and `stored`, which
 * marks the partner store as outdated after a save.
 */
import { createPartnerLinkman, getPartnerContactLinkmanById, updatePartnerLinkman, type PartnerLinkman } from '@/api/partners'
import type { FormRow } from '@/components/forms/formTable'
import { noteRule, required, titleRule } from '@/components/records/fieldRules'
import { recordForm } from '@/components/records/recordScreens'
import { usePartnerStore } from '@/store/partners/partner'

type Person = Pick<
  PartnerLinkman,
  'dmPartnerId' | 'linkmanName' | 'linkmanKeytitle' | 'linkmanTel' | 'linkmanEmail' | 'linkmanAddress' | 'linkmanBzu' | 'isAvalible'
>

/** Mail addresses have signs that names haven't. */
const mailRule = { pattern: /^[\w\u4e00-\u9fa5#+/():,（）：，@.-]{0,126}$/, message: titleRule.message }

/**
 * The rule can be replaced because mail addresses and notes need other limits than titles.
 */
const text = (name: keyof Person, label: string, rule = titleRule): FormRow<Person> => ({
  name,
  label,
  placeholder: `请输入${label}`,
  rules: [rule],
})

/**
 * The name alone is required. Its `rules` replace the single rule set by `text`, so `titleRule`
 * has to be listed again.
 */
const fields: FormRow<Person>[] = [
  { ...text('linkmanName', '姓名'), rules: [required('姓名不能为空'), titleRule] },
  text('linkmanKeytitle', '单位与职务'),
  text('linkmanTel', '手机'),
  text('linkmanEmail', 'QQ/Email', mailRule),
  text('linkmanAddress', '地址'),
  { ...text('linkmanBzu', '备注', noteRule), type: 'note' },
]
const below: FormRow<Person>[] = [{ name: 'isAvalible', type: 'tick', label: '启用（取消勾选后，记账时不显示，查询时显示）' }]

/**
 * Two keys are spelled differently when saving: `linkmanKeytitle` becomes `linkmanKeyTitle` and
 * `isAvalible` becomes `isAvailable`. Fields are named one by one, so whatever else a record read
 * from the server holds isn't sent back. The partner's id isn't included; each form adds it.
 */
const sent = ({ linkmanKeytitle: linkmanKeyTitle, isAvalible, ...person }: Person) => ({
  linkmanName: person.linkmanName,
  linkmanKeyTitle,
  linkmanTel: person.linkmanTel,
  linkmanEmail: person.linkmanEmail,
  linkmanAddress: person.linkmanAddress,
  linkmanBzu: person.linkmanBzu,
  isAvailable: isAvalible,
})

/** Whoever shows them next reads them anew. */
const stored = async (saving: Promise<unknown>) => {
  // A failed save throws here, so the store is marked only after a success and the error reaches
  // the form.
  await saving
  usePartnerStore().outdate()
}

export const PartnerLinkmanAdd = recordForm({
  title: '添加联系人',
  id: 'dmPartnerId',
  fields,
  below,
  // A new contact starts as enabled, with the box ticked.
  open: ({ dmPartnerId }): Person => ({
    dmPartnerId,
    linkmanName: '',
    linkmanKeytitle: '',
    linkmanTel: '',
    linkmanEmail: '',
    linkmanAddress: '',
    linkmanBzu: '',
    isAvalible: 1,
  }),
  save: (person, one, requestKey) => stored(createPartnerLinkman({ ...one, ...sent(person), requestKey })),
  align: 'left',
  cancel: true,
})

export const PartnerLinkmanEdit = recordForm({
  title: '修改联系人',
  id: 'dmPartnerLinkmanId',
  fields,
  below,
  open: async (one): Promise<Person> => (await getPartnerContactLinkmanById(one)).data,
  // `one` identifies the contact, so the partner's id has to come from the record that `open`
  // read.
  save: (person, one) => stored(updatePartnerLinkman({ ...one, dmPartnerId: person.dmPartnerId, ...sent(person) })),
  align: 'left',
  cancel: true,
})
