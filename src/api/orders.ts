import {
  asJson,
  defineApi,
  post,
  type Agreed,
  type CompanyConfig,
  type InCompany,
  type OlderOpen,
  type Page,
  type PagedResult,
  type Typed,
} from './kit'
import type { InvoiceLinkSummary } from './invoices'
import type { ExternalBalance, TakenAlong } from './journal'

/**
 * 购货 (purchase), 销货 (sale) and 退货 (return) are kinds of orders and of stock documents; 入库 and 出库 are movements
 * without an order. In a query of documents the last two stand for all that come in and all that go out.
 */
export type StuffKind = 'GH' | 'XH' | 'TH' | 'RK' | 'CK'

/** Whether commodities come in (1) or go out (-1). */
export type StuffSymbol = 1 | -1

/** `{ code: string }` of an order is `{ stuffOrderCode: string }`. */
export type Prefixed<Prefix extends string, Fields> = {
  [Key in keyof Fields as `${Prefix}${Capitalize<Key & string>}`]: Fields[Key]
}

/** What orders and stock documents have under names of their own. */
interface Named {
  type: StuffKind
  symbol: StuffSymbol
  code: string
  rq: string
  sl: number
  yhrate: number
  yhje: number
  zy: string
  /** JSON text: `{ pics: [{ code, name, remark }] }`, or empty. */
  pics: string
}

interface Delivery {
  sendstuffStatus: 0 | 1
  sendstuffLinkmanName: string
  sendstuffLinkmanTel: string
  sendstuffLinkmanAddress: string
}

type Reference = 'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId' | 'dmSalesmanId'

interface Common extends Delivery, Record<Reference, number | null> {
  companyId: number
  /** 1: audited. */
  spStatus: 0 | 1
  spUserId: number | null
  spTime: string
  extOperable: boolean
  createUserid: number
  createTime: string
  lastupdate_userId: number
  lastupdateTime: string
}

/** An order, or a document of stock. */
export type PaperOf<Prefix extends string> = Common & Prefixed<Prefix, Named>

interface Line {
  stuffId: number
  stuffName: string
  /** 0: none, as are the attributes below. */
  assistCombineId: number
  dmAssistId1: number
  dmAssistId2: number
  dmAssistId3: number
  stuffJldw: number
  stuffDj: number
  stuffSl: number
  stuffJe: number
  /** A part of the amount: 0.1 takes off a tenth. */
  stuffYhrate: number
  stuffYhje: number
  notDbStuffCode: string
  notDbStuffSpec: string
}

export type PaperLineOf<Prefix extends string> = Line & Prefixed<Prefix, Pick<Named, 'type' | 'symbol' | 'code'>>

export interface StuffOrderDetail extends PaperLineOf<'stuffOrder'> {
  stuffOrderId: number
  stuffOrderDetailId: number
  stuffOrderDetailBzu: string
  /** How much of it documents have moved. */
  stuffSlInout: number
}

export interface StuffOrder extends PaperOf<'stuffOrder'>, InvoiceLinkSummary {
  stuffOrderId: number
  stuffOrderReceiveRq: string
  stuffOrderTotalJe: number
  idCheckCode: string
  /** How much is to be moved, and how much has been. */
  inoutNeedSl: number
  inoutTotalSl: number
  /** The numbers of the documents that have moved something. */
  inoutDatas: string
  /** In lists the amount of the order; in `getStuffOrderView` what of it is still open. */
  balanceNeedJe: number
  /** What entries of the journal have settled, in yuan. */
  balanceTotalJe: number
  invoiceTotalYe: number
  is_no_invoice_datas_field: 0 | 1
}

export interface StuffOrderWithLines extends StuffOrder {
  orderDetailList: StuffOrderDetail[]
}

/** The order with those before and after it, null at either end. */
export interface StuffOrderView extends StuffOrderWithLines {
  prevOrderId: number | null
  nextOrderId: number | null
}

/** The entries that settle an order, each with its number there. */
export interface StuffOrderCancel {
  relateData: { id: number; idx: number }[]
  balanceMap: Record<number, ExternalBalance>
}

/** The company's settings, stored as JSON text. */
export interface StuffConfig {
  /** "1": what is saved waits until it is audited. */
  need_sp: '0' | '1'
  slScale: number
  djScale: number
  jeScale: number
}

type OneOrder = InCompany & { stuffOrderId: number }

/** What forms send of orders and documents alike; references that are left out are cleared. */
export type SentPaper<Prefix extends string> = Partial<Record<Reference, Typed>> &
  Partial<Record<keyof Delivery, Typed>> &
  Prefixed<Prefix, Record<'rq' | 'zy' | 'pics', string> & Partial<Record<'yhrate' | 'yhje', Typed>>> &
  InCompany & { requestKey?: string }

export type SentPaperLine = Record<'stuffId' | 'assistCombineId' | 'stuffJldw' | 'stuffDj' | 'stuffSl' | 'stuffYhrate', Typed> & {
  stuffName: string
}

export type StuffOrderFields = SentPaper<'stuffOrder'> & {
  stuffOrderType: StuffKind
  stuffOrderReceiveRq: string
  stuffOrderTotalJe: Typed
  orderDetailList: (SentPaperLine & { stuffOrderDetailId?: Typed; stuffOrderDetailBzu: string })[]
}

