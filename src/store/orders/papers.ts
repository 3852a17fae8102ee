import type { StuffOrderDetail, StuffKind, StuffOrderFields, StuffOrderWithLines } from '@/api/orders'
import type { StuffInoutFields, StuffInoutWithLines } from '@/api/stock'
import { today } from '@/utils/dateUtil'
import { decimalAdd, decimalMultiply } from '@/utils/decimals'
import { readPics, type PicEntry } from '@/utils/picsPreview'

/**
 * Orders and stock documents are filled in with one form: the same fields, under names of their own only where they are sent.
 * Of what is chosen it holds the ids, so that a record which isn't listed stays named.
 */

export const blankLine = () => ({
  /** Of a stored one. */
  id: '',
  stuffId: '',
  stuffName: '',
  assistCombineId: '',
  stuffJldw: '',
  stuffDj: '',
  /** The price that the catalogue has put there, and what one is bought or sold for, as the case may be. */
  offeredDj: '',
  usualDj: '',
  stuffSl: '1',
  stuffJe: '0',
  stuffYhrate: '',
  stuffYhje: '0',
  bzu: '',
  storeId: '',
  /** The order's line that it fulfils, the order and its number, how much was ordered, and how much of that has moved. */
  stuffOrderDetailId: '',
  stuffOrderId: '',
  stuffOrderCode: '',
  stuffSlOrdered: '',
  stuffSlInout: '',
})

export type PaperLine = ReturnType<typeof blankLine>

export const blankPaper = (type: StuffKind = 'GH') => ({
  type,
  /** Of a stored one. */
  code: '',
  rq: '',
  receiveRq: '',
  zy: '',
  /** What is let off, and what it comes to in the end: the next change of a line works it out anew. */
  yhje: '0',
  je: '0',
  dmPartnerId: '',
  dmProjectId: '',
  dmDeptId: '',
  employeeId: '',
  dmSalesmanId: '',
  sendstuffStatus: 0,
  sendstuffLinkmanName: '',
  sendstuffLinkmanTel: '',
  sendstuffLinkmanAddress: '',
  /** Where commodities of a stock document are kept, unless a line says otherwise. */
  storeId: '',
  lastupdateTime: '',
  pics: [] as PicEntry[],
  lines: [] as PaperLine[],
})

export type Paper = ReturnType<typeof blankPaper>

export const newOrder = (type: StuffKind = 'GH'): Paper => ({ ...blankPaper(type), rq: today(), receiveRq: today() })

export function recomputeLine(line: PaperLine) {
  const stuffJe = decimalMultiply(line.stuffSl, line.stuffDj)
  const stuffYhje = decimalMultiply(line.stuffYhrate, stuffJe)
  Object.assign(line, { stuffJe: String(stuffJe), stuffYhje: String(stuffYhje) })
}

/** What the lines add up to. */
export function totalsOf({ lines, yhje }: Pick<Paper, 'lines' | 'yhje'>) {
  const sum = (key: 'stuffSl' | 'stuffJe' | 'stuffYhje') => decimalAdd(...lines.map((line) => Number(line[key])))
  const [je, lineYhje] = [sum('stuffJe'), sum('stuffYhje')]
  return { sl: sum('stuffSl'), je, yhje: lineYhje, total: decimalAdd(je, -lineYhje, -Number(yhje)) }
}

/** Of a stored record each member for which there is a place. An id of 0 names nothing. */
function taken<Model extends object>(blank: Model, record: object) {
  const found = Object.entries(record).filter(([key]) => key in blank)
  const text = (key: string, value: unknown) => (value == null || (/Id$|^id$/.test(key) && !value) ? '' : String(value))
  return {
    ...blank,
    ...Object.fromEntries(found.map(([key, value]) => [key, key === 'sendstuffStatus' ? Number(value) : text(key, value)])),
  } as Model
}

type Common = Omit<Paper, 'lines' | 'pics'>

type Line = Pick<StuffOrderDetail, 'stuffDj' | 'stuffSl' | 'stuffJe' | 'stuffYhje' | 'stuffYhrate'>

/** Writes a number with the decimals that the company shows. */
type Scaled = (scale: 'slScale' | 'jeScale', value: number) => string

