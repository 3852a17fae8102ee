import { defineStore } from 'pinia'
import type { CompanyConfig } from '@/api/kit'
import type { Page } from '@/api/kit'
import {
  crmGetPartnerById,
  getPartnerConfig,
  getPartnerLb,
  getPartnerLinkman,
  queryPartner,
  queryPartnerContact,
  queryPartnerDistribute,
  queryPartnerUnDistribute,
  type CrmPartner,
} from '@/api/partners'
import { partnerSettings } from './config'
import { slashName } from '../kit/shownNames'
import { assignmentLists } from '../kit/assignment'
import { currentRecord } from '../kit/currentRecord'
import { isOperable } from '../kit/dataScope'
import { isHeld, loadList } from '../kit/heldList'
import { pagedList } from '../kit/pagedList'
import { useCompanyStore } from '../masterData/company'
import { companyId } from '../session/user'

/** What partners are asked for, in their list and where they are given to members. What is empty asks for nothing. */
export const defaultPartnerQuery = () => ({ partnerName: '', partnerLxr: '', partnerLb: '', isAvailable: '1', userId: '' })

export type PartnersAsked = ReturnType<typeof defaultPartnerQuery>

/** A partner, known to other requests by its check code. */
interface OfPartner {
  dmPartnerId: number
  checkCode: string
}

export const contactPageSize = 15

async function withLookups<T>(answer: Promise<T>): Promise<T> {
  const [result] = await Promise.all([answer, usePartnerStore().needConfig(), useCompanyStore().need('dmUsers')])
  return result
}

const ownOnly = (): boolean => usePartnerStore().conf.ownOnly

function partnerRow(row: CrmPartner) {
  const { getUserNameShow } = useCompanyStore()
  return {
    ...row,
    createUserName: getUserNameShow(row.createUserid),
    updateUserName: getUserNameShow(row.lastupdateUserId),
    lastupdateTime: row.lastupdate_time,
    /** Whether the user may change it, as far as only own records may be. */
    extOperable: isOperable(row.createUserid, ownOnly()),
    managers: (row.nodbBelongToUserIds ?? []).map(slashName).filter(Boolean),
  }
}

export type PartnerRow = ReturnType<typeof partnerRow>

/** The partners whom the company's sales people look after, with their contacts. */
export const usePartnerStore = defineStore('partner', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    partnerConfig: {} as { companyConfig?: CompanyConfig },
    queryParams: defaultPartnerQuery(),
    queryData: pagedList(
      (page: Page, query: PartnersAsked) => withLookups(queryPartner({ ...query, ...page, companyId: companyId() })),
      (rows) => rows.map(partnerRow),
    ),
    ...assignmentLists({
      distributed: ({ isAvailable: _, ...query }: PartnersAsked & Page) =>
        withLookups(queryPartnerDistribute({ ...query, companyId: companyId() })),
      assigned: ({ isAvailable: _, ...query }: PartnersAsked & Page) =>
        withLookups(queryPartnerUnDistribute({ ...query, companyId: companyId() })),
      idsOf: ({ nodbBelongToUserIds }) => nodbBelongToUserIds,
    }),
    detailData: currentRecord(async (dmPartnerId: number) => {
      const { data } = await withLookups(crmGetPartnerById({ companyId: companyId(), dmPartnerId }))
      return partnerRow(data)
    }),
    queryContactData: pagedList(
      (page: Page, partner: OfPartner) => withLookups(queryPartnerContact({ ...partner, ...page, companyId: companyId() })),
      (rows) =>
        rows.map((row, index) => ({
          ...row,
          updateUserName: useCompanyStore().getUserNameShow(row.lastupdateUserid),
          /** The first of each page can be changed, also when several pages come at once. */
          showOpeBar: index % contactPageSize === 0,
        })),
    ),
    /** The people at a partner's. */
    linkmanList: currentRecord(async (partner: OfPartner) => {
      const { data } = await withLookups(getPartnerLinkman({ ...partner, companyId: companyId() }))
      return data.map((row) => ({ ...row, updateUserName: useCompanyStore().getUserNameShow(row.lastupdateUserid) }))
    }),
    /** The options of the first three categories, by their numbers. */
    lbList: {} as Record<number, string[]>,
  }),

  getters: {
    conf: ({ partnerConfig }) => partnerSettings(partnerConfig),
  },

  actions: {
    partnerConfigLoad() {
      return loadList(this, 'partnerConfig', async () => (await getPartnerConfig(companyId())).data)
    },

    /** Loads the configuration only while there is none. */
    async needConfig() {
      return isHeld(this.partnerConfig) ? this.partnerConfig : this.partnerConfigLoad()
    },

    lbListLoad() {
      return loadList(this, 'lbList', async () => {
        const { data } = await getPartnerLb({ companyId: companyId() })
        return Object.fromEntries(Object.values(data).map((names, index) => [index + 1, names]))
      })
    },

    /** The next screen reads them anew. Lists do so whenever they are shown. */
    outdate() {
      this.detailData.clear()
      this.linkmanList.clear()
    },
  },
})
