import { defineStore } from 'pinia'
import { queryStuff, type StuffQuery } from '@/api/catalogue'
import type { CompanyConfig, Page } from '@/api/kit'
import {
  createStuffOrder,
  createStuffOrderCancel,
  getStuffConfig,
  getStuffOrderView,
  listStuffOrderCancel,
  listStuffOrdersWithDetail,
  queryOlderOrders,
  queryStuffOrder,
  setStuffConfig,
  updateStuffOrder,
  type CancelOrderFields,
  type StuffConfig,
  type StuffKind,
} from '@/api/orders'
import type { TakenAlong } from '@/api/journal'
import { createStuffInout, getStuffInoutView, queryStuffInout, queryStuffInoutFlow, updateStuffInout } from '@/api/stock'
import { grouped } from '@/utils/formatUtil'
import { blankPaper, inoutOfOrders, paperOfInout, paperOfOrder, sentInout, sentOrder, type Paper } from './papers'
import { defaultInoutQuery, defaultOrderQuery, type FlowAsked, type InoutsAsked, type OrdersAsked } from './query'
import { documentOf } from '@/utils/optionTables'
import { currentRecord } from '../kit/currentRecord'
import { isHeld, loadList } from '../kit/heldList'
import { withOlder } from '../kit/older'
import { pagedList } from '../kit/pagedList'
import { useCompanyStore } from '../masterData/company'
import { companyId } from '../session/user'

/** Records are shown with the names of what they name. */
async function withNames<T>(answer: Promise<T>): Promise<T> {
  const lists = ['dmPartners', 'dmProjects', 'dmDepts', 'dmEmployees', 'dmSalermans', 'dmUsers'] as const
  const [result] = await Promise.all([answer, useCompanyStore().need(...lists)])
  return result
}

const orderList = () =>
  pagedList((page: Page, query: OrdersAsked) => {
    const asked = { ...query, companyId: companyId() }
    return withNames(withOlder(queryStuffOrder({ ...asked, ...page }), page, query.beginRq, () => queryOlderOrders(asked)))
  })

/** Each comes with what it comes in. */
type CommoditiesWanted = Pick<StuffQuery, 'stuffBzu' | 'stuffType' | 'isFavorite' | 'isAvailable'>

/** What an accepted form makes of a record: `id` names a stored one. */
interface Saving {
  id?: number
  /** What the record keeps of its attachments. */
  pics: string
  requestKey: string
}

type Scale = 'slScale' | 'djScale' | 'jeScale'
type Figure = number | string | null | undefined

/**
 * Orders and stock documents. What is opened is asked for by its id, and holds nothing of another one. Whoever changes one, or
 * what is linked to it, calls `outdate`.
 */
