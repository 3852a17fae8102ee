/*
 * Declares the HTTP endpoints for partners, their category options, contact records and linkmen,
 * and exports them as one flat list. Each entry pairs a path with field parsers and a handler. The
 * parsed body reaches the handler on `member.body`, and the handler passes it to a function under
 * `books/partners` that does the reading or writing. Field sets shared by create and update are
 * declared once with every field optional, and the create endpoints then put their required name
 * back. Handlers that write also translate a few request spellings into the ones the books
 * functions take.
 */
import { z } from 'zod'
import { right } from '@/utils/rightNames'
import { readDocument } from '../books/config/documents'
import { addOption, optionNames, renameOption, type ListedCategory } from '../books/partners/categories'
import { changeContact, contactPage, contactRow, createContact, removeContact } from '../books/partners/contacts'
import { changeLinkman, createLinkman, linkmanRow, linkmenOf, removeLinkman } from '../books/partners/linkmen'
import { changePartner, createPartner, removePartner } from '../books/partners/records'
import { matchingPartners, partnerPage, partnerRow } from '../books/partners/rows'
import { checkCode } from '../http/checkCode'
import { post } from '../http/endpoint'
import { chosen, id, onOrOff, optionalDay, optionalId, page, reference, requiredText, safeName, text, whole } from '../http/fields'

const rights = [right.customers] as const

const dmPartnerId = id('客户')
const dmPartnerContactId = id('联系记录')
const dmPartnerLinkmanId = id('联系人')
/**
 * Spread into the two lists that belong to one partner, so that the id and the code for it are
 * asked for together. The second argument names the body field that the code vouches for.
 */
const partnerAndCode = { dmPartnerId, checkCode: checkCode('partner', 'dmPartnerId') }

/**
 * One parser serves all nine category fields, so a change of length here applies to each of them.
 */
const category = text('类别', 200)
/**
 * Kept apart from the object below because `.partial()` makes its copy there optional. Create
 * spreads `partnerFields` first and names `partnerName` after it, and the later key wins, so a
 * create without a name is refused while an update may leave it out.
 */
const partnerName = requiredText('客户名称')
/** What a change leaves out stays as it is. */
const partnerFields = z
  .object({
    partnerName,
    partnerLxr: text('联系人'),
    partnerTel: text('联系方式'),
    partnerAddress: text('地址', 500),
    partnerBzu: text('备注', 500),
    partnerLb1: category,
    partnerLb2: category,
    partnerLb3: category,
    partnerLb4: category,
    partnerLb5: category,
    partnerLb6: category,
    partnerLb7: category,
    partnerLb8: category,
    partnerLb9: category,
    isAvailable: onOrOff(),
  })
  .partial().shape

/**
 * No contact field is required, on create or on update; what ties a new contact to its partner is
 * the `dmPartnerId` that the create endpoint adds.
 */
const contactFields = z
  .object({
    contactDate: optionalDay('联系日期'),
    contactType: text('联系方式'),
    dmPartnerLinkmanId: reference('联系人'),
    linkmanName: text('联系人'),
    contactWords: text('内容', 500),
    saleStatusName: text('漏斗状态'),
  })
  .partial().shape

/**
 * Works as `partnerName` does: optional inside `linkmanFields`, required again where create names
 * it after the spread.
 */
const linkmanName = requiredText('姓名')
const linkmanFields = z
  .object({
    linkmanName,
    linkmanKeyTitle: text('单位与职务'),
    linkmanTel: text('手机'),
    linkmanEmail: text('QQ/Email'),
    linkmanAddress: text('地址', 500),
    linkmanBzu: text('备注', 500),
    isAvailable: onOrOff(),
  })
  .partial().shape

/**
 * `Boolean` turns down the empty string, which is the one string that is falsy, so an option
 * cannot be added or renamed without a name.
 */
const optionName = safeName('名称').refine(Boolean, '名称不能为空')
/**
 * The cast does nothing at run time and rests on the range check before it: 3 passes, 4 is
 * refused. Partners have nine category fields, but option lists can be changed through here for
 * the first three only.
 */
const lbNo = whole('类别', { min: 1, max: 3 }).transform((value) => value as ListedCategory)

/**
 * In `crm-query` an empty `isAvailable` is turned into undefined before `onOrOff()` sees it, so a
 * cleared filter is handled like one that was left out instead of being parsed as a value.
 */
