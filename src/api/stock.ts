import { asJson, defineApi, post, type InCompany, type Page, type PagedResult, type Typed } from './kit'
import type { Made, Placed, Sent, Slot, Stuff } from './catalogue'
import type { SentPaperLine, SentPaper, PaperLineOf, PaperOf, PaperQuery, StuffKind } from './orders'

/** What is in stock of a commodity: a row for each warehouse, combination of attributes and unit. */
export interface StuffStoreYe extends Placed, Record<`dmAssistId${Slot}`, number | null> {
  stuffId: number
  storeId: number
  storeCode: string
  /** 0: none. */
  assistCombineId: number
  stuffJldw: number
  initStuffSlye: number | null
  initStuffCgdj: number | null
  stuffSlye: number
  stuffSlyeAlertMin: number | null
  stuffSlyeAlertMax: number | null
  extOperable: boolean
  notDbStuffName: string
  notDbStuffCode: string
}

/** What is there when the books begin, and from where on somebody is warned. */
type Opening = Pick<
  StuffStoreYe,
  'storeId' | 'stuffId' | 'assistCombineId' | 'stuffJldw' | 'initStuffSlye' | 'initStuffCgdj' | 'stuffSlyeAlertMin' | 'stuffSlyeAlertMax'
>

export interface StuffInoutDetail extends PaperLineOf<'stuffInout'> {
  stuffInoutDetailId: number
  storeId: number
  stuffInoutDetailBzu: string
  /** 0: it belongs to no order. */
  stuffOrderDetailId: number
  /** These are there when it belongs to one. */
  stuffOrderId?: number
  stuffOrderCode?: string
  /** How much was ordered, and how much of it documents have moved. */
  stuffSlOrdered?: number
  stuffSlInout?: number
  stuffOrderDetailBzu: string
}

export interface StuffInout extends PaperOf<'stuffInout'> {
  stuffInoutId: number
  stuffInoutJe: number
  storeId: number | null
}

export interface StuffInoutWithLines extends StuffInout {
  inoutDetailList: StuffInoutDetail[]
}

export interface StuffInoutView extends StuffInoutWithLines {
  prevInoutId: number | null
  nextInoutId: number | null
  /** The day of the first order that it belongs to. */
  stuffOrderRq: string
}

/** What was moved, when and by which document. */
export interface StuffFlow extends Omit<
  StuffInoutDetail,
  'stuffOrderId' | 'stuffOrderCode' | 'stuffSlOrdered' | 'stuffSlInout' | 'stuffOrderDetailBzu'
> {
  stuffInoutId: number
  balanceRq: string
  extOperable: boolean
}

type AtPlace = [companyId: number, storeId: number, stuffId: number, assistCombineId: number, stuffJldw: number]

/** How much of an order's line had moved, or what was in stock of something, when the user was asked about it. */
export interface CountedQuantity extends Partial<
  Record<'stuffOrderDetailId' | 'storeId' | 'stuffId' | 'assistCombineId' | 'stuffJldw', Typed>
> {
  sl: number
}

/** JSON text of a `CountedQuantity[]`. Where any has changed by now it is refused with 412, so that the user is asked again. */
type Asked = { counted?: string }

export type StuffInoutFields = Asked &
  SentPaper<'stuffInout'> & {
    stuffInoutType: StuffKind
    stuffInoutJe: Typed
    storeId?: Typed
    inoutDetailList: (SentPaperLine & {
      stuffInoutDetailId?: Typed
      stuffInoutDetailBzu: string
      storeId: Typed
      /** The line of an order that a new one fulfils. */
      stuffOrderDetailId?: Typed
    })[]
  }

type OneInout = InCompany & { stuffInoutId: number }

type StuffInoutQuery = PaperQuery & { stuffInoutType?: StuffKind | ''; stuffInoutZy?: string }
type StuffFlowQuery = InCompany &
  Partial<Page> &
  Partial<Record<'storeId' | 'stuffId', Typed | null>> &
  Partial<Record<'stuffInoutDetailBzu' | 'beginRq' | 'endRq', string | null>>

const atPlace = (...[companyId, storeId, stuffId, assistCombineId, stuffJldw]: AtPlace) => ({
  companyId,
  storeId,
  stuffId,
  assistCombineId,
  stuffJldw,
})
const oneInout = (companyId: number, stuffInoutId: number) => ({ companyId, stuffInoutId })

export const {
  listStuffStoreYe,
  createStuffStoreYe,
  updateStuffStoreYe,
  removeStuffStoreYe,
  getStuffSlye,
  refreshStuffSlye,
  queryStuffStock,
  queryStuffInout,
  getStuffInoutById,
  getStuffInoutView,
  createStuffInout,
  updateStuffInout,
  removeStuffInout,
  auditStuffInout,
  queryStuffInoutFlow,
} = defineApi({
  listStuffStoreYe: post<[companyId: number, stuffId: number], StuffStoreYe[]>()(
    '/api/stuff/list-stuff-store-ye',
    (companyId, stuffId) => ({ companyId, stuffId }),
  ),
  createStuffStoreYe: post<Made<Opening>, undefined>()('/api/stuff/create-stuff-store-ye'),
  updateStuffStoreYe: post<Sent<Opening> & InCompany, undefined>()('/api/stuff/update-stuff-store-ye'),
  removeStuffStoreYe: post<InCompany & Pick<StuffStoreYe, 'storeId' | 'stuffId' | 'assistCombineId' | 'stuffJldw'>, undefined>()(
    '/api/stuff/remove-stuff-store-ye',
  ),
  getStuffSlye: post<AtPlace, { stuffSlye: number }>()('/api/stuff/get-stuff-slye', atPlace),
  /** Adds the quantity up anew from the documents. */
  refreshStuffSlye: post<AtPlace, undefined>()('/api/stuff/refresh-stuff-slye', atPlace),
  queryStuffStock: post<
    InCompany &
      Partial<Record<'nextIndex' | 'countLimit', number>> & { isStocked?: 1 } & Sent<
        Pick<StuffStoreYe, 'storeId' | 'stuffId'> & Pick<Stuff, 'stuffType' | 'stuffJldwCombine'>
      >,
    PagedResult<StuffStoreYe>
  >()('/api/stuff/query-stuff-stock'),

  queryStuffInout: post<StuffInoutQuery, PagedResult<StuffInout>>()('/api/stuff/query-stuff-inout'),
  getStuffInoutById: post<[companyId: number, stuffInoutId: number], StuffInoutWithLines>()('/api/stuff/get-stuff-inout-by-id', oneInout),
  getStuffInoutView: post<[companyId: number, stuffInoutId: number], StuffInoutView>()('/api/stuff/get-stuff-inout-view', oneInout),
  /** Answers the document's id. */
  createStuffInout: post<StuffInoutFields, number>()('/api/stuff/create-stuff-inout', asJson),
  updateStuffInout: post<StuffInoutFields & OneInout, undefined>()('/api/stuff/update-stuff-inout', asJson),
  removeStuffInout: post<OneInout, undefined>()('/api/stuff/remove-stuff-inout'),
  auditStuffInout: post<InCompany & Asked & { stuffInoutIds: number[]; spStatus: 0 | 1 }, undefined>()('/api/stuff/audit-stuff-inout'),
  queryStuffInoutFlow: post<StuffFlowQuery, PagedResult<StuffFlow>>()('/api/stuff/query-stuff-inout-flow'),
})
