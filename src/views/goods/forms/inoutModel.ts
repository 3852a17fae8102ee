import type { GoodsInoutFields, GoodsInoutLine, GoodsInoutLineFields, GoodsInoutMain, GoodsItem, GoodsSection } from '@/api/goods'
import type { AttachmentItem } from '@/components/files/attachments'
import { filled } from '@/components/forms/filled'
import { quantityText, storedPrice, storedQuantity, unitPriceText } from '@/store/goods/section'
import { useCompanyStore } from '@/store/masterData/company'
import { decimalAdd, decimalMultiply } from '@/utils/decimals'
import { priceFormat } from '@/utils/formatUtil'
import { readPics } from '@/utils/picsPreview'
import { toNumber } from '@/utils/valueUtil'

type Item = Pick<GoodsItem, 'goodsId' | 'goodsName' | 'goodsSpec' | 'goodsCgdj' | 'goodsXsdj'>

/** A line as the form holds it: numbers as typed, and of what is chosen the id. */
export const blankGoodsLine = () => ({
  /** Of a stored line. */
  inoutId: '' as string | number,
  item: undefined as Item | undefined,
  /** As typed, where a line may name an item that there isn't yet. */
  goodsName: '',
  goodsType: '' as string | number,
  goodsSpec: '',
  goodsCgdj: '',
  goodsXsdj: '',
  goodsSlye: '',
  inoutSl: '',
  inoutZy: '',
  goodsJldw: '',
  createOrUpdateGoodsWhenIn: 0 as 0 | 1 | 2,
  /** What the item is called that the form began with, until the user has been asked what another name means. */
  formerName: '',
})
export type InoutLine = ReturnType<typeof blankGoodsLine>

export const blankInout = () => ({
  inoutRq: '',
  mainCode: '',
  inoutZy: '',
  dmPartnerId: '',
  dmProjectId: '',
  dmDeptId: '',
  employeeId: '',
  mainYhje: '',
  mainYsje: '',
  /** 1 and -1: switched on and off. Empty or 0: nobody has said. */
  sendgoodsStatus: '' as string | number,
  sendgoodsIsShowJe: '',
  sendgoodsLinkmanId: '' as string | number,
  sendgoodsLinkmanName: '',
  sendgoodsLinkmanTel: '',
  sendgoodsLinkmanAddress: '',
  lastupdateTime: '',
  pics: [] as AttachmentItem[],
  lines: [] as InoutLine[],
})
export type InoutModel = ReturnType<typeof blankInout>

const idOr = (id: number | null | undefined) => id || ''

/** What a line takes over from the item that was picked for it. */
export const fromItem = (item: GoodsItem, section: GoodsSection) => ({
  item: { ...item },
  goodsName: item.goodsName,
  goodsType: idOr(item.goodsType),
  goodsSpec: item.goodsSpec ?? '',
  goodsCgdj: unitPriceText(item.goodsCgdj, section),
  goodsXsdj: unitPriceText(item.goodsXsdj, section),
  goodsSlye: quantityText(item.goodsSlye, section),
  goodsJldw: item.goodsJldw,
  inoutSl: '',
  inoutZy: '',
  createOrUpdateGoodsWhenIn: 0 as const,
})

const lineOf = (line: GoodsInoutLine, inOrOut: number, section: GoodsSection): InoutLine => ({
  ...filled(blankGoodsLine(), line),
  item: line.goods4show,
  goodsType: idOr(line.goodsType4show?.goodsType),
  goodsCgdj: unitPriceText(line.goodsCgdj, section),
  goodsXsdj: storedPrice(line.goodsXsdj, section),
  goodsSlye: quantityText(line.goodsSlye, section),
  inoutSl: storedQuantity(inOrOut === 1 ? line.inoutSljf : line.inoutSldf, section),
})

/** A stored document. */
export const inoutOf = (
  { inoutMain, inoutList }: { inoutMain: GoodsInoutMain; inoutList: GoodsInoutLine[] },
  companyId: number,
  section: GoodsSection,
): InoutModel => ({
  ...filled(blankInout(), inoutMain),
  sendgoodsIsShowJe: /^[012]$/.test(String(inoutMain.sendgoodsIsShowJe)) ? String(inoutMain.sendgoodsIsShowJe) : '2',
  pics: readPics(inoutMain.mainPics, companyId),
  lines: inoutList.map((line) => lineOf(line, inoutMain.inOrOut, section)),
})

export const nameOf = ({ item, goodsName, createOrUpdateGoodsWhenIn: becomes }: InoutLine) =>
  becomes ? goodsName : (item?.goodsName ?? goodsName)

/** At the price that the goods are sold for, also where they come in. */
export const amountOf = ({ goodsXsdj, inoutSl }: InoutLine) => decimalMultiply(toNumber(goodsXsdj), toNumber(inoutSl))

/**
 * What would come in for more or less than it costs, since nobody has typed a price for this time. An item that only comes into
 * being here has no other price to give.
 */
