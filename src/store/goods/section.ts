import type { CompanyConfig } from '@/api/kit'
import { filledSection, type GoodsItem, type GoodsSection } from '@/api/goods'
import { decimalMultiply, rounded } from '@/utils/decimals'
import { documentOf } from '@/utils/optionTables'
import { grouped } from '@/utils/formatUtil'
import { toNumber } from '@/utils/valueUtil'

/** How the company keeps this menu; what it hasn't set is as in a new company. */
export function goodsSection({ companyConfig }: { companyConfig?: CompanyConfig }, menu: number): GoodsSection {
  return filledSection(documentOf(companyConfig?.configValue)[`menu_${menu}`] as object | undefined)
}

const goodsPrice = (item: Pick<GoodsItem, 'goodsCgdj' | 'goodsXsdj'>, section: Pick<GoodsSection, 'je_col_dj'>) =>
  Number((section.je_col_dj === 'xsdj' ? item.goodsXsdj : item.goodsCgdj) ?? 0)

/** What an item in stock is worth. */
export const goodsWorth = (item: Pick<GoodsItem, 'goodsSlye' | 'goodsCgdj' | 'goodsXsdj'>, section: Pick<GoodsSection, 'je_col_dj'>) =>
  decimalMultiply(item.goodsSlye, goodsPrice(item, section))

/** A quantity, and a unit price, with the decimals of the menu. */
const fixed = (value: number | string | null, places: number) => rounded(toNumber(value), places).toFixed(places)
export const quantityText = (value: number | string | null, { sl_point_len }: Pick<GoodsSection, 'sl_point_len'>) =>
  fixed(value, Number(sl_point_len))
export const unitPriceText = (value: number | string | null, { dj_point_len }: Pick<GoodsSection, 'dj_point_len'>) =>
  fixed(value, Number(dj_point_len))

/** A quantity to be read, its thousands divided. */
export const shownQuantity = (...quantity: Parameters<typeof quantityText>) => grouped(quantityText(...quantity))
export const shownPrice = (...price: Parameters<typeof unitPriceText>) => grouped(unitPriceText(...price))

/** A quantity or price for forms. What has more decimals than the menu shows by now is given as it is stored: saving must not round it. */
const unrounded =
  <Section>(textOf: (value: number, section: Section) => string) =>
  (value: number, section: Section) => {
    const text = textOf(value, section)
    return Number(text) === value ? text : String(value)
  }
export const storedQuantity = unrounded(quantityText)
export const storedPrice = unrounded(unitPriceText)

const columnsOf =
  <const Column extends string>(columns: readonly Column[]) =>
  (flags: string) =>
    columns.filter((_, place) => flags[place] === '1')

const recordColumns = ['dmPartnerName', 'dmProjectName', 'dmDeptName', 'employeeName'] as const
/** Which names lists of documents show, by `dmcols`. */
export const flowColumns = columnsOf(recordColumns)
/** What lists of items show of the last requisition, by `goods_lastout_dmcols`. */
export const lastOutColumns = columnsOf([...recordColumns, 'lastOutRq'])
