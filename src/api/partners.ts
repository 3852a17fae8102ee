import {
  configDocument,
  defineApi,
  post,
  takeBack,
  type CompanyConfig,
  type InCompany,
  type Page,
  type PagedResult,
  type Typed,
} from './kit'
import type { DmPartner } from './masterData'
import type { PartnerForm } from './settings'

export type LbNumber = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9

/** What a partner is in each of the company's categories: of the first three the name of an option, of the others a free text. */
export type PartnerLbs = Record<`partnerLb${LbNumber}`, string>

/** A partner as its sales people see it. */
export interface CrmPartner extends Omit<DmPartner, 'nameKeys'>, PartnerLbs {
  checkcode: string
  /** Of the contact records; empty without one. */
  lastContactDate: string
  lastSalestatusName: string
  lastSalestatusDate: string
  createUserid: number
  createTime: string
  lastupdateUserId: number
  /** Who looks after it. */
  nodbBelongToUserIds: number[]
}

/** One partner with one of those who look after it. */
type AssignedPartner = CrmPartner & { belongtoUserId: number }

export interface PartnerContact {
  dmPartnerContactId: number
  dmPartnerId: number
  contactDate: string
  contactType: string
  /** 0 when nobody is named. */
  dmPartnerLinkmanId: number
  linkmanName: string
  contactWords: string
  /** How far the deal has come. */
  salestatusName: string
  createUserid: number
  lastupdateUserid: number
  lastupdateTime: string
}

/** A person whom the company deals with at the partner's. */
export interface PartnerLinkman {
  dmPartnerLinkmanId: number
  dmPartnerId: number
  linkmanName: string
  /** Employer and position. */
  linkmanKeytitle: string
  linkmanTel: string
  linkmanEmail: string
  linkmanAddress: string
  linkmanBzu: string
  isAvalible: 0 | 1
  firstSpell: string
  lastupdateUserid: number
  lastupdateTime: string
}

interface OnePartner extends InCompany {
  dmPartnerId: number
}
interface CheckedPartner extends OnePartner {
  checkCode: string
}

interface PartnerQuery extends InCompany, Page {
  partnerName?: string
  partnerLxr?: string
  /** Looked for in all categories. */
  partnerLb?: string
  /** Who looks after it. */
  userId?: Typed
}

interface CrmPartnerFields extends InCompany, PartnerLbs, Omit<PartnerForm, 'nameKeys' | 'isAvalible' | 'isFromCrm'> {
  isAvailable: 0 | 1
  /** Who has recorded it: changed by administrators and those who work on everybody's records. */
  createUserId?: Typed
  requestKey?: string
}

interface PartnerContactFields extends OnePartner {
  contactDate: string
  contactType?: string
  dmPartnerLinkmanId?: Typed
  linkmanName?: string
  saleStatusName: string
  contactWords?: string
  requestKey?: string
}

interface PartnerLinkmanFields extends OnePartner, Record<`linkman${'Name' | 'KeyTitle' | 'Tel' | 'Email' | 'Address' | 'Bzu'}`, string> {
  isAvailable: Typed
  requestKey?: string
}

interface OneContact extends InCompany {
  dmPartnerContactId: number
}
interface OneLinkman extends InCompany {
  dmPartnerLinkmanId: number
}

const configCode = 'ccc_partner_jsons'
const document = configDocument(configCode)

export const {
  partnerConfigGet,
  partnerConfigSet,
  getPartnerConfig,
  getPartnerLb,
  createPartnerLb,
  updatePartnerLb,
  queryPartner,
  crmGetPartnerById,
  crmCreatePartner,
  crmUpdatePartner,
  crmRemovePartner,
  queryPartnerDistribute,
  updatePartnerDistribute,
  queryPartnerUnDistribute,
  updatePartnerUnDistribute,
  queryPartnerContact,
  getPartnerContactById,
  createPartnerContact,
  updatePartnerContact,
  removePartnerContact,
  getPartnerLinkman,
  getPartnerContactLinkmanById,
  createPartnerLinkman,
  updatePartnerLinkman,
  removePartnerLinkman,
} = defineApi({
  PartnerConfigGet: document.get,
  PartnerConfigSet: document.set,
  getPartnerConfig: post<[companyId: number], { companyConfig: CompanyConfig }>()('/api/partner/get-config', (companyId) => ({
    companyId,
    configCode,
  })),
  /** The options of the first three categories, in their order. */
  getPartnerLb: post<InCompany, Record<string, string[]>>()('/api/partner/crm-lb-list'),
  createPartnerLb: post<InCompany & { lbNo: number; lbName: string; requestKey?: string }, undefined>()('/api/partner/crm-lb-add'),
  /** Partners that have it are renamed, too. */
  updatePartnerLb: post<InCompany & { lbNo: number; oldName: string; newName: string }, undefined>()('/api/partner/crm-lb-update'),

  /** `isAvailable`: empty all, 1 in use, 0 stopped. */
  queryPartner: post<PartnerQuery & { isAvailable: Typed }, PagedResult<CrmPartner>>()('/api/partner/crm-query'),
  crmGetPartnerById: post<OnePartner, CrmPartner>()('/api/partner/crm-get-by-id'),
  crmCreatePartner: post<CrmPartnerFields, { dmPartnerId: number }>()('/api/partner/crm-create'),
  crmUpdatePartner: post<CrmPartnerFields & OnePartner, undefined>()('/api/partner/crm-update'),
  crmRemovePartner: post<OnePartner, undefined>()('/api/partner/crm-remove'),

  queryPartnerDistribute: post<PartnerQuery, PagedResult<CrmPartner>>()('/api/partner/crm-distribute-query'),
  /** The ids are joined by commas. */
  updatePartnerDistribute: post<InCompany & { userId: Typed; dmPartnerIds: string }, undefined>()('/api/partner/crm-distribute-save'),
  queryPartnerUnDistribute: post<PartnerQuery, PagedResult<AssignedPartner>>()('/api/partner/crm-un-distribute-query'),
  updatePartnerUnDistribute: takeBack('/api/partner/crm-un-distribute-save'),

  queryPartnerContact: post<CheckedPartner & Page, PagedResult<PartnerContact>>()('/api/partner/crm-contact-query'),
  getPartnerContactById: post<OneContact, PartnerContact>()('/api/partner/crm-contact-get-by-id'),
  createPartnerContact: post<PartnerContactFields, Pick<PartnerContact, 'dmPartnerContactId' | 'dmPartnerId'>>()(
    '/api/partner/crm-contact-create',
  ),
  updatePartnerContact: post<PartnerContactFields & OneContact, undefined>()('/api/partner/crm-contact-update'),
  removePartnerContact: post<OneContact, undefined>()('/api/partner/crm-contact-remove'),

  getPartnerLinkman: post<CheckedPartner, PartnerLinkman[]>()('/api/partner/crm-linkman-list'),
  getPartnerContactLinkmanById: post<OneLinkman, PartnerLinkman>()('/api/partner/crm-linkman-get-by-id'),
  createPartnerLinkman: post<PartnerLinkmanFields, undefined>()('/api/partner/crm-linkman-create'),
  updatePartnerLinkman: post<PartnerLinkmanFields & OneLinkman, undefined>()('/api/partner/crm-linkman-update'),
  removePartnerLinkman: post<OneLinkman, undefined>()('/api/partner/crm-linkman-remove'),
})