/** 30 rows, unless a number is given. */
export type PaperQuery = InCompany &
  Partial<Page> &
  Partial<Record<'dmPartnerId' | 'dmProjectId' | 'dmDeptId' | 'employeeId' | 'createUserId', Typed | Typed[]>> &
  Partial<Record<'beginRq' | 'endRq' | 'stuffName', string>> & {
    /** `orderStatusOptions` has what these stand for. */
    orderStatus?: Typed
    spStatus?: Typed
  }

type StuffOrderQuery = PaperQuery & { stuffOrderType?: StuffKind | ''; stuffOrderSymbol?: Typed; stuffOrderZy?: string; orderFpye?: Typed }

/** A new entry that settles an order; its amount is in yuan. */
export type CancelOrderFields = OneOrder & {
  balanceJe: Typed
  balanceRq: string
  accountId: Typed
  /** It follows from the order. */
  dmBalanceKmId?: Typed
  balanceZy: string
  balancePicsJson: string
  /** What was open when the user looked at it: refused when that has changed. */
  seenNeedJe: number
  requestKey?: string
}

const oneOrder = (companyId: number, stuffOrderId: number) => ({ companyId, stuffOrderId })

export const {
  queryStuffOrder,
  queryOlderOrders,
  getStuffOrderById,
  getStuffOrderView,
  createStuffOrder,
  updateStuffOrder,
  removeStuffOrder,
  auditStuffOrder,
  listStuffOrdersWithDetail,
  relateStuffInoutToOrder,
  listStuffOrderCancel,
  createStuffOrderCancel,
  removeStuffOrderCancel,
  cancelStuffOrderByBalance,
  getStuffConfig,
  setStuffConfig,
} = defineApi({
  queryStuffOrder: post<StuffOrderQuery, PagedResult<StuffOrder>>()('/api/stuff/query-stuff-order'),
  queryOlderOrders: post<Omit<StuffOrderQuery, keyof Page>, OlderOpen[]>()('/api/stuff/query-older-orders', { catch: true }),
  getStuffOrderById: post<[companyId: number, stuffOrderId: number], StuffOrderWithLines>()('/api/stuff/get-stuff-order-by-id', oneOrder),
  getStuffOrderView: post<[companyId: number, stuffOrderId: number], StuffOrderView>()('/api/stuff/get-stuff-order-view', oneOrder),
  /** Answers the order's id. */
  createStuffOrder: post<StuffOrderFields, number>()('/api/stuff/create-stuff-order', asJson),
  updateStuffOrder: post<StuffOrderFields & OneOrder & TakenAlong, undefined>()('/api/stuff/update-stuff-order', asJson),
  removeStuffOrder: post<OneOrder, undefined>()('/api/stuff/remove-stuff-order'),
  /** All of them or none; without ids nothing happens. `lastupdateTime`: of all in the order of their ids, joined by commas. */
  auditStuffOrder: post<InCompany & { stuffOrderIds: number[]; spStatus: 0 | 1 }, undefined>()('/api/stuff/audit-stuff-order'),
  listStuffOrdersWithDetail: post<[companyId: number, stuffOrderIds: number[]], StuffOrderWithLines[]>()(
    '/api/stuff/list-stuff-orders-with-detail',
    (companyId, stuffOrderIds) => ({ companyId, stuffOrderIds }),
  ),
  /** Links each line of a document to the line of an order at the same place in the other list, or takes that link back. */
  relateStuffInoutToOrder: post<
    [companyId: number, stuffOrderDetailIds: number[], stuffInoutDetailIds: number[], isReleased?: 1],
    undefined
  >()('/api/stuff/relate-stuff-inout-to-order', (companyId, stuffOrderDetailIds, stuffInoutDetailIds, isReleased) => ({
    companyId,
    stuffOrderDetailIds,
    stuffInoutDetailIds,
    isReleased,
  })),

  listStuffOrderCancel: post<[companyId: number, stuffOrderId: number], StuffOrderCancel>()('/api/stuff/list-stuff-order-cancel', oneOrder),
  createStuffOrderCancel: post<CancelOrderFields, undefined>()('/api/stuff/create-stuff-order-cancel'),
  /** The entry itself stays. */
  removeStuffOrderCancel: post<[companyId: number, stuffOrderId: number, balanceId: number, idx: number], undefined>()(
    '/api/stuff/remove-stuff-order-cancel',
    (companyId, stuffOrderId, balanceId, idx) => ({ companyId, stuffOrderId, balanceId, idx }),
  ),
  cancelStuffOrderByBalance: post<[companyId: number, stuffOrderId: number, balanceId: number, agreed: Agreed], undefined>()(
    '/api/stuff/cancel-stuff-order-by-balance',
    (companyId, stuffOrderId, balanceId, agreed) => ({ companyId, stuffOrderId, balanceId, ...agreed }),
    { catch: true },
  ),
  getStuffConfig: post<[companyId: number], { companyConfig: CompanyConfig }>()('/api/stuff/get-stuff-config', (companyId) => ({
    companyId,
  })),
  setStuffConfig: post<[companyId: number, configValue: string], undefined>()('/api/stuff/set-stuff-config', (companyId, configValue) => ({
    companyId,
    configValue,
  })),
})
