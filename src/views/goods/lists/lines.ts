/*
 * Describes how goods records are shown, in a list and on their detail sheet. `flowLook` and
 * `externalLook` both start from `shared` for title and punctuation and take date, quantity and
 * amount from `facts`. They differ in their rows: `flowLook` reads fields of the record itself and
 * can be narrowed for the page of an owner, while `externalLook` reads name and prices from the
 * nested `goods4show`. Quantities and prices are formatted by the section's settings.
 */
import { h } from 'vue'
import type { ItemField, ListLook } from '@/components/lists/listConfig'
import { bookedLines } from '@/components/records/lastChange'
import type { ExternalGoodsRow, GoodsInoutRow } from '@/store/goods/rows'
import { flowColumns, shownQuantity, shownPrice } from '@/store/goods/section'
import type { GoodsSection } from '@/api/goods'
import { numberFormat } from '@/utils/formatUtil'

const labels = {
  dmPartnerName: '对方单位',
  dmProjectName: '归属项目',
  dmDeptName: '归属部门',
  employeeName: '经办人',
  lastOutRq: '领用日期',
}
/**
 * Derived from `labels`, so a column added there is at once a permitted name for `columnLines`.
 */
type Column = keyof typeof labels

/** Whom a record names, as far as its menu has lists say so. */
export const columnLines = <Row extends Record<Name, string | null>, Name extends Column>(columns: readonly Name[]): ItemField<Row>[] =>
  columns.map((column) => ({ label: labels[column], value: (row) => row[column], show: (row) => row[column] }))

/** Two figures of one line, such as what came in and what went out. */
export const pair = (one: string, other: string) => `${one}\u2009/\u2009${other}`

/**
 * Compares with the displayed word, so a change of that wording would drop the colour; other kinds
 * get no class.
 */
const kindClass = ({ nodbInOrOutTitle }: { nodbInOrOutTitle: string }) => (nodbInOrOutTitle === '领用' ? 'color-green' : undefined)
const kindAndCode = ({ nodbInOrOutTitle, mainCode }: Record<'nodbInOrOutTitle' | 'mainCode', string>) =>
  `${nodbInOrOutTitle}\u2002${mainCode}`
/**
 * Adds the items in brackets when there are any: '领用' with '纸' gives '领用(纸)', without them just
 * '领用'.
 */
const kindAndItems = ({ nodbInOrOutTitle, detailMsg }: GoodsInoutRow) =>
  detailMsg ? `${nodbInOrOutTitle}(${detailMsg})` : nodbInOrOutTitle

/**
 * The date has to stay first: `externalLook` takes the first entry as the day and the rest as
 * sums. An empty `unit` leaves the amount without '元', as on an owner's detail sheet.
 */
const facts = (section: GoodsSection, unit = '元') =>
  [
    { label: '日期', value: 'inoutRq' },
    { label: '数量', value: ({ mainSl }: { mainSl: number }) => shownQuantity(mainSl, section) },
    { label: '金额', value: ({ mainJe }: { mainJe: number }) => `${numberFormat(mainJe)}${unit}`, valueClass: 'amount' },
  ] as const

/**
 * Returns a node instead of a text so that the items can stand in a softer colour behind the
 * remark.
 */
const remark = ({ inoutZy, detailMsg }: GoodsInoutRow) =>
  h('span', [inoutZy, ' ', detailMsg && h('span', { style: { color: 'var(--ink-soft)' } }, `（${detailMsg}）`)])

/**
 * Has to be spread first in a look, since `flowLook` overrides `titleField` and `detailTitle` for
 * an owner.
 */
const shared = (title: string) =>
  ({ titleField: kindAndCode, titleFieldClass: kindClass, listColon: '：', detailTitle: `${title}流水详情`, detailColon: '' }) as const

/** What came in and went out of a menu. The page of a project or department says which one it is. */
export const flowLook = (title: string, section: GoodsSection, owned = false): ListLook<GoodsInoutRow, GoodsInoutRow> => ({
  ...shared(title),
  ...(owned && { titleField: kindAndItems, detailTitle: '详情' }),
  fieldsConfig: [
    { label: '名称', value: 'goodsName', show: ({ goodsName }) => goodsName },
    ...facts(section),
    ...columnLines(flowColumns(section.dmcols).filter((column) => !owned || column !== 'dmProjectName')),
  ],
  detailFieldsConfig: [
    { label: '单号', value: owned ? ({ nodbInOrOutTitle, mainCode }) => `${nodbInOrOutTitle}${mainCode}` : kindAndCode },
    ...facts(section, owned ? '' : '元'),
    { label: '备注', value: owned ? 'inoutZy' : remark },
    { label: '附加票据', value: 'mainPics', type: 'file' },
    ...bookedLines,
  ],
})

/** Line by line, each with its item as that is now. */
export function externalLook(title: string, section: GoodsSection): ListLook<ExternalGoodsRow, ExternalGoodsRow> {
  // Split so that the detail sheet can put category, name and prices between the day and the sums.
  const [day, ...sums] = facts(section)
  const price = (value: number | null) => `${shownPrice(value, section)}元`
  const name = { label: '名称', value: ({ goods4show }: ExternalGoodsRow) => goods4show.goodsName }
  return {
    ...shared(title),
    fieldsConfig: [name, day, ...sums],
    detailFieldsConfig: [
      { label: '单号', value: kindAndCode },
      day,
      {
        label: '类别',
        // Empty names are dropped before joining, so a missing parent leaves '纸' and not ' / 纸'.
        value: ({ parentGoodsTypeName, extGoodsTypeName }) => [parentGoodsTypeName, extGoodsTypeName].filter(Boolean).join(' / '),
      },
      name,
      { label: '采购单价', value: ({ goods4show }) => price(goods4show.goodsCgdj) },
      { label: '销售单价', value: ({ goods4show }) => price(goods4show.goodsXsdj) },
      ...sums,
      { label: '备注', value: 'inoutZy', notSure: true },
      ...bookedLines.map((line) => ({ ...line, label: line.label.replace('记账', '登记') })),
    ],
    detailOperOptions: {},
  }
}