export const useStuffOrderStore = defineStore('stuffOrder', {
  state: () => ({
    /** Empty until it is loaded. Whoever has changed it empties it. */
    config: {} as { companyConfig?: CompanyConfig },
    ordersParams: defaultOrderQuery(),
    ordersResult: orderList(),
    /** The orders of which a stock document is made. */
    orderListParams: defaultOrderQuery(),
    orderListResult: orderList(),
    inoutListParams: defaultInoutQuery(),
    inoutListResult: pagedList((page: Page, query: InoutsAsked) =>
      withNames(queryStuffInout({ ...query, ...page, companyId: companyId() })),
    ),
    flowListResult: pagedList((page: Page, query: FlowAsked) => queryStuffInoutFlow({ ...query, ...page, companyId: companyId() })),
    /** What the commodities for new lines are looked for by: they outlast the form. */
    goodsListParams: { stuffBzu: '', stuffType: '' as number | '', isFavorite: '', isAvailable: '' },
    goodsListResult: pagedList((page: Page, query: CommoditiesWanted) =>
      queryStuff({ ...query, ...page, companyId: companyId(), isQueryDmAssistCombineList: 1 }),
    ),
    /** With its lines and the orders before and after it. */
    orderData: currentRecord(async (stuffOrderId: number) => (await withNames(getStuffOrderView(companyId(), stuffOrderId))).data),
    inoutViewData: currentRecord(async (stuffInoutId: number) => (await withNames(getStuffInoutView(companyId(), stuffInoutId))).data),
    /** The entries that settle an order, each with its number there. */
    cancelList: currentRecord(async (stuffOrderId: number) => {
      const { relateData, balanceMap } = (await listStuffOrderCancel(companyId(), stuffOrderId)).data
      return relateData.map(({ id, idx }) => ({ ...balanceMap[id], idx }))
    }),
    /** What the form of a new stock document begins with: whoever opens the form prepares it. */
    inoutData: blankPaper(),
  }),

  getters: {
    stuffConfig: ({ config }): Partial<StuffConfig> => documentOf(config.companyConfig?.configValue),

    /** A number with as many decimals as the company shows, and none of its own cut off. */
    formatScale() {
      return (scale: Scale, value: Figure) => {
        const number = Number(value || 0)
        const own = String(number).split('.')[1]?.length ?? 0
        return number.toFixed(Math.max(Number(this.stuffConfig[scale]) || 2, own))
      }
    },
    /** A number to be read, its thousands divided. */
    shown() {
      return (scale: Scale, value: Figure) => grouped(this.formatScale(scale, value))
    },
  },

  actions: {
    /** Loads the configuration only while there is none, unless it is wanted anew. */
    async confLoad(isForced = false) {
      if (isForced || !isHeld(this.config)) await loadList(this, 'config', async () => (await getStuffConfig(companyId())).data)
      return this.stuffConfig
    },
    async confSave(config: Partial<StuffConfig>) {
      await setStuffConfig(companyId(), JSON.stringify(config))
    },

    /** What a form begins with that changes a stored record. */
    async fetchDetail(stuffOrderId: number) {
      const [order] = await Promise.all([this.orderData.open(stuffOrderId), this.confLoad()])
      return order && paperOfOrder(order, this.formatScale)
    },
    async fetchInoutDetail(stuffInoutId: number) {
      const [inout] = await Promise.all([this.inoutViewData.open(stuffInoutId), this.confLoad()])
      return inout && paperOfInout(inout, this.formatScale)
    },

    async save(paper: Paper, { id, pics, requestKey, along }: Saving & TakenAlong) {
      const fields = { ...sentOrder(paper, pics), companyId: companyId() }
      if (id) await updateStuffOrder({ ...fields, stuffOrderId: id, along })
      else {
        const { data: stuffOrderId } = await createStuffOrder({ ...fields, requestKey })
        this.ordersResult.expect({ stuffOrderId, stuffOrderType: paper.type })
      }
      this.outdate()
    },
    async saveInoutData(paper: Paper, { id, pics, requestKey }: Saving, counted?: string) {
      const fields = { ...sentInout(paper, pics), counted, companyId: companyId() }
      if (id) await updateStuffInout({ ...fields, stuffInoutId: id })
      else {
        const { data: stuffInoutId } = await createStuffInout({ ...fields, requestKey })
        this.inoutListResult.expect({ stuffInoutId })
      }
      this.outdate()
    },

    resetInoutData(prepared: Partial<Paper> = {}) {
      this.inoutData = { ...blankPaper(), ...prepared }
    },
    /** Prepares a document that moves what was ordered. `leavesMoved`: but for lines of which nothing is left. */
    async inoutFromOrders(stuffOrderIds: number[], type: StuffKind, options: { storeId?: string; leavesMoved?: boolean } = {}) {
      const { data } = await listStuffOrdersWithDetail(companyId(), stuffOrderIds)
      this.resetInoutData(inoutOfOrders(data, type, this.formatScale, options))
    },

    /** Settles an order with a new entry. */
    async createCancel(fields: Omit<CancelOrderFields, 'companyId'>) {
      await createStuffOrderCancel({ ...fields, companyId: companyId() })
    },

    /** The next screen reads them anew. Lists do so whenever they are shown. */
    outdate() {
      for (const record of [this.orderData, this.inoutViewData, this.cancelList]) record.clear()
    },
  },
})