const partners = [
  post('/api/partner/get-config', { unread: ['configCode'] }, async ({ tx, company }) => ({
    companyConfig: await readDocument(tx, company.companyId, 'ccc_partner_jsons'),
  })),

  post(
    '/api/partner/crm-query',
    {
      transaction: false,
      body: {
        partnerName: text('客户名称'),
        partnerLxr: text('联系人'),
        partnerLb: text('客户分类'),
        userId: chosen('所属销售'),
        isAvailable: z.preprocess((value) => (value === '' ? undefined : value), onOrOff().optional()),
        ...page,
      },
    },
    (member) => partnerPage(member, matchingPartners(member.body), member.body),
  ),

  post('/api/partner/crm-get-by-id', { body: { dmPartnerId } }, (member) => partnerRow(member, member.body.dmPartnerId)),

  post('/api/partner/crm-create', { rights, unread: ['createUserId'], body: { ...partnerFields, partnerName } }, async (member) => {
    // The request says `isAvailable` and the books say `isAvalible`. Without this exchange the
    // flag would arrive under a key that the rest of the write does not use.
    const { isAvailable, ...fields } = member.body
    return { dmPartnerId: await createPartner(member, { ...fields, isAvalible: isAvailable }) }
  }),

  post('/api/partner/crm-update', { rights, body: { ...partnerFields, dmPartnerId, createUserId: optionalId('记账人') } }, (member) => {
    // The id and `createUserId` are taken out so that they go as arguments of their own and not
    // among the fields to write. A flag that was left out stays undefined under its new name.
    const { dmPartnerId, createUserId, isAvailable, ...fields } = member.body
    return changePartner(member, dmPartnerId, { ...fields, isAvalible: isAvailable }, createUserId)
  }),

  post('/api/partner/crm-remove', { rights, body: { dmPartnerId } }, (member) => removePartner(member, member.body.dmPartnerId)),
]

const categories = [
  post('/api/partner/crm-lb-list', {}, optionNames),
  post('/api/partner/crm-lb-add', { rights, body: { lbNo, lbName: optionName } }, (member) =>
    addOption(member, member.body.lbNo, member.body.lbName),
  ),
  post('/api/partner/crm-lb-update', { body: { lbNo, oldName: requiredText('原名称'), newName: optionName } }, (member) =>
    renameOption(member, member.body.lbNo, member.body.oldName, member.body.newName),
  ),
]

/**
 * Contacts are listed under a partner and its code, but read, changed and removed by their own id.
 */
const contacts = [
  post('/api/partner/crm-contact-query', { transaction: false, body: { ...partnerAndCode, ...page } }, (member) =>
    contactPage(member, member.body.dmPartnerId, member.body),
  ),
  post('/api/partner/crm-contact-get-by-id', { body: { dmPartnerContactId } }, (member) =>
    contactRow(member, member.body.dmPartnerContactId),
  ),
  post('/api/partner/crm-contact-create', { rights, body: { ...contactFields, dmPartnerId } }, (member) => {
    // Only the case of one letter differs between `saleStatusName` and `salestatusName`, so
    // passing the body on unrenamed would be easy to overlook.
    const { dmPartnerId, saleStatusName, ...fields } = member.body
    return createContact(member, dmPartnerId, { ...fields, salestatusName: saleStatusName })
  }),
  post('/api/partner/crm-contact-update', { unread: ['dmPartnerId'], body: { ...contactFields, dmPartnerContactId } }, (member) => {
    // `dmPartnerId` is declared unread and is not among the fields, so a contact stays with its
    // partner whatever id a change sends.
    const { dmPartnerContactId, saleStatusName, ...fields } = member.body
    return changeContact(member, dmPartnerContactId, { ...fields, salestatusName: saleStatusName })
  }),
  post('/api/partner/crm-contact-remove', { body: { dmPartnerContactId } }, (member) =>
    removeContact(member, member.body.dmPartnerContactId),
  ),
]

const linkmen = [
  post('/api/partner/crm-linkman-list', { body: partnerAndCode }, (member) => linkmenOf(member, member.body.dmPartnerId)),
  post('/api/partner/crm-linkman-get-by-id', { body: { dmPartnerLinkmanId } }, (member) =>
    linkmanRow(member, member.body.dmPartnerLinkmanId),
  ),
  post('/api/partner/crm-linkman-create', { rights, body: { ...linkmanFields, linkmanName, dmPartnerId } }, (member) => {
    // The name goes as a separate argument, and here it is certain to be there. `linkmanKeyTitle`
    // loses a capital on its way to the books, as the status name of a contact does.
    const { dmPartnerId, linkmanName, linkmanKeyTitle, isAvailable, ...fields } = member.body
    return createLinkman(member, dmPartnerId, linkmanName, { ...fields, linkmanKeytitle: linkmanKeyTitle, isAvalible: isAvailable })
  }),
  post('/api/partner/crm-linkman-update', { unread: ['dmPartnerId'], body: { ...linkmanFields, dmPartnerLinkmanId } }, (member) => {
    // Unlike on create, `linkmanName` may be undefined here, because the body takes the optional
    // copy from `linkmanFields`.
    const { dmPartnerLinkmanId, linkmanName, linkmanKeyTitle, isAvailable, ...fields } = member.body
    return changeLinkman(member, dmPartnerLinkmanId, linkmanName, { ...fields, linkmanKeytitle: linkmanKeyTitle, isAvalible: isAvailable })
  }),
  post('/api/partner/crm-linkman-remove', { body: { dmPartnerLinkmanId } }, (member) =>
    removeLinkman(member, member.body.dmPartnerLinkmanId),
  ),
]

export const partnerManagement = [...partners, ...categories, ...contacts, ...linkmen]