const scaledLine = (line: Line, scaled: Scaled) => ({
  stuffDj: scaled('jeScale', line.stuffDj),
  stuffSl: scaled('slScale', line.stuffSl),
  stuffJe: scaled('jeScale', line.stuffJe),
  stuffYhje: scaled('jeScale', line.stuffYhje),
  stuffYhrate: line.stuffYhrate || '',
})

export const paperOfOrder = (order: StuffOrderWithLines, scaled: Scaled): Paper => ({
  ...taken<Common>(blankPaper(), {
    ...order,
    type: order.stuffOrderType,
    code: order.stuffOrderCode,
    rq: order.stuffOrderRq,
    receiveRq: order.stuffOrderReceiveRq,
    zy: order.stuffOrderZy,
    yhje: scaled('jeScale', order.stuffOrderYhje),
    je: scaled('jeScale', order.stuffOrderTotalJe),
  }),
  pics: readPics(order.stuffOrderPics, order.companyId),
  lines: order.orderDetailList.map((line) =>
    taken(blankLine(), {
      ...line,
      ...scaledLine(line, scaled),
      id: line.stuffOrderDetailId,
      bzu: line.stuffOrderDetailBzu,
      stuffOrderDetailId: 0,
      stuffOrderId: 0,
      stuffOrderCode: '',
    }),
  ),
})

export const paperOfInout = (inout: StuffInoutWithLines, scaled: Scaled): Paper => ({
  ...taken<Common>(blankPaper(), {
    ...inout,
    type: inout.stuffInoutType,
    code: inout.stuffInoutCode,
    rq: inout.stuffInoutRq,
    zy: inout.stuffInoutZy,
    yhje: inout.stuffInoutYhje,
    je: inout.stuffInoutJe,
  }),
  pics: readPics(inout.stuffInoutPics, inout.companyId),
  lines: inout.inoutDetailList.map((line) =>
    taken(blankLine(), { ...line, ...scaledLine(line, scaled), id: line.stuffInoutDetailId, bzu: line.stuffInoutDetailBzu }),
  ),
})

/** What is sent under the same name, whatever it belongs to. */
const referring = <Fields extends Pick<Paper, 'code' | 'pics'>>({ code: _, pics: __, ...fields }: Fields) => fields

/** `pics`: what the record keeps of its attachments. */
export function sentOrder({ type, rq, receiveRq, zy, yhje, je, lines, ...fields }: Paper, pics: string) {
  return {
    ...referring(fields),
    stuffOrderType: type,
    stuffOrderRq: rq,
    stuffOrderReceiveRq: receiveRq,
    stuffOrderZy: zy,
    stuffOrderYhje: yhje,
    stuffOrderTotalJe: je,
    stuffOrderPics: pics,
    orderDetailList: lines.map(({ id, bzu, ...line }) => ({ ...line, stuffOrderDetailId: id, stuffOrderDetailBzu: bzu })),
  } satisfies Omit<StuffOrderFields, 'companyId'>
}

export function sentInout({ type, rq, zy, yhje, je, lines, ...fields }: Paper, pics: string) {
  return {
    ...referring(fields),
    stuffInoutType: type,
    stuffInoutRq: rq,
    stuffInoutZy: zy,
    stuffInoutYhje: yhje,
    stuffInoutJe: je,
    stuffInoutPics: pics,
    inoutDetailList: lines.map(({ id, bzu, ...line }) => ({ ...line, stuffInoutDetailId: id, stuffInoutDetailBzu: bzu })),
  } satisfies Omit<StuffInoutFields, 'companyId'>
}

/** A stock document that moves what was ordered, in full: the user lowers it to what has come or gone. */
export function inoutOfOrders(
  orders: readonly StuffOrderWithLines[],
  type: StuffKind,
  scaled: Scaled,
  { storeId = '', leavesMoved = false } = {},
): Paper {
  const ordered = orders
    .flatMap(({ orderDetailList }) => orderDetailList)
    .filter(({ stuffSl, stuffSlInout }) => !leavesMoved || decimalAdd(stuffSl, -stuffSlInout) > 0)
  const lines = ordered.map((line) => ({
    ...taken(blankLine(), line),
    stuffDj: scaled('jeScale', line.stuffDj),
    stuffSlOrdered: String(line.stuffSl),
    stuffYhrate: '0',
    stuffYhje: '0',
    bzu: line.stuffOrderDetailBzu,
    storeId,
  }))
  return { ...blankPaper(type), rq: today(), storeId, lines, je: String(totalsOf({ lines, yhje: '0' }).je) }
}