export const soldPrices = (lines: readonly InoutLine[]) =>
  lines.flatMap((line, index) => {
    const [cost, price] = [toNumber(line.goodsCgdj), toNumber(line.goodsXsdj)]
    const becomes = line.createOrUpdateGoodsWhenIn
    const isOffered = becomes === 2 || (becomes === 0 && toNumber(line.item?.goodsXsdj) === price)
    return cost && cost !== price && isOffered
      ? `${index + 1}、${nameOf(line)}：销售单价${priceFormat(price)}元，采购单价${priceFormat(cost)}元`
      : []
  })

/**
 * Of what more is handed out than there is, by item. `before`: what the document handed out when it was stored last. Where nothing is
 * left, people hand out what they don't count. `counted`: what was there when they were asked last.
 */
export const shortages = (
  lines: readonly InoutLine[],
  stock: ReadonlyMap<number | undefined, number>,
  before: readonly Pick<GoodsInoutLine, 'goodsId' | 'inoutSl'>[],
  counted: ReadonlyMap<number | undefined, number> = new Map(),
) =>
  lines.flatMap((line, index) => {
    const id = line.item?.goodsId
    const same = lines.filter(({ item }) => item?.goodsId === id)
    const own = decimalAdd(...before.filter(({ goodsId }) => goodsId === id).map(({ inoutSl }) => inoutSl))
    const [there, taken] = [decimalAdd(stock.get(id) ?? 0, own), decimalAdd(...same.map(({ inoutSl }) => toNumber(inoutSl)))]
    const isMore = Math.max(there, counted.get(id) ?? 0) > 0 && taken > Math.max(there, own)
    return same[0] === line && isMore ? `${index + 1}、${nameOf(line)}：数量余额${there}，本次领用${taken}` : []
  })

export function goodsTotals({ lines, mainYhje, mainYsje }: Pick<InoutModel, 'lines' | 'mainYhje' | 'mainYsje'>) {
  const amount = decimalAdd(...lines.map(amountOf))
  const actual = decimalAdd(amount, -toNumber(mainYhje))
  return {
    amount,
    quantity: decimalAdd(...lines.map(({ inoutSl }) => toNumber(inoutSl))),
    actual,
    due: decimalAdd(actual, -toNumber(mainYsje)),
  }
}

/** The lines as the next document begins with them: what the last one has moved shows in their balances. */
export function linesAfter(lines: InoutLine[], inOrOut: number, section: GoodsSection): InoutLine[] {
  const movedOf = ({ item, createOrUpdateGoodsWhenIn: becomes }: InoutLine) => (becomes === 1 ? undefined : item?.goodsId)
  const moved = (line: InoutLine) =>
    decimalAdd(...lines.filter((other) => movedOf(other) === movedOf(line)).map(({ inoutSl }) => toNumber(inoutSl)))
  return lines.map((line) =>
    movedOf(line) ? { ...line, goodsSlye: quantityText(decimalAdd(toNumber(line.goodsSlye), inOrOut * moved(line)), section) } : line,
  )
}

const sentLine = (line: InoutLine, isNew: boolean): GoodsInoutLineFields => ({
  goodsId: line.item?.goodsId,
  goodsName: nameOf(line),
  goodsJe: amountOf(line).toFixed(2),
  goodsXsdj: line.goodsXsdj,
  goodsType: line.goodsType || undefined,
  goodsSlye: line.goodsSlye === '' ? null : Number(line.goodsSlye),
  inoutSl: toNumber(line.inoutSl),
  inoutZy: line.inoutZy,
  ...(isNew
    ? {
        goodsSpec: line.goodsSpec,
        goodsCgdj: line.goodsCgdj,
        createOrUpdateGoodsWhenIn: line.createOrUpdateGoodsWhenIn,
        goodsJldw: line.goodsJldw || undefined,
      }
    : {
        inoutId: line.inoutId,
        // The item as it is by now.
        goodsSpec: line.item?.goodsSpec ?? '',
        goodsCgdj: line.item?.goodsCgdj ?? null,
      }),
})

type Sent = Omit<GoodsInoutFields, 'companyId' | 'goodsMenu' | 'inOrOut' | 'mainPics'>

export const sentGoodsInout = (model: InoutModel, isNew: boolean): Sent => ({
  inoutRq: model.inoutRq,
  inoutZy: model.inoutZy || null,
  mainYhje: model.mainYhje || null,
  mainYsje: model.mainYsje || null,
  dmPartnerId: model.dmPartnerId || undefined,
  dmProjectId: model.dmProjectId || undefined,
  dmDeptId: model.dmDeptId || undefined,
  ...(model.employeeId && { employeeId: model.employeeId, employeeName: useCompanyStore().getDmEmployeeName(Number(model.employeeId)) }),
  sendgoodsStatus: Number(model.sendgoodsStatus) || '',
  sendgoodsIsShowJe: model.sendgoodsIsShowJe || undefined,
  // Somebody of the partner, who may have been taken away since.
  ...(model.dmPartnerId &&
    model.sendgoodsLinkmanId && { sendgoodsLinkmanId: model.sendgoodsLinkmanId, sendgoodsLinkmanName: model.sendgoodsLinkmanName }),
  sendgoodsLinkmanTel: model.sendgoodsLinkmanTel,
  sendgoodsLinkmanAddress: model.sendgoodsLinkmanAddress,
  detailList: model.lines.map((line) => sentLine(line, isNew)),
})
